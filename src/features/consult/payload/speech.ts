import type { ConsultTurnPayload } from "./payloadTypes";

/** What is said of a reply; its card shows the rest. */
export function consultPayloadToSpeechText(reply: ConsultTurnPayload): string {
  const { empathy, heard, ack, analysis, plan, question, safety } = reply;
  const mechanisms = analysis?.mechanisms.map(({ title, detail }) => `${title}：${detail}`) ?? [];
  const parts = [empathy, heard, ack, analysis?.summary, ...mechanisms, ...(plan?.tonight ?? [])];
  return [...parts, question?.prompt, safety?.title].filter(Boolean).join("。") || "专业分析已更新";
}
