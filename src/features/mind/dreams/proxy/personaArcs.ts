import { DAY_MS } from "@/core/time";
import type { SideNoteContext } from "@/features/mind/ai/dreamProxy";
import { rankImagery } from "./profileRules";
import { standinMissions, standinProfile, standinReports } from "./standinStore";
import type { StandinPersona } from "./types";

export interface PersonaArcStage {
  /** How many dreams lead to this stage. */
  readonly level: number;
  readonly title: string;
  /** What the letter says of it. */
  readonly beat: string;
}
type ArcPersona = Exclude<StandinPersona, "custom">;

/**
 * Levels must rise within each list, because both the search for the current stage and the one for
 * the next threshold rely on that order.
 */
export const PERSONA_ARC_STAGES: Readonly<Record<ArcPersona, readonly PersonaArcStage[]>> = {
  adventurer: [
    { level: 1, title: "启程", beat: "我先你半步踏上了那条路。" },
    { level: 3, title: "不惧夜路", beat: "夜路很长，但我没有回头。" },
    { level: 5, title: "远方有光", beat: "光在远处，像一直在等你。" },
    { level: 8, title: "替你勇敢", beat: "替你勇敢这件事，我慢慢熟练了。" },
  ],
  child_self: [
    { level: 1, title: "未说完", beat: "有些话你小时候没说完，我替你听见了。" },
    { level: 3, title: "旧地方", beat: "旧地方还在，只是门把手矮了一点。" },
    { level: 5, title: "慢一步", beat: "我走得比那时慢，好让你赶上。" },
    { level: 8, title: "抱抱", beat: "若可以，我想替那时的你，多站一会儿。" },
  ],
  cat: [
    { level: 1, title: "随缘", beat: "我随缘走，梦就随缘展开。" },
    { level: 3, title: "蹲坐", beat: "我在月光下蹲坐，世界便安静下来。" },
    { level: 5, title: "尾随", beat: "有东西在梦里尾随，我替你看了一眼。" },
    { level: 8, title: "呼噜", beat: "梦里有一种呼噜声，像在说：没事。" },
  ],
};

export const PERSONA_LABELS: Readonly<Record<ArcPersona, string>> = {
  adventurer: "冒险家Velmo",
  child_self: "小时候的你",
  cat: "猫形Velmo",
};

/**
 * The own-property check gives "custom" and any unknown name an empty list, and keeps inherited
 * names such as "toString" from being taken for a form.
 */
const stagesOf = (persona: string): readonly PersonaArcStage[] =>
  Object.hasOwn(PERSONA_ARC_STAGES, persona) ? PERSONA_ARC_STAGES[persona as ArcPersona] : [];

/** How often Velmo went in this form. */
export const getPersonaArcCount = (persona: string): number =>
  standinProfile.get().personaArcProgress[persona as StandinPersona] ?? 0;

/** How far this form of Velmo's has come; one that was never sent stands at the beginning. */
export function getPersonaArcStage(persona: string): PersonaArcStage | null {
  const stages = stagesOf(persona);
  const count = getPersonaArcCount(persona);
  // With 4 dreams the adventurer is at level 3, since 5 isn't reached yet. A count of 0 falls back
  // to the first stage, and a form without stages gives null.
  return stages.findLast(({ level }) => level <= count) ?? stages[0] ?? null;
}

export const getPersonaArcBeat = (persona: string): string | undefined => getPersonaArcStage(persona)?.beat;

/**
 * The next level must exceed the count: 3 dreams lead to 5, not 3. From 8 on there is no further
 * stage, and the answer is null.
 */
export function getNextArcThreshold(persona: string): number | null {
  const count = getPersonaArcCount(persona);
  return stagesOf(persona).find(({ level }) => level > count)?.level ?? null;
}

const HABITS: readonly [persona: ArcPersona, note: string][] = [
  ["adventurer", `${PERSONA_LABELS.adventurer}替你走时，你醒来时好像更敢面对明天。`],
  ["child_self", `选「${PERSONA_LABELS.child_self}」时，你的梦会更安静一点。`],
  ["cat", `${PERSONA_LABELS.cat}替你走时，来信里常有风与月光。`],
];
const SERIES_FROM = 3;
const WILD_FROM = 2;

/** What Velmo notices about somebody who sends her into dreams. */
export function buildVelmoSideNote(): string {
  const profile = standinProfile.get();
  // What came once is no habit.
  const imagery = rankImagery(profile, 3).flatMap(({ keyword, count }) => (count > 1 ? keyword : []));
  // Forms that were never sent drop out. The sort is stable, so on a tie the form listed earlier
  // in HABITS wins.
  const [favourite] = HABITS.map(([id, note]) => ({ note, count: getPersonaArcCount(id) }))
    .filter(({ count }) => count > 0)
    .sort((one, other) => other.count - one.count);
  // Seven days back from this moment, not from the start of a day.
  const wild = standinMissions
    .get()
    .filter(({ risk, dispatchedAt }) => risk === "wild" && dispatchedAt > Date.now() - 7 * DAY_MS);
  // The order is the priority, as just the first two that apply are kept: with imagery, a
  // favourite and three nights in a row, the note on the nights is dropped.
  const notes = [
    imagery.length && `你最近总让Velmo去有「${imagery.join("、")}」的地方。`,
    favourite?.note,
    profile.consecutiveNights >= SERIES_FROM && "你和Velmo的夜游，已经像连续剧一样连起来了。",
    wild.length >= WILD_FROM && "最近你喜欢「很疯」的风味——梦会自己改剧本。",
  ];
  return notes.filter(Boolean).slice(0, 2).join(" ") || "Velmo还在熟悉你的梦。多派她走几晚，她会越来越懂你。";
}

export function buildSideNoteContext(seasonalLabel = "今夜"): SideNoteContext {
  const profile = standinProfile.get();
  const { personaArcProgress, consecutiveNights, totalDispatches, seriesEpisode } = profile;
  // The progress is copied so that a change to the context doesn't reach the object in the store.
  return {
    ruleBasedNote: buildVelmoSideNote(),
    topImagery: rankImagery(profile),
    personaProgress: { ...personaArcProgress },
    ...{ consecutiveNights, totalDispatches, seriesEpisode, seasonalLabel },
    recentTitles: standinReports
      .get()
      .slice(0, 3)
      .map(({ title }) => title),
  };
}
