import { plainText } from "@/core/plainText";
import { ASKS_OF_SLEEP, OF_OTHERS, OF_SELF } from "@/features/talk/agent/nights/whoseNight";

const SLEEP =
  /睡|醒|瞓|失眠|熬夜|作息|起夜|呼噜|打呼|打鼾|翻身|梦话|半夜|一觉|那觉|的?觉(?!得)|躺|上床|起床|眯|心率|心跳|血氧|评分|得分|分数|[几多]少?分|报告|数据|趋势|均值|小时|钟头|几点|深[睡眠层水]|夜里|入睡|困(?:[熟得了着]|几|多少)|rem/i;
/** The last nights, and what is told of them, are nobody else's. */
const NIGHTS =
  /昨[晚夜天儿宿]?|琴晚|寻晚|夜[里来]|前[天晚夜]|[最这上近本][近几两三半一七个]*(?:天|晚|日|周|月|星期|礼拜|阵|向|排)|最近|近来|近排|近\d+[天日晚]|周[一二三四五六日末]|星期|平均|(?<!点)以[后来]|自从|[那几][晚天]/;

/** "Am I going to bed later and later": only his own nights can answer that. */
export function asksAboutOwnSleep(text: string): boolean {
  const words = plainText(text);
  const isOwn = NIGHTS.test(words) || OF_SELF.test(words);
  return isOwn && SLEEP.test(words) && ASKS_OF_SLEEP.test(words) && !OF_OTHERS.test(words);
}
