import { hash31 } from "@/core/hash";
import { asRecord } from "@/core/read";
import { textOf } from "../http";
import { soundsDangerous } from "./danger";
import { writePiece } from "./pieces";
import { answer } from "./replies/answer";

/** Fit for a whisper, and for places that take one short sentence. */
const WHISPERS = ["我在。", "不急，先让呼气长一点。", "夜还很长，慢慢来。", "听见了，先松一松肩膀。"];

const CARE = "先别一个人扛着。要是这正在发生，请马上拨打当地急救电话，也叫身边的人过来。你现在安全吗？";

/** The app's prompt wants this asked first while it isn't known whether somebody is still in danger. */
const AFTER_ALARM = "## 刚才的安全提示";
const ARE_YOU_SAFE = "先问一句。你现在安全吗，身边有没有人？";

const assess = (message: string) =>
  `你的主诉是「${message.slice(0, 40)}」。目前暂无足够的睡眠记录可以对照，从你说的情况看，可能和最近的作息变化、睡前的紧张有关，也需排除身体不适。建议今晚先记下入睡和醒来的大致时间，持续加重时请就医评估。想先确认一点：白天最受影响的是什么？以上为健康与睡眠咨询参考，不构成医疗诊断。`;

/** How the app marks where the talk of an earlier day ends. */
const EARLIER_DAY = /\n（以上是.{1,8}说的）$/;

/** What the user has said this evening, the newest last. */
function saidThisEvening(history: readonly unknown[], message: string): string[] {
  const told = history.map((entry) => asRecord(entry) ?? {});
  const evening = told.slice(told.findLastIndex(({ content }) => EARLIER_DAY.test(textOf(content))) + 1);
  return [...evening.filter(({ role }) => role === "user").map(({ content }) => textOf(content)), message];
}

interface Asked {
  message: string;
  systemPrompt: string;
  maxTokens: number;
  fallback: string;
  /** What went before in a conversation; nothing where a text is ordered. */
  history: readonly unknown[] | undefined;
  /** What the AI has answered this user until now; it grows. */
  before: string[];
}

/** What the AI says in plain words. */
export function speak({ message, systemPrompt, maxTokens, fallback, history, before }: Asked): string {
  if (history && soundsDangerous(message)) return CARE;
  const piece = history ? undefined : writePiece(message, systemPrompt, fallback);
  if (piece) return piece;
  if (maxTokens <= 200) return WHISPERS[(hash31(message) + (history?.length ?? 0)) % WHISPERS.length] ?? "";
  if (systemPrompt.includes("不构成医疗诊断")) return assess(message);
  const wasAsked = history?.some((entry) => asRecord(entry)?.content === ARE_YOU_SAFE);
  if (systemPrompt.includes(AFTER_ALARM) && !wasAsked) return ARE_YOU_SAFE;
  return answer(saidThisEvening(history ?? [], message), before, fallback);
}
