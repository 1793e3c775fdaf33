import { endsOf } from "@/core/plainText";
import { likenessToTalk } from "@/features/mind/velmo/said/moment";
import type { RequestLabel } from "@/features/talk/agent/requests/learnt/requestLabels";
import { ASKS, askAboutSound } from "@/features/talk/agent/sound/hearSound";
import { findLikelyRequest } from "./heardRequests";
import { hearInTalk, isSoundThere } from "./saidToSound";

/** What Velmo asks who may have wanted something, and the words that a yes stands for. */
export interface Question {
  question: string;
  request: string;
}

const ANY_SOUND: Question = { question: "要我放点声音？", request: "随便放点声音" };
const QUESTIONS: Partial<Record<RequestLabel, Question>> = {
  last_night: { question: "想看昨晚睡得怎么样？", request: "昨晚睡得怎么样" },
  nights: { question: "想看最近几晚的记录？", request: "最近7天怎么样" },
  report: { question: "要打开睡眠报告吗？", request: "睡眠报告" },
  enter_sleep: { question: "要把那一觉记下来吗？", request: "录入睡眠" },
  story: { question: "想听个故事？", request: "讲个睡前故事" },
  practice: { question: "要一起做几口呼吸吗？", request: "带我做呼吸" },
  dream_keep: { question: "要把这个梦记下来吗？", request: "把刚才那个梦记下来" },
  dream_read: { question: "想让我说说这个梦？", request: "帮我解梦" },
  dream_send: { question: "要我替你去梦里看看吗？", request: "派遣梦境替身" },
  dream_diary: { question: "想翻翻记过的梦？", request: "打开梦境日记" },
  remember: { question: "要我记着这件事吗？", request: "记下来" },
  forget: { question: "要看看我记着的，挑一条忘掉？", request: "Velmo记得什么" },
  device_connect: { question: "要我帮你找设备吗？", request: "帮我连接设备" },
  device_how: { question: "想知道设备怎么连？", request: "设备怎么连" },
  device_status: { question: "想看设备连上没有？", request: "设备状态" },
  measure: { question: "要测一下心率吗？", request: "测一下心率" },
  tasks: { question: "想看今晚的任务？", request: "今晚任务" },
};

/** What a part of a message may want of the sound. In silence bare words are about anything: only one that is named may be meant. */
function halfHeardForSound(text: string, least: number): Question | null {
  const heard = hearInTalk(text);
  const isLikely = heard && (isSoundThere() || heard.wishes.some((wish) => wish.do === "play"));
  return isLikely && heard.sureness >= Math.max(ASKS, least) ? askAboutSound(heard) : null;
}

/** Out of a tale, "下雨" would sound like a wish: of what is likelier one than this only the whole is heard. */
const TELLS = 0.3;

/** What a message may have asked for, when the ears are only half sure of it, but surer than that he goes on telling. */
export function halfHeard(text: string, told: readonly string[]): Question | null {
  const least = likenessToTalk([...told, text]);
  const isTale = least > TELLS;
  for (const words of [text, ...(isTale ? [] : endsOf(text))]) {
    const question = halfHeardForSound(words, least);
    if (question) return question;
  }
  const heard = findLikelyRequest(text, isTale);
  if (!heard || heard.sureness < least) return null;
  if (heard.label === "sound_on" && !isSoundThere()) return ANY_SOUND;
  return QUESTIONS[heard.label] ?? null;
}
