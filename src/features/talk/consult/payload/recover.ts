import { cutText } from "@/core/cutText";
import type { ConsultTurnPayload } from "./payloadTypes";

const LEAST = 12;
const LONGEST_ACK = 220;
const LONGEST_RAW_ACK = 180;
const LONGEST_HEARD = 120;
const FENCE = /^```(?:json|text)?\s*|\s*```$/gi;
/** Stock phrases of offline replies: no model wrote this. */
const CANNED = /先把最要紧的一点确认清楚|对着「|再补一句这件事里你最卡的/;
const QUESTION = /^.{7,79}[？?]$/s;

/** Makes a reply of the prose that a model wrote instead of the object it was asked for. */
export function recoverConsultPayloadFromProse(text: string, heard: string): ConsultTurnPayload | undefined {
  const prose = text.trim().replace(FENCE, "").trim();
  if (prose.length < LEAST || prose.includes("{") || CANNED.test(prose)) return undefined;
  const sentences = prose.split(/(?<=[。！？?\n])/).flatMap((sentence) => sentence.trim() || []);
  const question = sentences.find((sentence) => QUESTION.test(sentence));
  const rest = sentences.filter((sentence) => sentence !== question).join("");
  return {
    phase: "clarify",
    intent: "ask",
    progressStep: 2,
    heard: cutText(heard, LONGEST_HEARD),
    ack: rest ? cutText(rest, LONGEST_ACK) : cutText(prose, LONGEST_RAW_ACK),
    showDisclaimer: false,
    ...(question && {
      question: {
        id: "q_prose",
        slotKey: "follow",
        label: "",
        prompt: question.replace(/^(?:想确认|请问)[：:\s]*/, ""),
        type: "text",
      },
    }),
  };
}
