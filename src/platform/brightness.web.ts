/*
 * Dims the simulated screen; null in place of a level restores it.
 */
import { phone } from "@simulator/phone";

export const dimScreen = async (level: number): Promise<void> => phone.screen.dim(level);
export const restoreScreen = async (): Promise<void> => phone.screen.dim(null);
