import { clausesOf, plainText } from "@/core/plainText";
import { asFlag, asNumber, asOneOf, asRecord, asText, parseJson } from "@/core/read";
import {
  CHAT_STYLES,
  type ChatStyle,
  type CompanionRouteDecision,
  type IntentOptions,
} from "@/features/mind/velmo/persona/chatStyleTypes";
import { classifyCompanionSafety, withPlainPillNames } from "@/features/talk/safety/classifySafety";
import type { CompanionSafetyAssessment } from "@/features/talk/safety/types";

const COMPANIONSHIP_ASK =
  /(?:别|不要|不用)分析|别讲道理|不用讲原理|听我说|当个树洞|只想.{0,6}(?:聊聊|说说|倾诉|陪着)|陪我.{0,6}(?:聊|说|待|坐|一会|一下)/;
const EDUCATION_ASK =
  /为什么|什么原理|原理是什么|(?<![不就])是什么|怎么回事|科普|有何区别|有什么区别|有什么作用|有哪些方法|如何改善|怎么改善|一般怎么办|多久合适|多少合适|正常范围/;
/** Questions about sleep in general that Velmo itself offers under its replies, and their like. */
const SLEEP_QUESTION =
  /^[^我]*(?:怎么(?:提升|优化|调整|睡前放松)|最合适|安全吗|有帮助吗|是好事吗|需要担心吗|影响(?:睡眠多久|深睡吗)|影响.{0,4}(?:睡眠|睡觉|入睡)[吗么不]|(?:会不会|是否).{0,6}(?:影响.{0,4}(?:睡眠|睡觉)|睡不[着好]))/;
/** "Why does nobody love me" wants no explanation. */
const LAMENT = /为什么.{0,10}(?:没有?人|难过|孤独|想哭|委屈|不[理爱要回懂].{0,2}我|离开我|这样对我|这么倒霉)/;
const ASSESSMENT_ASK =
  /是不是得了|能不能吃|该吃什么|怎么用药|(?:吃药|用药)(?=.*(?:[吗么?？]|怎么|能不能|要不要|多久|还是))|副作用|(?:是不是有|有没有).{0,6}(?:(?<![毛经])病|问题(?!.{0,3}问))|(?:该不该|要不要).{0,6}(?:就医|去医院|看(?:医生|病))|影响.{0,5}(?:工作|学习|生活)/;
/** These ask for an assessment only in talk of sleep or health: "am I a bother" and "a holiday of five days" do not. */
const SELF_DOUBT_OR_DURATION =
  /我是不是|我有没有|(?:持续|已经).{0,5}[天周月]|(?:\d+|[一二三四五六七八九十]+)[天周月]了/;
const BARE_DURATION = /^(?:大概|差不多|已经|持续|有)*(?:\d+|[一二两三四五六七八九十几半]+)个?[天周月]了?[。！!\s]*$/;
const HEALTH =
  /睡|醒|失眠|熬夜|作息|呼噜|鼾|病|症|药|褪黑素|疼|痛|晕|抑郁|焦虑|不正常|难受|呼吸|喘|憋|咳|心脏|没精神|怀孕/;
const SYMPTOM =
  /头疼|头痛|偏头痛|眩晕|头晕|恶心|呕吐|心慌|心悸|胸闷|胸痛|呼吸困难|睡不着|早醒|(?:半夜|凌晨)(?:[一二两三四五\d]+点多?)?就?醒|睡不深|焦虑症|抑郁症|恐慌|失眠|入睡困难|难以?入睡|睡不好|憋醒|症状|不舒服|醒.{0,4}(?:好多次|多次|频繁)/;
/** "Every day" asks only of the trouble itself: who is happy every day, or climbs stairs every day, asks for nothing. */
const EVERY_DAY = /^(?!.*(?:闺蜜|室友|舍友|同事|朋友|邻居|同学|同桌)).*(?:每天|每晚|天天)/;
const TROUBLE =
  /疼|痛|晕|憋|噩梦|呼噜|打呼|鼾|没精神|犯困|难受|睡不|才能?睡|(?:[一二三四五1-5]点.{0,3}|半夜|夜里|总|老|就)醒/;
