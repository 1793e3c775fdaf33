import { createSerialQueue } from "@/core/async";
import { createEmitter } from "@/core/emitter";
import { asNumber } from "@/core/read";
import { createStoredState } from "@/core/storedState";
import { localClock, MINUTE_MS } from "@/core/time";
import { spendEnergy } from "@/features/user/energy/energyAccount";
import { kv } from "@/platform/kv";
import { isDaytimePeekWindow } from "./petConfig";

export const FORCED_WAKE_COST = 5;
export const FORCED_WAKE_DURATION_MS = 10 * MINUTE_MS;
export const TOO_LITTLE_ENERGY = `能量不足，轻轻唤醒需要 ${FORCED_WAKE_COST} 点`;
export const getForcedWakeDurationMinutes = (): number => FORCED_WAKE_DURATION_MS / MINUTE_MS;
/** The timer fires a little late, so that whoever hears of the end finds Velmo asleep. */
const TIMER_MARGIN_MS = 50;

export interface ForceWakeResult {
  ok: boolean;
  /** What a toast says. */
  message: string;
  alreadyAwake?: boolean;
}

/** When the payment was begun that nobody has answered yet; 0 without one. It may be paid: the next wake goes on with it. */
const unanswered = createStoredState<number>({
  key: "@velmo_forced_wake_payment",
  storage: kv,
  follows: "account",
  empty: () => 0,
  decode: asNumber,
});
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

/** Pays for the wake; answers why it is not paid. */
async function pay(): Promise<string | undefined> {
  await unanswered.load();
  const begun = unanswered.get() || Date.now();
  await unanswered.change(() => begun);
  const { success, isUnanswered } = await spendEnergy(FORCED_WAKE_COST, "唤醒Velmo", `force_wake:${begun}`);
  if (isUnanswered) return "网络没连上，Velmo还睡着。稍后再叫，不会多扣";
  await unanswered.change(() => 0);
  return success ? undefined : TOO_LITTLE_ENERGY;
}

async function wake(): Promise<ForceWakeResult> {
  const remaining = getForceWakeRemainingMs();
  if (remaining > 0) {
    const minutes = Math.ceil(remaining / MINUTE_MS);
    return { ok: true, alreadyAwake: true, message: `Velmo还在半梦半醒…大约 ${minutes} 分钟后又会睡着` };
  }
  const refusal = await pay();
  if (refusal) return { ok: false, message: refusal };
  awakeUntil = Date.now() + FORCED_WAKE_DURATION_MS;
  clearTimeout(timer);
  timer = setTimeout(fallAsleep, FORCED_WAKE_DURATION_MS + TIMER_MARGIN_MS);
  changes.emit();
  const minutes = getForcedWakeDurationMinutes();
  return { ok: true, message: `Velmo被摇醒了（-${FORCED_WAKE_COST}⚡），${minutes} 分钟后会再睡过去` };
}

/** Wakes Velmo out of its hours for energy. Attempts wait for each other, so that nobody pays twice for one wake. */
export const tryForceWake = (): Promise<ForceWakeResult> => attempts.run(wake);
