import type { SmashCounts } from "../rules/types";

/** Monsters that the user often smashes settle on the gardens more often. */
// TODO(pressure): loadPressureSmashCounts, and none when it fails
export const loadSmashCounts = async (): Promise<SmashCounts> => ({});
