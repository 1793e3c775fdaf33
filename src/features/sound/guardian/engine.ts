/*
 * Answers restless moments of the night with a short line and counts them for the morning. An
 * event must pass the switch and the confidence limit, then gets either the fixed answer to a sigh
 * or the next line of the list, which the AI may replace. Settings, the place in the list and the
 * log are module variables, so they last only as long as the loaded module. Evaluating logs
 * nothing: the count rests on separate calls of logIntervention.
 */
import { clockText } from "@/core/time";
import { generateGuardianWord } from "@/features/mind/ai/nightTexts";

/** A restless moment of the night. */
export interface SleepInterventionEvent {
  timestamp: number;
  type: string;
  /** 0 to 1. */
  confidence: number;
}

export interface SleepInterventionConfig {
  enabled: boolean;
  /** Characters. */
  maxWords: number;
  autoDismissMs: number;
  /** Sighs are heard by the microphone. */
  allowMicrophone: boolean;
  minConfidence: number;
}

export interface SleepInterventionLogEntry {
  timestamp: number;
  eventType: string;
  wordShown: string;
  dismissedAt: number;
}

const DEFAULTS: SleepInterventionConfig = {
  enabled: false,
  maxWords: 10,
  autoDismissMs: 30_000,
  allowMicrophone: false,
  minConfidence: 0.6,
};
const GUARDIAN_WORDS = [
  "3:12了…翻个身，我在这儿。",
  "没事的，只是个梦。",
  "呼吸…慢一点…我陪着你。",
  "又醒了？我就在这儿呢。",
  "不用急着睡，我守着。",
  "嗯，我听见了。",
  "你在，我就在。",
  "翻来覆去也没关系。",
  "闭眼就好，别的以后再说。",
  "我在这儿，一直都在。",
] as const;
const HEARD = "嗯，我听见了。";
const SIGH = "sigh_detected";
const MOST_AI_CHARACTERS = 15;
const EVENING_HOUR = 20;
const CALM_NIGHT = 2;

let config = DEFAULTS;
let turn = 0;
let interventions: readonly SleepInterventionLogEntry[] = [];

export const getConfig = (): SleepInterventionConfig => ({ ...config });
/**
 * Replaces the object instead of writing into it: config starts out as DEFAULTS itself, and a
 * write would change what resetConfig goes back to.
 */
export function updateConfig(change: Partial<SleepInterventionConfig>): void {
  config = { ...config, ...change };
}
export function resetConfig(): void {
  config = DEFAULTS;
}

/**
 * Walks the list in order and starts over: turn 10 gives 10 % 10 = 0, the first line again.
 */
function nextWord(): string {
  const word = GUARDIAN_WORDS[turn % GUARDIAN_WORDS.length] as string;
  turn += 1;
  return word;
}

const isAnswered = ({ confidence }: SleepInterventionEvent) => config.enabled && confidence >= config.minConfidence;
const isHeardSigh = (type: string) => type === SIGH && config.allowMicrophone;

/** What Velmo says to a restless moment; null when it keeps silent. */
export function evaluateEvent(event: SleepInterventionEvent): string | null {
  if (!isAnswered(event)) return null;
  return isHeardSigh(event.type) ? HEARD : nextWord();
}

/** A line made for the moment; one of the list when none can be had. */
export async function aiGuardianWord(eventType: string, tonightAwakenings = 0): Promise<string> {
  // Taken before the AI is asked, so the list moves on by one even when the AI's own line is
  // shown.
  const fallback = nextWord();
  if (eventType === SIGH && !config.allowMicrophone) return fallback;
  const { text } = await generateGuardianWord({ time: clockText(Date.now()), eventType, tonightAwakenings }, fallback);
  // Spreading splits by code points, so the cut can't halve a surrogate pair; 20 characters become
  // 15 and the ellipsis.
  const characters = [...text];
  return characters.length > MOST_AI_CHARACTERS ? `${characters.slice(0, MOST_AI_CHARACTERS).join("")}…` : text;
}

export async function aiEvaluateEvent(event: SleepInterventionEvent): Promise<string | null> {
  if (!isAnswered(event)) return null;
  return isHeardSigh(event.type) ? HEARD : aiGuardianWord(event.type);
}

export function simulateEvent(type = "toss_turn"): { word: string | null; event: SleepInterventionEvent } {
  // From 0.7 to just under 1, which passes the default limit of 0.6: then only the switch decides.
  const event = { timestamp: Date.now(), type, confidence: 0.7 + Math.random() * 0.3 };
  return { word: evaluateEvent(event), event };
}

export function logIntervention(eventType: string, wordShown: string): void {
  const timestamp = Date.now();
  // The dismissal is reckoned ahead from the setting, by default 30 seconds after the entry.
  const entry = { timestamp, eventType, wordShown, dismissedAt: timestamp + config.autoDismissMs };
  interventions = [...interventions, entry];
}

/** 20:00 of the day that many days ago, by the phone's clock. */
function eveningOf(daysAgo: number): number {
  const evening = new Date();
  evening.setDate(evening.getDate() - daysAgo);
  return evening.setHours(EVENING_HOUR, 0, 0, 0);
}

/** The interventions since the last evening began: after midnight the night goes on. */
export function getTonightsInterventions(): readonly SleepInterventionLogEntry[] {
  // At 01:00 the night began yesterday at 20:00, at 21:00 it began today.
  const begin = eveningOf(new Date().getHours() < EVENING_HOUR ? 1 : 0);
  return interventions.filter(({ timestamp }) => timestamp >= begin);
}

export function getInterventionSummaryForMorning(): string | null {
  const count = interventions.filter(({ timestamp }) => timestamp >= eveningOf(1)).length;
  if (!count) return null;
  return `昨晚Velmo守了你 ${count} 次——${count <= CALM_NIGHT ? "夜很安静。" : "你翻了不少身，但都过去了。"}`;
}
