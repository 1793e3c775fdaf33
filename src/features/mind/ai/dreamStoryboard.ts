/*
 * Turns a dream into three scenes to be painted, each with a caption, a text and a prompt.
 * planDreamStoryboard builds a plan from the dream's own words, asks the model for another, and
 * passes the one it gets through normalizeStoryboardPlan. Both kinds of plan rest on the same
 * cutting: the text is split into clauses at punctuation, many clauses are joined into groups, and
 * a text with few is cut by length or repeated with a suffix. A plan can hold two scenes on the
 * way, so the count of three holds only after normalizing.
 */
import { cutCaption, cutText } from "@/core/cutText";
import { asArray, asRecord } from "@/core/read";
import { joinLines } from "./joinLines";
import { generate, readJsonReply, wordsOf } from "./jsonReply";
import { DREAM_PANEL_COUNT, moodPhrase, SINGLE_MOMENT_SUFFIX, STORYBOARD_SYSTEM_PROMPT } from "./prompts/dreams";

export interface StoryboardScene {
  caption: string;
  /** The part of the dream, in the user's language. */
  sceneText: string;
  /** For the painter, in English. */
  prompt: string;
}

export interface StoryboardPlan {
  style: string;
  scenes: StoryboardScene[];
}

/**
 * Up to this many UTF-16 units a dream is repeated whole with suffixes, as thirds of it would be
 * mere scraps.
 */
const SHORT_TEXT = 9;

/**
 * Only full-width marks and line breaks part clauses, so a sentence with ASCII commas stays one
 * clause. Empty clauses are dropped, which makes the count usable for choosing a way to cut.
 */
const splitClauses = (text: string) =>
  text
    .split(/[，。；！？\r\n]+/)
    .map((clause) => clause.trim())
    .filter(Boolean);

/**
 * Can return fewer groups than asked for: four clauses for three groups give a size of ceil(4 / 3)
 * = 2, and so two groups. The marks between clauses all become "，".
 */
function groupClauses(clauses: string[], count: number): string[] {
  const size = Math.ceil(clauses.length / count);
  const starts = Array.from({ length: Math.ceil(clauses.length / size) }, (_, i) => i * size);
  return starts.map((start) => clauses.slice(start, start + size).join("，"));
}

/**
 * Pads a short list to three with its last beat, or with the whole text if the list is empty.
 */
const repeatLast = (beats: string[], whole: string) =>
  Array.from({ length: DREAM_PANEL_COUNT }, (_, i) => beats[i] ?? beats.at(-1) ?? whole);

function cutInThree(text: string): string[] {
  const length = Math.ceil(text.length / DREAM_PANEL_COUNT);
  const first = cutText(text, length);
  // Each piece starts where the one before really ended, not at a multiple of length, so nothing
  // is lost or doubled when cutText returns less than it was allowed.
  const second = cutText(text.slice(first.length), length);
  const pieces = [first, second, text.slice(first.length + second.length)];
  return repeatLast(pieces.map((piece) => piece.trim()).filter(Boolean), text);
}

/** Beginning, middle and end, whatever the length of the dream. */
export function splitDreamTextToThreeBeats(dream: string): string[] {
  const text = dream.trim();
  if (!text) return ["入梦", "梦境深处", "醒来余韵"];
  const clauses = splitClauses(text);
  if (clauses.length >= DREAM_PANEL_COUNT) return repeatLast(groupClauses(clauses, DREAM_PANEL_COUNT), text);
  return text.length <= SHORT_TEXT ? [text, `${text}·深处`, `${text}·余韵`] : cutInThree(text);
}

/**
 * Unlike splitDreamTextToThreeBeats this keeps two clauses as two beats, and four clauses also
 * come out as two.
 */
export function mergeDreamIntoStoryBeats(text: string, count = DREAM_PANEL_COUNT): string[] {
  const clauses = splitClauses(text);
  if (clauses.length <= 1) return splitDreamTextToThreeBeats(text);
  return clauses.length <= count ? clauses : groupClauses(clauses, count);
}

function paintingPrompt(sceneText: string, mood: string, imagery: readonly string[] = []): string {
  const scene = cutText(sceneText, 120).replace(/\s+/g, " ").trim();
  const featuring = imagery.length ? `, featuring ${imagery.slice(0, 3).join(" and ")}` : "";
  return `Surreal dream watercolor illustration, ${moodPhrase(mood)}, ${scene}${featuring}, soft brush strokes, ${SINGLE_MOMENT_SUFFIX}, no text, no faces`;
}

