/*
 * Sorts the creative tools for the places that offer them: the sheet by tier, the circle by the
 * core tier, and the quick tools by phase. The lists here hold ids only; the tools and whether
 * they can be opened come from creativeTools.
 */
import type { CircadianPhase } from "@/features/mind/velmo/persona/circadian";
import { creativeTools, getCreativeTool, isToolAvailable } from "./creativeTools";
import type { CreativeTool, ToolWords } from "./toolTypes";

/**
 * The order of the keys is the order of the parts on the sheet. The "fun" tier has no title, so
 * its tools don't appear there.
 */
const TITLES = { core: "今晚主线", sleep: "入睡陪伴", creative: "创意玩法" } as const;

export interface ToolTierSection {
  title: string;
  tools: CreativeTool[];
}

/** The tool sheet, part by part. */
export const toolTierSections = (): ToolTierSection[] =>
  Object.entries(TITLES)
    .map(([key, title]) => ({ title, tools: creativeTools().filter(({ tier }) => tier === key) }))
    .filter(({ tools }) => tools.length > 0);

/**
 * Keeps the order of creativeTools(); the empty array makes flatMap drop a tool of another tier.
 */
const toolIdsOfTier = (wanted: ToolWords["tier"]): string[] =>
  creativeTools().flatMap(({ id, tier }) => (tier === wanted ? id : []));

/** The places on the circle of tools; one whose tool can't be opened stays empty. */
export const radialToolIds = (): string[] => [...toolIdsOfTier("core"), "dream_painter"];

/**
 * Ids in the order in which they are offered. One that isn't available may stand here, since
 * getDefaultQuickToolIds filters it out.
 */
const NIGHT = ["bedtime_story", "meditation", "bedtime_ritual", "reverse_alarm", "dream_standin"];
const WAKING = ["dream_recorder", "dream_interpret", "dream_standin", "dream_series", "bedtime_story"];
const PHASE_TOOLS: Partial<Record<CircadianPhase, readonly string[]>> = {
  guarding: NIGHT,
  standing_watch: NIGHT,
  dreaming: WAKING,
  rising: WAKING,
};

/** The tools that suit Velmo's hour. */
export const getDefaultQuickToolIds = (phase: CircadianPhase): string[] =>
  (PHASE_TOOLS[phase] ?? toolIdsOfTier("core")).filter(isToolAvailable);

/**
 * An id without a tool is shown as it is.
 */
export const getQuickToolLabel = (toolId: string): string => getCreativeTool(toolId)?.shortName ?? toolId;

const PHASE_LABELS: Readonly<Record<string, string>> = { bedtime_story: "Velmo还没睡着" };

export const getPhaseQuickTools = (phase: CircadianPhase): { id: string; label: string }[] =>
  getDefaultQuickToolIds(phase).map((id) => ({ id, label: PHASE_LABELS[id] ?? getQuickToolLabel(id) }));
