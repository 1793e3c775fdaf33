import { planBlocksNow } from "@/features/user/planMode/planMode";
import type { MainConcern } from "@/features/user/profile/types";
import type { EpisodeContext, EpisodeSegment } from "../classTypes";
import { NIGHT_SCHOOL_SEGMENT_LABELS, type NightSchoolSegmentId } from "../switches";

/** What the classes say alike, whatever is taught. */

export const DATA_BEAT_LEAD = "先看你最近的故事——";
export const DATA_BEAT_QUESTION = "哪一句更像你今晚的状态？";
export const SEE_YOU_AT_REVEAL = "明早见，记得回来看揭晓。";
export const PROPHECY_HEADINGS = ["Velmo预言 —", "Velmo验证点 —"] as const;
/** In the line that announces the classmate's words. */
export const CLASSMATE_WORDS = "留给班里的一句话";

const CALM_OPENER = "今晚不讲道理，只讲一件事。";
const OPENERS: Partial<Record<MainConcern, string>> = {
  racing_mind: "越使劲想睡，脑子越精神。今晚不使劲。",
  onset: "身体还等着你说收工。",
};
export const lessonOpener = (concern: MainConcern | null | undefined): string =>
  (concern && OPENERS[concern]) || CALM_OPENER;

/** The title alone, without season, episode or prologue in front. */
export const withoutPlace = (headline: string): string =>
  headline
    .replace(/^第[一二三]季 · /, "")
    .replace(/^第 \d+ 集 · /, "")
    .replace(/^序章 · /, "");

export interface Deskmate {
  alias: string;
  avatar: string;
  /** How the class hears whether he came. */
  arrival: string;
}

export function deskmateOf({ classmateAlias, classmateAvatar, classmateHere }: EpisodeContext): Deskmate {
  const avatar = classmateAvatar || "🌙";
  const seat = ["同班同学", avatar, classmateAlias].filter(Boolean).join(" ");
  return {
    alias: classmateAlias || "同班同学",
    avatar,
    arrival: classmateHere ? `${seat} 已到课 ✓` : `${seat} 还没到，你先帮班里开个场。`,
  };
}

export const nameOf = ({ nickname }: EpisodeContext): string => nickname?.trim() || "同学";

export const classCornerLines = ({ alias, avatar }: Deskmate, note: string): string[] => [
  "Velmo班 · 同班一角。",
  `${avatar} ${alias} ${CLASSMATE_WORDS}：`,
  `「${note}」`,
  "替这位同学答声到，或者留一盏灯。",
];

/** Who is in the sleep programme has a time of his own for bed, and the class ends before it. */
const lightsOutLine = (first: string): string =>
  planBlocksNow("nightSchoolDefaultSchedule")
    ? `${first}跟Velmo呼吸五轮。离上床还早的话，先在床外做点安静的事，到了计划的时间，也困了，再关灯。`
    : `${first}跟Velmo呼吸五轮，再把灯关上。`;

interface Foretold {
  heading: (typeof PROPHECY_HEADINGS)[number];
  line: string;
  condition: string;
}

export function ceremonyLines({ alias }: Deskmate, foretold: Foretold | undefined, before = ""): string[] {
  const archived = `今天这一页，和${alias}的放在一起，收进睡眠故事里。`;
  const condition = foretold?.condition && `（${foretold.condition}）`;
  return [archived, foretold?.heading, foretold?.line, condition, lightsOutLine(before)].flatMap((line) => line || []);
}

export const segmentOf = (id: NightSchoolSegmentId, minDwellMs: number, lines: readonly string[]): EpisodeSegment => ({
  id,
  label: NIGHT_SCHOOL_SEGMENT_LABELS[id],
  minDwellMs,
  lines,
});
