/*
 * Draws one act of the pool at random, by weights that come from the portrait. A weight is the
 * act's base weight times the mean affinity of its tags, times a factor for how near the sleep
 * gate is to the act's range, and less for a recent act. The draw then walks these weights in the
 * order of the pool. Its reason ends in a bare tag, which is turned into a word for the user
 * later.
 */
import { mean } from "@/core/mean";
import { getNightEventById, NIGHT_EVENT_POOL } from "@/features/mind/seeds/events";
import type { NightEvent, NightEventTag } from "@/features/mind/seeds/types";
import type { TonightPortrait } from "./types";

export interface NightDrawOptions {
  /** Acts of the last evenings, which are less likely to be drawn again. */
  recentEventIds?: readonly string[];
  excludeId?: string | undefined;
  /** Acts that were played tonight already and would bring no seed. */
  doneEventIds?: readonly string[];
  /**
   * Expected from 0 up to 1, like `Math.random`, which is used without it.
   */
  rand?: () => number;
}

export interface NightEventWeight {
  event: NightEvent;
  weight: number;
}

export interface NightDrawResult extends NightEventWeight {
  reason: string;
}

const RECENT = 0.35;
/**
 * Keeps a chance for each act that wasn't filtered out, however badly it suits.
 */
const LEAST = 0.05;

/**
 * With features between 0 and 1 these run from 0.3 to 1.5.
 */
const AFFINITIES: Readonly<Record<NightEventTag, (portrait: TonightPortrait) => number>> = {
  seal: ({ features: { residue } }) => 0.6 + 0.8 * residue,
  soothe: ({ features: { arousal, sleepGate } }) => 0.5 + 0.7 * (1 - arousal) + 0.3 * sleepGate,
  body: ({ features: { body } }) => 0.4 + 0.6 * (1 - body),
  social: ({ echo }) => 0.45 + (/消息|会/.test(echo) ? 0.4 : 0),
  thought: ({ features: { residue } }) => 0.5 + 0.5 * residue,
  anger: ({ features: { arousal } }) => 0.3 + 0.7 * arousal,
  empty: ({ features: { sleepGate } }) => (sleepGate > 0.55 ? 0.75 : 0.5),
};

function gateFactor([low, high]: NightEvent["gateRange"], gate: number): number {
  // Zero or less inside the range. A gate of 0.3 against 0.5 to 0.8 is 0.2 away and gives 1 - 1.6
  // * 0.2 = 0.68.
  const distance = Math.max(low - gate, gate - high);
  return distance <= 0 ? 1.15 : Math.max(0.15, 1 - 1.6 * distance);
}

/** How well each act suits how the user comes into the night. */
export function computeEventWeights(
  portrait: TonightPortrait,
  { recentEventIds = [], excludeId, doneEventIds = [] }: NightDrawOptions = {},
): NightEventWeight[] {
  return NIGHT_EVENT_POOL.filter(({ id }) => id !== excludeId && !doneEventIds.includes(id)).map((event) => {
    const { id, tags, gateRange, baseWeight } = event;
    const affinity = mean(tags.map((tag) => AFFINITIES[tag](portrait)));
    const recent = recentEventIds.includes(id) ? RECENT : 1;
    const weight = baseWeight * affinity * gateFactor(gateRange, portrait.features.sleepGate) * recent;
    return { event, weight: Math.max(LEAST, weight) };
  });
}

/** Null only for somebody who has played all thirty tonight. */
export function weightedDraw(portrait: TonightPortrait, options: NightDrawOptions = {}): NightDrawResult | null {
  const weights = computeEventWeights(portrait, options);
  // Weights 1, 2, 1 and a random 0.5 give a rest of 2: the first act leaves 1, the second brings
  // it to -1 and is drawn.
  let rest = (options.rand ?? Math.random)() * weights.reduce((sum, { weight }) => sum + weight, 0);
  const drawn =
    weights.find(({ weight }) => {
      rest -= weight;
      return rest <= 0;
    }) ?? weights[0];
  if (!drawn) return null;
  const { name, tags } = drawn.event;
  // The tag must stay the last word after a space, or `readableReason` won't find it.
  return { ...drawn, reason: `今夜态偏「${portrait.title}」，「${name}」更贴 ${tags[0] ?? "seal"}` };
}

const TAG_NAMES: Readonly<Record<NightEventTag, string>> = {
  seal: "收口",
  soothe: "安抚",
  body: "身体",
  social: "牵挂",
  thought: "念头",
  anger: "火气",
  empty: "空落",
};

/** The reason as the user reads it. */
export const readableReason = (reason: string): string =>
  reason.replace(/ (\w+)$/, (whole, tag) => (Object.hasOwn(TAG_NAMES, tag) ? TAG_NAMES[tag as NightEventTag] : whole));

export const resolveDrawnEvent = (id: string | undefined): NightEvent | undefined =>
  id === undefined ? undefined : getNightEventById(id);
