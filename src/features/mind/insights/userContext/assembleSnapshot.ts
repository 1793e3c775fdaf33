/*
 * Gathers nights, facts, behaviors and the running experiment into one snapshot fitted to a scene.
 * The scene decides which facts take part, how many preferences are kept and how long the text
 * block may be; the profile page is the one scene built for the user's own eyes. Everything
 * measured or chosen is put together first, and the assertions and the facts block are then
 * written from that result, so they rest on the same numbers.
 */
import { isMemoryFact } from "@/features/mind/memory/facts/factFilters";
import type { UserFact } from "@/features/mind/memory/facts/types";
import { getLastNightDate } from "@/features/nights/sleep/lastNight";
import { watchedMinutes } from "@/features/nights/sleep/nightAnalysis";
import { nightName } from "@/features/nights/sleepWording/nightName";
import { isAnswerForAi, personaForAi } from "@/features/user/profile/personaForAi";
import { LABELS } from "@/features/user/profile/personaOptions";
import { aggregateBehaviors } from "./contextBehaviors";
import { buildContextFingerprint } from "./contextFingerprint";
import { aggregateWindow, summarizeNight } from "./contextNights";
import { buildAssertions, buildFactsBlock } from "./contextTexts";
import type {
  CollectedContextRaw,
  ContextPreference,
  UserContextInput,
  UserContextScene,
  UserContextSnapshot,
} from "./types";

/** How many preferences a scene gets, and how long its block of facts may be. */
const SCENES: Record<UserContextScene, { preferences: number; budget: number }> = {
  companion_chat: { preferences: 12, budget: 3500 },
  agent_tools: { preferences: 6, budget: 800 },
  home_daily: { preferences: 4, budget: 2000 },
  notification: { preferences: 6, budget: 600 },
  user_profile_ui: { preferences: 24, budget: 3500 },
  report_insight: { preferences: 4, budget: 2800 },
  advice_reasoning: { preferences: 4, budget: 2200 },
};

/** The user's own page shows everything; a text for the AI leaves out what is kept from it, whoever else knows it. */
function identityOf({ profile, sleepPersona }: UserContextInput, facts: readonly UserFact[], isForAi: boolean) {
  // Takes the first fact with the key. A missing or null value becomes undefined, which lets `??`
  // pass on to the next source; other values become text.
  const known = (key: string) => {
    const value = facts.find((fact) => fact.key === key)?.value;
    return value === undefined || value === null ? undefined : String(value);
  };
  // Answers of an unfinished questionnaire are ignored altogether.
  const answers = sleepPersona?.completedAt ? sleepPersona : null;
  const { mainConcern, ageRange } = (answers && isForAi ? personaForAi(answers) : answers) ?? {};
  // A withheld nickname turns empty and ends as 朋友, unless a fact supplies one.
  const nickname = !isForAi || isAnswerForAi("nickname") ? profile.nickname : "";
  // A fact outranks the profile and the questionnaire. The nickname uses `||`, so an empty one is
  // passed over as well. The age answer "secret" is treated as no answer.
  return {
    nickname: known("identity.nickname") || nickname || "朋友",
    mainConcern: known("concern.main") ?? (mainConcern && LABELS.mainConcern[mainConcern]),
    ageRange:
      known("identity.age_range") ?? (ageRange && ageRange !== "secret" ? LABELS.ageRange[ageRange] : undefined),
    personaCompleted: Boolean(sleepPersona?.completedAt),
  };
}

/**
 * `filter` makes a new array, so sorting leaves the caller's facts in order. Equal salience keeps
 * the incoming order, which decides who survives the cut.
 */
const preferencesOf = (facts: readonly UserFact[], count: number): ContextPreference[] =>
  facts
    .filter(({ domain }) => domain === "preference" || domain === "concern")
    .sort((a, b) => b.salience - a.salience)
    .slice(0, count)
    .map(({ id, displayText, salience, source }) => ({
      factId: id,
      displayText,
      salience,
      sourceLabel: source.label ?? source.type,
    }));

/**
 * Searches from the end: `lastNight` first, then `recentNights` from its last entry backwards,
 * skipping nights without watched minutes. The result can therefore be an older night than the one
 * just past.
 */
const lastNightOf = ({ lastNight, recentNights }: UserContextInput) =>
  [...recentNights, lastNight].findLast((night) => night && watchedMinutes(night) > 0) ?? null;

export function assembleSnapshot(scene: UserContextScene, raw: CollectedContextRaw): UserContextSnapshot {
  const { input, activeExperimentTitle: experiment } = raw;
  // The companion gets the memories themselves; only the profile page shows them as facts.
  const facts = scene === "user_profile_ui" ? raw.facts : raw.facts.filter((fact) => !isMemoryFact(fact));
  const lastNight = lastNightOf(input);
  const d7 = aggregateWindow(input.recentNights, 7);
  const isSelfReported = lastNight?.primarySource === "user_self_report";
  // Two nights within the seven-day window raise both the gate and the constraint text; three
  // raise neither.
  const isTooLittle = d7.nights < 3;
  // Identity reads `raw.facts`, so dropping the memory facts for a scene does not affect it. The
  // fingerprint gets the reduced facts and the experiment, but not `generatedAt`, so the passing
  // of time in that field does not change it.
  const told = {
    meta: {
      version: 2,
      scene,
      generatedAt: new Date().toISOString(),
      fingerprint: buildContextFingerprint(input, facts, experiment ? `exp:${experiment}` : undefined),
    },
    identity: identityOf(input, raw.facts, scene !== "user_profile_ui"),
    sleep: {
      lastNight: lastNight && summarizeNight(lastNight),
      windows: { d7, d14: aggregateWindow(input.recentNights, 14), d30: aggregateWindow(input.recentNights, 30) },
      constraints: [
        ...(isSelfReported ? [`${nightName(lastNight.nightDate, getLastNightDate())}含主观估算`] : []),
        ...(isTooLittle ? ["有效夜晚不足 3 晚"] : []),
      ],
    },
    behaviors: aggregateBehaviors({ ...raw, facts }),
    preferences: preferencesOf(facts, SCENES[scene].preferences),
    activeCommitments: experiment ? [{ kind: "sleep_experiment", label: experiment }] : [],
    gates: { insufficientData: isTooLittle, subjectiveLastNight: isSelfReported },
  } satisfies Omit<UserContextSnapshot, "assertions" | "factsBlock">;
  // Comes last because both builders read the finished parts; only the facts block is bound by the
  // scene's budget.
  return { ...told, assertions: buildAssertions(told), factsBlock: buildFactsBlock(told, SCENES[scene].budget) };
}
