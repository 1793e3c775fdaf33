/*
 * Holds the pure rules of the memories to examples, with no storage in play: what decoding
 * accepts, how two states merge, which text lies near a question and which day a follow-up falls
 * on. The small builders make one plain memory or state, and a case names just the fields in which
 * it differs. The merge cases run both ways round or merge a second time, since two phones must
 * end with the same result whichever one starts. Only the follow-up cases set the clock.
 */
import { afterEach, describe, expect, it, vi } from "vitest";
import { scheduleEpisodeFollowUp } from "./followUpTime";
import { rewording } from "./memoryChanges";
import { decodeMemoryState, memoryIdentity, normalizeEntry } from "./memoryEntry";
import { compareEntries, mergeStates } from "./memoryMerge";
import { findNearest } from "./sameMatter";
import type { MemoryEntry, MemoryState } from "./types";

/**
 * Months count from 0 here, so 5 is June: at(8) is 2026-06-01T08:00:00.000Z.
 */
const at = (hour: number) => new Date(Date.UTC(2026, 5, 1, hour)).toISOString();
/**
 * The changes are spread last and win. Without an id of their own, two of these are versions of
 * the one memory "memory.id.a", which is what the merge cases rely on.
 */
const memory = (changes: Partial<MemoryEntry> = {}): MemoryEntry => ({
  id: "a",
  text: "喜欢雨声",
  kind: "fact",
  source: "user",
  salience: 0.8,
  createdAt: at(8),
  ...changes,
});
const state = (entries: MemoryEntry[], more: Partial<MemoryState> = {}): MemoryState => ({
  entries,
  deletedIds: [],
  ...more,
});

describe("a stored memory", () => {
  // Each row spoils one field of a memory that is otherwise good, so the drop can come from that
  // field alone.
  it.each([
    ["too long", { text: "x".repeat(4097) }],
    ["blank", { text: "  " }],
    ["of no known kind", { kind: "mood" }],
    ["of no known source", { source: "web" }],
    ["without weight", { salience: Number.NaN }],
    ["without a time", { createdAt: "soon" }],
    ["from 1970", { createdAt: "1970-01-01T00:00:00.000Z" }],
    ["without an id", { id: "" }],
  ])("is dropped when it is %s", (_, changes) => {
    expect(normalizeEntry({ ...memory(), ...changes })).toBeUndefined();
  });

  it("keeps what can be used of the rest", () => {
    // Three of the tags can't be used: an empty one, one of 257 characters and a number. Of the 25
    // good ones the first 20 stay, t0 to t19.
    const tags = ["", "x".repeat(257), 1, ...Array.from({ length: 25 }, (_, index) => `t${index}`)];
    // Spoiled optional fields cost just themselves: the weight is cut from 1.7 to 1, while "soon"
    // as a time and 1 as a flag fall away.
    const stored = { ...memory(), text: " 雨声 ", salience: 1.7, tags, updatedAt: "soon", pending: 1, inactive: true };
    expect(normalizeEntry(stored)).toEqual({
      ...memory({ text: "雨声", salience: 1, inactive: true }),
      tags: Array.from({ length: 20 }, (_, index) => `t${index}`),
    });
  });

  it("may lie in the older form, a bare list", () => {
    expect(decodeMemoryState([memory(), null])).toEqual(state([memory()]));
    // An object with a list of entries still decodes when its other fields are odd: a deleted id
    // of unknown form, a number and an unreadable time are left out.
    const odd = { entries: [], deletedIds: ["memory.id.a", "other", 1], clearedAt: "never" };
    expect(decodeMemoryState(odd)).toEqual(state([], { deletedIds: ["memory.id.a"] }));
    expect([decodeMemoryState(null), decodeMemoryState({ entries: 1 }), decodeMemoryState("[]")]).toEqual([
      undefined,
      undefined,
      undefined,
    ]);
  });
});

