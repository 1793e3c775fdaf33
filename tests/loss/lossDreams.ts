/*
 * Offers deeds that build on each other: a reading can be marked, a mission can bring a letter,
 * and a letter can be marked in turn, while stories stand alone. Later plans take their id or wish
 * from what the phone already shows and give no deed when there is none. lookAtDreams reads
 * everything back under the same names. None of these names has an owner's "'s " in it, so
 * lossPromises expects both phones to agree on them after a sync.
 */
import type { LivingApp } from "./lossPhone";
import { isStored } from "./lossSleeper";
import { anyId, type Plan, pick } from "./lossUser";

const LETTERS = "@velmo_dreamStandin_reports";
const LETTER_MARKS = ["mergedToDiary", "isPosted"] as const;
/** Each phone may note something else of the same reading or letter. */
const noteOn =
  (kind: string, mark: { savedToDiary: true } | { dispatched: true }): Plan =>
  (_count, random, seen) => {
    const id = anyId("reading", random, seen);
    // The fallback for a missing id only satisfies the type: the deed that holds run is returned
    // only when there is an id.
    const run = (app: LivingApp) => app.changeInterpretSession(id ?? "", mark);
    return id === undefined ? id : { name: `${kind} ${id}`, value: "there", run };
  };

/** What Velmo makes of dreams: she reads them, goes there herself and writes of it, and tells stories. */
export const DREAM_THEME: readonly Plan[] = [
  (count, _random, _seen, owner) => {
    // The owner is part of the id, so that both phones at count 3 make "first3" and "second3"
    // rather than one reading.
    const [id, dreamText] = [`${owner}${count}`, `sea ${count}`];
    const told = { dreamText, mood: "平静", isIncomplete: false, personalImagery: [{ motif: "海", personalNote: "" }] };
    return {
      name: `reading ${id}`,
      value: dreamText,
      // The fallback is spread last, so its fields win over those of the same name above it.
      run: (app) =>
        app.saveInterpretSession({
          ...{ ...told, id, createdAt: new Date().toISOString(), localImageKeys: [] },
          ...app.buildInterpretFallback({ ...told, contextBlock: "" }),
        }),
    };
  },
  noteOn("diary of", { savedToDiary: true }),
  noteOn("dreamt after", { dispatched: true }),
  (count) => {
    // A dream of Velmo's own accord is never refused because she is in another one.
    const dream = { wish: `wish ${count}`, persona: "cat", risk: "calm", isAutonomous: true } as const;
    const run = async (app: LivingApp) => (await app.createStandinDispatch(dream)).mission !== undefined;
    // The deed is named by its wish, which is known before the app has made a mission with an id.
    return { name: `mission ${dream.wish}`, value: "there", run };
  },
  (_count, random, seen) => {
    const wish = anyId("mission", random, seen);
    if (wish === undefined) return undefined;
    return {
      name: `letter ${wish}`,
      value: "there",
      async run(app) {
        // The missions are read from memory right after this, so the load must finish first. A
        // wish without a mission ends in false.
        await app.loadDreamStandin();
        const mission = app.standinMissions.get().find((other) => other.wish === wish);
        const letter = mission && (await app.generateAndRevealReport(mission, undefined, "rising"));
        return letter ? isStored(app, LETTERS) : false;
      },
    };
  },
  (_count, random, seen) => {
    const wish = anyId("letter", random, seen);
    const mark = pick(random, LETTER_MARKS);
    if (wish === undefined) return undefined;
    return {
      name: `${mark} letter ${wish}`,
      value: "there",
      async run(app) {
        await app.loadDreamStandin();
        const mission = app.standinMissions.get().find((other) => other.wish === wish);
        // The way leads from the wish to the mission's id and from there to the letter that bears
        // it.
        const letter = app.standinReports.get().find(({ missionId }) => missionId === mission?.id);
        return letter ? app.changeReport(letter.id, { [mark]: true }) : false;
      },
    };
  },
  (count, _random, _seen, owner) => {
    // All tales share one series and episode, so the id has to tell them apart.
    const [id, title] = [`${owner}${count}`, `tale ${count}`];
    const told = { seriesId: "series", worldId: "sea", episode: 1, segments: [title], recipeId: "" };
    const run = (app: LivingApp) => app.upsertStoryEpisode({ id, title, createdAt: Date.now(), ...told });
    return { name: `story ${id}`, value: title, run };
  },
];

/** How this phone shows what Velmo made of dreams. */
export async function lookAtDreams(app: LivingApp): Promise<[name: string, value: unknown][]> {
  const [{ sessions }, { episodes }] = await Promise.all([
    app.dreamInterprets.load(),
    app.loadBedtimeStory(),
    app.loadDreamStandin(),
  ]);
  const missions = app.standinMissions.get();
  const letters = app.standinReports.get();
  // A letter whose mission is gone shows as "letter undefined" and so can't fulfil what was
  // promised under its wish.
  const wishOf = (id: string) => missions.find((mission) => mission.id === id)?.wish;
  const isBack = (status: string) => status === "revealed" || status === "choice_pending";
  return [
    ...sessions.flatMap(({ id, dreamText, savedToDiary, dispatched }): [string, unknown][] => [
      [`reading ${id}`, dreamText],
      [`diary of ${id}`, savedToDiary && "there"],
      [`dreamt after ${id}`, dispatched && "there"],
    ]),
    ...missions.map(({ id, wish, status }): [string, string] => {
      const isWritten = letters.some(({ missionId }) => missionId === id);
      // A mission that is back but has no letter shows a value other than the promised "there",
      // which makes the comparison fail although the mission itself exists.
      return [`mission ${wish}`, isBack(status) && !isWritten ? "back without a letter" : "there"];
    }),
    ...letters.flatMap((letter): [string, unknown][] => [
      [`letter ${wishOf(letter.missionId)}`, "there"],
      ...LETTER_MARKS.map((mark): [string, unknown] => [
        `${mark} letter ${wishOf(letter.missionId)}`,
        letter[mark] ? "there" : undefined,
      ]),
    ]),
    ...episodes.map(({ id, title }): [string, string] => [`story ${id}`, title]),
  ];
}
