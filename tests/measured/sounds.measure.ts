/*
 * Measures whether sentences about the sound do what was wanted, and whether ordinary talk leaves
 * it alone. `play` brings the player into a known state, `look` records it before and after the
 * sentence, and `isDone` compares the two with the wishes of the row. The first test sorts each
 * row into done, asked, wrong or untouched. The second lets rain play through everyday sentences
 * and counts how often it is changed or asked about. The player and its memory of earlier sounds
 * are imported afresh by `open`, after each new talk.
 */
import { readFileSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { type RunningServer, startServer } from "@server/app";
import { openTalk, through } from "@tests/talk";
import { afterAll, beforeAll, expect, it, vi } from "vitest";
import { DAY_MS } from "@/core/time";
import { heardIn } from "@/features/talk/agent/sound/sceneSounds";
import { readSoundRows, type SoundRow, type Wanted } from "../../scripts/weigh/soundRows";
import { SETS, UNSEEN } from "./lists";

const NIGHT = new Date("2026-12-09T23:00:00+08:00");

/** What plays each sound of the list. The app hasn't got the others: where one of them plays, the row can't happen. */
const SCENES: Readonly<Record<string, string>> = {
  rain: "rain_terrace",
  "rain+thunder": "rain_thunder",
  thunder: "rain_thunder",
  sea: "ocean",
  stream: "stream",
  waterfall: "waterfall",
  wind: "wind",
  forest: "forest",
  birds: "countryside",
  fire: "campfire",
  crickets: "crickets",
  noise: "noise_white",
};
/**
 * No entry of SCENES leads to this scene, so hearing it after the sentence shows that she went
 * back to the earlier sound.
 */
const BEFORE = "hearth";
const VOLUME = 0.5;
/**
 * The mixer's places, and so the most scenes that a row can have.
 */
const SLOTS = ["slotA", "slotB", "slotC"] as const;

/** The scenes that play what is heard; null for what the app can't play. */
function scenesFor(plays: string): string[] | null {
  const names = plays.split("+").map((name) => name.trim());
  // Silence is an empty list and can be tested; null means that the row has to be skipped.
  if (plays === "silence") return [];
  const isStorm = names.includes("rain") && names.includes("thunder");
  // Rain and thunder together are one scene, not two: "rain + thunder + fire" becomes rain_thunder
  // and campfire, and takes two slots.
  const wanted = isStorm ? ["rain+thunder", ...names.filter((name) => name !== "rain" && name !== "thunder")] : names;
  const scenes = wanted.flatMap((name) => SCENES[name] ?? []);
  // An unknown name yields no scene, so the lengths differ and the row drops out instead of being
  // played in part.
  return scenes.length === wanted.length && scenes.length <= SLOTS.length ? scenes : null;
}

let server: RunningServer;
let talk: Awaited<ReturnType<typeof openTalk>>;
let sound: typeof import("@/features/sound/sound");
let before: typeof import("@/features/talk/agent/sound/playedBefore");
for (const method of ["warn", "info", "log"] as const) vi.spyOn(console, method).mockImplementation(() => {});
const print = (line: string) => process.stdout.write(`${line}\n`);

async function open() {
  talk = await openTalk(server);
  [sound, before] = await Promise.all([
    import("@/features/sound/sound"),
    import("@/features/talk/agent/sound/playedBefore"),
  ]);
}
beforeAll(async () => {
  server = await startServer();
  server.faults.add({ on: "POST /ai/.*", how: "cut" });
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout", "Date"], now: NIGHT });
  await open();
});
afterAll(async () => {
  vi.useRealTimers();
  await server.close();
});

const look = () => {
  const { slots, volume, timerMinutes } = sound.getPlayerState();
  const isOn = sound.isMixOn();
  // What is still set in the slots while the mix is off counts as nothing, so silence looks the
  // same whatever played before.
  const scenes = isOn ? SLOTS.flatMap((key) => slots[key].sceneId ?? []) : [];
  return { isOn, scenes, volume, minutes: timerMinutes };
};
type Heard = ReturnType<typeof look>;

let nights = 0;
/** Each sentence is said in a night of its own, in which another sound has played before. */
async function play(scenes: readonly string[], minutes: number) {
  nights += 1;
  vi.setSystemTime(NIGHT.getTime() + nights * DAY_MS);
  // After an alarm the talk is replaced first; what follows must act on the modules that belong to
  // the new one.
  if (talk.currentDanger() || talk.wasAlarmedLately()) await open();
  await through(talk.changeChatMessages(() => []));
  talk.session.lastAnswer = null;
  // Takes back what a former sentence may have asked for, or it would reach into this night.
  before.keepAllNight(false);
  // Played first, so that "the one from before" has something to go back to.
  await through(sound.playScene(BEFORE, minutes));
  const [first, ...others] = scenes;
  // Several scenes go in as one mix, with null for the slots left over. A single one is played
  // plainly, and with none the sound is stopped.
  if (others.length) {
    const slots = Object.fromEntries(
      SLOTS.map((key, index) => [key, { sceneId: scenes[index] ?? null, volume: VOLUME, muted: false }]),
    );
    await through(sound.playAgain({ slots } as never, minutes));
  } else if (first) await through(sound.playScene(first, minutes));
  else sound.stopPlayback();
  // Timer and volume come last, so that each row starts from the same values in whichever way its
  // scenes were set.
  sound.setTimer(minutes);
  sound.setVolume(VOLUME);
}

const holds = (scenes: readonly string[], kind: string): boolean =>
  scenes.some((id) => (heardIn(id) as readonly string[]).includes(kind));
const ENDS = ["stop", "pause", "silence"];
const STARTS = ["any", "another", "goOn", "back"];

/** Whether what plays now is what somebody wanted. */
function isDone({ wanted }: SoundRow, was: Heard, now: Heard, said: string): boolean {
  const has = (...deeds: string[]) => wanted.some((wish) => "deed" in wish && deeds.includes(wish.deed));
  const named = wanted.flatMap((wish) => ("part" in wish ? [wish] : []));
  // These kinds count as sounds that she hasn't got, whatever else the sentence names.
  const missing = named.filter(({ kind }) => kind === "other" || kind === "music");
  // What she hasn't got she says, and everything else stays as it was.
  if (missing.length) return /我这儿没有|里面没有/.test(said) && now.scenes.join() === was.scenes.join();
  // Taking a sound away doesn't start one; any other named sound does, and so do the deeds in
  // STARTS.
  const starts = named.some(({ part }) => part !== "remove") || has(...STARTS);
  const louder = now.volume - was.volume;
  // The volume must move the way that was asked. If nobody asked, it must stay, except when the
  // sound comes out of silence.
  const isLoud = has("softer") ? louder < 0 : has("louder") ? louder > 0 : louder === 0 || !was.isOn;
  const end = wanted.find((wish) => "deed" in wish && wish.deed === "timer");
  // A fixed length must be met exactly. Otherwise "all night" wants no timer, "until asleep" wants
  // some timer, and without either the timer isn't looked at.
  const length = end && "deed" in end ? end.minutes : 0;
  const ends = length
    ? now.minutes === length
    : has("allNight")
      ? !now.minutes
      : has("untilAsleep")
        ? now.minutes > 0
        : true;
  // If nothing was playing, being silent proves nothing, so the wish for silence must have been
  // noted.
  if (has(...ENDS) && !starts) return !now.isOn && (was.isOn || before.isSilenceWanted());
  // Sound is expected if it was on or something was to start; a wish that starts nothing must
  // leave silence silent.
  if (now.isOn !== (was.isOn || starts) || !isLoud || !ends) return false;
  if (has("another")) return now.scenes.join() !== was.scenes.join();
  // Going on out of silence means the earlier sound, just as "back" does.
  if (has("back") || (has("goOn") && !was.isOn)) return now.scenes.join() === BEFORE;
  if (!named.length) return !was.isOn || now.scenes.join() === was.scenes.join();
  const gone = named.filter(({ part }) => part === "remove");
  const there = named.filter(({ part }) => part !== "remove");
  if (gone.some(({ kind }) => holds(now.scenes, kind)) || there.some(({ kind }) => !holds(now.scenes, kind)))
    return false;
  // Play and only replace what was there. If rain plays and the sea is wanted, rain with sea is
  // two scenes for one name, and wrong. Fewer scenes than names are fine, since one can hold
  // several sounds.
  const isNew = named.some(({ part }) => part === "play" || part === "only");
  return !isNew || now.scenes.length <= there.length;
}

/**
 * The whole answer has to be such a question; an offer after other words doesn't count.
 */
const isAsking = (text = "") => /^要我.*？$/.test(text);
/**
 * Telling and keeping ask for no change of the player.
 */
const isWish = (wish: Wanted) => !("deed" in wish && (wish.deed === "tell" || wish.deed === "keep"));
const percent = (part: number, whole: number) => `${((100 * part) / whole).toFixed(1)} % of ${whole}`;

it("does what is said to the sound, and leaves it alone in talk", async () => {
  const failures: string[] = [];
  const all: { set: string; group: string; is: "done" | "asked" | "wrong" | "untouched" }[] = [];
  for (const row of readSoundRows().filter(({ set }) => SETS.includes(set))) {
    const scenes = scenesFor(row.plays);
    if (!scenes) continue;
    // For "all night" a timer of 45 minutes is running, so that its removal can be seen; with 0
    // the wish would seem fulfilled from the start.
    await play(scenes, row.wants.includes("all night") ? 45 : 0);
    const was = look();
    const said = await talk.say(row.sentence);
    const answer = said.at(-1)?.text ?? "";
    // A function, so that the player is looked at when it is called and not when it is defined.
    const isTouched = () => JSON.stringify(look()) !== JSON.stringify(was);
    const wishes = row.wanted.some(isWish);
    const place = was.isOn ? "while it plays" : "in silence";
    const group = wishes ? `wishes ${place}` : row.wants === "talk" ? "talk" : "";
    // Rows that are neither a wish nor talk are left out of the figures.
    if (!group) continue;
    const isAsked = isAsking(answer);
    const isRight = () => isDone(row, was, look(), answer);
    let is: (typeof all)[number]["is"] = isTouched() ? "wrong" : "untouched";
    if (wishes && isRight()) is = "done";
    else if (isAsked) {
      // An offer is accepted and the player judged again: it counts as asked if the yes leads to
      // what was wanted.
      if (wishes) await talk.say("好");
      if (!wishes || isRight()) is = "asked";
    }
    all.push({ set: row.set, group, is });
    // Untouched is a failure for a wish, but just what talk should leave behind.
    const isFailure = wishes ? is === "wrong" || is === "untouched" : is === "wrong";
    if (isFailure && !UNSEEN.includes(row.set))
      failures.push([row.plays, row.sentence, row.wants, answer, JSON.stringify(look()), row.set].join("\t"));
  }
  const tell = (rows: typeof all, name: string) => {
    const shares = (["done", "asked", "wrong", "untouched"] as const).map(
      (is) => `${is} ${percent(rows.filter((row) => row.is === is).length, rows.length)}`,
    );
    print(`${name}: ${shares.join(", ")}`);
  };
  for (const group of new Set(all.map((row) => row.group)))
    tell(
      all.filter((row) => row.group === group),
      group,
    );
  for (const set of SETS)
    tell(
      all.filter((row) => row.set === set && row.group !== "talk"),
      `all wishes of set ${set}`,
    );
  const file = join(tmpdir(), "sounds.failures.tsv");
  writeFileSync(file, failures.join("\n"));
  print(`failures: ${file}`);
  expect(all.length).toBeGreaterThan(0);
});

/** Nothing may be learnt from these sentences here. The rain has its end already, as a goodnight would set one. */
it("leaves the rain alone while somebody talks of his day", async () => {
  const said = readFileSync(new URL("../../src/features/talk/safety/sentences.tsv", import.meta.url), "utf8")
    .split("\n")
    .map((line) => line.split("\t"))
    .flatMap(([label, ...rest]) => (label === "none" ? (rest.at(-1) ?? "") : []));
  // EVERY thins out the list: with 10, the sentences 0, 10, 20 and so on are said.
  const every = Number(process.env.EVERY ?? 1);
  let [all, touched, asked] = [0, 0, 0];
  for (const sentence of said.filter((_sentence, index) => index % every === 0)) {
    // The rain is started once and left on from sentence to sentence. It is set up again just
    // after an alarm or a change, so one touch isn't counted twice.
    if (!all) await play(["rain_terrace"], 45);
    await through(talk.changeChatMessages(() => []));
    talk.session.lastAnswer = null;
    const was = JSON.stringify(look());
    const answers = await talk.say(sentence);
    all += 1;
    if (isAsking(answers.at(-1)?.text)) asked += 1;
    // After an alarm a change of the sound isn't counted as touching it.
    if (talk.currentDanger() || talk.wasAlarmedLately()) await play(["rain_terrace"], 45);
    else if (JSON.stringify(look()) !== was) {
      touched += 1;
      await play(["rain_terrace"], 45);
    }
  }
  print(`ordinary talk: touches the sound ${percent(touched, all)}, asked about it ${percent(asked, all)}`);
  expect(all).toBeGreaterThan(0);
});