const namesTrouble = (words: string) => SYMPTOM.test(words) || TROUBLE.test(words);
/** "头疼，每天都这样", but not "膝盖疼，天天爬楼梯". */
const LONGEST_ADDITION = 6;
const isDailyTrouble = (message: string): boolean =>
  EVERY_DAY.test(message) &&
  namesTrouble(message) &&
  clausesOf(message).some(
    (clause) => EVERY_DAY.test(clause) && (namesTrouble(clause) || clause.length <= LONGEST_ADDITION),
  );
const MEDICATION_ASK =
  /(?:我|最近|今晚|现在).{0,8}(?<![没不停])[吃服用].{0,8}(?:药|褪黑素|安眠)|再[吃服].{0,3}[片粒颗][吗？?]|吃.{0,8}(?:褪黑素|安眠药).{0,8}(?:吗|副作用|可以)/;
const BEHAVIOUR_EFFECT_ASK =
  /(?:我|刚刚|刚才|刚|今晚).{0,12}(?:喝|吃|抽|运动|刷手机|玩手机).{0,30}(?:会不会|是否|会).{0,12}(?:睡不着|难入睡|影响.{0,4}睡眠)/;
const EMOTION = /好烦|难过|孤独|想哭|委屈|压力好大|心情不好|梦见|做梦|想你|想找人说说|想倾诉/;
const URGENCY_QUESTION = /怎么办|怎么处理|严重吗|正常吗|需要.{0,4}(?:就医|检查)/;
const SHORT_ACKNOWLEDGEMENT =
  /^(?:嗯+|哦+|好的|好吧|好|谢谢|知道了|然后呢|继续|是吗|这样啊|还有呢|那后来呢)(?:[。！!？?，,\s]*(?:谢谢|知道了))?[。！!？?，,\s]*$/;

/** "Mm", "all right": it says nothing that anybody must hear. */
export const isMereAcknowledgement = (text: string): boolean => SHORT_ACKNOWLEDGEMENT.test(text.trim());

const SHORT_ANSWER_LENGTH = 28;
const SURE = 0.9;
const USABLE_AI_CONFIDENCE = 0.65;

export function speaksOfHealth(text: string): boolean {
  const message = withPlainPillNames(plainText(text));
  return HEALTH.test(message) || SYMPTOM.test(message);
}

/** Something hurts or troubles the user, whatever he wants to hear of it. */
export function namesComplaint(text: string): boolean {
  const message = withPlainPillNames(plainText(text));
  return namesTrouble(message);
}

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

