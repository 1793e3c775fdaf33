import { PLAN_MODE_OFF, type PlanFeature, type PlanMode, planBlocks } from "./planPolicy";

/** The programme's latest figures, for the AI's context. */
export interface PlanAiFacts {
  lastSettlementReason: string | null;
  recent: { validNights: number; avgTibMin: number; avgTstMin: number; avgSolMin: number | null } | null;
}

interface PlanReading {
  mode: PlanMode;
  aiFacts: PlanAiFacts | null;
}

const NO_PLAN: PlanReading = { mode: PLAN_MODE_OFF, aiFacts: null };
let readPlan = () => NO_PLAN;
let override: PlanReading | null = null;

/** The programme's store joins here, so that everybody can ask about the plan without knowing the store. */
export function registerPlanPolicyReader(reader: () => PlanReading): void {
  readPlan = reader;
}

const current = () => override ?? readPlan();
export const currentPlanMode = (): PlanMode => current().mode;
export const currentPlanAiFacts = (): PlanAiFacts | null => current().aiFacts;
export const planBlocksNow = (feature: PlanFeature): boolean => planBlocks(feature, currentPlanMode());

export function setPlanModeForTests(mode: PlanMode | null, aiFacts: PlanAiFacts | null = null): void {
  override = mode && { mode, aiFacts };
}
