import { assessDanger } from "@/features/talk/chat/routing/assessDanger";
import { hearDanger } from "@/features/talk/chat/routing/dangerEar";
import { hearWithSecondEar } from "@/features/talk/chat/routing/secondEar";
import type { Reading } from "@/features/talk/safety/types";
import { isApiEnabled } from "@/features/user/account/apiConfig";
import { getApiSubjectType } from "@/features/user/account/session";
import { alert } from "@/platform/alert";
import { holdsForHelp } from "../feed/ear";

/**
 * As with all that is written to others: help comes first, and the next press sends. But who wants to end his life now gets no
 * poem of it, and no stranger reads of it in an echo.
 */
export function mayTellStrangers(text: string, reading: Reading): boolean {
  const danger = assessDanger(text, reading);
  const isGoodbye = danger?.reason === "self_harm" && danger.urgency === "urgent";
  return isGoodbye ? !hearDanger(text, reading) : !holdsForHelp(text, reading);
}

/** The dream in which the second ear heard something. */
let heard = "";

/** Asked while the poem is written, which is then dropped: once, for the next press sends. */
export async function isDreamHeard(dream: string): Promise<boolean> {
  if (heard === dream || !(await hearWithSecondEar(dream, "dream"))) return false;
  heard = dream;
  return true;
}

/** The sea takes and gives only to who is logged in. Whether his login is over the server says, not the phone's clock. */
export async function maySail(onRequireLogin: () => void): Promise<boolean> {
  if (!isApiEnabled()) return true;
  if ((await getApiSubjectType()) === "user") return true;
  alert("请先登录", "漂流瓶需要登录后才能投递和拾取，请重新登录后再试。", [
    { text: "取消", style: "cancel" },
    { text: "去登录", onPress: onRequireLogin },
  ]);
  return false;
}
