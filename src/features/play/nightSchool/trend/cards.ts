/*
 * Keeps the user's confirmed diagnosis cards in the night school state and finds the latest.
 * Saving applies the pure list update inside the store's change call, so it works on the state
 * handed to it, and then reads the list back. The synchronous readers give an empty list, or null
 * for the latest card, where there is no state.
 */
import { getNightSchoolStateSync, nightSchoolState } from "../store/state";
import type { TrendDiagnosisCard } from "../trendTypes";
import { isPracticeCard } from "./diagnosis";

type Cards = readonly TrendDiagnosisCard[];

/** Puts the card at the end of the list; a practice card stays out of it. */
export function confirmDiagnosisCard(cards: Cards, card: TrendDiagnosisCard): Cards {
  if (isPracticeCard(card)) return cards;
  const confirmed = { ...card, userConfirmedAt: new Date().toISOString(), pendingActivation: false };
  // Dropping the old entry first keeps one card per id; a card confirmed again moves to the end.
  return [...cards.filter(({ id }) => id !== card.id), confirmed];
}

/** The first card of the latest night. */
export const getLatestDiagnosisCard = (cards: Cards): TrendDiagnosisCard | null =>
  cards.reduce<TrendDiagnosisCard | null>(
    (latest, card) => (latest && latest.nightDate >= card.nightDate ? latest : card),
    null,
  );

export async function saveDiagnosisCard(card: TrendDiagnosisCard): Promise<Cards> {
  await nightSchoolState.change((state) => ({
    ...state,
    diagnosisCards: confirmDiagnosisCard(state.diagnosisCards, card),
  }));
  return nightSchoolState.get().diagnosisCards;
}

export const getDiagnosisCardsSync = (): Cards => getNightSchoolStateSync()?.diagnosisCards ?? [];
export const getLatestDiagnosisCardFromState = (): TrendDiagnosisCard | null =>
  getLatestDiagnosisCard(getDiagnosisCardsSync());
