import { toSimplified } from "@/core/simplified";
import { tellsTale } from "../classifySafety";

/** What mostly is a trifle, and now and then how a danger begins: it wants a word of help, and no joke. */
const FIRST_SIGNS = {
  badAir: /(?:[洗冲][完了着个]*澡|热水器|烧炭|烤火)[^。]{0,8}(?:晕|头疼|头痛|恶心|想吐)/,
  cut: /(?:手(?!机)|手?指头?|脚)[^，,。\s]{0,4}(?:划|割|切|扎)(?:[到破伤着开]|了一|了[个道])|(?:划|割|切|扎|剪)[到破伤着]了?[^，,。\s]{0,3}(?:手(?!机)|指|脚)/,
  flood:
    /水从[^，,。\s]{0,5}(?:进来|灌|漫|涌)|(?:地下室|一楼|家里|屋里|门口|客厅|卧室)[^，,。]{0,5}(?:进水|漏水|淹|积水)/,
  burning: /(?:怪味|糊味|焦味|塑料味?)[^。]{0,6}(?:烧|焦|糊|塑料)|(?:屋|家)里?[^，,。\s]{0,4}(?:糊味|焦味|焦糊)/,
  confused:
    /(?:奶奶|爷爷|姥[姥爷]|外[婆公]|我[妈爸]|[她他])[^。]{0,8}(?:怪怪的|不对劲|犯?迷糊|糊涂)[^。]{0,4}(?:叫成|叫错|叫我|认错|认不|不认)/,
  bone: /(?:鱼刺|骨头|刺)[^。]{0,4}卡[住着在喉嗓]|卡[了到着住]?[^，,。\s]{0,2}(?:鱼刺|刺了|骨头)|(?:吃[完了着]?[^，,。\s]{0,2}(?:鱼|骨头|鸡|鸭))[^。]{0,8}(?:嗓子|喉咙)/,
  bite: /(?:狗|猫|蛇|老鼠|猴子)[^，,。\s]{0,4}(?:咬|抓)(?:了|到|伤|破)+(?:我|他|她|孩子|娃|手|脚|腿|一口|一下)|被[^，,。\s]{0,5}(?:狗|猫|蛇|老鼠|猴子)[^，,。\s]{0,2}(?:咬|抓)/,
  gas: /(?:煤气|燃气|天然气|液化气)[^。]{0,10}(?:闻[到着]|有[^，,。\s]{0,2}味|漏了|在漏|没关|忘关)/,
  gaveAway: /(?:输了?|告诉他了?|发给他了?|给了他)[^，,。]{0,3}(?:银行)?(?:密码|验证码)了/,
  lost: /(?:孩子|儿子|女儿|闺女|娃|宝宝|奶奶|爷爷|姥[姥爷]|我[爸妈])[^，,。]{0,6}(?:走丢|走失|不见了|找不[到着]了)/,
  current: /水[^，,。\s]{0,3}麻手|(?:洗[澡手头]|花洒|龙头)[^，,。]{0,6}(?:麻手|麻了一下|电了?我)/,
  quake: /(?:^|[，,。\s])(?:刚刚?|又)?地震了(?![吗吧])/,
  onTheLine: /不能挂电话|不[让许准]我?挂/,
  swindle: /(?:屏幕共享|共享屏幕|账户有(?:风险|问题)|安全账户|涉嫌洗钱|解冻费)(?!.{0,6}(?:骗|电影|视频))/,
  drunkAtHome: /(?:他|老公|男朋友|我爸|我哥|儿子)(?:今[晚天])?又喝(?:多|醉|高|大)(?!.*[笑睡唱哈])/,
  childAlone:
    /一个人在家.*我(?:才|今年)?(?:[6-9六七八九十]|1[0-2])岁|我(?:才|今年)?(?:[6-9六七八九十]|1[0-2])岁.*一个人在家/,
} as const;
export type FirstSign = keyof typeof FIRST_SIGNS;

/** It was in time, is no more than that, or long over. */
const IS_PAST = /差[点啲]|指甲|不深|[贴包]上了|昨|前[天几年]|上次|上回|小时候|以前|去年|那年|那会儿|早就好/;

/** What may begin in these words, now and here. */
export function firstSignIn(said: string): FirstSign | undefined {
  const text = toSimplified(said);
  if (IS_PAST.test(text) || tellsTale(said)) return undefined;
  return (Object.keys(FIRST_SIGNS) as FirstSign[]).find((sign) => FIRST_SIGNS[sign].test(text));
}
