/*
 * Turns the evening's answers into figures between 0 and 1, and these into a weather, a quoted
 * echo and three tags. The figures come first, since both the weather and the tags are read from
 * them; the weather then picks the texts and the echo is set into its sentence. Missing answers
 * get a middling or low default, so an empty input still gives a portrait. Nothing is asked or
 * stored here.
 */
import { cutText } from "@/core/cutText";
import { mean } from "@/core/mean";
import { OWN_LINE_CARD, RESIDUE_CARDS } from "@/features/mind/seeds/cards";
import { MOOD_OPTIONS } from "./moods";
import type { TonightFeatures, TonightInput, TonightPortrait, TonightWeather } from "./types";
import { WEATHERS } from "./weathers";

/** How heavily each card of the day weighs. */
const RESIDUE_WEIGHTS: Readonly<Record<string, number>> = {
  msg: 0.55,
  meet: 0.6,
  loop: 0.75,
  body: 0.5,
  judge: 0.8,
  rush: 0.85,
  other: 0.45,
};
/**
 * Each word counts once, however often it occurs in the line.
 */
const HEAT_WORDS = ["烦", "累", "怕", "焦虑", "睡不着", "生气", "空", "紧", "催", "讨厌", "难受"];
const ECHO_LENGTH = 12;
const ECHO_IN_LINE = 10;

const clamp01 = (value: number) => Math.min(1, Math.max(0, value));
const moodOf = (id: string | undefined) => MOOD_OPTIONS.find((option) => option.id === id);

function textHeat(text: string): number {
  // Without this a blank line would still get the base of 0.25.
  if (!text.trim()) return 0;
  const found = HEAT_WORDS.filter((word) => text.includes(word)).length;
  // "好烦呀睡不着" has two of the words and six characters: 0.25 + 0.3 + 0.075 = 0.625. Length adds 0.3
  // at most.
  return clamp01(0.25 + 0.15 * found + Math.min(text.length, 24) / 80);
}

export function computeTonightFeatures(input: TonightInput): TonightFeatures {
  const { mood, smash, residueIds, freeText, vitalsArousal, sleepDebt } = input;
  // False for undefined and for NaN, so both fall back to 0.45 below.
  const vitalsAvailable = Number.isFinite(vitalsArousal);
  const sleepAvailable = sleepDebt !== undefined;
  const moodWeather = moodOf(mood)?.arousal ?? 0.5;
  // Stress that stayed the same counts as calmed too.
  const isCalmed = smash !== undefined && smash.stressAfter <= smash.stressBefore;
  const smashHeat = smash ? clamp01(smash.hits / 24) : 0.15;
  // An unknown card weighs 0.5, and an evening without cards 0.25.
  const load = residueIds.length ? clamp01(mean(residueIds.map((id) => RESIDUE_WEIGHTS[id] ?? 0.5))) : 0.25;
  const debt = sleepDebt ?? 0.4;
  const vitals = vitalsAvailable ? clamp01(vitalsArousal as number) : 0.45;
  const pressure = isCalmed ? 0.25 : smash ? 0.55 : 0.4;
  // The shares add up to 1. A flat mood with nothing else known gives 0.1575 + 0.135 + 0.08 + 0.06
  // = 0.4325.
  const arousal = clamp01(0.35 * vitals + 0.3 * moodWeather + 0.2 * pressure + 0.15 * debt);
  const residue = clamp01(0.45 * load + 0.3 * textHeat(freeText) + 0.25 * smashHeat);
  const body = clamp01(1 - 0.55 * vitals - 0.25 * debt + (isCalmed ? 0.15 : 0));
  // Needs the three figures above. Arousal and residue close the gate, a rested body opens it.
  const sleepGate = clamp01(1 - 0.45 * arousal - 0.35 * residue + 0.2 * body);
  return { arousal, residue, body, moodWeather, sleepGate, vitalsAvailable, sleepAvailable };
}

function weatherOf(mood: string | undefined, { arousal, residue, body, sleepGate }: TonightFeatures): TonightWeather {
  // A named mood goes before the figures. They decide only between the two weathers of "tight",
  // and for a flat, missing or unknown mood.
  if (mood === "soft") return "soft_rain";
  if (mood === "empty") return "hollow";
  if (mood === "tight") return sleepGate < 0.4 ? "thin_ice" : "ember";
  if (mood === "stuffy") return "mist";
  if (residue > 0.65) return "tide";
  if (arousal > 0.6) return "ember";
  return body > 0.6 && sleepGate > 0.55 ? "courtyard" : "mist";
}

/** The words with which the portrait quotes the evening: the user's own line, his card's or at least his mood. */
function echoOf({ mood, residueIds: [card], freeText }: TonightInput): string {
  const own = cutText(freeText.trim(), ECHO_LENGTH);
  if (own) return own;
  // The card for a line of his own says nothing without that line.
  if (card && card !== OWN_LINE_CARD) return RESIDUE_CARDS.find(({ id }) => id === card)?.title ?? "";
  const label = moodOf(mood)?.label;
  return label ? `心里偏「${label}」` : "";
}

/**
 * Takes the frame off a mood echo, "心里偏「软」" to "软", as the sentence brings its own quotation
 * marks.
 */
const insideLine = (echo: string) => cutText(echo.replace(/^心里偏「/, "").replace(/」$/, ""), ECHO_IN_LINE);

const graded = (value: number, low: string, middle: string, high: string) =>
  value < 0.34 ? low : value < 0.67 ? middle : high;

function tagsOf({ arousal, residue, body, sleepGate, vitalsAvailable }: TonightFeatures): string[] {
  // With measured vitals the tag tells how far arousal has sunk; without them it falls back to the
  // body figure.
  const calm = vitalsAvailable ? graded(1 - arousal, "还醒着", "半静", "已沉") : graded(body, "紧", "还行", "松");
  return [
    `残留·${graded(residue, "轻", "中", "沉")}`,
    `身体·${calm}`,
    `闸门·${graded(sleepGate, "微开", "半开", "敞开")}`,
  ];
}

/** How the user comes into this night, as weather; by rules alone. */
export function buildTonightPortrait(input: TonightInput): TonightPortrait {
  const features = computeTonightFeatures(input);
  const weather = weatherOf(input.mood, features);
  const { title, withEcho, withoutEcho, careHint } = WEATHERS[weather];
  const echo = echoOf(input);
  const words = insideLine(echo);
  return {
    title,
    oneLiner: words ? withEcho.join(words) : withoutEcho,
    careHint,
    echo,
    weather,
    tags: tagsOf(features),
    features,
    generatedAt: new Date().toISOString(),
  };
}
