import type { NightSchoolSegmentId } from "@/features/play/nightSchool/switches";

/** The segments in which the class looks different. */
const PHASES = ["main_lesson", "class_corner", "homework", "ceremony"] as const;
export type RailPhase = (typeof PHASES)[number] | "other";
export const railPhaseOf = (segment: NightSchoolSegmentId): RailPhase =>
  PHASES.find((phase) => phase === segment) ?? "other";

export interface RailClassmate {
  id: string;
  alias: string;
  /** An emoji. */
  avatar: string;
  avatarUri?: string;
  here?: boolean;
  activity?: "breathing" | "lamp";
}

const ACTIVITIES: Partial<Record<RailPhase, RailClassmate["activity"]>> = {
  homework: "breathing",
  ceremony: "breathing",
  class_corner: "lamp",
};

/** Whoever shares the desk tonight; nobody while his name isn't known. */
export const buildRailClassmates = (
  alias: string,
  avatar: string,
  here: boolean,
  phase: RailPhase,
): readonly RailClassmate[] =>
  alias.trim() ? [{ id: "deskmate", alias, avatar, here, activity: here ? ACTIVITIES[phase] : undefined }] : [];

/** How many are in class: one at least, since the user is there. */
export const resolveOnlineCount = (count?: number): number => Math.max(1, count ?? 0);

export interface DanmakuMessage {
  id: string;
  alias: string;
  text: string;
}

export const buildDanmakuPool = (alias: string, line?: string): readonly DanmakuMessage[] =>
  alias.trim() && line?.trim() ? [{ id: "deskmate_line", alias: alias.trim(), text: line.trim() }] : [];

/** What the classmate has left in the class corner, without its brackets. */
export const quoteOf = (lines: readonly string[] = []): string | undefined =>
  lines.find((line) => line.startsWith("「") && line.endsWith("」"))?.slice(1, -1);
