import type { ConsultTurnPayload } from "./payloadTypes";

/** Whether a text is empty, or a sentence that brings its own ending. */
const isClosed = (text: string) => /(?:^|[。！？!?…])$/.test(text);

/** What is said of a reply; its card shows the rest. */
export function consultPayloadToSpeechText(reply: ConsultTurnPayload): string {
  const { empathy, heard, ack, analysis, plan, question, safety } = reply;
  const mechanisms = analysis?.mechanisms.map(({ title, detail }) => `${title}：${detail}`) ?? [];
  const parts = [empathy, heard, ack, analysis?.summary, ...mechanisms, ...(plan?.tonight ?? [])];
  const said = [...parts, question?.prompt, safety?.title].filter((part) => part !== undefined && part !== "");
  return said.reduce<string>((text, part) => `${text}${isClosed(text) ? "" : "。"}${part}`, "") || "专业分析已更新";
}
