import { createSerialQueue } from "@/core/async";
import type { JsonRecord } from "@/core/read";
import { listQelHardwareCandidates } from "@/features/nights/beds/qel/hardware";
import { invokeIotCommand } from "@/features/nights/beds/qel/iotApi";
import type { BreathPhase } from "./breathTimeline";
import type { PillowTarget } from "./types";

export const PILLOW_BREATH_LOW_PA = 1500;
export const PILLOW_BREATH_HIGH_PA = 3200;
const AIR_CELLS = [0, 1];

export const pillowBreathPressure = (phase: BreathPhase | "settle"): number =>
  phase === "inhale" || phase === "hold" ? PILLOW_BREATH_HIGH_PA : PILLOW_BREATH_LOW_PA;

/** A duration of 0 ends the pillow's own programme. */
export const pillowStopParams = () => ({ sleepStall: 0, duration: 0, sleepLowTime: 8, sleepHeightTime: 8 });

/** One command at a time, in the order of the calls. */
const commands = createSerialQueue();
let currentSn: string | null = null;
let lastPressure: number | null = null;

export async function findSmartPillow(): Promise<PillowTarget | null> {
  const candidates = await listQelHardwareCandidates();
  const pillow = candidates.find(({ productKey }) => productKey === "qel_ip");
  return pillow ? { ...pillow, productKey: "qel_ip" } : null;
}

async function send({ sn, productKey }: PillowTarget, service: string, params: JsonRecord): Promise<boolean> {
  return (await invokeIotCommand(sn, { productKey, service, params })).ok;
}

const stopProgramme = (target: PillowTarget) => send(target, "setAiSleep", pillowStopParams());

async function setCells(target: PillowTarget, pressure: number): Promise<boolean> {
  for (const num of AIR_CELLS) {
    if (!(await send(target, "setPressure", { num, pressure }))) return false;
  }
  lastPressure = pressure;
  return true;
}

/** Level, and ready to breathe. False when the pillow can't be steered. */
export function settlePillowBreath(target: PillowTarget): Promise<boolean> {
  currentSn = target.sn;
  return commands.run(async () => {
    const isStopped = await stopProgramme(target);
    return (await setCells(target, PILLOW_BREATH_LOW_PA)) && isStopped;
  });
}

/** Answers whether the pillow has the phase's pressure. */
export function followPillowBreath(target: PillowTarget, phase: BreathPhase): Promise<boolean> {
  currentSn = target.sn;
  const pressure = pillowBreathPressure(phase);
  return commands.run(() => pressure === lastPressure || setCells(target, pressure));
}

/** Without a target it is the pillow that was steered last. Never fails. */
export async function stopPillowBreath(target?: PillowTarget | null): Promise<void> {
  const sn = target?.sn || currentSn;
  currentSn = null;
  if (!sn) return;
  const pillow: PillowTarget = target?.sn ? target : { sn, productKey: "qel_ip", deviceName: "智能枕" };
  await commands.run(async () => {
    await stopProgramme(pillow);
    await setCells(pillow, PILLOW_BREATH_LOW_PA);
  });
}
