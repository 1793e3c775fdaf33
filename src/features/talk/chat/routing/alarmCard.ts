import { createEmitter } from "@/core/emitter";
import { raiseToAll } from "@/core/quiet";
import { isMemoryReadable } from "@/features/mind/memory/memoryScope";
import { whichDanger } from "@/features/talk/safety/atStake";
import { FOR_FIREFIGHTERS } from "@/features/talk/safety/dangers";
import type { CompanionSafetyAssessment } from "@/features/talk/safety/types";
import { asksOn, goesOn, gravestOf, isRecent, lastAlarm } from "./dangerEarMemory";
import { pauseSoundFor } from "./soundInDanger";
import { noteCard } from "./worry";

interface Notice {
  /** When the alarm was raised, as the phone remembers it: another account's phone knows nothing of it. */
  at: number;
  assessment: CompanionSafetyAssessment;
  /** The words that the card's question held back. */
  held: readonly string[];
  /** The conversation shows the card: the user had it before him, and may answer there. */
  isInTalk: boolean;
  closedAt?: number;
}

/** The danger that was heard. Its card stands on the screen until it is closed, though the session may end meanwhile. */
let notice: Notice | null = null;
let isTalkSeen = () => false;
/** How long after the card was closed "yes, now", or "no", still answers its question. */
const ANSWER_MS = 5 * 60_000;

const changed = createEmitter();

/** Tells whoever shows the card that it came, changed or went. */
export const subscribeDanger = changed.subscribe;

const heard = () => (notice?.at === lastAlarm.get().at ? notice : null);

/** The last alarm has its card, or had it until he closed it, and he hasn't talked on since. */
export const isCardUnanswered = (): boolean => heard() !== null;

const standing = () => {
  const danger = heard();
  return danger && danger.closedAt === undefined ? danger : null;
};

/** The question on the card, or the danger that it knows of, as long as an answer counts. */
export function askedOnCard(): CompanionSafetyAssessment | null {
  const danger = heard();
  return danger && Date.now() - (danger.closedAt ?? Date.now()) < ANSWER_MS ? danger.assessment : null;
}

export const currentDanger = (): CompanionSafetyAssessment | null => standing()?.assessment ?? null;

/** The danger whose card this place shows: the conversation, or a window above all that is open. */
export const dangerShownIn = (place: "talk" | "window"): CompanionSafetyAssessment | null =>
  standing()?.isInTalk === (place === "talk") ? currentDanger() : null;

/** `isSeen` answers whether the user has the conversation before him. */
export function followTalk(isSeen: () => boolean): () => void {
  isTalkSeen = isSeen;
  return () => {
    isTalkSeen = () => false;
    if (!notice?.isInTalk) return;
    // The login stands where the conversation was.
    notice = { ...notice, isInTalk: false };
    changed.emit();
  };
}

/** `said`: the words in which it was heard. */
export function raiseAlarm(heardNow: CompanionSafetyAssessment, routeSource = "rules", ...said: string[]): void {
  if (!isMemoryReadable()) return;
  const at = Date.now();
  // Once it stands on a card, what was faint waits for his answer like any other: "yes, now" makes it urgent.
  const { isFaint, ...raised } = heardNow;
  const known = currentDanger();
  // No mere question takes the place of urgent help; what the user tells of himself does, where that was for somebody else.
  const isGraver = known?.urgency === "urgent" && (!known.isOfOther || raised.isOfOther === true);
  const assessment = known && isGraver && raised.urgency === "possible" ? known : raised;
  const isSame =
    (askedOnCard()?.urgency === "possible" && asksOn(lastAlarm.get(), assessment.reason)) ||
    goesOn(lastAlarm.get(), assessment.reason);
  const held = [...new Set([...(isSame ? (lastAlarm.get().held ?? []) : []), ...said])].filter(Boolean);
  notice = { at, assessment, held, isInTalk: isTalkSeen() };
  noteCard();
  void lastAlarm.change((last) => ({
    at,
    since: isRecent(last) ? (last.since ?? last.at) : at,
    reason: assessment.reason,
    isThreatened: assessment.reason === "violence" || (isRecent(last) && last.isThreatened === true),
    only: assessment.isOfOther ? "told" : assessment.urgency === "possible" ? "asked" : undefined,
    open: assessment,
    held,
    explained: last.explained,
    before: isSame ? last.before : gravestOf(last),
    takenBack: last.takenBack,
  }));
  pauseSoundFor(assessment);
  changed.emit();
  raiseToAll(routeSource);
}

/** Brings back the card that stood as the app ended. */
export async function loadLastAlarm(): Promise<void> {
  const { at, open, held = [] } = await lastAlarm.load();
  if (open && !heard()) notice = { at, assessment: open, held, isInTalk: isTalkSeen() };
  changed.emit();
}

const noteClosed = () => void lastAlarm.change((last) => (last.open ? { ...last, open: undefined } : last));

/** The user puts the card away. */
export function closeDanger(): void {
  if (!notice) return;
  notice = { ...notice, closedAt: Date.now() };
  noteClosed();
  changed.emit();
}

/** The user talks on: the card goes, and no answer belongs to it any more. `endAlarm`: what it was about is over, too. */
export function dropCard(endAlarm?: () => void): void {
  if (!notice && !endAlarm) return;
  notice = null;
  (endAlarm ?? noteClosed)();
  changed.emit();
}

/** Whether the card must name firefighters: by the newest words in which a danger was heard, or where these name none, by all of them. */
export function needsFirefighters(): boolean {
  const { reason, held = [] } = lastAlarm.get();
  if (reason !== "acute_symptom" || !held.length) return false;
  const name = whichDanger(held.slice(-1)).name ?? whichDanger(held).name;
  return name !== undefined && FOR_FIREFIGHTERS.includes(name);
}
