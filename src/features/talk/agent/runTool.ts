import { saveCliRevisitMemory } from "@/features/mind/memory/derivedMemories";
import { captureMemoryScope, isMemoryScopeCurrent } from "@/features/mind/memory/memoryScope";
import { isVisibleNightSchoolTool } from "@/features/play/nightSchool/switches";
import { hasCompletedQuestionnaire, loadSleepPersona } from "@/features/user/profile/personaStore";
import type { AgentContext } from "./agentContext";
import type { AgentResult, AgentToolArgs, AssertActive } from "./agentTypes";
import {
  enhanceReportAnalysisParagraph,
  phaseAwareFollowUpChips,
  polishAgentSummary,
  polishAgentSummaryWithLlm,
} from "./polish/velmoVoice";
import { type AgentToolMatch, leadsSomewhere, MATCHERS } from "./registry";
import { isExplicitAgentToolRequest } from "./requests/explicitPatterns";
import { explicitRequestClauses } from "./requests/requestClauses";
import { buildPersonaAnalysisSections, buildPersonaFactsBlock } from "./tools/persona";
import { buildSleepReportFactsBlock, buildSleepReportSections } from "./tools/sleepReport";

export { createAgentContext } from "./agentContext";

export interface AgentRunOptions {
  /** Only a plain request counts, not a sentence that speaks of the matter. */
  requireExplicitIntent?: boolean;
  /** False once nobody waits for the answer any more. */
  canExecute?: () => boolean;
}

/** These say exactly what is so: nobody rewrites them. */
const PLAIN_KINDS = ["action", "error", "sounds"];
const PLAIN_TOOLS = ["device.measure", "sleep.summary", "sleep.last_night", "memory.recall"];
const REVISITED = ["sleep.report", "persona.analyze"];

export function resolveAgentTool(text: string, options: AgentRunOptions = {}): AgentToolMatch | null {
  const message = text.trim();
  const { requireExplicitIntent = false } = options;
  const clauses = requireExplicitIntent ? explicitRequestClauses(message) : [message];
  for (const clause of clauses.filter(Boolean)) {
    for (const match of MATCHERS) {
      const found = match(clause);
      if (!found || !isVisibleNightSchoolTool(found.tool.id)) continue;
      if (requireExplicitIntent && !isExplicitAgentToolRequest(found.tool.id, clause)) continue;
      return { ...found, args: { ...found.args, text: clause } };
    }
  }
  return null;
}

/** The paragraph that explains a report is written anew for each reader. */
async function enhanceReport(result: AgentResult, context: AgentContext, { days = 7 }: AgentToolArgs) {
  const { payload, toolId } = result;
  if (payload.kind !== "report") return result;
  const explain = async (heading: string, facts: string): Promise<AgentResult> => ({
    ...result,
    payload: { ...payload, sections: await enhanceReportAnalysisParagraph(payload.sections, heading, facts, context) },
  });
  if (toolId === "sleep.report") {
    const { stats, narrative } = buildSleepReportSections(days);
    return narrative ? explain("Velmo解读", buildSleepReportFactsBlock(stats, narrative)) : result;
  }
  const persona = toolId === "persona.analyze" ? await loadSleepPersona() : null;
  if (!persona || !hasCompletedQuestionnaire(persona)) return result;
  const { inferredType, stats } = buildPersonaAnalysisSections(persona);
  return explain("Velmo分析", buildPersonaFactsBlock(persona, inferredType, stats));
}

async function finalizeAgentResult(
  found: AgentResult,
  toolId: string,
  context: AgentContext,
  args: AgentToolArgs,
  assertActive?: AssertActive,
): Promise<AgentResult> {
  const result = await enhanceReport({ ...found, toolId }, context, args);
  assertActive?.();
  const template = polishAgentSummary(result, context.personality);
  const { payload } = result;
  const isPlain = PLAIN_KINDS.includes(payload.kind) || PLAIN_TOOLS.includes(toolId);
  const summary = isPlain ? template : await polishAgentSummaryWithLlm(args.text ?? "", result, context, template);
  const repeats = payload.kind === "products" && payload.intro === result.summary;
  return {
    ...result,
    summary,
    followUpChips: phaseAwareFollowUpChips(result, context.personality?.phase ?? context.phase).filter(leadsSomewhere),
    ...(repeats && { payload: { ...payload, intro: summary } }),
  };
}

/** Null when no tool fits, or when nobody wants the answer any more. A failure of the tool goes on to the caller. */
export async function runAgentTool(
  text: string,
  context: AgentContext,
  options: AgentRunOptions = {},
): Promise<AgentResult | null> {
  const scope = captureMemoryScope();
  const isActive = () => isMemoryScopeCurrent(scope) && options.canExecute?.() !== false;
  const match = resolveAgentTool(text, options);
  if (!match || !isActive()) return null;
  const assertActive = () => {
    if (!isActive()) throw new Error("agent_turn_no_longer_active");
  };
  const { tool, args } = match;
  try {
    const found = await tool.run(args, assertActive);
    assertActive();
    const result = await finalizeAgentResult(found, tool.id, context, args, assertActive);
    assertActive();
    if (REVISITED.includes(tool.id)) void saveCliRevisitMemory(tool.id, result.summary, scope).catch(() => undefined);
    return result;
  } catch (failure) {
    if (isActive()) throw failure;
    return null;
  }
}
