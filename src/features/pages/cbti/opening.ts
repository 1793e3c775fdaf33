import { wait } from "@/core/async";
import { openCbti } from "@/features/mind/cbti/openCbti";
import { getCbtiStateSync, refreshCbti } from "@/features/mind/cbti/store/planStore";
import type { CbtiOpenIntent } from "@/features/mind/cbti/types";
import { getPlanMode } from "@/features/mind/cbti/usePlanMode";
import { fetchEnergyAccount } from "@/features/user/energy/energyClient";
import { askForNotificationsOnce } from "@/features/user/notifications/permission";
import { openPage, showToast } from "@/ui";
import { closePage } from "@/ui/pages";
import { type Surface, surfaceFor } from "./surfaces";

/** Longer nobody waits for a page that he has asked for. */
const ASK_MS = 2000;
/** The sheet must be gone before the phone puts its question there. */
const SLIDE_MS = 800;

function toastSaved(message: string, energy: number): void {
  showToast(energy > 0 ? `${message} 梦能量 +${energy}` : message);
  // The programme's server has paid the energy.
  if (energy > 0) void fetchEnergyAccount();
}

export function showSurface(surface: Surface): void {
  if (surface.name === "join") openPage("cbtiJoin", { onJoined: welcome });
  else if (surface.name === "manage") openPage("cbtiManage");
  else if (surface.name === "review") openPage("cbtiReview");
  else if (surface.name === "diary") openPage("cbtiDiary", { nightDate: surface.nightDate, onSaved: toastSaved });
  else if (surface.name === "questionnaire") openPage("cbtiQuestionnaire", { phase: surface.phase });
  else if (surface.name === "night")
    openPage("cbtiNight", { startBreathing: surface.startBreathing, onOpenChat: openChat });
}

function openChat(): void {
  closePage("cbtiNight");
  openPage("companion");
}

export const openLessons = (): void =>
  openPage("cbtiLessons", {
    onAction(intent) {
      closePage("cbtiLessons");
      openCbti(intent);
    },
  });

async function welcome(): Promise<void> {
  closePage("cbtiJoin");
  openPage("home");
  showToast("已加入计划，这周先照常睡，记下来就好");
  await wait(SLIDE_MS);
  // Without notices nobody reminds the user of his diary.
  await askForNotificationsOnce().catch(() => undefined);
}

/** On a new phone the plan may run already: nobody who follows it is asked to join. */
async function knowPlan(): Promise<void> {
  if (!getCbtiStateSync().current) await Promise.race([refreshCbti(), wait(ASK_MS)]).catch(() => undefined);
}

/** Opens what any screen has asked for. */
export async function answerIntent(intent: CbtiOpenIntent): Promise<void> {
  await knowPlan();
  const surface = surfaceFor(intent, getCbtiStateSync().current, getPlanMode());
  if (surface) showSurface(surface);
}
