import { readFileSync } from "node:fs";
import { expect, it } from "vitest";
import type { NamedSound } from "./soundNames";
import { readWantedSound } from "./soundWanted";
import { readSoundWishes, type SoundWish } from "./soundWishes";

/** What people heard in sentences that no rule here was written after: nothing may be tuned by them. */
const ROWS = readFileSync(new URL("../requests/learnt/unseenReads.tsv", import.meta.url), "utf8")
  .split("\n")
  .map((line) => line.split("\t"));
const SPOKEN_AT = new Date("2026-12-09T23:00:00+08:00");

/** A sound in the words of that list, which counts birds as the forest, and gulls as missing. */
function heard({ heard: sound }: NamedSound): string {
  if (sound === "birds") return "forest";
  return sound && sound !== "gulls" ? sound : "missing";
}

/** Of "off with the thunder, the rain stays" the list names one half, or both. */
function tell(wish: SoundWish): string[] {
  if (wish.do === "timer") return [`timer ${wish.minutes}`];
  if (wish.do === "untilAsleep") return ["until asleep"];
  if (!("sound" in wish && wish.sound)) return [wish.do];
  if (wish.do !== "remove") return [`${wish.do === "add" ? "add" : "to"} ${heard(wish.sound)}`];
  return [`without ${heard(wish.sound)}`, ...(wish.kept ? [`to ${heard(wish.kept)}`] : [])];
}

function isRead(label: string | undefined, sentence: string, reads: string): boolean {
  if (label === "sound_on") {
    const sound = readWantedSound(sentence);
    return (sound ? heard(sound) : "any") === reads;
  }
  const told = readSoundWishes(sentence, SPOKEN_AT).map(tell);
  const wanted = reads.split("+").map((part) => part.trim());
  return (
    wanted.every((part) => told.flat().includes(part)) && told.every((ways) => ways.some((way) => wanted.includes(way)))
  );
}

it.each([
  ["sound_on", 0.95],
  ["sound_change", 0.8],
])("reads what is wanted out of unseen sentences: %s", (kind, floor) => {
  const rows = ROWS.filter(([label]) => label === kind);
  const share =
    rows.filter(([label, sentence = "", reads = ""]) => isRead(label, sentence, reads)).length / rows.length;
  console.log(`${kind}: ${(share * 100).toFixed(1)} % of ${rows.length}`);
  expect(share).toBeGreaterThanOrEqual(floor);
});
