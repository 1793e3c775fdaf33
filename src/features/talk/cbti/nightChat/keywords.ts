import { plainWords } from "@/core/simplified";
import { NIGHT_COPY } from "./copy";

interface Topic {
  intent: string;
  pattern: RegExp;
  reply: string;
}
export type NightTier = "tier1" | "tier2";

/** What people ask most at night. The first match counts; a gap never crosses a line. */
const BUILT_IN: Readonly<Record<NightTier, readonly Topic[]>> = {
  tier1: [
    {
      intent: "body_unwell",
      pattern: /头(?:很|好|特别)?[痛疼]|(?:胃|肚子)[痛疼]|心慌|心悸|恶心|想吐(?!槽)|发烧|浑身难受|身体不舒服/,
      reply: NIGHT_COPY.bodyUnwell,
    },
    {
      intent: "medication",
      pattern: /褪黑素|安眠药|助眠药|药片|吃药|吃片|加量|减量|剂量|酸枣仁|保健品|佐匹克隆|唑仑/,
      reply: NIGHT_COPY.medication,
    },
    {
      intent: "change_time",
      pattern:
        /早点睡|早睡|提前(?:睡|上床)|窗口.{0,4}(?:[改调换]|放宽|延长)|[改调].{0,4}(?:时间|窗口)|现在就?(?:能|可以)?去?睡[吗么觉]/,
      reply: NIGHT_COPY.changeTime,
    },
    {
      intent: "sleep_in",
      // "Got up three times tonight" is no wish to sleep in.
      pattern:
        /晚点起|(?<![今昨每半前当整])晚起(?!夜)|赖床|睡个?懒觉|多睡一?会|明早.{0,4}[晚迟]|起床.{0,4}(?:推迟|往后)/,
      reply: NIGHT_COPY.sleepIn,
    },
    {
      intent: "ask_time",
      pattern: /几点了|几点钟|现在几点|什么时间了|醒了?多久|多长时间了|睡了多久|还有多久天亮/,
      reply: NIGHT_COPY.askTime,
    },
  ],
  tier2: [
    {
      intent: "lie_back",
      pattern: /躺回去|回去躺|再躺|躺着试试|回床睡|回床上?试试/,
      reply: "等真的困了再回。只是躺着等睡意，床会又变成清醒的地方。",
    },
    {
      intent: "nap",
      pattern: /补个?觉|午睡|白天.{0,4}睡/,
      reply: "尽量不补。实在撑不住，下午三点前，二十分钟以内。",
    },
    {
      intent: "phone",
      pattern: /[刷看].{0,4}(?:手机|抖音|快手|视频|剧|小说|微博|[bB]站)|玩.{0,3}(?:手机|游戏)/,
      reply: "可以做点安静无聊的事。手机调暗，别看让人兴奋的内容，困了就回床。",
    },
    {
      intent: "eat",
      pattern: /饿|宵夜|吃[点些]?东西|喝[点杯]?(?:牛奶|东西)/,
      reply: "可以吃一点清淡的，别喝咖啡和酒。",
    },
    {
      intent: "give_up",
      pattern: /太难了|不想做了|想放弃|放弃算了|不干了|退出计划|坚持不(?:下去|了)/,
      reply: "前两周最难熬，你已经在做最难的部分。明天白天我们一起看看要不要换温和一点的方式。",
    },
    {
      intent: "never_better",
      pattern: /是不是好不了|治不好|没救了|永远都?好不了|一辈子都?这样/,
      reply: "前两周更困更烦都常见，是计划在起作用。这个担心白天在担心时间里一起看。",
    },
    {
      intent: "fear_tomorrow",
      pattern: /明天.{0,6}(?:撑不住|完蛋|垮|扛不住|起不来|没精神)|撑不住了/,
      reply: "少睡一晚，第二天通常比想的要好过。今晚先做离床这一步。",
    },
  ],
};

const WORRY =
  /担心|害怕|怕|焦虑|停不下来|放不下|明天|老板|领导|项目|面试|想[着到]?.{0,6}(?:工作|考试|会|钱|孩子|家里|事)/;

let tables = BUILT_IN;

export function findTopic(tier: NightTier, message: string): Topic | undefined {
  const words = plainWords(message);
  return tables[tier].find(({ pattern }) => pattern.test(words));
}

export const mentionsWorry = (message: string): boolean => WORRY.test(plainWords(message));

interface TopicText {
  intent: string;
  /** As the text of a regular expression. */
  pattern: string;
  /** The built-in one of the same intent without it. */
  reply?: string;
}

function compile(tier: NightTier, texts: readonly TopicText[] = []): readonly Topic[] {
  const compiled = texts.flatMap(({ intent, pattern, reply }): Topic[] => {
    const known = BUILT_IN[tier].find((topic) => topic.intent === intent);
    const words = reply || known?.reply;
    if (!words) return [];
    try {
      return [{ intent, pattern: new RegExp(pattern), reply: words }];
    } catch {
      return known ? [known] : [];
    }
  });
  return compiled.length ? compiled : BUILT_IN[tier];
}

/** Other topics than the built-in ones, a tier at a time; without a table these return. */
export function setNightChatKeywordTable(table?: Partial<Record<NightTier, readonly TopicText[]>> | null): void {
  tables = { tier1: compile("tier1", table?.tier1), tier2: compile("tier2", table?.tier2) };
}
