import { asFlag, asNumber, asOneOf, asRecord, asText, parseJson } from "@/core/read";
import { CHAT_STYLES, type CompanionRouteDecision } from "@/features/mind/velmo/persona/chatStyleTypes";

/** The AI's verdict: JSON that may stand in a code fence or between prose. */
export function parseCompanionRouteJson(text: string): CompanionRouteDecision | null {
  const cleaned = text
    .trim()
    .replace(/^```(?:json)?\s*/i, "")
    .replace(/\s*```$/, "");
  const inner = cleaned.slice(cleaned.indexOf("{"), cleaned.lastIndexOf("}") + 1);
  return readRoute(parseJson(cleaned)) ?? readRoute(parseJson(inner));
}

function readRoute(value: unknown): CompanionRouteDecision | null {
  const record = asRecord(value);
  const isUrgent = asFlag(record?.redFlag) || record?.risk === "urgent";
  // A model that hears danger may well forget about the style.
  const style = asOneOf(record?.style, CHAT_STYLES) ?? (isUrgent ? "chat" : undefined);
  if (!record || !style) return null;
  return {
    style,
    intent: asOneOf(record.intent, ["companionship", "education", "assessment"]) ?? "unknown",
    risk: isUrgent ? "urgent" : (asOneOf(record.risk, ["personal_health"]) ?? "none"),
    confidence: Math.min(1, Math.max(0, asNumber(record.confidence) ?? 0.6)),
    continuation: record.continuation === true,
    reason: asText(record.reason)?.slice(0, 120) ?? "LLM 判定",
    redFlag: isUrgent,
    isFallback: false,
    source: "llm",
  };
}
