import { getLastNightDate } from "@/features/nights/sleep/lastNight";
import { formatNightDateLabel } from "@/features/nights/sleep/nightDate";
import type { NightDate } from "@/features/nights/sleep/types";

export const isLastNight = (nightDate: NightDate): boolean => nightDate === getLastNightDate();

/** Only last night is called so; an older one goes by its date. */
export const nightName = (nightDate: NightDate, lastNight: NightDate, last = "昨夜"): string =>
  nightDate === lastNight ? last : `${formatNightDateLabel(nightDate)}那晚`;