const captionOf = (beat: string, index: number) => cutCaption(beat, 8) || `第${index + 1}幕`;
const sceneOf = (beat: string, index: number, prompt = ""): StoryboardScene => ({
  caption: captionOf(beat, index),
  sceneText: beat,
  prompt,
});

export function buildStoryboardFallback(dream: string, mood: string, imagery: readonly string[]): StoryboardPlan {
  return {
    style: `Surreal dream watercolor, ${moodPhrase(mood)}, unified palette, soft brush strokes, ${SINGLE_MOMENT_SUFFIX}`,
    scenes: mergeDreamIntoStoryBeats(dream).map((beat, i) => sceneOf(beat, i, paintingPrompt(beat, mood, imagery))),
  };
}

/**
 * The comma makes the border between two scenes a clause border when the text is split again.
 */
const textOfAll = (scenes: StoryboardScene[]) =>
  joinLines(
    scenes.map(({ sceneText }) => sceneText),
    "，",
  );

export function parseStoryboardJson(text: string): StoryboardPlan | null {
  const reply = readJsonReply(text);
  let scenes = (asArray(reply?.scenes) ?? []).flatMap((item, index): StoryboardScene[] => {
    // A scene without a text borrows its caption; one with neither text nor prompt is dropped.
    const scene = asRecord(item);
    const caption = wordsOf(scene?.caption, 10);
    const sceneText = wordsOf(scene?.sceneText) || caption;
    const prompt = wordsOf(scene?.prompt);
    return prompt || sceneText ? [{ caption: caption || `第${index + 1}幕`, sceneText, prompt }] : [];
  });
  if (!scenes.length) return null;
  if (scenes.length > DREAM_PANEL_COUNT) {
    const kept = scenes;
    // Regrouping goes by clauses, and each new beat takes the prompt at its own index: five
    // one-clause scenes become three beats with the first three prompts.
    scenes = mergeDreamIntoStoryBeats(textOfAll(kept)).map((beat, i) => sceneOf(beat, i, kept[i]?.prompt));
  }
  const beats = splitDreamTextToThreeBeats(textOfAll(scenes));
  return {
    style: wordsOf(reply?.style) || `Surreal dream watercolor, unified palette, ${SINGLE_MOMENT_SUFFIX}`,
    scenes: beats
      .map((beat, i) => scenes[i] ?? sceneOf(beat, i))
      .map((scene) => ({ ...scene, prompt: scene.prompt || paintingPrompt(scene.sceneText, "平静") })),
  };
}

/** Exactly three scenes with nothing missing; gaps are filled from the dream itself. */
export function normalizeStoryboardPlan(
  plan: StoryboardPlan,
  dream: string,
  mood: string,
  imagery: readonly string[],
): StoryboardPlan {
  const scenes = splitDreamTextToThreeBeats(dream).map((beat, i) => {
    // A local plan for "一，二" has two scenes, so the third is made from the beat "一，二·余韵".
    const { caption, sceneText, prompt } = plan.scenes[i] ?? sceneOf(beat, i);
    return {
      caption: caption || captionOf(beat, i),
      sceneText: sceneText || beat,
      prompt: prompt || paintingPrompt(sceneText || beat, mood, imagery),
    };
  });
  return { ...plan, scenes };
}

export async function planDreamStoryboard(
  dream: string,
  mood: string,
  imagery: readonly string[],
): Promise<{ plan: StoryboardPlan; isFallback: boolean }> {
  const message = joinLines(
    [
      `Dream narrative:\n${dream}`,
      `Emotional tone: ${mood} — ${moodPhrase(mood)}`,
      imagery.length && `Key imagery: ${imagery.join(", ")}`,
      "Write 3 separate standalone painting prompts (each will be generated as its own image). Keep specific nouns and numbers from the dream.",
    ],
    "\n\n",
  );
  const { content, isFallback } = await generate({
    message,
    systemPrompt: STORYBOARD_SYSTEM_PROMPT,
    options: { temperature: 0.82, maxTokens: 700, fallback: "" },
    local: buildStoryboardFallback(dream, mood, imagery),
    read: parseStoryboardJson,
  });
  return { plan: normalizeStoryboardPlan(content, dream, mood, imagery), isFallback };
}
