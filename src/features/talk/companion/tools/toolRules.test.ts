/*
 * Checks the rules behind the quick tools: their labels, the suggestions for each phase, the order
 * and limit of pins, and the places on the circle. Most cases call pure functions with plain
 * values. Only the store's test goes through kv, where it writes the stored text itself and reads
 * it back after a pin.
 */
import { beforeEach, describe, expect, it } from "vitest";
import { getAgentDemoChips, getContextualQuickChips } from "@/features/talk/creativeTools/quickChips";
import { getDefaultQuickToolIds, getPhaseQuickTools, getQuickToolLabel } from "@/features/talk/creativeTools/toolTiers";
import { kv } from "@/platform/kv";
import { loadPinnedQuickTools, mergeQuickToolIds, pinQuickTool, pinToolToQuickBar } from "./quickToolPins";
import { layoutRadial, radialPlace } from "./radialLayout";

// An id without a label is shown as it is.
it.each([
  ["dream_painter", "梦画师"],
  ["sleep_doppelganger", "分身"],
  ["nothing_known", "nothing_known"],
])("calls %s %s", (id, label) => expect(getQuickToolLabel(id)).toBe(label));

it("suggests for each hour only what can be opened", () => {
  expect(getDefaultQuickToolIds("guarding")).toEqual(["meditation", "bedtime_ritual", "reverse_alarm"]);
  expect(getPhaseQuickTools("off_duty")).toEqual([{ id: "meditation", label: "冥想" }]);
});

// The flag tells whether the user has written already, and the same phase gives other chips for
// it.
describe("chips", () => {
  it.each([
    ["active", false, ["昨晚怎么样", "睡眠报告", "Velmo记得什么"]],
    ["guarding", false, ["睡不着怎么办", "放雨声", "我是什么睡眠类型"]],
    ["guarding", true, ["放雨声", "讲个睡前故事", "Velmo记得什么"]],
    ["rising", false, ["昨晚怎么样", "记个梦", "睡眠报告"]],
    ["active", true, ["记梦", "解梦", "睡眠问答"]],
  ] as const)("in %s, written: %s", (phase, hasWritten, chips) =>
    expect(getAgentDemoChips(phase, hasWritten)).toEqual(chips),
  );

  it("offer calm things deep in the night", () =>
    expect(getContextualQuickChips("standing_watch", true)).toEqual(["帮我放松", "讲个睡前故事", "冥想 478"]));
});

describe("pinned tools", () => {
  // Exactly as many as the limit allows, so that one more has to push something out.
  const ten = Array.from({ length: 10 }, (_, index) => `t${index}`);

  // With role_play in front the ten become eleven, and t9 is dropped. dream_recorder can't be
  // opened, so the list stays as it was.
  it.each([
    ["moves a known one to the front", ["a", "meditation"], "meditation", ["meditation", "a"]],
    ["drops the last of eleven", ten, "role_play", ["role_play", ...ten.slice(0, 9)]],
    ["ignores what can't be opened", ["a"], "dream_recorder", ["a"]],
  ])("%s", (_name, ids, pinned, expected) => expect(pinQuickTool(ids, pinned)).toEqual(expected));

  // The second "a" is dropped as a double. The two first tools and "c" leave room for seven, so t0
  // to t6 stay.
  it("puts the hour's tools before the stored ones", () =>
    expect(mergeQuickToolIds(["a", "b"], ["c", "a", ...ten])).toEqual(["a", "b", "c", ...ten.slice(0, 7)]));

  describe("in the store", () => {
    // Returning the promise makes each test wait until the text is stored.
    beforeEach(() => kv.setItem("@velmo_companion_quick_tools", '["role_play","dream_swap"]'));

    // Nothing is loaded before the pin. Had the change started from the empty list, it would have
    // written sleep_rpg alone and lost the two stored tools.
    it("keep what was stored when a pin comes before the first read", async () => {
      await pinToolToQuickBar("sleep_rpg");
      expect(await kv.getItem("@velmo_companion_quick_tools")).toBe('["sleep_rpg","role_play","dream_swap"]');
      // Meditation belongs to the hour and is only put in front on loading; the stored text above
      // doesn't contain it.
      expect(await loadPinnedQuickTools("active")).toEqual(["meditation", "sleep_rpg", "role_play", "dream_swap"]);
    });
  });
});

it("sets the tools on a circle around the middle, the first above it", () => {
  // The shorter side is 390: 0.22 of it is 85.8, so the radius is raised to 100, while 0.09 of it
  // is 35.1 and stays below the cap of 64. The middle lies at 0.38 × 844 = 320.72.
  const layout = layoutRadial(390, 844);
  expect(layout).toEqual({ x: 195, y: 320.72, radius: 100, nodeWidth: expect.closeTo(35.1) });
  // Straight above the middle, left is 195 less half a node, 17.55. Top is 320.72 − 100 − 0.65 ×
  // 35.1 = 197.905.
  expect(radialPlace(layout, 0, 6)).toEqual({ left: expect.closeTo(177.45), top: expect.closeTo(197.905) });
  // Place 3 of 6 is half a turn on, so the radius is added instead of taken away: 200 further
  // down.
  expect(radialPlace(layout, 3, 6).top).toBeCloseTo(397.905);
});
