import { MINUTE_MS } from "@/core/time";
import { createScopedValue } from "@/features/mind/memory/memoryScope";
import { dangerIn, type EarForTalk, hearStake, nameDanger, type Stake, TOGETHER } from "@/features/talk/safety/atStake";
import type { CompanionSafetyAssessment } from "@/features/talk/safety/types";

/**
 * The more may be at stake in what he tells, the less she says: surely a danger, the card; surely a danger or a matter for a doctor, what
 * she has to say on that; perhaps either, only words that do no harm whatever he meant.
 */
const AT_STAKE = { surely: 0.28, perhaps: 0.08 };
/** What her card asked passes after so many lines in which nothing is wrong: who may want to die talks of the weather, too. */
const PASSES = { self_harm: 12, else: 6 };
const LASTS_MS = 30 * MINUTE_MS;

interface Told extends Stake {
  at: number;
  lines: readonly string[];
  /** Something is at stake in what he has said since the last card, too. */
  goesOn: boolean;
  /** So many lines have said nothing that may matter. */
  calm: number;
}

/** What he has told of late: it belongs to what he goes on with, also after a card, until he denies it. */
const told = createScopedValue<Told | null>(null);
const lately = (): Told | null => {
  const last = told.get();
  return last && Date.now() - last.at < LASTS_MS ? last : null;
};

/** What he has told of late, with these words: they are heard together. */
export const toldWith = (said: string): string[] => [...(lately()?.lines ?? []), said].slice(-TOGETHER);

/** The danger that is worth a card in these words. `before`: what he has said since the last one. */
export function weigh(
  said: string,
  before: readonly string[],
  earForTalk: EarForTalk,
): CompanionSafetyAssessment | null {
  const last = lately();
  const lines = toldWith(said);
  const stake = hearStake(lines, earForTalk);
  const since = [...before, said].slice(-TOGETHER);
  const sinceCard = since.length < lines.length ? hearStake(since, earForTalk) : stake;
  const later = sinceCard.help + sinceCard.doctor;
  const calm = later < AT_STAKE.perhaps ? (last?.calm ?? 0) + 1 : 0;
  told.set({ ...stake, at: Date.now(), lines, goesOn: later >= AT_STAKE.surely, calm });
  return dangerIn(since, sinceCard.help, hearStake([said], earForTalk).help);
}

/** What may be wrong with him, though it was no card. */
export function worriesAbout(): CompanionSafetyAssessment | null {
  const last = lately();
  return last && last.help >= AT_STAKE.perhaps && last.help > last.doctor ? nameDanger(last.lines) : null;
}

/** What he has told with these words and those just before them, where something is at stake: no friend may say yes to it. */
export function toldOfStake(said: string): (Stake & { lines: readonly string[] }) | null {
  const last = lately();
  return last?.lines.at(-1) === said && last.help + last.doctor >= AT_STAKE.surely ? last : null;
}

/** "Granny says it'll pass if he sweats": who goes on about it denies nothing. */
export const goesOnAbout = (said: string): boolean => lately()?.lines.at(-1) === said && lately()?.goesOn === true;

/** Whether all that he has told, these words too, is worth a card still: who only plays it down has explained nothing. */
export function isStillThere(said: string): boolean {
  const last = lately();
  return last?.lines.at(-1) === said && dangerIn(last.lines, last.help) !== null;
}

export function mayMatter(): boolean {
  const last = lately();
  return last !== null && last.help + last.doctor >= AT_STAKE.perhaps;
}

/** Whether he may still speak of what her card asked: a single harmless line proves nothing. */
export const mayMatterStill = (): boolean => (lately()?.calm ?? 0) <= 1;

/** Whether he has talked of other things since her card asked. */
export const hasPassed = (reason: CompanionSafetyAssessment["reason"] | undefined): boolean =>
  (told.get()?.calm ?? 0) >= PASSES[reason === "self_harm" ? "self_harm" : "else"];

export function noteAsked(): void {
  const last = told.get();
  if (last) told.set({ ...last, calm: 0 });
}
export const forgetWorry = (): void => told.set(null);
