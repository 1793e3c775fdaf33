import { eveningDay } from "@/core/days";
import { nightActs } from "@/features/mind/seeds/bag";
import type { NightActs } from "@/features/mind/seeds/types";
import { getNightDateFromDate } from "@/features/nights/sleep/nightDate";
import { emptyPlotCount } from "@/features/play/garden/rules/plots";
import { dreamGarden } from "@/features/play/garden/store/dreamGarden";
import { chapter7ResumeLabel, chapter7Session, getChapter7SessionSync } from "./session";
import type { Chapter7Session, Chapter7Step } from "./types";

/** What was played since this evening began; after midnight it has two dates. */
export function playedTonight(acts: NightActs = nightActs.get()): string[] {
  const dates = [eveningDay(), getNightDateFromDate()];
  return Object.values(acts).flatMap(({ nightDate, eventId }) => (dates.includes(nightDate) ? [eventId] : []));
}

/** The seed of tonight's act grows in the garden already. */
export const isSown = ({ seedId, updatedAt }: Chapter7Session, plants = dreamGarden.get().plants): boolean =>
  plants.some((plant) => plant.seedId === seedId && Date.parse(plant.plantedAt) >= Date.parse(updatedAt));

export const isGardenFull = (): boolean => emptyPlotCount(dreamGarden.get()) === 0;

/**
 * Where the ritual stands by what has happened: an act whose last view was left by the cross is done, and nobody is sent
 * to sow a seed that grows in the garden already or finds no plot there.
 */
export function standingStep(session: Chapter7Session, played: readonly string[], isSettled: boolean): Chapter7Step {
  const { step, drawnEventId } = session;
  const isPlayed = step === "event" && drawnEventId !== undefined && played.includes(drawnEventId);
  if (step !== "planted" && !isPlayed) return step;
  return isSettled ? "done" : "planted";
}

export function getTonightStep(): Chapter7Step {
  const session = getChapter7SessionSync();
  // Home asks with every change of a store, and the acts are those of years.
  const played = session.step === "event" ? playedTonight() : [];
  return standingStep(session, played, isSown(session) || isGardenFull());
}

/** The evening has brought its seed. */
export const isTonightDone = (): boolean => ["planted", "done"].includes(getTonightStep());

/** All that tells where the ritual stands. */
export const loadTonight = () => Promise.all([chapter7Session.load(), nightActs.load(), dreamGarden.load()]);

export const tonightsLabel = (): string => chapter7ResumeLabel(getTonightStep());
