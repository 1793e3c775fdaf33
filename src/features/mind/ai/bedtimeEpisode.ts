/*
 * Asks a model for a bedtime story in five parts and measures the reply against an episode that
 * the caller supplies. The personal line is worked into that local episode first, because the same
 * object then serves as the serialized fallback, as the source of replacements for short parts and
 * as the local result given to generate. The finished content goes through spliceCrumb once more,
 * so the line is there whoever told the story.
 */
import { cutText } from "@/core/cutText";
import { asArray } from "@/core/read";
import { generate, readJsonReply, wordsOf } from "./jsonReply";
import { PATIENCE_MS } from "./patience";
import { BEDTIME_CLOWN_SYSTEM_PROMPT } from "./prompts/companion";
import type { Generated } from "./types";

export interface BedtimeEpisodeRequest {
  recipeId: string;
  /** Tonight's clumsy method of falling asleep. */
  recipeLabel: string;
  recipeSpine: string;
  /** One personal line about the user. */
  crumbLine?: string;
  fallbackTitle: string;
  /** Five parts of the story. */
  fallbackSegments: string[];
}

export interface BedtimeEpisodeText {
  title: string;
  segments: string[];
}

const SEGMENTS = 5;
const SHORTEST_SEGMENT = 80;
const LONGEST_SEGMENT = 480;

export function spliceCrumb(segments: string[], crumbLine?: string): string[] {
  const crumb = crumbLine?.trim();
  const [first = "", ...rest] = segments;
  if (!crumb) return segments;
  // A first part that already holds the crumb stays as it is, so splicing twice doesn't repeat the
  // line. An empty list yields a single part made of the crumb.
  return [first.includes(crumb) ? first : `${first} ${crumb}`, ...rest].slice(0, SEGMENTS);
}

/** Segments that came out too short are taken from the local episode, one by one. */
export function parseBedtimeClownJson(text: string, local: BedtimeEpisodeText): BedtimeEpisodeText | null {
  const reply = readJsonReply(text);
  const told = (asArray(reply?.segments) ?? []).map((segment) => wordsOf(segment)).filter(Boolean);
  // Blank parts are gone before this count: six parts with one blank still pass, and the later
  // ones move up a place.
  if (told.length < SEGMENTS) return null;
  // A part of 79 characters gives way to the local part at the same position, while one of 80
  // stays. Only the model's parts are cut to the upper limit.
  const segments = told
    .slice(0, SEGMENTS)
    .map((segment, i) =>
      segment.length < SHORTEST_SEGMENT ? (local.segments[i] ?? segment) : cutText(segment, LONGEST_SEGMENT),
    );
  return { title: cutText(wordsOf(reply?.title) || local.title, 16), segments };
}

/** An evening on the next pillow, in five parts. */
export async function generateBedtimeStoryEpisode(
  request: BedtimeEpisodeRequest,
): Promise<Generated<BedtimeEpisodeText>> {
  const startedAt = Date.now();
  const { recipeLabel, recipeSpine, fallbackTitle, fallbackSegments } = request;
  const crumb = request.crumbLine?.trim();
  const local = { title: fallbackTitle, segments: spliceCrumb(fallbackSegments, crumb) };
  const { content, isFallback } = await generate({
    message: [
      `今晚笨办法：${recipeLabel}`,
      recipeSpine,
      crumb ? `最多用这一句私货，点到为止，不要分析用户：${crumb}` : "没有私货。不要编用户的事。",
    ].join("\n"),
    systemPrompt: BEDTIME_CLOWN_SYSTEM_PROMPT,
    options: { temperature: 0.88, maxTokens: 2200, fallback: JSON.stringify(local), timeoutMs: PATIENCE_MS.longText },
    local,
    read: (text) => parseBedtimeClownJson(text, local),
  });
  const latencyMs = Date.now() - startedAt;
  return { content: { ...content, segments: spliceCrumb(content.segments, crumb) }, isFallback, latencyMs };
}
