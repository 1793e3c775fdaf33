import { createSerialQueue } from "@/core/async";
import { createEmitter } from "@/core/emitter";
import { createLog } from "@/core/log";
import { localClock, MINUTE_MS } from "@/core/time";
import { spendEnergy } from "@/features/user/energy/energyAccount";
import { isDaytimePeekWindow } from "./petConfig";

export const FORCED_WAKE_COST = 5;
export const FORCED_WAKE_DURATION_MS = 10 * MINUTE_MS;
export const getForcedWakeDurationMinutes = (): number => FORCED_WAKE_DURATION_MS / MINUTE_MS;
/** The timer fires a little late, so that whoever hears of the end finds Velmo asleep. */
const TIMER_MARGIN_MS = 50;

export interface ForceWakeResult {
  ok: boolean;
  /** For a toast. */
  message: string;
  alreadyAwake?: boolean;
}

const log = createLog("forced-wake");
const changes = createEmitter();
const attempts = createSerialQueue();
let awakeUntil = 0;
let timer: ReturnType<typeof setTimeout> | undefined;

/** Called when a forced wake starts and when it ends. */
export const subscribeForceWake = changes.subscribe;

function fallAsleep(): void {
  awakeUntil = 0;
  changes.emit();
}

export function getForceWakeRemainingMs(): number {
  if (awakeUntil > 0 && awakeUntil <= Date.now()) fallAsleep();
  return awakeUntil && awakeUntil - Date.now();
}

export const isForceAwake = (): boolean => getForceWakeRemainingMs() > 0;

export function canOfferForcedWake(): boolean {
  const { hour } = localClock();
  return isDaytimePeekWindow() || (!isForceAwake() && hour >= 7 && hour < 19);
}

async function pay(): Promise<boolean> {
  try {
    const { success } = await spendEnergy(FORCED_WAKE_COST, "唤醒Velmo", `force_wake:${Date.now()}`);
    return success;
  } catch (failure) {
    log.warn("the energy could not be spent", failure);
    return false;
  }
}

async function wake(): Promise<ForceWakeResult> {
  const remaining = getForceWakeRemainingMs();
  if (remaining > 0) {
    const minutes = Math.ceil(remaining / MINUTE_MS);
    return { ok: true, alreadyAwake: true, message: `Velmo还在半梦半醒…大约 ${minutes} 分钟后又会睡着` };
  }
  if (!(await pay())) return { ok: false, message: `能量不足，轻轻唤醒需要 ${FORCED_WAKE_COST} 点` };
  awakeUntil = Date.now() + FORCED_WAKE_DURATION_MS;
  clearTimeout(timer);
  timer = setTimeout(fallAsleep, FORCED_WAKE_DURATION_MS + TIMER_MARGIN_MS);
  changes.emit();
  const minutes = getForcedWakeDurationMinutes();
  return { ok: true, message: `Velmo被摇醒了（-${FORCED_WAKE_COST}⚡），${minutes} 分钟后会再睡过去` };
}

/** Wakes Velmo out of its hours for energy. Attempts wait for each other, so that nobody pays twice for one wake. */
export const tryForceWake = (): Promise<ForceWakeResult> => attempts.run(wake);
