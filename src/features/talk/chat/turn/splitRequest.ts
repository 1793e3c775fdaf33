import { resolveAgentTool } from "@/features/talk/agent/registry";
import { splitReadAndExplainRequest } from "@/features/talk/agent/requests/requestClauses";
import { classifyCompanionIntent } from "../routing/intentClassifier";

const CLAUSE = /[^，,；;。！？?!\n]+[，,；;。！？?!\n]*/g;

/** "How did I sleep? My chest feels tight, must I see a doctor?": the nights are shown, and the rest is answered. */
function splitAtHealthQuestion(text: string): { read: string; question: string } | null {
  const clauses = text.match(CLAUSE) ?? [];
  const read = clauses.find((clause) => resolveAgentTool(clause, { requireExplicitIntent: true })?.tool.isReadable);
  if (!read) return null;
  const question = clauses.filter((clause) => clause !== read).join("");
  const { intent, confidence } = classifyCompanionIntent(question);
  return intent === "assessment" && confidence >= 0.9 ? { read, question } : null;
}

/** What a tool is to show first, and what Velmo answers then. */
export const splitRequest = (text: string): { read: string; question: string } | null =>
  splitReadAndExplainRequest(text) ?? splitAtHealthQuestion(text);
