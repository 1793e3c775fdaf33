import { plainText } from "@/core/plainText";

const SLEEP =
  /睡|醒|瞓|失眠|熬夜|作息|起夜|呼噜|打呼|打鼾|翻身|梦话|半夜|一觉|那觉|的?觉(?!得)|躺|上床|起床|眯|心率|心跳|血氧|评分|得分|分数|[几多]少?分|报告|数据|趋势|均值|小时|钟头|几点|深[睡眠层水]|夜里|入睡|困(?:[熟得了着]|几|多少)|rem/i;
const ASKS =
  /[吗呢么嘛伐?？]|几|多[少久长晚早大]|好[多久]|(.)[不没]\1|是不是|是否|是伐|有[没冇]|[算够]不|怎么|怎样|咋|如何|啥|什么|哪|点[样啊]|比|没有?(?=$|[，, ])|[看查瞧瞅数列]|数据|趋势|走势|均值|帮我|给我/;
/** The last nights, and what is told of them, are nobody else's. */
const NIGHTS =
  /昨[晚夜天儿宿]?|琴晚|寻晚|夜[里来]|前[天晚夜]|[最这上近本][近几两三半一七个]*(?:天|晚|日|周|月|星期|礼拜|阵|向|排)|最近|近来|近排|近\d+[天日晚]|周[一二三四五六日末]|星期|平均|(?<!点)以[后来]|自从|[那几][晚天]/;
const SELF =
  /(?<![让叫问给跟对陪])(?:我|俺)(?!们?(?:这人|家|妈|爸|娃|老公|老婆|同事|朋友|室友|舍友|闺蜜|同桌|[爷奶姥姐妹哥弟儿]))/;
const OTHERS =
  /(?:妈|爸|爷|奶|姥|外婆|外公|老公|老婆|老伴|媳妇|儿子|女儿|闺女|[姐妹哥弟]|同事|朋友|室友|舍友|闺蜜|孩子|宝宝|娃|孙子|小孩|邻居|[他她它]们?|人家|别人|有人|老人|狗|猫)[^我俺说讲问]{0,6}(?:睡|醒|失眠|呼噜|打呼|梦|深睡)/;

/** "Am I going to bed later and later": only his own nights can answer that. */
export function asksAboutOwnSleep(text: string): boolean {
  const words = plainText(text);
  const isOwn = NIGHTS.test(words) || SELF.test(words);
  return isOwn && SLEEP.test(words) && ASKS.test(words) && !OTHERS.test(words);
}
