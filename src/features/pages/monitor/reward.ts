import { markRewarded, type SleepMonitorSession } from "@/features/sound/sleepMonitor";
import { earnEnergy } from "@/features/user/energy/energyAccount";
import { apiClaimReward, shouldUseServerLedger } from "@/features/user/energy/energyClient";
import { getEnergyAccount, loadEnergyState } from "@/features/user/energy/energyStore";
import { formatEnergyFull } from "@/features/user/energy/formatEnergy";

const DESCRIPTION = "完成睡眠监测报告";
const TYPE = "sleep_monitor";

/** What was credited; null when the server can't be reached. */
async function pay(amount: number, sourceId: string): Promise<number | null> {
  if (await shouldUseServerLedger()) {
    return (await apiClaimReward(TYPE, sourceId, amount, DESCRIPTION))?.earned ?? null;
  }
  await loadEnergyState();
  const { totalEarned } = getEnergyAccount();
  const account = await earnEnergy(amount, DESCRIPTION, { claimType: TYPE, sourceId });
  return account.totalEarned - totalEarned;
}

/** Each night pays once, whichever phone or start of the app asks. Answers what to tell the user. */
export async function claimNightReward({ id, startTime }: SleepMonitorSession, amount: number): Promise<string> {
  const earned = await pay(amount, `monitor:${Date.parse(startTime)}`).catch(() => null);
  if (earned === null) return "暂时连不上服务器，奖励还在，稍后再领";
  if (earned <= 0) return "今天的能量已经满了";
  await markRewarded(id);
  return `获得 ${formatEnergyFull(earned)} 能量奖励，感谢分享睡眠数据~`;
}
