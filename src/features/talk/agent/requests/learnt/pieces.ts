import { runsOf } from "@/core/learnt";
import { readingsOf } from "@/features/talk/safety/plainChinese";
import { OTHER } from "@/features/talk/safety/words/vocabulary";

const OTHERS = new RegExp(`(?:${OTHER})+`, "gu");
const FIGURES = /[\d一两二三四五六七八九十百几]+/gu;
/** In the table, a space ends a piece. */
const NO_WORDS = /[^\p{L}\p{N}]+/gu;
const LONGEST_PIECE = 3;

/** What tells a request from talk about the same matter, where single words don't. */
const SIGNS: Readonly<Record<string, RegExp>> = {
  past: /以前|从前|小时候|那时|年轻时?|当年|老早|过去|刚才|早就|已经|刚刚/u,
  others: /^(?:那个,)?(?:我们?|我们?家)?(?:有个|今天|昨天|昨晚)?人/u,
  takenBack: /算了|不用了|不了(?:,|$)|不[换测看听记]了|拉倒|想了想|还是别|又不想/u,
  denied: /别|莫|甭|不[想要必用]|从不|从来|懒得/u,
  asked: /[帮给替教带陪]我|麻烦|请/u,
  question: /[吗没不](?:,|$)|什么|怎么|多少|[几哪谁]|是不是|有没有/u,
  inGeneral: /一般|到底|究竟|会不会|是否|正常|为什么/u,
};

function piecesIn(reading: string): string[] {
  const plain = reading.replace(NO_WORDS, ",").replace(/^,|,$/gu, "");
  const general = plain.replace(OTHERS, "人").replace(FIGURES, "数");
  const signs = Object.keys(SIGNS).filter((name) => SIGNS[name]?.test(general));
  return [...runsOf(general, LONGEST_PIECE), ...signs.map((name) => `#${name}`)];
}

/**
 * What a message is made of, for the ear that hears requests. Whose mother it was and how many hours matter little, and
 * whether a blank parts two words or stands for a comma isn't certain.
 */
export const piecesOf = (message: string): string[] => readingsOf(message).flatMap(piecesIn);
