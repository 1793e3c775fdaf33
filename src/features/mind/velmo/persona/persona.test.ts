/*
 * Checks how a phase of the day becomes a mode, a greeting, a reaction to taps and finally a
 * system prompt. The snapshot helper fills in a whole input from phase and mood, so that each case
 * names just what differs. Prompts are judged by the pieces they contain and their order, not by
 * their full text.
 */
import { describe, expect, it } from "vitest";
import { createEmptyPersona } from "@/features/user/profile/personaOptions";
import { buildGreeting } from "./companionLines";
import { buildPersonaMirrorPrompt } from "./mirrorPrompt";
import { buildPersonalitySnapshot } from "./personalitySnapshot";
import { buildFullPersonalityPrompt, buildModeSystemPrompt } from "./personaPrompt";
import { getPetReaction, resolveTapBehavior } from "./petReactions";
import type { CircadianPhase, CompanionMood } from "./types";

/**
 * The completion time matters: without it the mirror prompt would stay empty.
 */
const persona = { ...createEmptyPersona(), nickname: "小满", completedAt: "2026-06-01T12:00:00.000Z" };
/**
 * Chat is open by phase except in off_duty and light_sleep, so these two show what a forced wake
 * or grace changes.
 */
const snapshot = (
  circadianPhase: CircadianPhase,
  mood: CompanionMood,
  { awake = false, grace = false, notes = [] as string[] } = {},
) =>
  buildPersonalitySnapshot({
    circadianPhase,
    mood,
    canChatFromPhase: circadianPhase !== "off_duty" && circadianPhase !== "light_sleep",
    pendingNotes: notes,
    isForceAwake: awake,
    forceWakeRemainingMs: awake ? 61_000 : 0,
    persona: null,
    circadianGraceActive: grace,
  });

describe("the snapshot", () => {
  // The third row has a forced wake and grace together, and the wake wins. The fourth shows that
  // grace leaves a mode alone that is neither grumpy nor half_asleep.
  it.each([
    ["off_duty", "tired", {}, "grumpy", false],
    ["off_duty", "tired", { grace: true }, "stretching", true],
    ["light_sleep", "tired", { awake: true, grace: true }, "forced_wake", true],
    ["standing_watch", "normal", { grace: true }, "silent_guard", true],
    ["active", "energetic", {}, "spotlight", true],
    ["guarding", "worn_out", {}, "night_watch", true],
  ] as const)("%s, %s, %o", (phase, mood, overrides, mode, canChat) => {
    expect(snapshot(phase, mood, overrides)).toMatchObject({ mode, canChat });
  });

  it("greets newcomers by day without a word about nights that it does not know", () => {
    expect(snapshot("off_duty", "tired", { grace: true }).greeting).toBe("有一点点困…但还能陪你。");
  });
});

it("reads the first note out where there is time for it", () => {
  const notes = ["给妈妈打电话", "买牛奶"];
  expect(buildGreeting("spotlight", "normal", notes, null)).toBe(
    "你白天留的便签我看到了：「给妈妈打电话」——现在有空了，跟我说说吧。",
  );
  // One of two lines may come, so the pattern admits both; neither mentions the notes.
  expect(buildGreeting("silent_guard", "normal", notes, null)).toMatch(/^(夜深了，我在这里。|睡不着？我听着。)$/);
  expect(buildGreeting("grumpy", "normal", notes, null)).toBe("");
});

// One tap on a dozing pet is blocked and the second escalates. In night_watch even five taps just
// open, and a forced wake answers before mode or count is looked at.
it("lets a tap on the pet open, wake or annoy it", () => {
  expect([
    resolveTapBehavior("half_asleep", false, 1),
    resolveTapBehavior("half_asleep", false, 2),
    resolveTapBehavior("night_watch", false, 5),
    resolveTapBehavior("grumpy", true, 3),
  ]).toEqual(["block", "escalate", "open", "drowsy_bubble"]);
  // The cost passed in replaces the usual 5 in the text.
  expect(getPetReaction("forced_wake_fail", null, { energyCost: 8 }).toast).toBe("能量不足，摇醒需要 8 点");
  expect(getPetReaction("tap_sleeping", { ...persona, personalityTone: "reserved" }).bubble).toMatch(
    /^(……|zzZ…|……别吵。)$/,
  );
});

describe("the persona's prompt", () => {
  it("mirrors only a completed questionnaire", () => {
    expect(buildPersonaMirrorPrompt({ ...persona, completedAt: undefined })).toBe("");
    // Only the end is compared. The concern racing_mind was not set above, so it comes from the
    // empty persona.
    expect(buildPersonaMirrorPrompt(persona).split("\n").slice(-2)).toEqual([
      "- 称呼：小满",
      "- 她主要困扰：racing_mind（主场/守夜时可主动相关话题）",
    ]);
  });

  it("speaks of notes and of the time left where they matter", () => {
    const extras = { pendingNotes: ["a", "b", "c"], forceWakeRemainingMs: 61_000 };
    // The same notes and time are passed to each mode, but a grumpy Velmo is told of neither.
    expect(buildModeSystemPrompt("grumpy", "companion_chat", null, extras)).not.toMatch(/便签（|大约 2 分钟/);
    expect(buildModeSystemPrompt("spotlight", "companion_chat", null, extras)).toMatch(/便签（3 条），可适当引用。$/);
    // 61 seconds are a little over one minute and round up to 2. The s flag lets the dot run
    // across line breaks.
    expect(buildModeSystemPrompt("forced_wake", "companion_chat", null, extras)).toMatch(
      /10 分钟.*大约 2 分钟后你会再睡着/s,
    );
    // No time given means 0, and the sentence about it is left out.
    expect(buildModeSystemPrompt("forced_wake")).not.toContain("再睡着");
  });

  it("ends with the questionnaire", () => {
    const prompt = buildFullPersonalityPrompt(snapshot("active", "normal"), "pet_chat_sheet", persona);
    const order = ["你是「Velmo」", "主场（M5）", "## 向这位用户靠拢", "半屏快聊", "## 这位用户"].map((text) =>
      prompt.indexOf(text),
    );
    // A piece that is missing gives -1. After the 0 of the first piece that breaks the ascending
    // order, so this check also proves that all five are present.
    expect(order).toEqual(order.toSorted((a, b) => a - b));
    expect(order[0]).toBe(0);
  });
});
