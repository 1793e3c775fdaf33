/*
 * Produces a card of interpretation for a dream and makes sure that there always is one. The
 * server's own reader is asked first, and its card must have the right shape and pass the check on
 * AI texts. If no usable card comes, the chat model gets the same dream as a written description,
 * and its JSON is read field by field, with gaps filled from a card built by rules. Both requests
 * draw on one span of patience, and the second is made only while the owner is still the same.
 */
import { asArray, asRecord } from "@/core/read";
import { enforceAiText } from "@/features/nights/sleepSafety/aiText";
import { isApiEnabled } from "@/features/user/account/apiConfig";
import { buildVelmoSystemPrompt } from "@/features/user/profile/personaPrompt";
import type { SleepPersona } from "@/features/user/profile/types";
import { postAiDreamInterpret } from "./aiClient";
import { callAI } from "./callAI";
import { joinLines } from "./joinLines";
import { generate, readJsonReply, wordsOf } from "./jsonReply";
import { PATIENCE_MS } from "./patience";
import { DREAM_INTERPRET_SYSTEM_PROMPT, DREAM_READING_PROMPT } from "./prompts/dreams";
import { holdOwner } from "./sameOwner";
import type { AiChatResult } from "./types";

export interface DreamImagery {
  motif: string;
  personalNote: string;
}

export interface DreamInterpretInput {
  dreamText: string;
  mood: string;
  /** The image that the user thinks matters most. */
  userGuess?: string;
  /** What earlier dreams tell, ready to send. */
  contextBlock: string;
  personalImagery: DreamImagery[];
  /** The images of a stranger's dream, picked for comparison. */
  bottleSnippet?: string;
  isIncomplete: boolean;
}

export interface StructuredDreamInterpretation {
  emotionLayer: string;
  imageryLayers: DreamImagery[];
  openQuestion: string;
  velmoWords: string;
  velmoGuess: string;
  guessReveal: string;
  prophecy: string;
  standinWish: string;
  hookItem: string;
  dreamWeatherLabel: string;
  bottleEcho?: string;
}

/** How long each text of a card may be; a reply without one of the first three is no card. */
const REQUIRED = { emotionLayer: 120, openQuestion: 40, velmoWords: 120 };
/**
 * A reply that lacks one of these keeps its place as a card, because the text built by rules fills
 * the gap.
 */
const REPLACEABLE = {
  velmoGuess: 30,
  guessReveal: 100,
  prophecy: 60,
  standinWish: 40,
  hookItem: 8,
  dreamWeatherLabel: 16,
};
type Field = keyof typeof REQUIRED | keyof typeof REPLACEABLE;

const MOST_IMAGERY = 3;

export function buildInterpretFallback(input: DreamInterpretInput): StructuredDreamInterpretation {
  const { userGuess, personalImagery, bottleSnippet, isIncomplete } = input;
  // Covers an empty list and an empty motif alike. The word runs through the guess, the reveal,
  // the prophecy and the wish, so these parts of the local card agree with each other.
  const motif = personalImagery[0]?.motif || "夜";
  return {
    emotionLayer: "这个梦主要在处理一种还没被说清的感受——不必急着命名，身体已经记住了。",
    imageryLayers: personalImagery.length
      ? personalImagery
      : [{ motif: "夜", personalNote: "这个意象在夜里轻轻敲了敲门。" }],
    openQuestion: isIncomplete ? "门后面，你最怕看见什么？" : "若梦续下去了，你希望它往哪边走？",
    velmoWords: "梦不是考题，是考古。你愿意留下的部分，已经说明你在靠近自己。",
    velmoGuess: motif,
    guessReveal: userGuess
      ? `你注意的是「${userGuess}」，Velmo看到的是「${motif}」——两个角度都真实。`
      : "若你愿意猜一个最卡的画面，Velmo会告诉你她看见的不同。",
    prophecy: isIncomplete
      ? `若今晚再梦见${motif}，明早来信里会出现「钥匙」或「空房间」。`
      : `明早若记得${motif}，把它告诉Velmo，她会帮你接上。`,
    standinWish: isIncomplete ? `替我看${motif}后面没走完的那一段` : `替我再回${motif}那里站一会儿`,
    hookItem: "旧钥匙",
    dreamWeatherLabel: "🌫️ 软梦",
    ...(bottleSnippet && { bottleEcho: "陌生梦里也有相似的潮声，像隔着海岸互相点头。" }),
  };
}

/**
 * Pairs that lack a motif or a note are dropped before the list is cut, so an incomplete entry
 * doesn't use up one of the three places.
 */
const readImagery = (value: unknown): DreamImagery[] =>
  (asArray(value) ?? [])
    .map((item) => ({
      motif: wordsOf(asRecord(item)?.motif, 12),
      personalNote: wordsOf(asRecord(item)?.personalNote, 80),
    }))
    .filter(({ motif, personalNote }) => motif && personalNote)
    .slice(0, MOST_IMAGERY);

