/** What pages have Velmo plan or explain. The words that they quote are the page's own, and want nothing done. */
const PLAN = "请和我一起为这条建议规划适合的行动时间：";
const EXPLAIN_WITH_BASIS = "，说明依据与记录限制。";

export const askToPlan = (advice: string): string => PLAN + advice;

export const askToExplain = (nightNoun: string, observation: string): string =>
  `请解释${nightNoun}的睡眠观察「${observation}」${EXPLAIN_WITH_BASIS}`;

export const isAskedByPage = (message: string): boolean =>
  message.startsWith(PLAN) || message.endsWith(EXPLAIN_WITH_BASIS);
