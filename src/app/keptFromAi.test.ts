/*
 * Checks that answers which a user has switched off no longer reach the texts made for the AI.
 * Each test first collects those texts with the facts open and proves that the answers are in
 * them, then switches every known fact off with `switchFactForAi` and collects again. The first
 * test compares the texts of two opposite personas, the second looks for the words of a morning
 * check-in. Both work on the same fact ledger, which the first test joins and loads, so their
 * order matters.
 */
import { expect, it, vi } from "vitest";
import { buildUserContextSnapshotSync } from "@/features/mind/insights/userContext/userContextService";
import { emitFactsFromSavedCheckIn } from "@/features/mind/memory/facts/checkInFacts";
import { getUserFactsSync } from "@/features/mind/memory/facts/ledgerState";
import { drainFactPersistence, loadUserFactLedger, switchFactForAi } from "@/features/mind/memory/facts/userFactLedger";
import { captureMemoryScope } from "@/features/mind/memory/memoryScope";
import { getCircadianState } from "@/features/mind/velmo/persona/circadian";
import { assembleCompanionSystemPrompt } from "@/features/mind/velmo/persona/companionPrompt";
import { buildPersonalitySnapshot } from "@/features/mind/velmo/persona/personalitySnapshot";
import { buildFullPersonalityPrompt } from "@/features/mind/velmo/persona/personaPrompt";
import { buildConsumptionSleepState } from "@/features/nights/sleep/consumptionState";
import { getLastNightDate } from "@/features/nights/sleep/lastNight";
import { upsertSubjectiveCheckIn } from "@/features/nights/sleep/morningCheckIn";
import { upsertSleepNight } from "@/features/nights/sleep/nightStore";
import { personaAnalyzeTool } from "@/features/talk/agent/nights/persona";
import { sleepDiaryProgressTool, sleepLastNightTool, sleepSummaryTool } from "@/features/talk/agent/nights/sleepTools";
import { buildVelmoHealthContext } from "@/features/talk/chat/context/healthContext";
import { messagesToAiHistory } from "@/features/talk/chat/routing/aiHistory";
import { buildWelcomeMessage } from "@/features/talk/companion/chat/openingMessages";
import { saveSleepPersona } from "@/features/user/profile/personaStore";
import { defaultProfile } from "@/features/user/profile/profileStore";
import type { SleepPersona } from "@/features/user/profile/types";
import { joinFeatures } from "./start";

vi.spyOn(console, "warn").mockImplementation(() => {});

const anna: SleepPersona = {
  nickname: "安娜",
  sleepType: "早醒型",
  gender: "female",
  ageRange: "25_34",
  personalityTone: "playful",
  mainConcern: "early_wake",
  bedtimeMood: "revenge_bedtime",
  companionStyle: "guide",
  completedAt: "2026-06-01T12:00:00.000Z",
};
/**
 * Differs from Anna in each answer and shares only `completedAt`, so any answer that gets through
 * makes the two texts unequal.
 */
const ben: SleepPersona = {
  nickname: "阿本",
  sleepType: "入睡困难型",
  gender: "male",
  ageRange: "45_plus",
  personalityTone: "reserved",
  mainConcern: "onset",
  bedtimeMood: "anxious",
  companionStyle: "quiet",
  completedAt: "2026-06-01T12:00:00.000Z",
};

/**
 * Built once and shared, so the time of day can't cause a difference between two personas.
 */
const snapshot = buildPersonalitySnapshot({
  circadianPhase: "active",
  mood: "normal",
  pendingNotes: [],
  isForceAwake: false,
  forceWakeRemainingMs: 0,
  canChatFromPhase: true,
});

/** Everything that the AI is told of somebody with these answers. */
async function toldOf(persona: SleepPersona): Promise<string> {
  await saveSleepPersona(persona);
  // Saving passes facts on to the ledger. They have to be written down before the texts below are
  // put together.
  await drainFactPersistence();
  const styles = (["chat", "explain", "consult"] as const).map((style) =>
    assembleCompanionSystemPrompt({
      style,
      styleMeta: { source: "auto", redFlag: false, continuation: false },
      snapshot,
      persona,
      pendingNotes: [],
      userMessage: "不舒服",
    }),
  );
  const input = { profile: defaultProfile, sleepPersona: persona, lastNight: null, recentNights: [] };
  const { factsBlock } = buildUserContextSnapshotSync({ scene: "companion_chat", input });
  // The greeting is the app's own message, but it goes to the AI as part of the chat's history, so
  // it is passed through `messagesToAiHistory` below.
  const greeting = buildWelcomeMessage({ persona, circadian: getCircadianState([]) });
  // The tools are handed no persona: whatever they tell comes from what has been stored.
  const tools = await Promise.all([
    personaAnalyzeTool.explain?.facts({}),
    personaAnalyzeTool.run({}),
    sleepDiaryProgressTool.run({}),
  ]);
  const character = buildFullPersonalityPrompt(snapshot, undefined, persona);
  // One string holds it all, so two personas can be compared with a single `toBe`.
  return JSON.stringify([styles, character, factsBlock, messagesToAiHistory([greeting]), tools]);
}

it("tells the AI nothing of an answer that the user keeps from it", async () => {
  joinFeatures();
  await loadUserFactLedger();
  const open = await toldOf(anna);
  // Without this proof that the answers do get through while open, the equality at the end could
  // hold for texts that never contained any.
  for (const word of ["安娜", "早醒型", "女生", "25–34", "报复性熬夜", "讲解方法"]) expect(open).toContain(word);
  expect(await toldOf(ben)).not.toBe(open);

  for (const { stableKey } of getUserFactsSync()) await switchFactForAi(stableKey, false, captureMemoryScope());
  // The facts were switched off while Ben's answers were stored. Here Anna's are saved, then Ben's
  // again, so the switches must also outlast new answers.
  expect(await toldOf(anna)).toBe(await toldOf(ben));
});

it("tells it nothing of a morning's answers either, once they are kept from it", async () => {
  const nightDate = getLastNightDate();
  // The measured night comes first, and the check-in is then added under the same date.
  await upsertSleepNight({ nightDate, durationMinutes: 420, primarySource: "device_sleep" });
  const answers = { nightDate, napMinutes: 45, caffeineAfter14: true, tags: ["脑子转"] };
  const night = await upsertSubjectiveCheckIn({ mood: 1, bedtimeBucket: "23_01", ...answers });
  await emitFactsFromSavedCheckIn(night, { mood: 1, ...answers });
  // Reads everything afresh at each call, so the same function serves before and after the
  // switching.
  const told = async () => {
    const { lastNight, recentNights } = buildConsumptionSleepState();
    const input = { profile: defaultProfile, sleepPersona: null, lastNight, recentNights };
    const { factsBlock } = buildUserContextSnapshotSync({ scene: "companion_chat", input });
    const tools = await Promise.all([sleepLastNightTool.run({}), sleepSummaryTool.run({})]);
    return [factsBlock, await buildVelmoHealthContext(), ...tools.map(({ summary }) => summary)].join("\n");
  };
  const ANSWERS = /感受很差|很差 1 晚|脑子转|午睡均值|咖啡因|压力信号/g;
  // The pattern has six alternatives, and the set drops repeats, so six means that each was found
  // at least once.
  expect(new Set((await told()).match(ANSWERS)).size).toBe(6);
  for (const { stableKey } of getUserFactsSync()) await switchFactForAi(stableKey, false, captureMemoryScope());
  // With the `g` flag `match` gives null, not an empty list, when nothing is found.
  expect((await told()).match(ANSWERS)).toBeNull();
});
