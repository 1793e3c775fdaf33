import { clampMeditationDuration, DURATION_OPTIONS } from "./breathTimeline";
import type { MeditationConfig, PillowTarget } from "./types";

const lampOf = (minutes: number): MeditationConfig => ({
  play: "lamp",
  durationMinutes: clampMeditationDuration(minutes),
  voice: true,
  haptic: true,
});

const trimmed = (value: unknown): string => (typeof value === "string" ? value.trim() : "");

function readPillow(value: unknown): PillowTarget | undefined {
  const { sn, productKey, deviceName } = (value ?? {}) as Record<keyof PillowTarget, unknown>;
  if (!trimmed(sn) || productKey !== "qel_ip") return undefined;
  return { sn: trimmed(sn), productKey, deviceName: trimmed(deviceName) || "智能枕" };
}

function parseText(text: string): MeditationConfig {
  if (text === "scan") return { ...lampOf(5), play: "scan" };
  return lampOf(DURATION_OPTIONS.find((minutes) => minutes === Number(text)) ?? 5);
}

/** Cards, agents and older messages start a session in different words; each gives one that can run. */
export function parseMeditationSubmit(submitted: unknown): MeditationConfig {
  if (typeof submitted === "number" && Number.isFinite(submitted)) return lampOf(submitted);
  if (typeof submitted === "string") return parseText(submitted);
  if (typeof submitted !== "object" || submitted === null) return lampOf(5);

  const { play, durationMinutes, voice, haptic, pillow, pillowTarget } = submitted as Record<string, unknown>;
  const config: MeditationConfig = {
    play: play === "scan" ? "scan" : "lamp",
    durationMinutes: clampMeditationDuration(Number(durationMinutes) || 5),
    voice: voice !== false,
    haptic: haptic !== false,
  };
  const target = pillow === true && config.play === "lamp" ? readPillow(pillowTarget) : undefined;
  return target ? { ...config, pillow: true, pillowTarget: target } : config;
}
