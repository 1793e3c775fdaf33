import { asArray, asOneOf, asRecord, asText } from "@/core/read";
import { CHAT_STYLES, type ChatStyle, type ChatStyleMode } from "@/features/mind/velmo/persona/chatStyleTypes";
import type { CompanionSafetyAssessment } from "@/features/talk/safety/types";

const INTENTS = [
  "companionship",
  "education",
  "assessment",
  "consult.control",
  "sleep.query",
  "dream.interpret_request",
  "unknown",
] as const;
const ACTIONS = [
  "consult.pause",
  "consult.resume",
  "consult.finish",
  "consult.summarize",
  "sleep.summary",
  "dream.interpret",
] as const;
const CASE_RELATIONS = ["none", "continue", "interrupt", "new_case", "unknown"] as const;
const RISK_REASONS = ["acute_symptom", "overdose", "self_harm"] as const;

/** What a plan may speak of. The server holds the same lists and echoes their checksum. */
export const COMPANION_ONTOLOGY = {
  schemaVersion: 1,
  ontologyVersion: "1.0.0",
  checksum: "d2aa98e0a37b2a8e6a720b41113a17d4e26abb61b5623a68d8ed51dd5f615453",
  intentIds: INTENTS,
  actionIds: ACTIONS,
} as const;

type Intent = (typeof INTENTS)[number];

interface SemanticAction {
  type: (typeof ACTIONS)[number];
  days?: 7;
  explainScores?: true;
  authorized?: true;
  followUp?: string;
}

export interface SemanticPlan {
  responseStyle: ChatStyle;
  caseRelation: (typeof CASE_RELATIONS)[number];
  intents: Intent[];
  actions: SemanticAction[];
  risk: "none" | "possible";
  riskReason?: CompanionSafetyAssessment["reason"];
  clarify?: string;
  answerOnly?: string;
}

export type SemanticResolution =
  { kind: "disabled" } | { kind: "fallback"; reason: string } | { kind: "plan"; plan: SemanticPlan };

export interface SemanticPlanRequest {
  message: string;
  history: { role: "user" | "assistant"; content: string }[];
  mode: ChatStyleMode;
  consult?: { status: "active" | "paused"; topic: string; pendingQuestion: string | null };
}

/** The server's understanding of a turn is not in use yet: rules and the style route decide. */
export const isCompanionSemanticPlanEnabled = (): boolean => false;

export async function resolveCompanionSemanticPlan(
  request: SemanticPlanRequest,
  post: (request: SemanticPlanRequest) => Promise<unknown>,
): Promise<SemanticResolution> {
  return isCompanionSemanticPlanEnabled() ? readCompanionSemanticResolution(await post(request)) : { kind: "disabled" };
}

const fallback = (reason: string): SemanticResolution => ({ kind: "fallback", reason });

export function readCompanionSemanticResolution(reply: unknown): SemanticResolution {
  if (reply === null || reply === undefined) return fallback("transport");
  const { kind, mode, reason, plan: givenPlan, ...versions } = asRecord(reply) ?? {};
  if (kind === "disabled") {
    if (reason === "off" || reason === "guest") return { kind: "disabled" };
    if (reason === "incompatible_version") return fallback(reason);
  }
  if (kind !== "plan" && kind !== "fallback") return fallback("invalid_plan");
  if (mode === "shadow") return { kind: "disabled" };
  if (mode !== "active") return fallback("invalid_plan");
  if (kind === "fallback") {
    return fallback(asOneOf(reason, ["model_unavailable", "invalid_plan", "quota_exceeded"]) ?? "server_fallback");
  }
  const speaksOurOntology =
    versions.schemaVersion === COMPANION_ONTOLOGY.schemaVersion &&
    versions.ontologyVersion === COMPANION_ONTOLOGY.ontologyVersion &&
    versions.ontologyChecksum === COMPANION_ONTOLOGY.checksum;
  const plan = speaksOurOntology ? readPlan(givenPlan) : null;
  return plan ? { kind: "plan", plan } : fallback("invalid_plan");
}

/** A text within its limit; `null` when the field is there but unusable. */
function readOptionalText(value: unknown, limit: number): string | null | undefined {
  if (value === undefined) return undefined;
  const text = asText(value);
  return text?.trim() && text.length <= limit ? text : null;
}

const allDistinct = (list: unknown[]) => new Set(list).size === list.length;

function readPlan(value: unknown): SemanticPlan | null {
  const record = asRecord(value);
  const responseStyle = asOneOf(record?.responseStyle, CHAT_STYLES);
  const caseRelation = asOneOf(record?.caseRelation, CASE_RELATIONS);
  const risk = asOneOf(record?.risk, ["none", "possible"]);
  const clarify = readOptionalText(record?.clarify, 240);
  const answerOnly = readOptionalText(record?.answerOnly, 600);
  if (!record || !responseStyle || !caseRelation || !risk || clarify === null || answerOnly === null) return null;

  const riskReason = asOneOf(record.riskReason, RISK_REASONS);
  if (record.riskReason !== undefined && (!riskReason || risk === "none")) return null;

  const intents = asArray(record.intents)?.map((intent) => asOneOf(intent, INTENTS));
  if (!intents?.length || !allDistinct(intents) || !intents.every((intent) => intent !== undefined)) return null;

  const actions = asArray(record.actions)?.map((action) => readAction(action, intents));
  if (!actions || actions.length > 3 || !actions.every((action) => action !== null)) return null;
  const types = actions.map(({ type }) => type);
  if (!allDistinct(types) || types.filter((type) => type.startsWith("consult.")).length > 1) return null;

  const mustNotAct = risk === "possible" || clarify !== undefined || intents.includes("unknown");
  if (actions.length && mustNotAct) return null;
  if (intents.includes("unknown") && intents.length > 1) return null;
  if (answerOnly !== undefined) {
    const isTalk = intents.includes("education") || intents.includes("companionship");
    if (!actions.length || responseStyle === "consult" || !isTalk) return null;
  }
  if (caseRelation === "new_case") {
    const opensCase = responseStyle === "consult" && intents.includes("assessment") && !actions.length;
    if (!opensCase || risk !== "none" || clarify !== undefined) return null;
  }
  return {
    responseStyle,
    caseRelation,
    intents,
    actions,
    risk,
    ...(riskReason && { riskReason }),
    ...(clarify && { clarify }),
    ...(answerOnly && { answerOnly }),
  };
}

function readAction(value: unknown, intents: Intent[]): SemanticAction | null {
  const record = asRecord(value);
  const type = asOneOf(record?.type, ACTIONS);
  if (!record || !type) return null;
  if (type === "dream.interpret") return intents.includes("dream.interpret_request") ? { type } : null;
  if (type === "sleep.summary") {
    const { days, explainScores } = record;
    const isValid = days === 7 && (explainScores === undefined || explainScores === true);
    if (!isValid || !intents.includes("sleep.query")) return null;
    return { type, days: 7, ...(explainScores === true && { explainScores }) };
  }
  if (!intents.includes("consult.control")) return null;
  if (type !== "consult.resume") return { type };
  const followUp = readOptionalText(record.followUp, 600);
  if (followUp === null || (record.authorized !== undefined && record.authorized !== true)) return null;
  return { type, ...(record.authorized === true && { authorized: true }), ...(followUp && { followUp }) };
}
