import { markRewarded, type SleepMonitorSession } from "@/features/sound/sleepMonitor";
import { earnEnergy } from "@/features/user/energy/energyAccount";
import { apiClaimReward, shouldUseServerLedger } from "@/features/user/energy/energyClient";
import { earnedAt, getEnergyAccount, loadEnergyState } from "@/features/user/energy/energyStore";
import { formatEnergyFull } from "@/features/user/energy/formatEnergy";

const DESCRIPTION = "完成睡眠监测报告";
const TYPE = "sleep_monitor";
const OFFLINE = "暂时连不上服务器，奖励还在，稍后再领";
const FULL = "今天的能量已经满了";

/** What was credited, nothing of what had been paid before; or why it can't be paid now. */
async function pay(amount: number, sourceId: string): Promise<number | string> {
  if (await shouldUseServerLedger()) {
    return (await apiClaimReward(TYPE, sourceId, amount, DESCRIPTION))?.earned ?? OFFLINE;
  }
  const claim = { claimType: TYPE, sourceId };
  await loadEnergyState();
  const { totalEarned } = getEnergyAccount();
  const account = await earnEnergy(amount, DESCRIPTION, claim);
  return earnedAt(claim) === undefined ? FULL : account.totalEarned - totalEarned;
}

/** Each night pays once, whichever phone or start of the app asks. Answers what to tell the user. */
export async function claimNightReward({ id, startTime }: SleepMonitorSession, amount: number): Promise<string> {
  const earned = await pay(amount, `monitor:${Date.parse(startTime)}`).catch(() => OFFLINE);
  if (typeof earned === "string") return earned;
  await markRewarded(id);
  if (earned <= 0) return "这晚的奖励已经到账了";
  return `获得 ${formatEnergyFull(earned)} 能量奖励，感谢分享睡眠数据~`;
}
