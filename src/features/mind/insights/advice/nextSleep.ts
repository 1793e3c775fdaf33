const reword = (text: string) =>
  text
    .replace("开始今晚记录", "开始记录")
    .replace("明早必须起床", "必须起床")
    .replace(/今晚(?:睡前)?/g, "下次睡前");

/** The advice as it is told to who sleeps by day: his next sleep isn't tonight. */
export function forNextSleep<T>(told: T): T {
  if (typeof told === "string") return reword(told) as T;
  if (Array.isArray(told)) return told.map(forNextSleep) as T;
  if (told === null || typeof told !== "object") return told;
  return Object.fromEntries(Object.entries(told).map(([name, value]) => [name, forNextSleep(value)])) as T;
}
