/*
 * Checks what generateToolOutput hands to the AI's text generators and which tools answer without
 * them. The generators are mocked to give one fixed answer, so the first table is about arguments:
 * the payload or its default, and the fallback text that goes with it. The second table covers
 * answers that are the app's own.
 */
import { afterEach, expect, it, vi } from "vitest";
import * as ai from "@/features/mind/ai/creativeTexts";
import { roleData } from "@/features/mind/velmo/content/roleData";
import {
  bedtimeRitualOutputs,
  doppelgangerOutputs,
  dreamSwapOutputs,
  sleepProphetOutputs,
  sleepRPGQuests,
} from "@/features/mind/velmo/content/toolOutputs";
import { generateToolOutput } from "./generateToolOutput";

vi.mock("@/features/mind/ai/creativeTexts", () => {
  // Each generator gets a mock of its own, so that calls are counted apart. The helper stands
  // inside the factory because vi.mock is hoisted above the rest of the module.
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
// Clears the recorded calls, without which "exactly once" would count those of earlier cases.
afterEach(() => vi.clearAllMocks());

const { name, identity, scenes } = roleData.diver!;

// A bare string isn't a request, so "海" gives the painter an empty text and "oil". "toString" goes
// to the generator as it is, yet its fallback is the calm text and not the method every object
// inherits. An undefined payload becomes "read".
it.each([
  [
    "dream_painter",
    { text: " 海 ", style: "scifi" },
    ai.generateDreamPainterPrompt,
    [" 海 ", "scifi", expect.stringMatching(/^🎨 睡梦画境/)],
  ],
  ["dream_painter", "海", ai.generateDreamPainterPrompt, ["", "oil", expect.anything()]],
  [
    "dream_musicbox",
    { text: "海", genre: "piano" },
    ai.generateMusicboxPrompt,
    ["海", "piano", expect.stringMatching(/^🎵 梦境旋律/)],
  ],
  ["role_play", "diver", ai.generateRolePlayScene, [name, identity, 0, `${name}\n\n${identity}\n\n${scenes[0]}`]],
  ["sleep_rpg", "heal", ai.generateRPGQuest, ["heal", 87, sleepRPGQuests.heal]],
  ["sleep_prophet", "mood", ai.generateSleepProphet, ["mood", [], sleepProphetOutputs.mood, []]],
  ["bedtime_ritual", "toString", ai.generateBedtimeRitual, ["toString", bedtimeRitualOutputs.calm]],
  ["sleep_doppelganger", undefined, ai.generateDoppelgangerTask, ["read", doppelgangerOutputs.read]],
])("%s asks for a text with one to fall back on", async (tool, payload, generator, given) => {
  expect(await generateToolOutput(tool, payload)).toBe("from the AI");
  expect(generator).toHaveBeenCalledExactlyOnceWith(...given);
});

// "constructor" is also inherited by objects, and must be taken for a role the user made up.
it.each([
  ["dream_swap", "", dreamSwapOutputs[0]],
  ["role_play", "constructor", "角色已就位，今晚你将入戏…"],
  ["reverse_alarm", "start", expect.stringMatching(/^反向闹钟已启动\n\n安心躺着/)],
])("%s of %j answers by itself", async (tool, payload, text) => {
  expect(await generateToolOutput(tool, payload)).toEqual(text);
  expect(ai.generateRolePlayScene).not.toHaveBeenCalled();
});
