import { toSimplified } from "@/core/simplified";

/** Characters that stand in every request, and tell nothing of its matter. */
const FILLING =
  /[我你您妳俺侬他她它们的了是在有不没无这那哪就都也还把给跟和与对说讲聊提记得忘掉删除去清抹存留别莫要请帮吗吧呢啊呀哦嘛啦么什啥谁几多少个条件事情话上次回之前刚才昨天晚些点过着来下以后想知道晓现原当最很真好太会能可得告诉几号日月天年岁老家]/u;

/** Alone they stand in too many words: a medicine is called something, and so is a daughter. */
const ONLY_IN_WORDS = /[叫名字女男生子小大心住前后]/u;

const isWord = (character: string) => /[\p{L}\p{N}]/u.test(character);

/** The characters that tell something count a little, neighbours of which one or both do count more. */
function signsOf(text: string): Map<string, number> {
  const signs = new Map<string, number>();
  const characters = Array.from(toSimplified(text.toLowerCase())).map((one) => (isWord(one) ? one : " "));
  const tells = characters.map((one) => one !== " " && !FILLING.test(one));
  characters.forEach((one, at) => {
    const next = characters[at + 1] ?? " ";
    if (tells[at] && !ONLY_IN_WORDS.test(one)) signs.set(one, 0.5);
    if (one !== " " && next !== " " && (tells[at] || tells[at + 1]))
      signs.set(one + next, tells[at] && tells[at + 1] ? 2 : 1);
  });
  return signs;
}

/** How much two texts have in common. */
function likeness(one: Map<string, number>, other: Map<string, number>): number {
  let sum = 0;
  for (const [sign, weight] of one) if (other.has(sign)) sum += weight;
  return sum;
}

/** The likeness of texts that share at least one character that tells something. */
const A_SIGN = 0.5;
/** The likeness of texts that share two such characters side by side. */
export const A_WORD = 2;

/** Those of the texts that have something in common with what somebody asks about, the likeliest first. */
export function aboutTheSame<T extends { text: string }>(question: string, texts: readonly T[], least = A_SIGN): T[] {
  const wanted = signsOf(question);
  if (!wanted.size) return [];
  const scored = texts.map((item) => ({ item, score: likeness(wanted, signsOf(item.text)) }));
  const best = Math.max(...scored.map(({ score }) => score));
  return scored
    .filter(({ score }) => score >= Math.max(least, best / 2))
    .sort((a, b) => b.score - a.score)
    .map(({ item }) => item);
}