describe("two copies of the memories", () => {
  // The worse version carries the mark of the next rank down, so the rows together prove the order
  // of the ranks: time, kept from the AI, retired, asked after.
  it.each([
    ["the later version", { updatedAt: at(9) }, { inactive: true }],
    ["the one kept from the AI", { aiEligible: false }, { inactive: true }],
    ["the retired one", { inactive: true }, { followUpDone: true }],
    ["the one asked after", { followUpDone: true }, {}],
  ] as const)("keep %s", (_, better, worse) => {
    const [winner, loser] = [memory(better), memory(worse)];
    expect(Math.sign(compareEntries(winner, loser))).toBe(1);
    expect(mergeStates(state([loser]), state([winner])).entries).toEqual([winner]);
    expect(mergeStates(state([winner]), state([loser])).entries).toEqual([winner]);
  });

  it("keep what was reworded last, though the clock that wrote it before ran ahead", () => {
    // The real clock stands before 2099, so a rewording stamped with the present moment would lose
    // to the version it replaces.
    const ahead = memory({ updatedAt: "2099-01-01T00:00:00.000Z" });
    const { state: reworded } = rewording("a", "不喜欢雨声")(state([ahead]));
    expect(mergeStates(state([ahead]), reworded).entries).toEqual(reworded.entries);
  });

  it("asks once about what came up, on whichever phone", () => {
    const [asked, reworded] = [
      { followUpAt: at(9), followUpDone: true },
      { followUpAt: at(9), updatedAt: at(11) },
    ] as const;
    // The rewording wins by its time, 11 against 8, and takes over the mark because both versions
    // have the same followUpAt. With another time to ask, the mark would not carry over.
    const merged = memory({ ...asked, ...reworded });
    expect(mergeStates(state([memory(asked)]), state([memory(reworded)])).entries).toEqual([merged]);
    expect(mergeStates(state([memory(reworded)]), state([memory(asked)])).entries).toEqual([merged]);
  });

  // The text and the switch are settled apart. In the last row the first version wins with 11
  // against 10, yet the switch comes from the other, decided at 10 against 9.
  it.each([
    ["off, though written anew since", { aiEligible: false, aiDecidedAt: at(9) }, { updatedAt: at(11) }, false],
    [
      "off, though it was on before and written anew since",
      { aiEligible: false, aiDecidedAt: at(9) },
      { aiEligible: true, aiDecidedAt: at(8), updatedAt: at(11) },
      false,
    ],
    [
      "on again, as the user said last",
      { aiEligible: false, aiDecidedAt: at(9), updatedAt: at(11) },
      { aiEligible: true, aiDecidedAt: at(10), updatedAt: at(10) },
      true,
    ],
  ] as const)("leave the switch %s", (_, one, other, aiEligible) => {
    for (const [mine, theirs] of [
      [one, other],
      [other, one],
    ]) {
      const merged = mergeStates(state([memory(mine)]), state([memory(theirs)]));
      expect(merged.entries).toMatchObject([{ aiEligible, updatedAt: at(11) }]);
      // The merged memory has to carry the time of the decision too, or meeting the older copy
      // again could turn the switch back.
      expect(mergeStates(state([memory(theirs)]), merged)).toEqual(merged);
    }
  });

  it("keep the 120 best, and the others never come back", () => {
    // The weights run from 0 for m0 to 0.645 for m129, so m129 to m10 stay and m9 to m0 go.
    const many = Array.from({ length: 130 }, (_, index) => memory({ id: `m${index}`, salience: index / 200 }));
    const derived = memory({ id: "derived", stableKey: "trend", salience: 0 });
    const merged = mergeStates(state([]), state([...many, derived]));
    expect(merged.entries.map(({ id }) => id)).toEqual(Array.from({ length: 120 }, (_, index) => `m${129 - index}`));
    // Eleven are cut but ten are noted as deleted: the derived one has a stable key and may return
    // once there is room.
    expect(merged.deletedIds).toHaveLength(10);
    expect(mergeStates(merged, state(many)).entries).toHaveLength(120);
  });

  it("lose what was made before a clearing, but not a note that was delivered after it", () => {
    const cleared = state([], { clearedAt: at(10) });
    const note = memory({ id: "note", kind: "note", updatedAt: at(11) });
    const waiting = memory({ id: "waiting", kind: "note", pending: true });
    // The plain memory, made at 8, falls to the clearing at 10. The note counts from its delivery
    // at 11, and the waiting one is exempt. Waiting also adds 0.2 to its weight, which puts it
    // first.
    const merged = mergeStates(cleared, state([memory(), note, waiting]));
    expect(merged.entries.map(({ id }) => id)).toEqual(["waiting", "note"]);
    expect(merged.deletedIds).toEqual(["memory.id.a"]);
  });

  it("come out alike on both phones, and a second merge changes nothing", () => {
    // The later clearing, at 9, holds for both sides, so the memory made at 8 goes although this
    // phone's own clearing at 7 had spared it.
    const mine = state([memory(), memory({ id: "b", stableKey: "k", createdAt: at(12) })], { clearedAt: at(7) });
    const theirs = state([memory({ text: "喜欢海浪" }), memory({ id: "c", stableKey: "k" })], { clearedAt: at(9) });
    const merged = mergeStates(mine, theirs);
    expect(mergeStates(theirs, mine)).toEqual(merged);
    expect(mergeStates(merged, theirs)).toEqual(merged);
    expect(merged.entries.filter((entry) => merged.deletedIds.includes(memoryIdentity(entry)))).toEqual([]);
  });
});

