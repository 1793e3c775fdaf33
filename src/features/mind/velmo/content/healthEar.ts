import { plainText } from "@/core/plainText";
import { hearMatters } from "../said/hearTalk";
import { HEALTH_MATTERS, type HealthMatter } from "./healthNames";
import { ASKS_IF_ILL, asksAny } from "./whatIsMeant";

/**
 * So likely it must be. Of a hundred evenings hardly a message needs such a word, and many name a plaster or a pill by the way: who only
 * tells must be surer than who asks, and who asks on ("那吃一片半行吗") needn't name it.
 */
const LEAST = { asked: 0.47, told: 0.65, again: 0.1 };
/** Perhaps his legs, perhaps his stomach: who only wakes at night wants none of these words. */
const LEAST_OF_ONE = 0.3;

/** "Will she die of the pills in the series?" */
const IN_STORY = /(?:剧|电影|电视|小说|书|游戏|片子?|故事)[里裡]/;

const WHO =
  "[我俺]|孩子|娃儿?|宝宝|儿子|女儿|闺女|[爸妈爷奶弟妹姐哥]+|老[公婆伴]|[手脚腿脸]上?|胳膊|刚才?|今天|昨[天晚]|[上下]午|[早晚]上|刚刚|又|在?楼下";
const BITTEN = new RegExp(
  `(?:^|[，,。\\s])(?:${WHO})*(?:被|让|叫|遭)[^，,。\\s]{0,6}(?:猫|狗(?!仔)|犬|猴子?|老鼠|仓鼠|蝙蝠)(?:给|把[我他她])?(?:抓|咬|挠)(?:了(?!醒)|到|破|伤|出血)`,
);
/** "被流浪猫抓了": it sounds like nothing, and rabies has no cure. "沙发被猫抓了" does no harm. */
export const tellsOfBite = (message: string): boolean => !IN_STORY.test(message) && BITTEN.test(plainText(message));

/** Which matter of health somebody asks about, or tells so that a friend would speak up; null for all other talk. */
export function readHealthMatter(message: string, isAgain = false): HealthMatter | null {
  const shares = hearMatters(message);
  const all = shares.reduce((sum, share) => sum + share, 0);
  const least = asksAny(message) ? (isAgain ? LEAST.again : LEAST.asked) : LEAST.told;
  const greatest = Math.max(...shares);
  const isHeard = !IN_STORY.test(message) && all >= least && (isAgain || greatest >= LEAST_OF_ONE);
  const heard = isHeard ? (HEALTH_MATTERS[shares.indexOf(greatest)] ?? null) : null;
  return heard ?? (ASKS_IF_ILL.test(plainText(message)) || tellsOfBite(message) ? "body" : null);
}
