import { bigramOverlap, bigramsOf, ngramOverlap, normalizeForMatch } from "./bigrams";
import type { ConsultAnswer, ConsultIntent, ConsultSession } from "./consultTypes";
import { classifyConsultControl } from "./controls";

const CONTINUATION_OVERLAP = 0.3;
const PENDING_ANSWER_OVERLAP = 0.3;
const CASE_SWITCH_OVERLAP = 0.28;
const LONGEST_ANSWER = 64;
const LONGEST_ACKNOWLEDGEMENT = 24;

const DEFINITION_QUESTION = /什么意思|是什么(?!时候)|怎么读/;
const HELP_QUESTION = /怎么办|咋办|不会有事|怎么处理|怎么整|怎么才能|怎么回事/;
const RECENT_EVENT = /我(?:刚刚?|最近).{0,20}了/;
const ACKNOWLEDGEMENT =
  /^(?:好[的呀]?|好的呢|嗯+|收到|明白了?|知道了|可以|行|谢谢|感谢|有道理|说得对|我记下了|ok)[。！!～~]*$/i;
const PROMISE_TO_TRY =
  /^行?(?:好的?|嗯)?我?试(?:试看?|一?下)?[。！!～~]*$|(?:好的?(?![难像累痛])|行|嗯).{0,6}试|(?:今晚|明天|这两天|这周|先).{0,8}(?:试试|试一?下|做起来|照做|按这个来|听你的)|^.{0,16}(?:试试|试一?下|照做|按你说的|听你的).{0,8}$/;
/** "Tried it, no use" answers; it does not promise. */
const TRIED_IN_VAIN = /试(?:试?过|了)|没用|不管用|没效|不行/;
const TOPIC_CHANGE =
  /^(?:对了[，, ]*)?(?:插播|换个(?:轻松|别的|有趣)话题|岔开话题)|^陪我|^(?:给我)?讲个|[跟和与].{0,15}(?:无关|没关系)/;
const QUESTION = /[？?]$|^(?:为什么|为何|怎么|能不能|可以.{0,10}吗)/;
const ANSWER_OPENER =
  /^(?:不清楚|不知道|不确定|没注意|记不清|不记得|不方便说|不会说|没有|也没|没[啥什]|有的|有点|有时|偶尔|差不多|大约|大概|可能|确实|几乎|每晚|每天|每周|从来|已经|刚刚|平时|上周|上个月|上次|最近|周[一二三四五六日末]|昨天|昨晚|今晚|现在|凌晨|早上|晚上|怕|担心)/;
const QUANTITY = /[\d一二三四五六七八九十两半几]\s*(?:点|时|分钟|个?小时|秒|天|周|次|个月|年|粒|片|杯|毫克|mg)/i;
/** "May I take melatonin", "should he see a doctor": means the one whose case it is, and needs what is known of it. */
const CARE_QUESTION =
  /(?:能|可以|要|该|需).{0,4}(?:[吃服].{1,8}|停药?|去?就医|去?医院|看医生)[吗么呢？?]*$|停.{0,3}可以吗|挂(?:什么|哪个)科|^[这那]?(?:会不会|是不是)(?:是|得了?|有|缺|因为)/;
const LONGEST_CARE_QUESTION = 16;
/** Asks for a consultation and doesn't say yet what about. */
const BARE_REQUEST =
  /^[我想要请帮给你能可以现在先来做开始个一次场下专业的地]*(?:咨询|问诊|专业的?(?:分析|评估))(?:一下)?[吧吗呀啊]?[。！!？?\s]*$/;
const NEW_CASE_OPENER = /^(?:换个问题|新问题|不说这个了)/;

type Case = ConsultSession | null | undefined;

/** The message leaves the case behind and starts another. */
export const opensNewCase = (text: string): boolean => NEW_CASE_OPENER.test(text.trim());

/** A complaint or a call for help, as a case begins. */
export function looksLikeConsultOpening(text: string): boolean {
  const message = text.trim();
  if (message.length < 4) return false;
  if (HELP_QUESTION.test(message)) return true;
  return !DEFINITION_QUESTION.test(message) && message.length >= 6 && RECENT_EVENT.test(message);
}

/** A short "thanks" or "I'll try it": the advice is taken, and nothing is asked. */
export function looksLikeCaseContinuation(text: string): boolean {
  const message = text.trim();
  if (!message || message.length > LONGEST_ACKNOWLEDGEMENT) return false;
  if (opensNewCase(message) || looksLikeConsultOpening(message)) return false;
  return ACKNOWLEDGEMENT.test(message) || (PROMISE_TO_TRY.test(message) && !TRIED_IN_VAIN.test(message));
}

