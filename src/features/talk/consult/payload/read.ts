/*
 * Turns untyped JSON into the consultation's payload types, so that cards and storage can rely on
 * the shape of what they get. Raw model text goes through `parseConsultTurnPayload`, which cuts
 * out the object and hands it to `readConsultPayload`; that one passes each nested part to its own
 * reader. A reader answers undefined for what it can't use, and `readItems` drops such entries
 * from lists. Shape is all that is settled here: whether a reply holds enough for its phase is
 * decided in `validateConsultTurnPayload`. The reader of stored sessions shares the slot and
 * question readers, so a change to either also changes how old cases load.
 */
import { cutText } from "@/core/cutText";
import { asArray, asNumber, asOneOf, asRecord, asText, parseJson } from "@/core/read";
import type { ConsultIntent, ConsultQuestion, ConsultSlot } from "../consultTypes";
import { progressStepForPhase } from "../phases";
import type {
  ConsultAnalysis,
  ConsultCareAdvice,
  ConsultEvidenceMetric,
  ConsultHealthEvidence,
  ConsultMechanism,
  ConsultPlan,
  ConsultSafetyCard,
  ConsultTurnPayload,
} from "./payloadTypes";

const INTENTS: readonly ConsultIntent[] = ["ask", "analyze", "answer_then_resume", "new_case", "boundary", "safety"];
const STEPS = [1, 2, 3, 4] as const;
/**
 * Twice the 8 characters that the prompt asks for, so a label slightly over the request still
 * survives whole.
 */
const LONGEST_TOPIC = 16;
/** How models begin the line that repeats the user; its card is titled so already. */
export const HEARD_OPENING = /^\s*我听到的[：:]\s*/;

/** A text with something in it; models also write bare numbers where words belong. */
function readWords(value: unknown): string | undefined {
  // The number 3 becomes "3", and 0 is kept as "0". Text of blanks alone counts as nothing, but
  // text that passes is returned untrimmed.
  const text = asText(value) ?? asNumber(value)?.toString();
  return text?.trim() ? text : undefined;
}

/** The readable items of a list, which models sometimes leave out around a single one. */
function readItems<T>(value: unknown, read: (item: unknown, index: number) => T | undefined): T[] {
  // A missing field becomes a list of one undefined, which the reader rejects, so the result is an
  // empty list and not an error.
  const items = asArray(value) ?? [value];
  // `index` counts places in the list as it was sent, including entries that are dropped here.
  return items.flatMap((item, index) => read(item, index) ?? []);
}

/**
 * A fact needs both a key and a value; a missing label borrows the key.
 */
function readSlot(value: unknown): ConsultSlot | undefined {
  const slot = asRecord(value);
  const key = readWords(slot?.key);
  const words = readWords(slot?.value);
  return key && words ? { key, label: readWords(slot?.label) ?? key, value: words } : undefined;
}
/** The facts in a reply, one for each key: the last. */
export const readSlots = (value: unknown): ConsultSlot[] => [
  ...new Map(readItems(value, readSlot).map((slot) => [slot.key, slot])).values(),
];

/**
 * An option may be an object or a bare text. Without an id it is named by its place: in ["", "两周"]
 * the first is dropped and the second is still "option_2", so ids stay distinct from one another
 * by position.
 */
function readOption(value: unknown, index: number) {
  const option = asRecord(value);
  const label = readWords(option ? option.label : value);
  return label ? { id: readWords(option?.id) ?? `option_${index + 1}`, label } : undefined;
}

/**
 * Without a prompt there is nothing to ask, so the whole question goes. The other texts fall back
 * to "", which is why later code has to test a label for emptiness and not just for undefined. A
 * type other than "text" becomes "single", even if no options could be read.
 */
export function readQuestion(value: unknown): ConsultQuestion | undefined {
  const question = asRecord(value);
  const prompt = readWords(question?.prompt);
  if (!question || !prompt) return undefined;
  return {
    id: readWords(question.id) ?? "",
    slotKey: readWords(question.slotKey) ?? "",
    label: readWords(question.label) ?? "",
    prompt,
    type: question.type === "text" ? "text" : "single",
    options: readItems(question.options, readOption),
  };
}

function readMechanism(value: unknown): ConsultMechanism | undefined {
  // A bare text such as "压力大" is taken as the title, giving an empty detail and confidence
  // "possible".
  const mechanism = asRecord(value) ?? { title: value };
  const title = readWords(mechanism.title) ?? "";
  const detail = readWords(mechanism.detail) ?? "";
  // An unknown or missing confidence falls to the weaker claim.
  const confidence = mechanism.confidence === "likely" ? "likely" : "possible";
  return title || detail ? { title, detail, confidence } : undefined;
}
export const readMechanisms = (value: unknown): ConsultMechanism[] => readItems(value, readMechanism);

