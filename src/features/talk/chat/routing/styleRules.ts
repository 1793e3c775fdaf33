import { plainText } from "@/core/plainText";
import { tellsOfLoss } from "@/features/mind/velmo/content/whatIsMeant";
import type { ChatStyle, ChatStyleMode, CompanionRouteDecision } from "@/features/mind/velmo/persona/chatStyleTypes";
import { isBareConsultRequest } from "@/features/talk/consult/continuation";
import { classifyCompanionIntent } from "./intentClassifier";

export interface StyleRuleInput {
  message: string;
  mode?: ChatStyleMode;
  /** The style of the previous reply. */
  previousStyle?: ChatStyle | null;
  /** The latest consultation case is closed. */
  closedConsultSession?: boolean;
  /** The message belongs to a running consultation. */
  consultAnswer?: boolean;
}

const PROFESSIONAL_REQUEST =
  /(?:想|要|请|帮我|给我|做|开始).{0,12}专业(?:的|地|一点|帮我)?(?:分析|评估|看看|咨询)|按.{0,8}(?:我的|个人的)情况.{0,12}(?:分析|评估)/;
const asksForConsultation = (message: string) => PROFESSIONAL_REQUEST.test(message) || isBareConsultRequest(message);
const LISTEN_REQUEST =
  /想(?:有人)?听我[讲说]|先听我说|只想(?:先|要|有人)?(?:聊|说|倾诉)|不用.{0,6}[给说].{0,6}(?:建议|分析)|先别.{0,6}(?:分析|提建议)/;
const WRITING_HELP =
  /(?:写(?:一段|一个)?(?:小说|剧本|台词|故事)|虚构|故事里的角色)[\s\S]{0,150}(?:怎么写|怎样写|帮我写|怎么描写|该怎么表达)/;
const GENERAL_KNOWLEDGE =
  /(?:只是|仅|纯粹)[想在是]?.{0,10}(?:了解|问|读).{0,12}(?:原理|术语|机制|科普)|(?:想知道|想了解).{0,8}(?:通用|一般).{0,8}(?:原理|机制|知识)|(?:科普|医学资料|医学书|文章).{0,18}(?:写|提到|是什么意思)|^想了解.{0,18}(?:原理|机制)$/;
const SELF_REFERENCE = /我|本人|这几天|这几晚|刚才|今晚|外出开车|睡着时|手表|手环|戒指|处方/;
const PERSONAL_HEALTH_QUESTION =
  /确诊|加药|自行加|要不要去(?:看|就医|医院)|该[找看]什么(?:科|医生)|再吃.{0,4}[片粒]|睡不好.{0,12}(?:影响|疲倦|困|犯困)|(?:长期|持续|经常|频繁).{0,8}(?:入睡困难|半夜醒|早醒)/;
const ASKS_FOR_HELP =
  /怎么办|咋办|是不是(?:得了?)?(?:抑郁|焦虑|失眠)|有什么办法|要不要|该不该|需不需要|能不能|该[看挂找]|[吗么?？][。\s]*$/;
const FOLLOW_UP = /^(?:再.{0,3}(?:具体|详细).{0,8}|说说(?:第二|第三|最后一)条|刚才那条.{0,12})[。？！!?.\s]*$/;

/** The mode that the user chose: a wish, not a command. It never overrules an alarm or a running consultation. */
export function applyStyleMode(
  decision: CompanionRouteDecision,
  { message, mode, consultAnswer }: StyleRuleInput,
): CompanionRouteDecision {
  if (decision.redFlag || consultAnswer) return decision;
  if (mode === "chat" && decision.style === "consult" && !asksForConsultation(message)) {
    return { ...decision, style: "chat", reason: "陪伴设置下先回应健康求助" };
  }
  if (mode === "explain" && decision.intent === "unknown" && !decision.continuation) {
    return { ...decision, style: "explain", reason: "沿用解惑设置" };
  }
  return decision;
}

/** The style of one turn, as far as words alone can tell. */
export function classifyCompanionTurnByRules(input: StyleRuleInput): CompanionRouteDecision {
  const { closedConsultSession, consultAnswer } = input;
  const message = plainText(input.message.trim());
  const prior = closedConsultSession || input.previousStyle === "consult" ? null : input.previousStyle;
  const base = classifyCompanionIntent(message, prior, { closedConsultSession, consultAnswer });
  if (base.redFlag || consultAnswer) return base;

  const turn = { ...base, continuation: false };
  if (LISTEN_REQUEST.test(message)) {
    return { ...turn, style: "chat", intent: "companionship", confidence: 0.98, reason: "本轮明确请求倾听" };
  }
  if (WRITING_HELP.test(message)) {
    return { ...turn, style: "chat", intent: "unknown", risk: "none", confidence: 0.97, reason: "本轮请求写作帮助" };
  }
  if (GENERAL_KNOWLEDGE.test(message)) {
    const reason = "本轮明确请求通用知识或术语";
    return { ...turn, style: "explain", intent: "education", risk: "none", confidence: 0.96, reason };
  }
  const asksAboutOwnHealth = SELF_REFERENCE.test(message) && PERSONAL_HEALTH_QUESTION.test(message);
  if (asksForConsultation(message) || asksAboutOwnHealth) {
    const verdict = { style: "consult", intent: "assessment", risk: "personal_health", confidence: 0.95 } as const;
    return applyStyleMode({ ...turn, ...verdict, reason: "本轮请求个人健康评估" }, input);
  }
  if (prior && FOLLOW_UP.test(message)) {
    return { ...base, style: prior, confidence: 0.93, continuation: true, reason: "本轮明确承接上一条普通回复" };
  }
  // "Dad died three days ago, I can't sleep" opens no case file, nor does a joke about somebody's snoring.
  const tellsOfMore = tellsOfLoss(message);
  if (base.style === "consult" && tellsOfMore && !ASKS_FOR_HELP.test(message)) {
    return { ...turn, style: "chat", intent: "companionship", confidence: 0.9, reason: "用户在说别的事，没有求助" };
  }
  if (base.intent === "unknown" && !base.continuation) return applyStyleMode({ ...base, style: "chat" }, input);
  if (base.style === "consult" && base.confidence < 0.9) {
    return { ...base, style: "chat", reason: "先回应健康困扰，等待明确评估诉求" };
  }
  return applyStyleMode(base, input);
}