export function matchesPendingOption(session: ConsultSession, text: string): boolean {
  const said = normalizeForMatch(text);
  if (!said) return false;
  return (session.pendingQuestion?.options ?? []).some(({ label }) => {
    const option = normalizeForMatch(label);
    if (option === said) return true;
    return Math.min(option.length, said.length) > 2 && (option.includes(said) || said.includes(option));
  });
}

export const isBareConsultRequest = (text: string): boolean => BARE_REQUEST.test(text.trim());

/** The case was opened by a mere request: the complaint is still to come. */
export const awaitsComplaint = ({ chiefComplaint }: ConsultSession): boolean => isBareConsultRequest(chiefComplaint);

const isCareQuestion = (message: string) =>
  message.length <= LONGEST_CARE_QUESTION && CARE_QUESTION.test(message) && !opensNewCase(message);

/** `isJustAsked`: nothing else was talked of since the question, so that even words of no known form answer it. */
function isLikelyPendingAnswer(session: ConsultSession, text: string, isJustAsked = true): boolean {
  if (!session.pendingQuestion) return false;
  if (matchesPendingOption(session, text)) return true;
  const message = text.trim();
  if (classifyConsultControl(message) || DEFINITION_QUESTION.test(message) || TOPIC_CHANGE.test(message)) return false;
  if (isJustAsked && awaitsComplaint(session)) return !looksLikeCaseContinuation(message);
  if (HELP_QUESTION.test(message) || QUESTION.test(message) || isCareQuestion(message)) return false;
  if (message.length > LONGEST_ANSWER) return false;
  // "I've had it for two weeks now" tells how long, though a case may open with the same words.
  if (QUANTITY.test(message) || ANSWER_OPENER.test(message)) return true;
  if (looksLikeConsultOpening(message)) return false;
  const { prompt, options = [] } = session.pendingQuestion;
  if (isJustAsked && !options.length) return !looksLikeCaseContinuation(message);
  const withOptions = [prompt, ...options.map(({ label }) => label)].join("。");
  return [prompt, withOptions].some((question) => ngramOverlap(message, question) >= PENDING_ANSWER_OVERLAP);
}

export function shouldTreatAsPendingAnswer(session: Case, text: string, answer?: ConsultAnswer | null): boolean {
  if (!session?.pendingQuestion) return false;
  return answer != null || isLikelyPendingAnswer(session, text);
}

/** Whether a tapped option still belongs to the question that the case is waiting on. */
export function isValidConsultAnswer(session: Case, answer: ConsultAnswer): boolean {
  const question = session?.pendingQuestion;
  if (session?.status !== "active" || !question || !answer.sessionId || !answer.questionId) return false;
  if (session.sessionId !== answer.sessionId || question.id !== answer.questionId) return false;
  if (question.slotKey !== answer.slotKey) return false;
  return (question.options ?? []).some(({ id, label }) => id === answer.optionId && label === answer.rawText);
}

const caseText = ({ chiefComplaint, caseSummary, facts }: ConsultSession) =>
  [chiefComplaint, caseSummary, ...facts.map(({ value }) => value)].join("。");

const overlapWithCase = (session: ConsultSession, text: string) =>
  bigramOverlap(bigramsOf(text), bigramsOf(caseText(session)));

/** Whether an active case takes the message. */
export function isConsultContinuation(session: Case, text: string, isJustAsked = true): boolean {
  const message = text.trim();
  if (session?.status !== "active" || !message || classifyConsultControl(message)) return false;
  if (looksLikeCaseContinuation(message) || DEFINITION_QUESTION.test(message) || TOPIC_CHANGE.test(message)) {
    return false;
  }
  if (isLikelyPendingAnswer(session, message, isJustAsked) || isCareQuestion(message)) return true;
  return overlapWithCase(session, message) >= CONTINUATION_OVERLAP;
}

/** The message opens another matter than the one under consultation. */
export function shouldSwitchConsultCase(session: Case, text: string, answer?: ConsultAnswer | null): boolean {
  if (session?.status !== "active" || answer || isLikelyPendingAnswer(session, text)) return false;
  return looksLikeConsultOpening(text) && overlapWithCase(session, text) < CASE_SWITCH_OVERLAP;
}

/** The running case is set aside for a new one; `hint` is what the reply took the message for. */
export function shouldParkAndRestart(
  session: Case,
  text: string,
  answer?: ConsultAnswer | null,
  hint?: ConsultIntent | null,
): boolean {
  if (session?.status !== "active" || answer || looksLikeCaseContinuation(text)) return false;
  if (hint === "answer_then_resume" || hint === "safety") return false;
  return hint === "new_case" || shouldSwitchConsultCase(session, text);
}
