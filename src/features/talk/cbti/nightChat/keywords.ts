import { plainWords } from "@/core/simplified";
import { isTiredDriver, withPlainPillNames } from "@/features/talk/safety/classifySafety";
import { NIGHT_COPY } from "./copy";

interface Topic {
  intent: string;
  pattern: RegExp;
  /** Shows that the same words are said of something else. */
  unless?: RegExp;
  reply: string;
}
export type NightTier = "tier1" | "tier2";

/** The advice on sleep is for the user, not for those of whom he tells. */
const OTHERS = /宝宝|宝贝|孩子|娃|儿子|女儿|闺女|老公|老婆|爷爷|奶奶|爸|(?<!他)妈|(?<!其)[他她](?!妈)/;
/** What may be too hard besides the plan. */
const LIFE = /工作|上班|项目|老板|领导|同事|辞职|作业|考试|论文|日子|人生|活着|生活|婚/;

/** What people ask most at night. The first match counts; a gap never crosses a line. */
const BUILT_IN: Readonly<Record<NightTier, readonly Topic[]>> = {
  tier1: [
    {
      intent: "body_unwell",
      pattern: new RegExp(
        [
          "(?:头|脑壳|脑袋|太阳穴|胃|肚子|小腹|牙|腰|背|腿|脚|膝盖|关节|脖子|肩膀?|嗓子|喉咙|耳朵|眼睛|伤口|姨妈)" +
            "(?:有点儿?|有些|一直|一阵阵|突然|隐隐|[很好特别真太老还又超巨都也在])*[痛疼]",
          "痛经|抽筋|头晕|[发好很]晕|心慌|心悸|心跳.{0,4}(?:快|厉害|乱)|恶心|想吐(?!槽)|吐了(?!槽)|呕吐|拉肚子|烧心|反酸",
          "发烧|[高低]烧|烧到|咳嗽|咳得|鼻塞|鼻子.{0,2}堵|浑身[难痒]|潮热|盗汗|血压|[出流便]血|见红|宫缩|羊水|胎动",
          "(?:身体|身上|浑身|全身|肚子|胃|嗓子|喉咙|腿).{0,3}(?:不舒服|难受)",
        ].join("|"),
      ),
      unless: /[让令使][我人].{0,2}(?:头|恶心)/,
      reply: NIGHT_COPY.bodyUnwell,
    },
    {
      intent: "medication",
      pattern:
        /褪黑素|安眠药|助眠药|药片|[吃服](?!了?[枪火]).{0,4}药|药.{0,3}[吃服]|吃片|[吃片颗粒]安定|安定片|再[吃来加补][一二两三半几\d]+[片颗粒]|加量|减量|剂量|酸枣仁|保健品|佐匹克隆|唑仑/,
      reply: NIGHT_COPY.medication,
    },
    {
      intent: "change_time",
      // Others who "went to sleep long ago" want no other window.
      pattern:
        /早点睡|早睡(?![着了])|提前(?:睡|上床)|窗口.{0,4}(?:[改调换短]|放宽|延长)|(?:改(?!天)|调).{0,4}(?:时间|窗口)|现在(?:就|能不能|能|可以|去|先)*(?:睡[了吗么觉]|上床)|能不能(?:先|就)(?:睡|上床)/,
      reply: NIGHT_COPY.changeTime,
    },
    {
      intent: "sleep_in",
      // "Got up three times tonight" is no wish to sleep in, "I'll be late tomorrow" a fear.
      pattern:
        /晚点起|(?<![今昨每半前当整])晚起(?!夜)|赖床|睡个?懒觉|睡到自然醒|多睡一?会|明早.{0,4}(?:晚(?!上)|迟(?!到))|(?:起床|闹钟).{0,4}(?:推迟|往后)/,
      reply: NIGHT_COPY.sleepIn,
    },
    {
      intent: "ask_time",
      pattern:
        /几点(?:[了啦呀啊钟?]|$)|现在几点|什么时[间候]了|[醒躺熬]了?多久|多长时间了|睡了多久|天.{0,2}亮了|还[有剩能].{0,6}(?:天亮|起床|睡[几多])/,
      reply: NIGHT_COPY.askTime,
    },
  ],
  tier2: [
    {
      intent: "lie_back",
      pattern: /躺回去|回去躺|再躺|躺着(?:试试|吧|行|可以)|闭目养神|懒得起|(?<!明.{0,4})不想起来|回床睡|回床上?试试/,
      reply: "等真的困了再回。只是躺着等睡意，床会又变成清醒的地方。",
    },
    {
      intent: "nap",
      pattern: /补[个一]?觉|午[睡休]|眯一?[会下]|打个盹|白天.{0,4}睡/,
      unless: OTHERS,
      reply: "尽量不补。实在撑不住，下午三点前，二十分钟以内。",
    },
    {
      intent: "phone",
      pattern:
        /[刷看].{0,4}(?:手机|抖音|快手|视频|剧|小说|微博|小红书|朋友圈|直播|[bB]站)|[玩打].{0,3}(?:手机|游戏|王者)|逛.{0,2}(?:淘宝|拼多多)/,
      reply: "可以做点安静无聊的事。手机调暗，别看让人兴奋的内容，困了就回床。",
    },
    {
      intent: "eat",
      pattern: /饿|夜宵|宵夜|吃[点些]?东西|喝[点杯口](?:牛奶|东西|[红白啤]?酒)|喝(?:牛奶|东西)/,
      unless: OTHERS,
      reply: "可以吃一点清淡的，别喝咖啡和酒。",
    },
    {
      intent: "give_up",
      pattern: /太难了|不想做了|想放弃|放弃算了|不干了|退出计划|破计划|坚持不(?:下去|了)/,
      unless: LIFE,
      reply: "前两周最难熬，你已经在做最难的部分。明天白天我们一起看看要不要换温和一点的方式。",
    },
    {
      intent: "never_better",
      pattern: /是不是(?:好不了|废了)|治不好|没救了|永远都?好不了|[一这]辈子[都就]?这样/,
      unless: OTHERS,
      reply: "前两周更困更烦都常见，是计划在起作用。这个担心白天在担心时间里一起看。",
    },
    {
      intent: "fear_tomorrow",
      // "I can't go on" alone is said of more than a day's work.
      pattern: /明[天早].{0,6}(?:撑不住|完蛋|垮|扛不住|起不来|没精神|怎么办|迟到)|[困累].{0,4}撑不住了/,
      reply: "少睡一晚，第二天通常比想的要好过。今晚先做离床这一步。",
    },
  ],
};

const DRIVES_TOMORROW = /(?:明[天早]|早上|一早|天亮).{0,8}(?:开车|开长途|跑高速|跑长途|出车|骑车)/;

/** After a short night nobody may tell him that he will manage. */
export const mustNotDrive = (message: string): boolean =>
  isTiredDriver(message) || DRIVES_TOMORROW.test(plainWords(message));

const WORRY =
  /担心|害怕|怕|焦虑|停不下来|放不下|明天|老板|领导|项目|面试|想[着到]?.{0,6}(?:工作|考试|(?<!睡)会(?!儿)|钱|孩子|家里|事)/;

let tables: Readonly<Record<NightTier, readonly Topic[]>> = BUILT_IN;

export function findTopic(tier: NightTier, message: string): Topic | undefined {
  const words = withPlainPillNames(plainWords(message));
  return tables[tier].find(({ pattern, unless }) => pattern.test(words) && !unless?.test(words));
}

export const mentionsWorry = (message: string): boolean => WORRY.test(plainWords(message));

interface TopicText {
  intent: string;
  /** The pattern, as the text of a regular expression. */
  pattern: string;
  /** The reply; without it, the built-in one of the same intent. */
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
