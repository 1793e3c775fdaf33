import { plainText } from "@/core/plainText";
import { wantsAnEar } from "@/features/mind/velmo/content/whatIsMeant";
import type { ChatStyle, CompanionRouteDecision, IntentOptions } from "@/features/mind/velmo/persona/chatStyleTypes";
import { soundsHurt } from "@/features/mind/velmo/said/moment";
import { asksOfMedicine, isBareConsultRequest } from "@/features/talk/consult/continuation";
import { classifyCompanionSafety, withPlainPillNames } from "@/features/talk/safety/classifySafety";
import type { CompanionSafetyAssessment } from "@/features/talk/safety/types";
import { isMereAcknowledgement } from "./mereWords";

/** How sleep works, and what is good for it: these, and their like, Velmo offers herself under her replies. */
const ASKS_TO_EXPLAIN =
  /为什么|原理|(?<![不就])是什么|怎么回事|科普|有何区别|有什么(?:区别|作用)|有哪些方法|(?:如何|怎么)(?:改善|提升|优化|调整|睡前放松)|(?:多久|多少|最)合适|正常范围|安全吗|有帮助吗|是好事吗|需要担心吗|影响.{0,4}(?:睡|入睡)/;
const PROFESSIONAL_REQUEST =
  /(?:想|要|请|帮我|给我|做|开始).{0,12}专业(?:的|地|一点|帮我)?(?:分析|评估|看看|咨询)|按.{0,8}(?:我的|个人的)情况.{0,12}(?:分析|评估)|该[找看吃]什么(?:科(?!幻)|药|医生)|挂(?:什么|啥|哪个)科|(?:要不要|该不该|需要).{0,3}(?:就医|检查|医院|看(?:医生|病))/;
/** Said of his health, it wants more than company or an explanation. */
const ASKS_FOR_ADVICE = /怎么办|怎么处理|严重吗|正常吗|是不是得了|副作用/;
const COMPLAINT =
  /疼|痛|晕|眩|恶心|呕吐|心慌|心悸|胸闷|呼吸困难|憋|噩梦|呼噜|打呼|鼾|没精神|犯困|难受|不舒服|症状|失眠|睡不|早醒|入睡困难|难以?入睡|才能?睡|焦虑症|抑郁症|恐慌|(?:[一二三四五1-5]点.{0,3}|半夜|凌晨|夜里|总|老|就)醒|醒.{0,4}(?:多次|频繁)/;
const HEALTH = /睡|醒|熬夜|作息|病|症|药|褪黑素|抑郁|焦虑|不正常|呼吸|喘|咳|心脏|怀孕/;
/** "More of that": it is about the last answer, as a mere "mm" is. */
const GOES_ON = /^(?:再.{0,3}(?:具体|详细).{0,8}|说说(?:第二|第三|最后一)条|刚才那条.{0,12})[。？！!?.\s]*$/;

const SURE = 0.9;
const USABLE_AI_CONFIDENCE = 0.65;

/** Something hurts or troubles the user, whatever he wants to hear of it. */
export const namesComplaint = (text: string): boolean => COMPLAINT.test(withPlainPillNames(plainText(text)));

export const speaksOfHealth = (text: string): boolean =>
  namesComplaint(text) || HEALTH.test(withPlainPillNames(plainText(text)));

export const asksForConsultation = (text: string): boolean =>
  PROFESSIONAL_REQUEST.test(plainText(text)) || asksOfMedicine(text) || isBareConsultRequest(text);

/** The safety kind of a message that is an emergency. */
export function detectUrgentRisk(text: string): CompanionSafetyAssessment["kind"] | null {
  const assessment = classifyCompanionSafety(text);
  return assessment?.urgency === "urgent" ? assessment.kind : null;
}

type Verdict = Pick<CompanionRouteDecision, "style" | "intent" | "risk" | "confidence" | "reason">;

const byRules = (verdict: Verdict, continuation = false): CompanionRouteDecision => ({
  ...verdict,
  continuation,
  redFlag: verdict.risk === "urgent",
  isFallback: false,
  source: "rules",
});

/** How a message wants to be answered, as far as the phone can tell. What only goes on is answered as the last one was. */
export function classifyCompanionIntent(
  text: string,
  previousStyle?: ChatStyle | null,
  { closedConsultSession, consultAnswer }: IntentOptions = {},
): CompanionRouteDecision {
  const message = plainText(text.trim());
  const prior = closedConsultSession ? null : previousStyle;
  const assessment = { style: "consult", intent: "assessment", risk: "personal_health", confidence: 0.95 } as const;
  if (detectUrgentRisk(message))
    return byRules({ ...assessment, risk: "urgent", reason: "命中紧急健康或心理安全信号" });
  if (consultAnswer) return byRules({ ...assessment, reason: "专业会话进行中" }, true);
  if (isMereAcknowledgement(message) || (prior && GOES_ON.test(message))) {
    const goesOn = { style: prior ?? "chat", intent: "unknown", risk: "none", confidence: SURE } as const;
    return byRules({ ...goesOn, reason: "承接上一轮" }, true);
  }
  const isTrouble = namesComplaint(message);
  const risk = isTrouble ? "personal_health" : "none";
  const company = { style: "chat", intent: "companionship", risk, confidence: 0.98 } as const;
  if (wantsAnEar(message)) return byRules({ ...company, reason: "用户明确要求陪伴而非分析" });
  const asksToExplain = ASKS_TO_EXPLAIN.test(message);
  const explanation = { style: "explain", intent: "education", risk: "none", confidence: 0.93 } as const;
  if (asksToExplain && !message.includes("我")) return byRules({ ...explanation, reason: "用户在询问一般的道理" });
  if (asksForConsultation(message) || (ASKS_FOR_ADVICE.test(message) && speaksOfHealth(message)))
    return byRules({ ...assessment, reason: "用户请求评估自己的情况" });
  if (asksToExplain && speaksOfHealth(message)) return byRules({ ...explanation, reason: "用户在询问睡眠的道理" });
  const intent = isTrouble ? "assessment" : soundsHurt(message) ? "companionship" : "unknown";
  return byRules({ style: "chat", intent, risk, confidence: 0.5, reason: "没有明确的提问，先陪着" });
}

/** The rules' verdict is final; no AI verdict is sought. */
export const shouldShortCircuitRoute = ({ risk, confidence }: CompanionRouteDecision): boolean =>
  risk === "urgent" || confidence >= SURE;

/**
 * The verdict in force. The AI is a second ear: the danger that it hears is asked about, however unsure it is of the rest.
 * What counts as urgent is for the rules and the user to say.
 */
export function mergeCompanionRouteDecision(
  rules: CompanionRouteDecision,
  ai: CompanionRouteDecision | null,
  aiFailed: boolean,
): CompanionRouteDecision {
  if (rules.risk === "urgent") return rules;
  if (ai?.redFlag && !aiFailed) return ai;
  if (!ai || aiFailed || ai.confidence < USABLE_AI_CONFIDENCE) {
    return { ...rules, isFallback: true, source: "fallback" };
  }
  return ai;
}
