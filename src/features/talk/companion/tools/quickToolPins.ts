/*
 * Keeps the tools a user has opened, newest first, and joins them with the tools that suit Velmo's
 * hour. Both pinning and loading go through one merge, which removes doubles and holds the list to
 * its limit.
 */
import { asListOf, asText } from "@/core/read";
import { createStoredState } from "@/core/storedState";
import type { CircadianPhase } from "@/features/mind/velmo/persona/circadian";
import { isToolAvailable } from "@/features/talk/creativeTools/creativeTools";
import { getDefaultQuickToolIds } from "@/features/talk/creativeTools/toolTiers";
import { kv } from "@/platform/kv";

const MOST = 10;

const pins = createStoredState<string[]>({
  key: "@velmo_companion_quick_tools",
  storage: kv,
  follows: "account",
  empty: () => [],
  decode: (stored) => asListOf(stored, asText),
});

/**
 * A Set keeps the first place of a double, so the order of the arguments decides: ["a", "b"] and
 * ["c", "a"] give a, b, c. Whatever passes the limit falls off the end.
 */
export const mergeQuickToolIds = (first: readonly string[], then: readonly string[]): string[] =>
  [...new Set([...first, ...then])].slice(0, MOST);

/**
 * An unavailable tool leaves the order alone; the result is a new array in either case.
 */
export const pinQuickTool = (ids: readonly string[], toolId: string): string[] =>
  isToolAvailable(toolId) ? mergeQuickToolIds([toolId], ids) : [...ids];

/** The tools of Velmo's hour, and behind them what the user opened before. */
export const loadPinnedQuickTools = async (phase: CircadianPhase): Promise<string[]> =>
  mergeQuickToolIds(getDefaultQuickToolIds(phase), await pins.load());

export const pinToolToQuickBar = (toolId: string): Promise<boolean> => pins.change((ids) => pinQuickTool(ids, toolId));
