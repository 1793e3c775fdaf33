import { clausesOf, plainText } from "@/core/plainText";
import type { GoesOn } from "../agentTypes";

type Test = (text: string) => boolean;

/**
 * Whether a text holds one of the phrases, whatever its letter case. In a phrase, "…" stands for anything within the
 * line and "|" parts alternatives: "连接 … 设备|戒指". Each stage is searched once from where the last one ended, so that
 * the longest dictation is read in one go.
 */
export function said(...phrases: string[]): Test {
  const sequences = phrases.map((phrase) => phrase.split(" … ").map((stage) => new RegExp(stage, "i")));
  return (text) => text.split("\n").some((line) => sequences.some((stages) => holdsInOrder(line, stages)));
}

function holdsInOrder(line: string, stages: RegExp[]): boolean {
  let rest = line;
  for (const stage of stages) {
    const found = stage.exec(rest);
    if (!found) return false;
    rest = rest.slice(found.index + found[0].length);
  }
  return true;
}

export const both =
  (first: Test, second: Test): Test =>
  (text) =>
    first(text) && second(text);

/** One of the patterns, from the first to the last character. */
export const whole = (...patterns: string[]): RegExp => new RegExp(`^(?:${patterns.join("|")})$`, "i");

/** "Show me". */
export const LOOK = "(?:看看|看一下|看|查看|查询|查一下|查)";

/** Bare words ("another one", "enough") are about an answer right after it; later only those are that name its `matter`. */
export const goesOnWith =
  (matter: { test: (text: string) => boolean }, goesOn: GoesOn): GoesOn =>
  (message, last) =>
    last.isLatest || matter.test(plainText(message)) ? goesOn(message, last) : null;

const SOFT_ENDING = /(?:吧|呗|啊|呀|哦|嘛|呢|哈|啦|谢谢你?)+$/;
/** A short message without marks, blanks and soft endings: "4-7-8那个吧！" is "478那个". */
export const bare = (message: string): string =>
  plainText(message)
    .replace(/[\s\p{P}~]+/gu, "")
    .replace(SOFT_ENDING, "");

/** "He's awake", "the baby cries": why something is asked for. */
export const ABOUT_SOMEBODY =
  "(?:我?(?:家|老[公婆伴]|孩子|女儿|儿子|闺女)|宝宝|宝贝|娃|[他她])(?:刚|又|都|已经|也|要|在)*(?:睡[着沉熟]?|醒|哭|闹|饿|尿|嫌吵|怕吵)";
const REASON = whole(`${ABOUT_SOMEBODY}[了啦]*`);

/** "Stop, he's crying": what is asked, without the reason. */
export function withoutReason(message: string): string {
  const clauses = clausesOf(message).filter((clause) => !REASON.test(clause));
  return clauses.length ? clauses.join("，") : message;
}
