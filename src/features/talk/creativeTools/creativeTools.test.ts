/*
 * Checks which messages start a tool, where tools stand in the sheet, what a run hands to its text
 * generator, and how long the built-in texts are. The generators are mocked, so "from the AI" in a
 * result shows that one was asked, and its recorded arguments show the text to fall back on. Other
 * tools, and a role that isn't known, have to answer without a generator.
 */
import { afterEach, describe, expect, it, vi } from "vitest";
import * as ai from "@/features/mind/ai/creativeTexts";
import { creativeTools, detectToolTrigger, getCreativeTool } from "./creativeTools";
import { bedtimeRitualOutputs } from "./tools/bedtimeRitual";
import { dreamSwapOutputs } from "./tools/dreamSwap";
import { lazyMessages } from "./tools/lazyMessages";
import { roleData } from "./tools/roleData";
import { doppelgangerOutputs } from "./tools/sleepDoppelganger";
import { sleepProphetOutputs } from "./tools/sleepProphet";
import { sleepRPGQuests } from "./tools/sleepRpg";
import { toolTierSections } from "./toolTiers";

// Moved above the imports by Vitest, so the tools and the ai import here share the same mocks.
// answer() makes a new mock for each generator, which keeps their calls apart.
vi.mock("@/features/mind/ai/creativeTexts", () => {
  const answer = () => vi.fn(async () => ({ text: "from the AI" }));
  return {
    generateBedtimeRitual: answer(),
    generateDoppelgangerTask: answer(),
    generateDreamPainterPrompt: answer(),
    generateMusicboxPrompt: answer(),
    generateRolePlayScene: answer(),
    generateRPGQuest: answer(),
    generateSleepProphet: answer(),
  };
});
// Forgets the recorded calls but keeps the mocked answers. Without it, calls from one row would
// count in the next and break the checks for exactly one call or none.
afterEach(() => vi.clearAllMocks());

// null stands for messages that only mention a phrase: in a question, in quotation marks or after
// other words. The name Velmo in front is allowed, and when two tools are asked for, the first one
// wins.
it.each([
  ["打开冥想", "meditation"],
  ["Velmo打开冥想", "meditation"],
  ["冥想", "meditation"],
  ["冥想有用吗", null],
  ["冥想引导", "meditation"],
  ["开始睡眠RPG", "sleep_rpg"],
  ["我要扮演", "role_play"],
  ["比如，打开冥想", null],
  ["他说，打开冥想", null],
  ["“打开冥想”是什么意思", null],
  ["打开冥想，再打开反向闹钟", "meditation"],
])("%s opens %s", (message, tool) => {
  expect(detectToolTrigger(message)).toBe(tool);
});

it("gives no phrase to two tools", () => {
  // A phrase used twice makes the set smaller than the list, also when one tool repeats its own.
  const phrases = creativeTools().flatMap(({ triggers }) => triggers);
  expect(phrases).toHaveLength(new Set(phrases).size);
});

it("offers each tool in its part of the sheet, the sleep lab's in none", () => {
  // Compares titles and names in order, so moving a tool within its section fails as well.
  expect(toolTierSections().map(({ title, tools }) => [title, ...tools.map(({ name }) => name)])).toEqual([
    ["今晚主线", "冥想引导"],
    ["入睡陪伴", "睡前仪式设计师", "反向闹钟"],
    ["创意玩法", "睡梦画境", "睡眠角色扮演"],
  ]);
  // The sheet lists five of these ten; the others exist without a place in it.
  expect(creativeTools()).toHaveLength(10);
});

/**
 * The "!" only quiets the compiler. If roleData had no diver, this line would throw and no test in
 * the file would run.
 */
const { name, identity, scenes } = roleData.diver!;

