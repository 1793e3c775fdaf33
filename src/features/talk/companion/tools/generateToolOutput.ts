/*
 * Turns a submitted form into the text that its card will show. The tool's id selects a generator,
 * which reads the untyped payload, fills gaps with a standard choice and asks the AI module for a
 * text, handing over one of the app's own to fall back on. The swap, the alarm and made-up roles
 * are answered here without that module.
 */
import { pickOne } from "@/core/random";
import { asRecord, asText } from "@/core/read";
import {
  generateBedtimeRitual,
  generateDoppelgangerTask,
  generateDreamPainterPrompt,
  generateMusicboxPrompt,
  generateRolePlayScene,
  generateRPGQuest,
  generateSleepProphet,
} from "@/features/mind/ai/creativeTexts";
import {
  bedtimeRitualOutputs,
  doppelgangerOutputs,
  dreamMusicboxOutputs,
  dreamPainterOutputs,
  dreamSwapOutputs,
  sleepProphetOutputs,
  sleepRPGQuests,
} from "@/features/mind/velmo/content/toolOutputs";
import { buildConsumptionSleepState } from "@/features/nights/sleep/consumptionState";
import { defaultProfile } from "@/features/user/profile/profileStore";
import { findRole } from "./rolePlay";

/**
 * How many of the latest records and nights the prophet is given.
 */
const NIGHTS = 7;

const keyOr = (payload: unknown, standard: string) => asText(payload) ?? standard;

/**
 * Looks only at the table's own keys. A plain lookup of "toString" would find the inherited
 * function instead of leading to the standard text.
 */
function entryOr<T extends string>(texts: Readonly<Record<T, string>>, key: string, standard: T): string {
  return Object.hasOwn(texts, key) ? texts[key as T] : texts[standard];
}

/**
 * A payload that isn't a record leaves the text empty. Style and genre may stay undefined, which
 * lets the defaults in the callers' destructuring take effect.
 */
function readRequest(payload: unknown) {
  const request = asRecord(payload);
  return { text: asText(request?.text) ?? "", style: asText(request?.style), genre: asText(request?.genre) };
}

type Generator = (payload: unknown) => Promise<{ text: string }>;

const GENERATORS: Readonly<Record<string, Generator>> = {
  async dream_painter(payload) {
    const { text, style = "oil" } = readRequest(payload);
    return generateDreamPainterPrompt(text, style, pickOne(dreamPainterOutputs));
  },
  async dream_musicbox(payload) {
    const { text, genre = "lullaby" } = readRequest(payload);
    return generateMusicboxPrompt(text, genre, pickOne(dreamMusicboxOutputs));
  },
  async role_play(payload) {
    const role = findRole(keyOr(payload, "space"));
    // A name typed by the user has no identity or scenes in roleData, so there is nothing to build
    // a prompt from.
    if (!role) return { text: "角色已就位，今晚你将入戏…" };
    const { name, identity, scenes } = role;
    // Play starts at scene 0. The fallback joins name, identity and first scene with blank lines
    // between them; later scenes come from nextScene.
    return generateRolePlayScene(name, identity, 0, [name, identity, scenes[0]].join("\n\n"));
  },
  async sleep_rpg(payload) {
    const quest = keyOr(payload, "explore");
    // The quest is sent as submitted, even if unknown; only the fallback text is brought back to
    // "explore".
    return generateRPGQuest(quest, defaultProfile.sleepScore, entryOr(sleepRPGQuests, quest, "explore"));
  },
  async sleep_prophet(payload) {
    const direction = keyOr(payload, "health");
    const { recentRecords, recentNights } = buildConsumptionSleepState();
    // A negative slice takes from the end: ten records give the last seven, three give all three,
    // and none give an empty list.
    const scores = recentRecords.slice(-NIGHTS).map(({ score }) => score);
    const minutes = recentNights.slice(-NIGHTS).map(({ durationMinutes }) => durationMinutes);
    return generateSleepProphet(direction, scores, entryOr(sleepProphetOutputs, direction, "health"), minutes);
  },
  async bedtime_ritual(payload) {
    const mood = keyOr(payload, "calm");
    return generateBedtimeRitual(mood, entryOr(bedtimeRitualOutputs, mood, "calm"));
  },
  async sleep_doppelganger(payload) {
    const task = keyOr(payload, "read");
    return generateDoppelgangerTask(task, entryOr(doppelgangerOutputs, task, "read"));
  },
  dream_swap: async () => ({ text: dreamSwapOutputs[0] }),
  reverse_alarm: async () => ({
    text: "反向闹钟已启动\n\n安心躺着，我陪你。每过一段时间我会说点鼓励的话。\n\n不着急，再躺会儿...",
  }),
};

/** What the tool answers to its form; without a server, a text of the app's own. */
export async function generateToolOutput(toolId: string, payload: unknown): Promise<string> {
  // An id without a generator skips the call and ends as an empty string. A generator that rejects
  // makes this function reject too, so the caller has to deal with it.
  const answer = await GENERATORS[toolId]?.(payload);
  return answer?.text ?? "";
}
