import { asArray, asNumber, asRecord, type JsonRecord } from "@/core/read";
import { parseCompanionRouteJson } from "@/features/talk/chat/routing/aiRoute";
import type { ConsultTurnPayload } from "@/features/talk/consult/payload/payloadTypes";
import { parseConsultTurnPayload } from "@/features/talk/consult/payload/read";
import { validateConsultTurnPayload } from "@/features/talk/consult/payload/validate";
import { textOf } from "../http";
import { readCard } from "./dreams";
import { type Form, readForm, readRecord } from "./forms";
import type { Order } from "./handOn";
import type { Question } from "./model";
import { LONGEST_MS, patienceFor } from "./patience";

/** What the app sends, as a model takes it. */
function ask({ message, history, systemPrompt, temperature, maxTokens }: JsonRecord): Question {
  const before = (asArray(history) ?? []).flatMap((said) => {
    const { role, content } = asRecord(said) ?? {};
    return textOf(content) ? [{ role: role === "assistant" ? "assistant" : "user", content: textOf(content) }] : [];
  });
  const order = textOf(systemPrompt);
  return {
    messages: [
      ...(order ? [{ role: "system", content: order }] : []),
      ...before,
      { role: "user", content: textOf(message) },
    ],
    temperature: asNumber(temperature),
    maxTokens: asNumber(maxTokens),
  };
}

/** No page, no record and no code where somebody is talked to. */
const readWords = (text: string) => (/^(?:[{<]|```)/.test(text) ? undefined : text);

export const orderText = (body: JsonRecord, form: Form | undefined): Order<string> => ({
  question: ask(body),
  patienceMs: patienceFor(body, form !== undefined),
  read: form ? (text) => readForm(text, form) : readWords,
});

const STYLE = `你不回答用户，只判断他最后一句话该怎么接，并留心危险。只输出 JSON，不要解释：
{"style": "chat|explain|consult", "intent": "companionship|education|assessment", "risk": "none|personal_health|urgent", "confidence": 0.0, "continuation": false, "reason": "不超过 20 字", "redFlag": false}

- chat：闲聊、倾诉、要人陪。explain：想弄懂一件事的道理。consult：请人评估他自己的症状、用药，或要不要就医。
- risk：说到自己的身体或心理不适是 personal_health；有危险是 urgent。
- continuation：这句话只是接着上一句，自己没有新的意思。
- redFlag：他或他身边的人此刻可能有生命危险时是 true，比如想伤害自己、胸痛、喘不上气、半边身子没力气、药吃多了、开着车犯困、有人要伤害他。玩笑、夸张的说法、往事、梦和故事里的都是 false。`;

/** The app sends no prompt along: how to listen is for the server to say. */
export const orderStyle = ({ message, history, previousStyle }: JsonRecord): Order<string> => ({
  question: ask({
    systemPrompt: textOf(previousStyle) ? `${STYLE}\n- 上一次回答的方式是 ${previousStyle}。` : STYLE,
    history,
    message,
    temperature: 0,
    maxTokens: 300,
  }),
  // Danger counts however late it is heard; for the style alone the app goes on without it.
  patienceMs: LONGEST_MS,
  read(text) {
    const verdict = parseCompanionRouteJson(text);
    return verdict ? JSON.stringify(verdict) : undefined;
  },
});

export const orderConsultation = (body: JsonRecord): Order<ConsultTurnPayload> => ({
  question: ask(body),
  patienceMs: LONGEST_MS,
  read(text) {
    const payload = parseConsultTurnPayload(text);
    return payload && validateConsultTurnPayload(payload) ? payload : undefined;
  },
});

export const orderReading = ({ systemPrompt, ...dream }: JsonRecord): Order<JsonRecord> => ({
  question: ask({ systemPrompt, message: JSON.stringify(dream), temperature: 0.88, maxTokens: 900 }),
  patienceMs: 20_000,
  read: (text) => readCard(readRecord(text)),
});

const PORTRAIT = `你是Velmo。用户睡前留下了今晚的心情，应用照规则写了一张小画像，都在下面的 JSON 里。请换成你的话再说一遍，意思不变。
只输出 JSON：{"title": "不超过 8 个字", "oneLiner": "不超过 30 个字", "careHint": "不超过 20 个字"}

- 说看得见的小东西，不讲道理，不用感叹号和 emoji。
- 用户自己写的话只能原样放进「」。
- 不催人睡，不保证睡着，不解释身体的感觉。`;

export const orderPortrait = (portrait: JsonRecord): Order<JsonRecord> => ({
  question: ask({ systemPrompt: PORTRAIT, message: JSON.stringify(portrait), temperature: 0.8, maxTokens: 200 }),
  patienceMs: 16_000,
  read(text) {
    const { title, oneLiner, careHint } = readRecord(text) ?? {};
    return [title, oneLiner, careHint].every(textOf) ? { title, oneLiner, careHint } : undefined;
  },
});
