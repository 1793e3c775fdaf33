/*
 * Offers rows that reset tonight's ritual, draw a chosen or the next act, and reset the pressure
 * room. The ritual's rows change the session first and then confirm with its store that it can be
 * written, so a dialog of success follows only a kept change. The row for the next act walks
 * through the list of acts with a counter that outlives the page.
 */
import { resetPressureSmashTonightForDebug } from "@/features/play/pressure/smashRecord";
import { listNightRitualActs } from "@/features/play/ritual/acts/acts";
import { debugJumpChapter7ToEvent, resetChapter7SessionForDebug } from "@/features/play/ritual/tonight/debug";
import { chapter7Session } from "@/features/play/ritual/tonight/session";
import { Eraser, Mail, Sparkles } from "@/ui/lineIcons";
import { type DevRow, expectKept, type Outcome, orFail } from "./table";

/** How many jumps there were; the count goes on when the page opens again. */
let jumps = 0;

async function handleResetChapter7(): Promise<Outcome> {
  await resetChapter7SessionForDebug();
  await expectKept(chapter7Session);
  return ["入夜仪式已重置", "今晚三步会话已清零，可从头进入今夜。"];
}

async function handleJumpChapter7E02(): Promise<Outcome> {
  await debugJumpChapter7ToEvent("E02");
  await expectKept(chapter7Session);
  const message = "打开入夜仪式会停在「今夜抽中 · 回信台」。调试种子已切到夜邮种；空园后再写六态会用它。";
  return ["已抽中回信台", message];
}

async function handleJumpNextRitual(): Promise<Outcome> {
  const acts = listNightRitualActs();
  // The count rises before anything is written, so a failed jump is skipped and not repeated. With
  // 28 acts, a count of 27 takes the last and 28 wraps to index 0.
  const act = acts[jumps++ % acts.length];
  // With an empty list the remainder is NaN and the lookup gives undefined; throwing turns that
  // into the section's toast.
  if (!act) throw new Error("no acts");
  const { eventId, name, seedName } = act;
  await debugJumpChapter7ToEvent(eventId);
  await expectKept(chapter7Session);
  const seed = `调试种子已切到「${seedName}」；若园里已种别的，写六态仍跟园里最新那株。`;
  return [`已抽中${name}`, `打开入夜仪式会停在「${name}」。${seed}再点一次切下一幕。`];
}

async function handleResetPressureSmash(): Promise<Outcome> {
  // The answer tells whether the reset was kept, so false is enough to fail here.
  orFail(await resetPressureSmashTonightForDebug());
  return ["粉碎室已重置", "今晚会话与粉碎奖励领取状态已清零。"];
}

export const ritualRows: readonly DevRow[] = [
  {
    Icon: Eraser,
    title: "重置入夜仪式今夜",
    caption: "清零三步会话（intro→得种）",
    destructive: true,
    act: handleResetChapter7,
  },
  {
    Icon: Mail,
    title: "强制抽中回信台",
    caption: "入夜仪式跳到 E02，并切调试种子为夜邮种",
    act: handleJumpChapter7E02,
  },
  {
    Icon: Sparkles,
    title: "强制抽中下一幕仪式",
    caption: "按 E03→E30 轮换抽签，并切调试种子到该幕",
    act: handleJumpNextRitual,
  },
  {
    Icon: Eraser,
    title: "重置压力粉碎室",
    caption: "清零今晚会话与 +3 SE 领取状态",
    destructive: true,
    act: handleResetPressureSmash,
  },
];
