import { useRef, useState } from "react";
import { alone } from "@/core/async";
import { gardenDay } from "@/core/days";
import { captureMemoryScope, isMemoryScopeCurrent } from "@/features/mind/memory/memoryScope";
import { unlockAtlasSeeds } from "@/features/mind/seeds/atlas";
import { inventoryEntries, loadSeedInventory } from "@/features/mind/seeds/bag";
import { NIGHT_EVENT_E01 } from "@/features/mind/seeds/events";
import { pulse } from "@/platform/haptics";
import { showToast } from "@/ui";
import type { NourishResult } from "../rules/types";
import { harvestPlant, plantFromInventory, removePlant, smashOwnPest } from "../store/deeds";
import { dreamGarden, earnedOn } from "../store/dreamGarden";

/** How long the dew takes to reach the day's yield. */
const LANDING_MS = 380;

/** Dew on its way from a plant into the day's yield. */
export interface HarvestFx {
  id: string;
  plotIndex: number;
  /** What the day had brought before. */
  yieldBefore: number;
  /** Nothing until the garden has answered. */
  earned?: number;
  /** The dew has arrived: from then on plant and yield show it. */
  hasLanded?: true;
}

/** Whatever lies in the bag or grows has its page in the atlas: all in one change. */
export async function noteKindsInAtlas(): Promise<void> {
  const scope = captureMemoryScope();
  const bag = inventoryEntries(await loadSeedInventory());
  if (!isMemoryScopeCurrent(scope)) return;
  const { seedId: sealBottle, name: sourceEvent } = NIGHT_EVENT_E01;
  await unlockAtlasSeeds([
    ...bag.map(({ seedId }) => (seedId === sealBottle ? { seedId, sourceEvent } : { seedId })),
    ...dreamGarden.get().plants.map(({ seedId }) => ({ seedId })),
  ]);
}

const SOW_REFUSALS: Readonly<Record<string, string>> = {
  insufficient: "这颗种子不够了",
  garden_full: "花园已满 · 先移除作物腾坑",
};

/** What the user does to his garden, and what he is told of it. */
export function useGardenDeeds(nourish: NourishResult) {
  const [fx, setFx] = useState<HarvestFx | null>(null);
  const [isBusy, setBusy] = useState(false);
  const working = useRef(false);

  const oneAtATime = (work: () => Promise<void>) =>
    alone(working, setBusy, async () => {
      await work();
      void noteKindsInAtlas();
    });

  const harvest = (plotIndex: number) =>
    oneAtATime(async () => {
      const scope = captureMemoryScope();
      const day = gardenDay();
      const asked = {
        id: `harvest_${plotIndex}_${Date.now()}`,
        plotIndex,
        yieldBefore: earnedOn(dreamGarden.get(), day),
      };
      setFx(asked);
      const { ok, earned, reason } = await harvestPlant(plotIndex, nourish);
      if (!isMemoryScopeCurrent(scope)) return;
      if (!ok || !earned) {
        setFx(null);
        return showToast(reason === "capped" ? "今日园收已达上限" : "这株暂时采不到露");
      }
      setFx({ ...asked, earned });
      setTimeout(() => setFx((now) => (now?.id === asked.id ? { ...now, hasLanded: true } : now)), LANDING_MS);
      pulse(12);
    });

  const sow = (seedId: string, onSown: () => void) =>
    oneAtATime(async () => {
      const eventId = seedId === NIGHT_EVENT_E01.seedId ? NIGHT_EVENT_E01.id : undefined;
      const sown = await plantFromInventory({ seedId, ...(eventId && { eventId }) });
      if (!sown.ok) return showToast(SOW_REFUSALS[sown.reason] ?? "播种失败，稍后再试");
      onSown();
      showToast(`「${sown.plant.seedLabel}」已种入第 ${sown.plant.plotIndex + 1} 坑`);
    });

  const remove = (plotIndex: number) =>
    oneAtATime(async () => {
      const removed = await removePlant(plotIndex);
      showToast(removed.ok ? `已移除「${removed.plant.seedLabel || "作物"}」· 坑位空出` : "移除失败");
    });

  /** Drives a pest away; answers whether it was still there. */
  async function smash(pestId: string): Promise<boolean> {
    const { ok } = await smashOwnPest(pestId);
    showToast(ok ? "压力散开了 · 苗缓过来了" : "这只已经散了");
    void noteKindsInAtlas();
    return ok;
  }

  return { fx, isBusy, harvest, sow, remove, smash, endFx: () => setFx(null) };
}
