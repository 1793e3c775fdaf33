import { cutText } from "@/core/cutText";
import { bigramOverlap, bigramsOf } from "./bigrams";
import type { ConsultSession, ConsultSlot } from "./consultTypes";
import type { ConsultTurnPayload } from "./payload/payloadTypes";
import { HEARD_OPENING } from "./payload/read";

const SLOT_OVERLAP = 0.55;
const LINE_OVERLAP = 0.45;
const MOST_PARTS = 4;
const LONGEST_LINE = 120;
/** What models like to say for the user; only the user may have said it. */
const UNSAID_MARKERS = ["褪黑素", "退黑素", "3mg", "3粒", "脑子停不下来", "不想再听褪黑素"];

const withoutSpaces = (text: string) => text.replace(/\s/g, "");

/** Everything that the user has written in a case, prepared for many comparisons. */
export interface UserCorpus {
  text: string;
  pairs: Set<string>;
}

export function buildUserCorpus({ chiefComplaint, turns, facts }: ConsultSession, message: string): UserCorpus {
  const said = turns.flatMap(({ role, text }) => (role === "user" ? text : []));
  const all = [message, chiefComplaint, ...said, ...facts.map(({ value }) => value)].filter(Boolean).join("。");
  return { text: withoutSpaces(all), pairs: bigramsOf(all) };
}

export const textGroundedInCorpus = (text: string, corpus: UserCorpus): boolean =>
  corpus.text.includes(withoutSpaces(text)) || bigramOverlap(bigramsOf(text), corpus.pairs) >= SLOT_OVERLAP;

function isOwnWords(line: string, corpus: UserCorpus): boolean {
  const plain = withoutSpaces(line);
  if (UNSAID_MARKERS.some((marker) => plain.includes(marker) && !corpus.text.includes(marker))) return false;
  return bigramOverlap(bigramsOf(line.replace(HEARD_OPENING, "")), corpus.pairs) >= LINE_OVERLAP;
}

function retell({ chiefComplaint }: ConsultSession, message: string, slots: ConsultSlot[]): string {
  const parts = [chiefComplaint.trim() || message.trim(), ...slots.map(({ value }) => value.trim())].filter(Boolean);
  return cutText([...new Set(parts)].slice(0, MOST_PARTS).join("，"), LONGEST_LINE);
}

/** Keeps a reply from putting words into the user's mouth: what can't be traced to them is dropped or told anew. */
export function groundConsultPayload(
  reply: ConsultTurnPayload,
  session: ConsultSession,
  message: string,
): ConsultTurnPayload {
  const corpus = buildUserCorpus(session, message);
  const slots = (reply.collectedSlots ?? []).filter(({ value }) => textGroundedInCorpus(value, corpus));
  const ground = (line: string | undefined) =>
    !line?.trim() || isOwnWords(line, corpus) ? line?.trim() : retell(session, message, slots);
  return {
    ...reply,
    collectedSlots: slots.length ? slots : undefined,
    heard: ground(reply.heard),
    caseSummary: ground(reply.caseSummary),
  };
}
