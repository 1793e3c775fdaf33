/** What she has noted, as somebody calls it who asks after it. */
const SHE_NOTED = "(?:我问)?你(?:都|刚才?|刚刚|到底|帮我|给我)*记(?:[住下着]了?|了)?";
const WHAT = "(?:些?什么|啥|咩)";
/** "What have you noted?" */
export const WHAT_SHE_NOTED = `${SHE_NOTED}(?:的是)?${WHAT}(?:来着|呀|啊)?`;
/** "Show me what you keep": all of it, but for dreams, whatever was kept last. */
export const SHOW_NOTES = `(?!.*(?:梦|刚|[这那][句条个件]))(?:把?${SHE_NOTED}的[^，,。]{0,5}[念读讲列看瞧翻][^，,。]{0,5}|(?:给我|让我)?[看瞧翻][^，,。]{0,3}${SHE_NOTED}(?:的(?:东西|事情?|那些|内容)?|${WHAT}))`;
/** "Those three things for tomorrow, read them out again." */
export const READ_THOSE = "(?:[今明后]天的?)?那[几两三四五六]件事[^，,。]{0,5}(?:[念读列]|[说讲]一遍)[^，,。]{0,5}";