describe("memories near to a question", () => {
  const KEPT = [
    "降糖的药一天三次",
    "我妈三月八号生日",
    "我对花生过敏",
    "WiFi 密码 coffee2020",
    "我每天都睡得晚",
    "我在海里游，水是温的",
  ];
  const texts = KEPT.map((text) => ({ text }));
  // A rare character such as 海 is enough for a match, while common words and part of a Latin word
  // are not. Traditional characters find simplified ones.
  it.each([
    ["降糖那药我一天吃几次", "降糖的药一天三次"],
    ["我母亲哪天生日来着", "我妈三月八号生日"],
    ["這個月餅裡有花生嗎", "我对花生过敏"],
    ["coffee", "WiFi 密码 coffee2020"],
    ["cof", undefined],
    ["什么？你好！", undefined],
    ["我今天睡得好吗", undefined],
    ["我以前做过海的梦吗", "我在海里游，水是温的"],
  ])("%s: %s", (question, text) => expect(findNearest(question, texts)[0]?.item.text).toBe(text));
});

describe("when to ask after something", () => {
  afterEach(() => vi.useRealTimers());
  // A Sunday in China, though still a Saturday in UTC.
  it.each([
    ["下周三有考试", "2026-06-10"],
    ["下周很忙", "2026-06-08"],
    ["下星期天出发", "2026-06-14"],
    ["下下周一考试", "2026-06-15"],
    ["下禮拜六聚會", "2026-06-13"],
    ["下周末出发", "2026-06-13"],
    ["后天面试", "2026-06-09"],
    ["大后天面试", "2026-06-10"],
    ["我有点紧张", "2026-06-08"],
    ["周五面试", "2026-06-12"],
    ["星期天考试", "2026-06-08"],
    ["下个月考试", null],
    ["两周后答辩", null],
    ["我6月30号面试", null],
    ["我喜欢茶", null],
  ])("%s", (text, date) => {
    // Weeks start on Monday, so the next one begins on 8 June. Counting from the UTC day, 后天 would
    // give the 8th instead of the 9th.
    vi.setSystemTime(new Date("2026-06-07T01:00:00+08:00"));
    // A null stays null through the &&. Midnight in UTC is eight in the morning in China.
    expect(scheduleEpisodeFollowUp(text)).toBe(date && `${date}T00:00:00.000Z`);
  });
});
