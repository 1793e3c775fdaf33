import { setAchievements } from "./achievements";
import { setDailyTasks } from "./dailyTasks";
import { getDefaultAchievements } from "./defaultAchievements";
import { getDefaultDailyTasks } from "./defaultTasks";

/** What the former account leaves in memory beside the stored ledger, which forgets by itself. */
export function resetEnergyMemory(): void {
  setAchievements(getDefaultAchievements());
  setDailyTasks(getDefaultDailyTasks());
}