/**
 * Any object yields an analysis, even one without words: {} gives an empty summary and no
 * mechanisms. Its presence therefore doesn't prove that there is something to show.
 */
function readAnalysis(value: unknown): ConsultAnalysis | undefined {
  const analysis = asRecord(value);
  return (
    analysis && {
      summary: readWords(analysis.summary) ?? "",
      limitations: readWords(analysis.limitations),
      mechanisms: readMechanisms(analysis.mechanisms),
    }
  );
}

/** The texts of a list, without repetitions. */
export const readTexts = (value: unknown): string[] => [...new Set(readItems(value, readWords))];

export function readCareAdvice(value: unknown): ConsultCareAdvice | undefined {
  const care = asRecord(value);
  return care && { department: readWords(care.department) ?? "", when: readWords(care.when) ?? "" };
}

/**
 * Both lists come out as arrays even when the model left them out, so callers can read their
 * length without a check.
 */
function readPlan(value: unknown): ConsultPlan | undefined {
  const plan = asRecord(value);
  return (
    plan && {
      tonight: readTexts(plan.tonight),
      thisWeek: readTexts(plan.thisWeek),
      whenToSeekCare: readCareAdvice(plan.whenToSeekCare),
    }
  );
}

function readSafetyCard(value: unknown): ConsultSafetyCard | undefined {
  const card = asRecord(value);
  return (
    card && {
      title: readWords(card.title) ?? "",
      bullets: readTexts(card.bullets),
      hotlineHint: readWords(card.hotlineHint),
    }
  );
}

/**
 * Only label and value are required, since the output template asks the model for just these and
 * the trend. Source and dates then become "", and the nights 0.
 */
function readMetric(value: unknown): ConsultEvidenceMetric | undefined {
  const metric = asRecord(value);
  const label = readWords(metric?.label);
  const words = readWords(metric?.value);
  if (!metric || !label || !words) return undefined;
  return {
    label,
    value: words,
    trend: asOneOf(metric.trend, ["up", "down", "flat"]),
    source: asText(metric.source) ?? "",
    startDate: asText(metric.startDate) ?? "",
    endDate: asText(metric.endDate) ?? "",
    validNights: asNumber(metric.validNights) ?? 0,
    latestDate: asText(metric.latestDate) ?? "",
  };
}

function readEvidence(value: unknown): ConsultHealthEvidence | undefined {
  const evidence = asRecord(value);
  return evidence && { metrics: readItems(evidence.metrics, readMetric), note: asText(evidence.note) ?? "" };
}

/**
 * A reply from anywhere: the server, a model's text, the stored conversation. Every field comes out in its own type or
 * not at all, so that nothing odd reaches a card or the storage. Without a phase it is no reply.
 */
export function readConsultPayload(value: unknown): ConsultTurnPayload | undefined {
  const reply = asRecord(value);
  const phase = asText(reply?.phase);
  if (!reply || !phase) return undefined;
  const topicLabel = asText(reply.topicLabel);
  // Slots and chips stay undefined unless a list was sent, which keeps "not mentioned" apart from
  // "empty". A step must be a real number from 1 to 4: "3" as text is passed over and the step
  // follows from the phase.
  return {
    phase,
    intent: asOneOf(reply.intent, INTENTS),
    progressStep: STEPS.find((step) => step === reply.progressStep) ?? progressStepForPhase(phase),
    topicLabel: topicLabel && cutText(topicLabel, LONGEST_TOPIC),
    caseSummary: asText(reply.caseSummary),
    empathy: asText(reply.empathy),
    heard: asText(reply.heard)?.replace(HEARD_OPENING, ""),
    ack: asText(reply.ack),
    collectedSlots: asArray(reply.collectedSlots) && readSlots(reply.collectedSlots),
    question: readQuestion(reply.question),
    analysis: readAnalysis(reply.analysis),
    plan: readPlan(reply.plan),
    safety: readSafetyCard(reply.safety),
    showDisclaimer: reply.showDisclaimer === true,
    followUpChips: asArray(reply.followUpChips) && readTexts(reply.followUpChips),
    sessionId: asText(reply.sessionId),
    dataEvidence: readEvidence(reply.dataEvidence),
  };
}

/** The reply in a model's text, which may stand in a code fence or between remarks. */
export function parseConsultTurnPayload(text: string): ConsultTurnPayload | undefined {
  // From the first opening brace to the last closing one, so a fence or remarks around the object
  // fall away. Without any brace this is slice(-1, 0), an empty text, which the next line turns
  // down.
  const object = text.slice(text.indexOf("{"), text.lastIndexOf("}") + 1);
  return object.startsWith("{") ? readConsultPayload(parseJson(object)) : undefined;
}
