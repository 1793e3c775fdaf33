import { clausesOf } from "@/core/plainText";
import { createScopedValue } from "@/features/mind/memory/memoryScope";
import { asksAny } from "@/features/mind/velmo/content/whatIsMeant";
import type { DangerName } from "@/features/talk/safety/dangers";
import { saysNo, saysWhatItWas } from "@/features/talk/safety/denial";
import { readCorrection } from "@/features/talk/safety/denialOfKind";
import { dangerSince } from "../text/findDanger";
import { alarmToAnswer, wasAlarmedLately } from "./howThingsStand";
import { isHarmlessAlone } from "./worry";

/** How often he has said of this alarm that it is nothing, and whether he has said what it was. */
const refuted = createScopedValue({ since: 0, times: 0, isExplained: false });
const ENOUGH = 2;

const SAID_BEFORE = /都说了|听不懂|没听懂|听岔|我说的?是|开玩笑|虚惊|误会|原来是/;
const explains = (said: string): boolean =>
  saysWhatItWas(said) || SAID_BEFORE.test(said) || readCorrection(said).isNot.length > 0;

/** "好好的 就是脸有点白": something is wrong all the same. */
const IS_UNWELL = /[脸嘴手][^，,。\s]{0,3}[白紫青麻]|晕|吐|发软|喘|烫|疼|血|犯困|没劲|抖|冒头|上来/;

const IS_NOTHING = /没事|没有|不是|真没|好好的|误会/;

/** What he says besides his questions: "没事啦 你晚上吃啥". */
const besidesAsking = (said: string): string =>
  clausesOf(said)
    .filter((clause) => !asksAny(clause))
    .join("，");

/** "哈哈 是猫啦": he says what it was, and nothing else that sounds like a danger. */
export function refutes(said: string): boolean {
  const told = besidesAsking(said);
  // "不抠" refuses her advice, and denies nothing.
  const isNo = explains(told) || (saysNo(told) && IS_NOTHING.test(told));
  return isNo && !IS_UNWELL.test(told) && isHarmlessAlone(said);
}

/** These can be told from what only sounds like them by looking once more; an illness that he plays down, or his own deed, can't. */
export const SEEN_AT_A_GLANCE: readonly DangerName[] = [
  ...(["fire", "gas", "water", "current", "quake", "head", "wound", "bite", "swallowed", "body"] as const),
  ...(["other", "atTheDoor", "followed", "ride"] as const),
];

/**
 * "是我室友", "都说了是室友 没事了": whoever has said so twice is believed, whatever all his words together still sound like. To go on would
 * help nobody, and the way to help stays at hand. Who may want to die may say anything to be left alone.
 */
export function insists(said: string): boolean {
  const { since, reason } = alarmToAnswer();
  const danger = dangerSince(since);
  const mayBeMistaken =
    reason !== "self_harm" && reason !== "overdose" && (!danger || SEEN_AT_A_GLANCE.includes(danger));
  if (!said || !wasAlarmedLately() || !mayBeMistaken || !refutes(said)) return false;
  const before = refuted.get().since === since ? refuted.get() : { times: 0, isExplained: false };
  const isExplained = before.isExplained || explains(besidesAsking(said));
  refuted.set({ since, times: before.times + 1, isExplained });
  return isExplained && before.times + 1 >= ENOUGH;
}
