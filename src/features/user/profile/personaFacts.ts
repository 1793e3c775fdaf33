/*
 * Turns the questionnaire's answers into facts for the companion's memory and hands them to a
 * ledger registered from outside. The ledger is a single variable of the module, so it must be
 * registered before facts are emitted, and a later registration replaces the earlier one.
 */
import { FACT_OF_ANSWER } from "./personaForAi";
import { LABELS } from "./personaOptions";
import type { SleepPersona } from "./types";

/** What the companion's memory learns from the questionnaire. */
export interface PersonaFact {
  domain: "concern" | "preference" | "identity";
  key: string;
  stableKey: string;
  /**
   * Concern and mood carry their label here, the other answers their stored value; displayText is
   * the wording for people.
   */
  value: string;
  displayText: string;
  observedAt: string;
  confidence: "high";
  source: { type: "questionnaire"; refType: "persona"; label: string };
  isLasting: true;
}

/**
 * An empty name and a secret gender or age give no fact at all, so a persona yields between five
 * and eight.
 */
export function personaFacts(persona: SleepPersona, now = new Date().toISOString()): PersonaFact[] {
  const { sleepType, gender, ageRange, companionStyle, personalityTone } = persona;
  const concern = LABELS.mainConcern[persona.mainConcern];
  const mood = LABELS.bedtimeMood[persona.bedtimeMood];
  const nickname = persona.nickname.trim();
  const facts: [key: string, value: string, displayText: string][] = [
    [FACT_OF_ANSWER.mainConcern, concern, `主要困扰：${concern}`],
    [FACT_OF_ANSWER.bedtimeMood, mood, `睡前状态：${mood}`],
    [FACT_OF_ANSWER.sleepType, sleepType, `睡眠画像：${sleepType}`],
    [FACT_OF_ANSWER.companionStyle, companionStyle, `期待的陪伴：${LABELS.companionStyle[companionStyle]}`],
    [FACT_OF_ANSWER.personalityTone, personalityTone, `性格偏好：${LABELS.personalityTone[personalityTone]}`],
  ];
  if (nickname) facts.push([FACT_OF_ANSWER.nickname, nickname, `称呼：${nickname}`]);
  if (gender !== "secret") facts.push([FACT_OF_ANSWER.gender, gender, `性别：${LABELS.gender[gender]}`]);
  if (ageRange !== "secret") facts.push([FACT_OF_ANSWER.ageRange, ageRange, `年龄范围：${LABELS.ageRange[ageRange]}`]);
  // The domain is the part of the key before its first dot: "preference.companion.style" gives
  // "preference". The time is that of completion, else of skipping, else now.
  return facts.map(([key, value, displayText]) => ({
    domain: key.slice(0, key.indexOf(".")) as PersonaFact["domain"],
    key,
    stableKey: key,
    value,
    displayText,
    observedAt: persona.completedAt ?? persona.skippedAt ?? now,
    confidence: "high",
    source: { type: "questionnaire", refType: "persona", label: "睡眠小问卷" },
    isLasting: true,
  }));
}

type FactLedger = (facts: PersonaFact[]) => Promise<unknown>;
let ledger: FactLedger | undefined;

export function registerFactLedger(emit: FactLedger): void {
  ledger = emit;
}

/** Fails as the ledger fails; without one there is nobody to tell. */
export async function emitFactsFromPersona(persona: SleepPersona): Promise<void> {
  // Without a ledger the optional call is skipped, and personaFacts is not run either.
  await ledger?.(personaFacts(persona));
}
