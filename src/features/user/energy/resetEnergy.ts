import { getDefaultAchievements, setAchievements } from "./achievements";
import { setDailyTasks } from "./dailyTasks";
import { getDefaultDailyTasks } from "./defaultTasks";

/** What the former account leaves in memory beside the stored ledger, which forgets by itself. */
export function resetEnergyMemory(): void {
  setAchievements(getDefaultAchievements());
  setDailyTasks(getDefaultDailyTasks());
}
