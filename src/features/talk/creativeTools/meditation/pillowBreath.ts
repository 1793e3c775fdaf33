import { createSerialQueue, wait } from "@/core/async";
import type { JsonRecord } from "@/core/read";
import { captureMemoryScope, isMemoryScopeCurrent } from "@/features/mind/memory/memoryScope";
import { listQelHardwareCandidates } from "@/features/nights/beds/qel/hardware";
import { invokeIotCommand } from "@/features/nights/beds/qel/iotApi";
import type { BreathPhase } from "./breathTimeline";
import type { PillowTarget } from "./types";

export const PILLOW_BREATH_LOW_PA = 1500;
export const PILLOW_BREATH_HIGH_PA = 3200;
const AIR_CELLS = [0, 1];
const FIRST_PAUSE_MS = 2000;
const LONGEST_PAUSE_MS = 60_000;
/** The tries after half a minute, and after an hour. */
const TELLING_TRY = 5;
const LAST_TRY = 60;

export const pillowBreathPressure = (phase: BreathPhase | "settle"): number =>
  phase === "inhale" || phase === "hold" ? PILLOW_BREATH_HIGH_PA : PILLOW_BREATH_LOW_PA;

/** A duration of 0 ends the pillow's own programme. */
export const pillowStopParams = () => ({ sleepStall: 0, duration: 0, sleepLowTime: 8, sleepHeightTime: 8 });

/** One command at a time, in the order of the calls. */
const commands = createSerialQueue();
let currentSn: string | null = null;
/** Raised by every call: what is still being repeated gives way to it. */
let calls = 0;
/** The pressure of the pillow's sides; null while nobody knows it. */
let lastPressure: number | null = null;
/** The pillow was told to rise, and has not answered since that it lies low again. */
let isRaised = false;
export const isPillowRaised = (): boolean => isRaised;

export async function findSmartPillow(): Promise<PillowTarget | null> {
  const candidates = await listQelHardwareCandidates();
  const pillow = candidates.find(({ productKey }) => productKey === "qel_ip");
  return pillow ? { ...pillow, productKey: "qel_ip" } : null;
}

async function send({ sn, productKey }: PillowTarget, service: string, params: JsonRecord): Promise<boolean> {
  return (await invokeIotCommand(sn, { productKey, service, params })).ok;
}

const stopProgramme = (target: PillowTarget) => send(target, "setAiSleep", pillowStopParams());

/** No side is pumped up without the other, but each is let down for itself. */
async function setCells(target: PillowTarget, pressure: number): Promise<boolean> {
  const isRise = pressure > PILLOW_BREATH_LOW_PA;
  isRaised ||= isRise;
  lastPressure = null;
  let isSet = true;
  for (const num of AIR_CELLS) {
    if (await send(target, "setPressure", { num, pressure })) continue;
    isSet = false;
    if (isRise) break;
  }
  if (!isSet) return false;
  lastPressure = pressure;
  isRaised = isRise;
  return true;
}

/** Makes the pillow level, and ready to breathe. False when the pillow can't be steered. */
export function settlePillowBreath(target: PillowTarget): Promise<boolean> {
  calls += 1;
  currentSn = target.sn;
  return commands.run(async () => {
    const isStopped = await stopProgramme(target);
    return (await setCells(target, PILLOW_BREATH_LOW_PA)) && isStopped;
  });
}

/** Answers whether the pillow has the phase's pressure. */
export function followPillowBreath(target: PillowTarget, phase: BreathPhase): Promise<boolean> {
  calls += 1;
  currentSn = target.sn;
  const pressure = pillowBreathPressure(phase);
  return commands.run(() => pressure === lastPressure || setCells(target, pressure));
}

/**
 * Lets the pillow down; without a target, the one that was steered last. A head lies on it: one that was raised is told
 * again until it answers or breathes anew, and `onMute` hears when it doesn't for long. Never fails.
 */
export async function stopPillowBreath(target?: PillowTarget | null, onMute?: () => void): Promise<void> {
  const sn = target?.sn || currentSn;
  currentSn = null;
  if (!sn) return;
  const pillow: PillowTarget = target?.sn ? target : { sn, productKey: "qel_ip", deviceName: "智能枕" };
  const level = async () => {
    await stopProgramme(pillow);
    return setCells(pillow, PILLOW_BREATH_LOW_PA);
  };
  const scope = captureMemoryScope();
  calls += 1;
  const call = calls;
  let pauseMs = FIRST_PAUSE_MS;
  for (let tries = 1; !(await commands.run(level)) && isRaised && tries < LAST_TRY; tries++) {
    if (tries === TELLING_TRY) onMute?.();
    await wait(pauseMs);
    pauseMs = Math.min(pauseMs * 2, LONGEST_PAUSE_MS);
    if (call !== calls || !isMemoryScopeCurrent(scope)) return;
  }
}
