import { findClauses } from "@/core/plainText";
import { resolveAgentTool } from "@/features/talk/agent/registry";
import { splitReadAndExplainRequest } from "@/features/talk/agent/requests/requestClauses";
import { classifyCompanionIntent, namesComplaint } from "../routing/intentClassifier";

/** "How did I sleep? My chest feels tight": the nights are shown, and the complaint is answered, asked or only told. */
function splitAtHealthQuestion(text: string): { read: string; question: string } | null {
  const asks = (words: string) => resolveAgentTool(words, { requireExplicitIntent: true })?.tool.isReadable;
  const found = findClauses(text).find(({ words }) => asks(words));
  if (!found) return null;
  const { words: read, at } = found;
  const question = (text.slice(0, at) + text.slice(at).replace(read, "")).replace(/^[\s，,。；;！!？?]+/, "");
  const { intent, confidence } = classifyCompanionIntent(question);
  const isAnswered = namesComplaint(question) || (intent === "assessment" && confidence >= 0.9);
  return isAnswered ? { read, question } : null;
}

/** What a tool is to show first, and what Velmo answers then. */
export const splitRequest = (text: string): { read: string; question: string } | null =>
  splitReadAndExplainRequest(text) ?? splitAtHealthQuestion(text);
