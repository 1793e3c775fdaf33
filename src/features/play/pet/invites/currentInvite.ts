import { gardenDay } from "@/core/days";
import { willKeepQuiet } from "@/core/quiet";
import { getDiaryEntrySync } from "@/features/mind/cbti/store/planStore";
import { getPlanMode } from "@/features/mind/cbti/usePlanMode";
import { getInventoryTotalSync, loadSeedInventory } from "@/features/mind/seeds/bag";
import { buildConsumptionSleepState } from "@/features/nights/sleep/consumptionState";
import { getLastNightDate } from "@/features/nights/sleep/lastNight";
import { hasMorningCheckInToday } from "@/features/nights/sleep/morningCheckIn";
import { getRecentSleepNights, loadSleepNights } from "@/features/nights/sleep/nightStore";
import { GARDEN_DAILY_HARVEST_CAP } from "@/features/play/garden/rules/constants";
import { openGardenDay } from "@/features/play/garden/rules/feeding";
import { canHarvestPlant, nourishOfNight } from "@/features/play/garden/rules/nourish";
import { isPlotInfested } from "@/features/play/garden/rules/pests";
import { emptyPlotCount } from "@/features/play/garden/rules/plots";
import type { DreamGardenState } from "@/features/play/garden/rules/types";
import { dreamGarden, earnedOn } from "@/features/play/garden/store/dreamGarden";
import { getTonightStep, loadTonight } from "@/features/play/ritual/tonight/standing";
import { hasUnreadNews, loadInbox } from "@/features/user/notifications/inbox";
import { isPastBedTime, isPlanModeOn } from "@/features/user/planMode/planPolicy";
import { lastNightScore } from "../lastNightScore";
import { type PetInvite, type PetInviteContext, resolvePetInvite } from "./rules";

const isWithering = ({ plants }: DreamGardenState) => plants.some(({ wither }) => wither > 0);

/** The garden as the user will find it: last night has fed it by then, though he hasn't looked yet. */
function gardenToday() {
  const nightDate = getLastNightDate();
  const nourish = nourishOfNight(buildConsumptionSleepState(nightDate), getPlanMode());
  const today = gardenDay();
  const left = dreamGarden.get();
  const garden = openGardenDay(left, { nourish, nightDate }, today, {});
  const { plants } = garden;
  // Which pests come today is drawn at the first look at the garden.
  const pests = left.pestSpawnDay === today ? left.pests : [];
  const isRipe = (plant: (typeof plants)[number]) => {
    const infested = isPlotInfested(pests, plant.plotIndex);
    return plant.wither <= 0 && canHarvestPlant(plant, nourish.canHarvest, { today, infested }).ok;
  };
  return {
    canHarvest: earnedOn(garden, today) < GARDEN_DAILY_HARVEST_CAP && plants.some(isRipe),
    // In the morning last night may still be on its way: no plant is mourned for that.
    hasWither: isWithering(left) && isWithering(garden),
    emptyPlots: emptyPlotCount(garden),
  };
}

/** A device has told a whole week of nights, and the user none of them: he has been asked often enough. */
function leavesItToDevice(): boolean {
  const week = getRecentSleepNights(7);
  return week.length === 7 && week.every(({ checkInAt }) => !checkInAt);
}

const isMorningToldOf = () =>
  hasMorningCheckInToday() ||
  leavesItToDevice() ||
  // In the sleep programme the diary asks instead, and may be written after it, too.
  isPlanModeOn(getPlanMode()) ||
  getDiaryEntrySync(getLastNightDate()) !== null;

export async function collectPetInviteContext(now = Date.now()): Promise<PetInviteContext> {
  await Promise.all([loadTonight(), loadSeedInventory(), loadInbox(), loadSleepNights()]);
  const score = lastNightScore();
  return {
    now,
    chapter7Step: getTonightStep(),
    ...gardenToday(),
    unusedSeedCount: getInventoryTotalSync(),
    morningCheckInDone: isMorningToldOf(),
    ...(score && { lastNightScore: score }),
    hasUnreadInbox: hasUnreadNews(),
  };
}

/**
 * The invitation of the moment; none after an alarm, or at night in the sleep programme: who is up then is invited to
 * nothing but to talk.
 */
export async function readCurrentPetInvite(now = Date.now()): Promise<PetInvite | null> {
  if ((await willKeepQuiet()) || isPastBedTime(getPlanMode(), now)) return null;
  return resolvePetInvite(await collectPetInviteContext(now));
}
