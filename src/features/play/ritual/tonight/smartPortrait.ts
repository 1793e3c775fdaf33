/*
 * Builds the portrait by the local rules and lets the server's reply replace four of its texts.
 * Weather, tags and features stay local, so the later draw by features doesn't hang on the figures
 * of a reply.
 */
import { cutText } from "@/core/cutText";
import { asText } from "@/core/read";
import { requestTonightPortrait } from "@/features/mind/ai/tonightPortrait";
import { enforceAiText } from "@/features/nights/sleepSafety/aiText";
import { buildTonightPortrait } from "./portrait";
import type { TonightInput, TonightPortrait } from "./types";

/**
 * The keys also say which fields of a reply are taken at all.
 */
const LIMITS = { title: 16, oneLiner: 48, careHint: 36, echo: 16 } as const;
const FIELDS = Object.keys(LIMITS) as (keyof typeof LIMITS)[];

/** The portrait, with the server's words where it has better ones. Never fails. */
export async function buildTonightPortraitSmart(input: TonightInput): Promise<TonightPortrait> {
  const local = buildTonightPortrait(input);
  const { title, oneLiner, careHint, echo, weather, features } = local;
  const { arousal, residue, body, moodWeather, sleepGate } = features;
  const { mood, residueIds, freeText } = input;
  const reply = await requestTonightPortrait({
    ...{ title, oneLiner, careHint, echo, weather, mood, residueIds, freeText },
    features: { arousal, residue, body, moodWeather, sleepGate },
  });
  if (!reply) return local;
  const better = { ...local };
  for (const field of FIELDS) {
    // Anything but text, or text of blanks alone, leaves the local words in place.
    const words = asText(reply[field])?.replace(/\s+/g, " ").trim();
    const rules = { said: freeText, fallback: local[field] };
    // Cut after the check, so that the check sees the full text.
    if (words) better[field] = cutText(enforceAiText(words, rules).text, LIMITS[field]);
  }
  return better;
}
