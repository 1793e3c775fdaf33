/** Added to the question when the model has to answer once more. */
export const EXPLAIN_RETRY_NUDGE =
  "【请直接回答本轮问题】先给简短结论，再解释相关原因。只有用户问到或确有必要时才给做法或引用个人数据。";
export const CONSULT_RETRY_NUDGE =
  "【请严格按专业框架】必须有主诉复述、数据或问卷关联、机制分析、仅1个追问、分层建议；禁止括号旁白与守夜式安慰；结尾须含「不构成医疗诊断」免责声明。";

const LEADING_ASIDE = /^[（(][^）)]{1,24}[）)]\s*/;
const COMFORT_ONLY = /^(?:别担心[，,。]?\s*)?(?:我(?:在这儿?|会)?陪着你|我在这儿?守着你?|慢慢说)[。！!\s]*$/;

/** A question deserves an answer: a reply of nothing but comfort is none. */
export function violatesExplainReply(reply: string): boolean {
  const words = reply.trim().replace(LEADING_ASIDE, "").trim();
  return !words || COMFORT_ONLY.test(words);
}

const SHORT_ASIDE = /（[^）]{1,24}）|\([^)]{1,24}\)/;
const NIGHT_WATCH = /我在这儿?守着|数羊没用|像月光|深夜写信/;
/** Disclaimer, complaint, mechanism, advice: a professional reply has them all. */
const CONSULT_FRAMEWORK = [
  /不构成医疗诊断|健康与睡眠咨询参考/,
  /主诉|想确认|想先确认/,
  /可能|倾向|相关|机制|需排除|会导致|会影响|符合/,
  /建议|可以|今晚|就医|评估|急诊|拨打/,
];
const NAMES_DATA = /数据|记录|摘要|问卷|小时|分钟|深睡|入睡|觉醒|睡眠时长|近.{0,4}[天晚]/;
const ADMITS_NO_DATA = /暂无|数据不足|问卷|没有.{0,5}(?:数据|记录)/;

export function violatesConsultReply(reply: string, hasData = false): boolean {
  const words = reply.trim();
  if (!words || SHORT_ASIDE.test(words) || NIGHT_WATCH.test(words)) return true;
  return [...CONSULT_FRAMEWORK, hasData ? NAMES_DATA : ADMITS_NO_DATA].some((part) => !part.test(words));
}

export const stripConsultPoeticAsides = (text: string): string =>
  text
    .replace(/（[^）]*）|\([^)]*\)/g, "")
    .replace(/\s{2,}/g, " ")
    .trim();

export function resolveConsultReply(
  reply: string,
  isFallback: boolean,
  hasData: boolean,
  offlineReply: () => string,
): string {
  if (isFallback) return reply;
  return violatesConsultReply(reply, hasData) ? offlineReply() : stripConsultPoeticAsides(reply);
}
