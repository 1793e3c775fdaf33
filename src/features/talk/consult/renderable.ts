import type { ConsultCareAdvice, ConsultTurnPayload } from "./payload/payloadTypes";

const hasWords = (text: string | undefined) => Boolean(text?.trim());

/** What the bubble over a reply's card says; the card doesn't repeat it. */
export const openingWords = ({ empathy, ack }: ConsultTurnPayload): string => [empathy, ack].find(hasWords) ?? "";

export const hasRenderableAnalysis = ({ analysis }: ConsultTurnPayload): boolean =>
  analysis !== undefined &&
  (hasWords(analysis.summary) || analysis.mechanisms.some(({ title, detail }) => hasWords(title) || hasWords(detail)));

/** Models write a lone full stop where they have nothing to say. */
export const hasRenderableCare = (care: ConsultCareAdvice | undefined): boolean =>
  care !== undefined && [care.department, care.when].some((text) => !["", "."].includes(text.trim()));

export const hasRenderablePlan = ({ plan }: ConsultTurnPayload): boolean =>
  plan !== undefined && ([...plan.tonight, ...plan.thisWeek].some(hasWords) || hasRenderableCare(plan.whenToSeekCare));
