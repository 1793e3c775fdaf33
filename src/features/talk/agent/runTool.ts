import { PATIENCE_MS } from "@/features/mind/ai/patience";
import { saveCliRevisitMemory } from "@/features/mind/memory/derivedMemories";
import { captureMemoryScope, isMemoryScopeCurrent } from "@/features/mind/memory/memoryScope";
import type { AgentContext } from "./agentContext";
import type { AgentResult, AssertActive, ToolAnswer } from "./agentTypes";
import {
  enhanceReportAnalysisParagraph,
  phaseAwareFollowUpChips,
  polishAgentSummary,
  polishAgentSummaryWithLlm,
} from "./polish/velmoVoice";
import type { AgentToolMatch } from "./registry";

/** Answers that say exactly what is so: nobody rewrites them. */
const PLAIN_KINDS = ["action", "error", "sounds"];

/** The paragraph that explains a report is written anew for each reader. */
async function enhanceReport(
  result: AgentResult,
  { tool, args }: AgentToolMatch,
  context: AgentContext,
  until: number,
): Promise<AgentResult> {
  const { payload } = result;
  if (payload.kind !== "report" || !tool.explain) return result;
  const facts = await tool.explain.facts(args);
  if (!facts) return result;
  const sections = await enhanceReportAnalysisParagraph(
    payload.sections,
    tool.explain.heading,
    facts,
    context,
    until,
    args.days,
  );
  return { ...result, payload: { ...payload, sections } };
}

async function finalizeAgentResult(
  answer: ToolAnswer,
  match: AgentToolMatch,
  context: AgentContext,
  assertActive: AssertActive,
): Promise<AgentResult> {
  const { tool, args } = match;
  // What the tool found stands ready: a silent model must not keep it back.
  const until = Date.now() + PATIENCE_MS[answer.payload.kind === "report" ? "longText" : "fewWords"];
  const result = await enhanceReport({ ...answer, toolId: tool.id }, match, context, until);
  assertActive();
  const template = polishAgentSummary(result, context.personality);
  const { payload } = result;
  const isPlain = PLAIN_KINDS.includes(payload.kind) || tool.wording === "exact";
  const summary = isPlain
    ? template
    : await polishAgentSummaryWithLlm(args.text ?? "", result, context, template, until, args.days);
  const repeats = payload.kind === "products" && payload.intro === result.summary;
  const phase = tool.keepsChips ? undefined : (context.personality?.phase ?? context.phase);
  return {
    ...result,
    summary,
    followUpChips: phaseAwareFollowUpChips(result, phase),
    ...(repeats && { payload: { ...payload, intro: summary } }),
  };
}

/** Runs a tool. Null once nobody wants the answer, as `canExecute` tells. The tool's failure goes on to the caller. */
export async function runAgentTool(
  match: AgentToolMatch,
  context: AgentContext,
  canExecute: () => boolean,
): Promise<AgentResult | null> {
  const scope = captureMemoryScope();
  const isActive = () => isMemoryScopeCurrent(scope) && canExecute();
  if (!isActive()) return null;
  const assertActive = () => {
    if (!isActive()) throw new Error("agent_turn_no_longer_active");
  };
  const { tool, args } = match;
  try {
    const answer = await tool.run(args, assertActive);
    assertActive();
    const result = await finalizeAgentResult(answer, match, context, assertActive);
    assertActive();
    const { id, revisit } = tool;
    // "There is no report yet" is nothing to come back to, nor is "I've opened it".
    if (revisit && !["action", "error"].includes(result.payload.kind))
      void saveCliRevisitMemory(id, revisit, result.summary, scope).catch(() => undefined);
    return result;
  } catch (failure) {
    if (isActive()) throw failure;
    return null;
  }
}
