const SEPARATORS = /[\s，。！？、；：（）「」【】,.!?;:()[\]'"]+/u;
const CJK_RUNS = /[\u4e00-\u9fff\u3400-\u4dbf]{2,}/g;
const LATIN_RUNS = /[a-z0-9]{2,}/g;
const HAS_CJK = /[\u3400-\u9fff]/;
const LONGEST_WHOLE_RUN = 6;

/** Words that say nothing about what somebody means. */
const STOP_WORDS = new Set([
  ..."什么 怎么 可以 一个 我们 你们 他们 没有 今天 明天 晚上 睡眠 喜欢 偏好 习惯 记得 记住 觉得 velmo".split(" "),
  ..."你好 谢谢 好的 还是 就是 这个 那个 the and for you are with".split(" "),
]);

/** Chinese has no gaps between words: a short run counts whole, and every run by its pairs of neighbours. */
function runTokens(run: string): string[] {
  if (run.length === 2) return [run];
  const pairs = Array.from({ length: run.length - 1 }, (_, index) => run.slice(index, index + 2));
  return run.length <= LONGEST_WHOLE_RUN ? [run, ...pairs] : pairs;
}

/** The words of a mixed Chinese and Latin text by which it can be found again, each once. */
export function tokenizeForMemory(text: string): string[] {
  const found = text
    .trim()
    .toLowerCase()
    .split(SEPARATORS)
    .flatMap((piece) => [
      piece,
      ...(piece.match(CJK_RUNS) ?? []).flatMap(runTokens),
      ...(piece.match(LATIN_RUNS) ?? []),
    ]);
  return [...new Set(found)].filter((token) => token.length >= 2 && !STOP_WORDS.has(token));
}

/** The share of the query's tokens that the text holds: Latin ones as they are, Chinese ones also as a part. */
export function memoryTokenOverlap(query: readonly string[], text: readonly string[]): number {
  if (!query.length) return 0;
  const isKnown = (token: string) =>
    HAS_CJK.test(token) ? text.some((other) => other.includes(token) || token.includes(other)) : text.includes(token);
  return query.filter(isKnown).length / query.length;
}
