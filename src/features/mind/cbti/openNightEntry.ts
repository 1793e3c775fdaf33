import { getLastNightDate } from "@/features/nights/sleep/lastNight";
import { openPage, type Pages } from "@/ui/pages";
import { openCbti } from "./openCbti";
import { getDiaryEntrySync } from "./store/planStore";
import { getPlanMode } from "./usePlanMode";

export const hasNightDiary = (nightDate = getLastNightDate()): boolean =>
  getPlanMode().level !== "off" && getDiaryEntrySync(nightDate) !== null;

/** Opens the form for a night. One that has a diary is corrected there, or the app would tell it in two ways. */
export function openNightEntry(told: Pages["sleepEntry"] = {}): void {
  const { nightDate = getLastNightDate() } = told;
  if (hasNightDiary(nightDate)) openCbti({ kind: "diary", nightDate });
  else openPage("sleepEntry", told);
}