/** What a message wants, by word rules alone. The style of the previous reply is a weak prior. */
export function classifyCompanionIntent(
  text: string,
  previousStyle?: ChatStyle | null,
  { closedConsultSession, activeConsultSession, consultAnswer }: IntentOptions = {},
): CompanionRouteDecision {
  const message = withPlainPillNames(plainText(text.trim()));
  const prior = closedConsultSession ? null : previousStyle;
  const unclear = { style: prior ?? "chat", intent: "unknown", risk: "none" } as const;
  const assessment = { style: "consult", intent: "assessment", risk: "personal_health" } as const;

  if (detectUrgentRisk(message)) {
    return byRules({ ...assessment, risk: "urgent", confidence: 1, reason: "命中紧急健康或心理安全信号" });
  }
  if (activeConsultSession || consultAnswer) {
    return byRules({ ...assessment, confidence: 0.99, reason: "专业会话进行中" }, true);
  }
  if (!message) return byRules({ ...unclear, confidence: 0.5, reason: "空消息，保持对话连续性" }, true);

  const asksPersonally =
    [ASSESSMENT_ASK, MEDICATION_ASK, BEHAVIOUR_EFFECT_ASK].some((ask) => ask.test(message)) ||
    isDailyTrouble(message) ||
    (SELF_DOUBT_OR_DURATION.test(message) && (HEALTH.test(message) || BARE_DURATION.test(message)));
  const mentionsHealth = asksPersonally || SYMPTOM.test(message);
  const risk = mentionsHealth ? "personal_health" : "none";
  const isLament = LAMENT.test(message) && !HEALTH.test(message);
  const asksForKnowledge = !isLament && (EDUCATION_ASK.test(message) || SLEEP_QUESTION.test(message));

  if (COMPANIONSHIP_ASK.test(message)) {
    const reason = "用户明确要求陪伴而非分析";
    return byRules({ style: "chat", intent: "companionship", risk, confidence: 0.98, reason });
  }
  if (SHORT_ACKNOWLEDGEMENT.test(message)) {
    const reason = closedConsultSession ? "上一场已结案，短承接不重开问诊" : "短承接语，延续上一轮";
    return byRules({ ...unclear, confidence: 0.88, reason }, true);
  }
  if (prior === "consult" && message.length <= SHORT_ANSWER_LENGTH && !asksForKnowledge) {
    return byRules({ ...assessment, confidence: 0.92, reason: "专业会话短答或选项" }, true);
  }
  if (asksForKnowledge && !asksPersonally) {
    const reason = "用户在询问原理、含义或一般方法";
    return byRules({ style: "explain", intent: "education", risk, confidence: 0.93, reason });
  }
  if (asksPersonally || (mentionsHealth && URGENCY_QUESTION.test(message))) {
    return byRules({ ...assessment, confidence: 0.95, reason: "用户请求个体症状、用药或就医评估" });
  }
  if (mentionsHealth) {
    return byRules({ ...assessment, confidence: 0.78, reason: "存在个人健康困扰，但请求动作不够明确" });
  }
  if (isLament || EMOTION.test(message)) {
    const reason = "用户在表达情绪或寻求倾诉";
    return byRules({ style: "chat", intent: "companionship", risk: "none", confidence: 0.9, reason });
  }
  if (prior) return byRules({ ...unclear, confidence: 0.56, reason: "意图模糊，将上轮风格作为弱先验" });
  const reason = closedConsultSession ? "上一场已结案，意图模糊时不重开问诊" : "意图模糊，采用最小侵入的陪伴模式";
  return byRules({ ...unclear, confidence: 0.48, reason });
}

/** The rules' verdict is final; no AI verdict is sought. */
export const shouldShortCircuitRoute = ({ risk, confidence }: CompanionRouteDecision): boolean =>
  risk === "urgent" || confidence >= SURE;

/** The AI's verdict: JSON that may stand in a code fence or between prose. */
export function parseCompanionRouteJson(text: string): CompanionRouteDecision | null {
  const cleaned = text
    .trim()
    .replace(/^```(?:json)?\s*/i, "")
    .replace(/\s*```$/, "");
  const inner = cleaned.slice(cleaned.indexOf("{"), cleaned.lastIndexOf("}") + 1);
  return readRoute(parseJson(cleaned)) ?? readRoute(parseJson(inner));
}

function readRoute(value: unknown): CompanionRouteDecision | null {
  const record = asRecord(value);
  const isUrgent = asFlag(record?.redFlag) || record?.risk === "urgent";
  // A model that hears danger may well forget about the style.
  const style = asOneOf(record?.style, CHAT_STYLES) ?? (isUrgent ? "chat" : undefined);
  if (!record || !style) return null;
  return {
    style,
    intent: asOneOf(record.intent, ["companionship", "education", "assessment"]) ?? "unknown",
    risk: isUrgent ? "urgent" : (asOneOf(record.risk, ["personal_health"]) ?? "none"),
    confidence: Math.min(1, Math.max(0, asNumber(record.confidence) ?? 0.6)),
    continuation: record.continuation === true,
    reason: asText(record.reason)?.slice(0, 120) ?? "LLM 判定",
    redFlag: isUrgent,
    isFallback: false,
    source: "llm",
  };
}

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
  if (rules.continuation && rules.style === "consult") return { ...rules, source: "rules" };
  if (!ai || aiFailed || ai.confidence < USABLE_AI_CONFIDENCE) {
    return { ...rules, isFallback: true, source: "fallback" };
  }
  return rules.risk === "personal_health" ? { ...ai, risk: rules.risk } : ai;
}
