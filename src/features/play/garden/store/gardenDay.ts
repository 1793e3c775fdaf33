import { gardenDay } from "@/core/days";
import { recordAtlasStageSeen } from "@/features/mind/seeds/atlas";
import type { SeenStage } from "@/features/mind/seeds/types";
import { getLastNightDate } from "@/features/nights/sleep/lastNight";
import { loadPressureSmashCounts } from "@/features/play/pressure/smashRecord";
import { captureApiUserSession } from "@/features/user/account/captures";
import { ledgerOwner } from "@/features/user/energy/serverLedger";
import { type GardenNight, openGardenDay } from "../rules/feeding";
import { localClassmateRoster } from "../rules/help";
import type { DreamGardenState, NourishResult, Vigor } from "../rules/types";
import { dreamGarden } from "./dreamGarden";
import { apiFetchGardenHelp } from "./gardenApi";
import { rollInboundHelpForDay, syncInboundHelpersFromServer } from "./inboundHelp";
import { forcePublishGardenSnapshot, publishGardenSnapshot, syncOwnGardenFromServer } from "./upload";

const STAGE_SEEN: Record<Vigor, SeenStage> = { bloom: "ready", half: "half", bud: "sprout" };

/** Begins the garden's day on the phone alone, and at once. Answers whether anything was due. */
async function openDay(night: GardenNight): Promise<boolean> {
  const [smashCounts] = await Promise.all([loadPressureSmashCounts(), dreamGarden.load()]);
  // A garden that can't be read just now is fed when it can.
  if (!dreamGarden.isLoaded()) return false;
  const before = dreamGarden.get();
  void dreamGarden.change((state) => openGardenDay(state, night, gardenDay(), smashCounts));
  const { plants } = dreamGarden.get();
  if (dreamGarden.get() === before) return false;
  for (const plant of plants) {
    if (!before.plants.includes(plant)) void recordAtlasStageSeen(plant.seedId, STAGE_SEEN[plant.vigor]);
  }
  return true;
}

async function helpFromClassmates(): Promise<void> {
  const { pests } = dreamGarden.get();
  const help = await rollInboundHelpForDay(pests, localClassmateRoster());
  const gone = pests.filter((pest) => !help.pests.includes(pest));
  if (!gone.length) return;
  await dreamGarden.change((state) => ({ ...state, pests: state.pests.filter((pest) => !gone.includes(pest)) }));
}

/**
 * What others did to the garden today. With a server that is slow or silent the garden stays as the phone knows it: whoever
 * waits for this sees nothing else meanwhile.
 */
export async function settleGarden(night: GardenNight): Promise<void> {
  // A guest's garden is on his phone alone, like his energy.
  if ((await ledgerOwner()) === null) return helpFromClassmates();
  const session = await captureApiUserSession().catch(() => null);
  const asked = dreamGarden.get();
  if (!session || !(await forcePublishGardenSnapshot())) return;
  // Plants may have come from another phone.
  if (await openDay(night)) publishGardenSnapshot();
  await syncOwnGardenFromServer(asked, session);
  const help = await apiFetchGardenHelp(session);
  if (help) await syncInboundHelpersFromServer(help.helpers, typeof help.day === "string" ? help.day : undefined);
}

/**
 * At every look at the garden, once the night's data are there: last night feeds it, and the day's pests come. Answers the
 * garden as the phone has it; `dreamGarden` tells what the server adds.
 */
export async function ensureGardenNourishedToday(
  nourish: NourishResult,
  nightDate = getLastNightDate(),
): Promise<DreamGardenState> {
  const night = { nourish, nightDate };
  await openDay(night);
  void settleGarden(night);
  return dreamGarden.get();
}
