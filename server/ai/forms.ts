import { asArray, asRecord, asText, type JsonRecord, parseJson } from "@/core/read";
import { interpretDream, planStoryboard, readDreamMessage, writeLetter } from "./dreams";
import { tellClownStory } from "./story";

interface Wish {
  message: string;
  /** The caller's own record, which he would take if no reply came; empty when it came in pieces. */
  own: JsonRecord;
}

const isFact = (line: string) => /\d/.test(line) && /[\u4e00-\u9fff]/.test(line) && !/[{}"]/.test(line);

/** A line with a number out of the facts, which stand at the end. */
const factOf = (message: string) =>
  message
    .split("\n")
    .reverse()
    .find(isFact)
    ?.replace(/^[-·\s]+/, "")
    .slice(0, 60) ?? "记录还不多";

function editDay({ message, own }: Wish) {
  const candidates = asArray(parseJson(message.slice(message.lastIndexOf("\n[") + 1)));
  return {
    summary: "昨夜的记录收好了，今晚先照顾入睡",
    trendLabel: "慢慢看",
    advice: asRecord(candidates?.[0]) ?? own.advice,
  };
}

function nameReason({ own }: Wish) {
  const reason = asText(own.reason) ?? "最近的记录都指向同一件小事，先从它开始";
  return { reason: `把几晚放在一起看：${reason}` };
}

const readNight = ({ message }: Wish) => ({
  focusInsight: `这一晚先看这一条：${factOf(message)}。单独一晚说明不了太多，和前几晚放在一起，方向才看得清。`,
  overallSynthesis: "先看总时长，再看它和前几晚的差别。记录还在积累，结论可以先放轻一点。",
});

const teach = ({ message }: Wish) => ({
  headline: "今晚只学一件小事",
  body: `我翻了翻你的记录，先记住这一条：${factOf(message)}。今晚不补课，也不赶进度。我们只看一件事：灯暗下来以后，身体要过多久才肯相信今天已经结束。你躺着听就好，笔记我来做。`,
  mainLessonLines: [
    "为什么躺下了，脑子却还在上班？",
    "因为它还没收到下班的信号。光、消息和没写完的清单都在告诉它再等等。睡前把明天要做的事写下来，放到看不见的地方，它就肯慢慢松手。",
    "先让灯睡，人才睡得着。",
  ],
  classmateNote: "昨晚的清单写了三行",
  nextEpisodeTease: "明晚讲讲枕头的脾气",
});

const suggestLine = ({ own }: Wish) => ({
  line: "昨夜的事先放下，今晚从一盏暗一点的灯开始。",
  ctaLabel: "一起看看",
  action: own.action ?? "companion",
});

/** Every form that a prompt may ask for, known by the keys that only this prompt names, and what the app can't do without. */
const FORMS: [keys: string[], needs: string[], write: (wish: Wish) => object][] = [
  [["sceneText"], ["scenes"], ({ message }) => planStoryboard(message)],
  [
    ["emotionLayer"],
    ["emotionLayer", "openQuestion", "velmoWords"],
    ({ message }) => interpretDream(readDreamMessage(message)),
  ],
  [["standinMessage"], ["title", "acts", "standinMessage"], ({ message }) => writeLetter(message)],
  [["segments"], ["segments"], ({ message }) => tellClownStory(message)],
  [["chosenAdviceId"], ["chosenAdviceId"], ({ own }) => ({ chosenAdviceId: own.chosenAdviceId, because: "" })],
  [["illustrationTheme"], ["summary", "trendLabel", "advice"], editDay],
  [["mainLessonLines"], ["headline", "body"], teach],
  [["companionPrompt"], ["focusInsight"], readNight],
  [["adviceId", "reason"], ["reason"], nameReason],
  [["ctaLabel", "action"], ["line"], suggestLine],
];

export interface Form {
  needs: string[];
  /** Filled in by the server's own rules. */
  own: JsonRecord;
}

/** The form that a prompt asks for; nothing when it asks for plain words. */
export function findForm(systemPrompt: string, message: string, fallback: string): Form | undefined {
  const order = `${systemPrompt}\n${message}`;
  const [, needs, write] = FORMS.find(([keys]) => keys.every((key) => order.includes(key))) ?? [];
  return needs && write && { needs, own: { ...write({ message, own: asRecord(parseJson(fallback)) ?? {} }) } };
}

/** The record in a model's words, whatever stands around it. */
export const readRecord = (text: string): JsonRecord | undefined =>
  asRecord(parseJson(text.slice(text.indexOf("{"), text.lastIndexOf("}") + 1)));

/** Whether there is as much in it as in the server's own: a list as long, a record, words. */
function isLike(value: unknown, own: unknown): boolean {
  const list = asArray(own);
  if (list) return (asArray(value)?.length ?? 0) >= list.length;
  return asRecord(own) ? asRecord(value) !== undefined : Boolean(asText(value)?.trim());
}

/** The form as a model filled it in, when it holds all that the app needs. */
export function readForm(text: string, { needs, own }: Form): string | undefined {
  const filled = readRecord(text);
  return filled && needs.every((key) => isLike(filled[key], own[key])) ? JSON.stringify(filled) : undefined;
}