// Each row gives tool, payload, generator and its exact arguments. Text is passed on as typed,
// blanks included. "toString" is a name that plain objects inherit, so looking it up carelessly
// would find a function; the expected fallback is the calm ritual. Without a choice, the double
// falls back to "read".
it.each([
  [
    "dream_painter",
    { text: " 海 ", choice: "scifi" },
    ai.generateDreamPainterPrompt,
    [" 海 ", "scifi", expect.stringMatching(/^🎨 睡梦画境/)],
  ],
  [
    "dream_musicbox",
    { text: "海", choice: "piano" },
    ai.generateMusicboxPrompt,
    ["海", "piano", expect.stringMatching(/^🎵 梦境旋律/)],
  ],
  [
    "role_play",
    { choice: "diver" },
    ai.generateRolePlayScene,
    [name, identity, 0, `${name}\n\n${identity}\n\n${scenes[0]}`],
  ],
  ["sleep_rpg", { choice: "heal" }, ai.generateRPGQuest, ["heal", 87, sleepRPGQuests.heal]],
  ["sleep_prophet", { choice: "mood" }, ai.generateSleepProphet, ["mood", [], sleepProphetOutputs.mood, []]],
  ["bedtime_ritual", { choice: "toString" }, ai.generateBedtimeRitual, ["toString", bedtimeRitualOutputs.calm]],
  ["sleep_doppelganger", {}, ai.generateDoppelgangerTask, ["read", doppelgangerOutputs.read]],
])("%s asks for a text with one to fall back on", async (tool, payload, generator, given) => {
  // toMatchObject looks at the text only, so a tool may return further fields.
  expect(await getCreativeTool(tool)?.run(payload)).toMatchObject({ text: "from the AI" });
  expect(generator).toHaveBeenCalledExactlyOnceWith(...given);
});

// "constructor" is inherited by plain objects just as "toString" is, and must count as an unknown
// role, which gets the fixed sentence.
it.each([
  ["dream_swap", "", dreamSwapOutputs[0]],
  ["role_play", "constructor", "角色已就位，今晚你将入戏…"],
  ["reverse_alarm", "", expect.stringMatching(/^反向闹钟已启动\n\n安心躺着/)],
])("%s of %j answers by itself", async (tool, choice, text) => {
  expect(await getCreativeTool(tool)?.run({ choice })).toEqual({ text });
  // Matters for the role_play row: an unknown role must not reach the generator.
  expect(ai.generateRolePlayScene).not.toHaveBeenCalled();
});

describe("the length of what is read at night", () => {
  // Takes the second line of each role's scene at this index. A missing scene or line becomes "",
  // whose length 0 is below the least of 60, so it fails instead of passing unseen.
  const parts = (index: number) => Object.values(roleData).map(({ scenes }) => scenes[index]?.split("\n")[1] ?? "");
  const field = (name: "bg" | "morning" | "reward3" | "reward7") => Object.values(roleData).map((role) => role[name]);
  // Each row has a name, the texts, and the least and greatest length. Both bounds are allowed:
  // with 8 and 14, a text of 8 or of 14 passes.
  it.each<[string, readonly string[], number, number]>([
    ["guides", creativeTools().flatMap(({ guides }) => guides), 15, 70],
    ["rituals", Object.values(bedtimeRitualOutputs), 150, 190],
    ["the double's reports", Object.values(doppelgangerOutputs), 125, 135],
    ["quests", Object.values(sleepRPGQuests), 115, 140],
    ["forecasts", Object.values(sleepProphetOutputs), 105, 130],
    ["lines for lying in", lazyMessages, 8, 14],
    ["rooms", field("bg"), 24, 70],
    ["acts", [0, 1, 2, 3].flatMap(parts), 60, 115],
    ["mornings", field("morning"), 50, 100],
    ["rewards", [...field("reward3"), ...field("reward7")], 40, 70],
  ])("%s", (_, texts, least, most) => {
    // Comparing the offenders with [] makes a failure print the texts themselves. length counts
    // UTF-16 units, so many emoji count as 2.
    expect(texts.filter(({ length }) => length < least || length > most)).toEqual([]);
  });
});