export function parseInterpretJson(text: string, input: DreamInterpretInput): StructuredDreamInterpretation | null {
  const reply = readJsonReply(text);
  // A missing or null list counts as an empty one and is filled in later, but anything else that
  // isn't a list rejects the whole reply.
  if (!reply || !asArray(reply.imageryLayers ?? [])) return null;
  const local = buildInterpretFallback(input);
  const limits = Object.entries({ ...REQUIRED, ...REPLACEABLE }) as [Field, number][];
  const words = Object.fromEntries(limits.map(([field, longest]) => [field, wordsOf(reply[field], longest)]));
  // Checked after the reading, so a field of the wrong type or with nothing but blanks is treated
  // like a missing one, as far as wordsOf yields no text for it.
  if (Object.keys(REQUIRED).some((field) => !words[field])) return null;
  const imagery = readImagery(reply.imageryLayers);
  // The local echo exists only when the input has a bottle, so without a bottle and without the
  // model's words the field stays absent.
  const bottleEcho = wordsOf(reply.bottleEcho, 60) || local.bottleEcho;
  // Empty texts must go before the merge, or they would overwrite the local words below.
  const given = Object.fromEntries(Object.entries(words).filter(([, value]) => value));
  // Later spreads win: local words first, then the model's, then its imagery if at least one pair
  // survived. With none, the local layers remain.
  return { ...local, ...given, ...(imagery.length && { imageryLayers: imagery }), ...(bottleEcho && { bottleEcho }) };
}

/** The server's card is shown as it is, provided that every text which the screens read is there. */
export function isInterpretation(value: unknown): value is StructuredDreamInterpretation {
  // Checks the shape only: lengths aren't measured, and empty strings pass. A bottleEcho may be
  // absent, but null makes the card invalid.
  const card = asRecord(value);
  const isText = (field: unknown) => typeof field === "string";
  return (
    card !== undefined &&
    Object.keys({ ...REQUIRED, ...REPLACEABLE }).every((field) => isText(card[field])) &&
    (card.bottleEcho === undefined || isText(card.bottleEcho)) &&
    Array.isArray(card.imageryLayers) &&
    card.imageryLayers.every((layer) => isText(asRecord(layer)?.motif) && isText(asRecord(layer)?.personalNote))
  );
}

/** The notes on earlier dreams are Velmo's, and a bottle is a stranger's. */
const saidByUser = ({ dreamText, userGuess = "" }: DreamInterpretInput): string => `${dreamText}\n${userGuess}`;

function mayBeShown({ imageryLayers, ...texts }: StructuredDreamInterpretation, input: DreamInterpretInput): boolean {
  // The texts are joined and judged as one, so a single objectionable passage decides over the
  // whole card.
  const shown = [...Object.values(texts), ...imageryLayers.map(({ personalNote }) => personalNote)].join("\n");
  // Only the verdict is used. The replaced text is thrown away because it couldn't be split back
  // into the card's fields.
  return !enforceAiText(shown, { said: saidByUser(input), fallback: "" }).replaced;
}

/**
 * Writes the structured input out as labelled blocks for the chat, which takes a message in words;
 * the server's reader gets the fields themselves.
 */
function describeDream(input: DreamInterpretInput): string {
  const { dreamText, mood, userGuess, isIncomplete, contextBlock, personalImagery, bottleSnippet } = input;
  const notes = personalImagery.map(({ motif, personalNote }) => `- ${motif}：${personalNote}`);
  return joinLines(
    [
      `梦境原文：${dreamText}`,
      `醒来情绪：${mood}`,
      userGuess ? `用户猜测：${userGuess}` : "用户未先猜",
      `梦是否未讲完：${isIncomplete ? "是" : "否"}`,
      contextBlock && `个人底稿：\n${contextBlock}`,
      notes.length && `本地意象线索：\n${notes.join("\n")}`,
      bottleSnippet && `拾取的匿名梦瓶：\n${bottleSnippet}`,
    ],
    "\n\n",
  );
}

/** A dream read in three layers: by the server's own reader, else by its chat, else by rules. */
export async function generateStructuredDreamInterpret(
  input: DreamInterpretInput,
  persona: SleepPersona | null = null,
): Promise<{ content: StructuredDreamInterpretation; isFallback: boolean }> {
  const systemPrompt = buildVelmoSystemPrompt(DREAM_INTERPRET_SYSTEM_PROMPT, persona);
  const isSameOwner = await holdOwner();
  // Fixed before the first request, so that time spent there is taken from the second.
  const until = Date.now() + PATIENCE_MS.longText;
  const reply = isApiEnabled() ? await postAiDreamInterpret({ ...input, systemPrompt }) : null;
  const local = buildInterpretFallback(input);
  // A well-formed card ends the search either way: if its words may not be shown, the local card
  // takes its place and the chat isn't asked. Only an absent or malformed card leads on to the
  // chat.
  if (isInterpretation(reply?.content)) {
    return mayBeShown(reply.content, input)
      ? { content: reply.content, isFallback: reply.isFallback === true }
      : { content: local, isFallback: true };
  }
  // The dream belongs to whoever was signed in at the start, so it isn't sent again after a change
  // of owner.
  if (!isSameOwner()) return { content: local, isFallback: true };
  // The chat gets what is left of the time: with a budget of 60 seconds and 25 already spent, 35
  // remain. Math.max keeps an overspent budget from turning negative.
  const { content, isFallback } = await generate({
    message: describeDream(input),
    systemPrompt,
    options: {
      temperature: 0.88,
      maxTokens: 900,
      fallback: JSON.stringify(local),
      said: saidByUser(input),
      timeoutMs: Math.max(0, until - Date.now()),
    },
    local,
    // The input comes along because the parser rebuilds the local card from it to fill the gaps.
    read: (text) => parseInterpretJson(text, input),
  });
  return { content, isFallback };
}

/** A short reading for the diary. */
export const interpretDream = (dream: string, fallback?: string): Promise<AiChatResult> =>
  callAI(
    dream,
    {
      temperature: 0.9,
      maxTokens: 400,
      fallback: fallback || "这个梦的纹理很特别…让我多品味一会儿。你醒来时的感觉，就是最好的注解。",
      isMaterial: true,
    },
    `${DREAM_READING_PROMPT}\n\n用户梦境：${dream}`,
  );
