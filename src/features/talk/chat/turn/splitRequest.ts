import { resolveAgentTool } from "@/features/talk/agent/registry";
import { splitReadAndExplainRequest } from "@/features/talk/agent/requests/requestClauses";
import { classifyCompanionIntent, namesComplaint } from "../routing/intentClassifier";

const CLAUSE = /[^，,；;。！？?!\n]+[，,；;。！？?!\n]*/g;

/** "How did I sleep? My chest feels tight": the nights are shown, and the complaint is answered, asked or only told. */
function splitAtHealthQuestion(text: string): { read: string; question: string } | null {
  const clauses = text.match(CLAUSE) ?? [];
  const read = clauses.find((clause) => resolveAgentTool(clause, { requireExplicitIntent: true })?.tool.isReadable);
  if (!read) return null;
  const question = clauses.filter((clause) => clause !== read).join("");
  const { intent, confidence } = classifyCompanionIntent(question);
  const isAnswered = namesComplaint(question) || (intent === "assessment" && confidence >= 0.9);
  return isAnswered ? { read, question } : null;
}

/** What a tool is to show first, and what Velmo answers then. */
export const splitRequest = (text: string): { read: string; question: string } | null =>
  splitReadAndExplainRequest(text) ?? splitAtHealthQuestion(text);
