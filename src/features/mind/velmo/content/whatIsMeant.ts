import { clausesOf, plainText } from "@/core/plainText";
import { TOPICS } from "./knowledgeReplies";

// All of this reads simplified characters in lower case.

const KIN =
  "(?:爸|妈|爷|奶|姥|公|婆|伯|叔|舅|姨|姑|老伴|丈夫|妻子|儿子|女儿|孩子|宝宝|[哥弟姐妹]|同事|同学|战友|朋友|老师|邻居|老人|亲人|[他她它]|狗狗?|猫猫?|兔子|鹦鹉)";
/** A death, a lost child, a parting, a lost job: no tips there, whatever else is said. */
const LOSS = new RegExp(
  [
    "去世|过世|离世|逝世|病逝|走得(?:突然|安详)|不在了|葬礼|出殡|下葬|入土|守灵|灵堂|送.{1,3}上山|追悼|遗像|遗物|骨灰|忌日|祭日|头七|扫墓|上坟|殡仪|火化|送[他她它]走|最后一面",
    `${KIN}(?:昨天|前天|今天|今早|昨晚|上个?(?:月|周|星期|礼拜)|刚刚?|突然|就|已经|都|也|去年|前年|又|先)*(?:走了|没了|走后|走以后)(?!路|吗|一)`,
    "流产|小产|引产|胎停|没保住|没胎心|夭折|死胎",
    "癌|肿瘤|白血病|化疗|放疗|icu|病危|抢救|晚期|植物人|重症",
    "分手|失恋|离婚|出轨|被甩|(?:辞退|开除|解雇)了|被(?:裁|辞退|开除|解雇|优化)|裁员|失业|下岗|破产|家暴",
  ].join("|"),
  "i",
);
const JOY =
  /高兴|开心|激动|兴奋|好耶|太好了|太棒|哈哈|笑[死醒]|中奖|考上|录取|升职|加薪|涨工资|结婚|领证|怀上|恭喜|终于|松了?口气|庆祝|期待|羡慕|[🎉🥳😂]/u;
const ILLNESS = /住院|手术|护士|确诊|诊断|化验|查出|复查|生病|中风|脑梗|心梗|猝死|陪床/;
/** "So angry that I can't sleep" is about the anger. */
const MOVED = /[^睡][得的].{0,3}(?:睡不着|失眠)/;
const WANTS_COMPANY = /陪我|听我[说讲]|聊聊|说说话|别讲道理|别分析|树洞/;
const LONG_AGO = /以前|从前|年轻时|小时候|那时候|当年|年代|那阵子|那会儿|去年|前年|上次|上回/;
const OF_OTHERS = new RegExp(`${KIN}们?(?!.{0,12}我).{0,10}(?:睡|失眠|醒)|别人|人家|有的?人|的人|大家`);

const RHETORICAL = /你?说?[逗怪气巧]不[逗怪气巧]人?|凭什么|凭啥/g;
const ASKS =
  /[吗么伐不?？]\s*$|[?？]|怎[么样]|咋|点解|为什么|为啥|为何|如何|什么|啥|多[久少长]|几[点个天次]|哪|(.)不\1|是不是|是否|有没有|区别|求.{0,4}(?:办法|建议|推荐)/;

const TELLS_DREAM = /梦[见到里中头想]|解梦|圆梦|做梦都|美梦|[的个场]梦(?:$|[，,。 ])|你.{0,2}(?:会|也).{0,2}做?梦/;
const BODY = /心跳|心慌|心率|血压|胸|头疼|头痛|发烧|疼|过敏|吃奶|奶水|疫苗/;
/** The child itself sleeps, wakes or cries at night. */
const CHILD_SLEEPS =
  /(?:儿童|(?<!生)孩子?|小孩|宝宝|婴儿|娃|小朋友)(?!.{0,14}把我).{0,14}(?:睡|醒|夜里哭|半夜哭|哭闹|闹觉|夜奶|怕黑)|哄.{0,4}(?:儿童|孩子?|小孩|宝宝|婴儿|娃).{0,2}睡/;
const CHILD_WAKES =
  /(?:孩子?|小孩|宝宝|婴儿|娃).{0,14}(?:不肯睡|不睡|睡不|才睡|[总老又就]醒|[夜晚].{0,6}[醒哭闹]|闹觉|踢被|怕黑|难哄)/;

interface Sense {
  /** A question must hold this to get the tips. */
  asked: RegExp;
  /** Whoever only tells of the topic gets the tips, too, where it is his own trouble. */
  told?: RegExp;
  not?: RegExp;
}

const SENSES: Record<keyof typeof TOPICS, Sense> = {
  onset: { asked: /./, told: /./, not: /遗传|痴呆|你.{0,3}(?:试过|会)失眠/ },
  waking: { asked: /./, told: /./ },
  deepSleep: { asked: /./, told: /少|不够|不足|浅|差|低|下降|没有/ },
  dreams: { asked: /做梦|(?<!么)多梦|梦多|噩梦|rem|快速眼动/, told: /(?<!么)多梦|梦很?多|整晚做梦/, not: TELLS_DREAM },
  snoring: { asked: /./, told: /响|吵|每[晚天]|天天|总|老是|停|憋醒|厉害|踹/, not: /猫|狗|比赛|电影|剧/ },
  caffeine: {
    asked: /睡|困|几点|影响|咖啡因|晚上|依赖|戒|多久/,
    told: /喝.*(?:睡不|困意|睡意|精神得|清醒|眼光光)/,
    not: /药|奶水|喂奶/,
  },
  stress: { asked: /./, told: /睡|躺|放松不|没法放松/, not: BODY },
  bedroom: {
    asked: /睡|卧室|房间|窗帘|被窝|夜|晚上/,
    told: /(?:睡|卧室|房间|窗帘|夜|晚上).*(?:亮|透光|吵|噪音|热|冷)/,
    not: /白噪音|耳朵/,
  },
  catchingUp: { asked: /觉(?!得)|睡|熬夜/, not: /[他她]|妈|孩子|宝宝|婴儿/ },
  schedule: { asked: /作息|生物钟|节律|几点|怎么|如何|调|改/, told: /乱|颠倒|倒不过来|[又老总常天]是?(?:熬夜|晚睡)/ },
  exercise: { asked: /睡|晚上|夜里/, not: BODY },
  sleepAids: { asked: /./, told: /[吃喝服用买]/ },
  naps: { asked: /午睡|小睡|打盹|午休|中午|下午/, told: /(?:午睡|小睡|午休).*(?:多了|过头|更困|发懵)/ },
  children: { asked: CHILD_SLEEPS, told: CHILD_WAKES, not: BODY },
};

const names = (words: string, topic: string) =>
  topic
    .toLowerCase()
    .split("|")
    .some((word) => words.includes(word));

/** He has lost somebody or something: he needs an ear, and no lesson. */
export const tellsOfLoss = (words: string): boolean => LOSS.test(words);

/** "Two hours and still awake, what now?", "how do I get back to sleep?": who asks so can't sleep. */
const STILL_AWAKE =
  /还(?:是|一直)?(?:没|未|不)(?:能|有)?睡着|[点钟]才(?:能)?睡着|睡不(?:好|踏实)|还(?:是|一直)?(?:醒着|清醒)|睡不(?:回去|过去|回来)|(?:怎么|咋)[^，,。]{0,4}再?睡(?:着|回去|过去)/g;

/** "Am I depressed?", "is this dementia?": nobody tells him from here that he is fine. */
export const ASKS_IF_ILL =
  /(?:是不是|会不会|算不算|算(?!了)是?|不会是?)(?:得了?|患了?|有|快|要)?[^，,。我你]{0,5}(?:抑郁|焦虑症|双相|痴呆|癌|肿瘤|猝死|快死|(?<!得)要死|[^有毛看]病(?!毒)|症)/;

/** "What now?", "do you know any way?" */
const WANTS_A_WAY =
  /^[那我可你们今晚现在到底该应要，, ]*(?:怎么办|咋办|咋整|点算)|(?:有|给)[^，,。]{0,5}(?:办法|法子|招(?![呼手笑财牌聘]))|^(?:那你?)?教教?我(?:[点怎咋]|[吧呗嘛呀啊]*$)/;
const SHORT_ASK = 14;

/** Between the trouble and "what now?" he may say as much as "for years". */
const MERE_WORD = 8;
/** The trouble that he wants a way out of: "what now?", said after "awake since three". */
export function wantsWayOut(words: string, before: readonly string[] = []): string | null {
  if (words.length > SHORT_ASK || !WANTS_A_WAY.test(words) || findTopic(words)) return null;
  const at = before.findLastIndex((text) => text.length > MERE_WORD || findTopic(`${text}，怎么办`) !== null);
  return `${before[at] ?? ""}，怎么办`;
}

/** "People always ask me whether I dream": he only tells of it. */
const ASKED_BY_OTHERS = /[^，,。]*问我[^，,。]*/g;

export const asksSomething = (words: string): boolean =>
  ASKS.test(words.replace(RHETORICAL, "").replace(ASKED_BY_OTHERS, ""));

/** "正常吧": who wants to hear that all is well asks, too. */
const HOPES = /(?:正常|要紧|没事|没关系|可以|行)吧$/;

/** "Can ibuprofen go with wine? I'm off to bed": the question needn't come last. */
export const asksAny = (message: string): boolean =>
  [plainText(message), ...clausesOf(message)].some((words) => asksSomething(words) || HOPES.test(words));

/** The words of a topic stand in many a sentence that wants no advice: "the child is lost" is no question of its bedtime. */
export function findTopic(said: string): string | null {
  const words = said
    .replace(/^(?:velmo|小?姑娘)[，,\s]+/, "")
    .replace(RHETORICAL, "")
    .replace(/娃|小朋友|闺女/g, "孩子")
    .replace(/(半夜|凌晨)[^，,。\s]{1,5}醒/g, "$1醒")
    .replace(STILL_AWAKE, (awake) => (ASKS.test(said) && !OF_OTHERS.test(said) ? "睡不着" : awake));
  const isAsking = asksSomething(words);
  const tellsOfMore = [JOY, ILLNESS, MOVED, LONG_AGO].some((other) => other.test(words));
  if (LOSS.test(words) || WANTS_COMPANY.test(words) || (!isAsking && tellsOfMore)) return null;
  const isMeant = (topic: keyof typeof TOPICS) => {
    const { asked, told, not } = SENSES[topic];
    if (!names(words, TOPICS[topic]) || not?.test(words)) return false;
    if (isAsking) return asked.test(words);
    return told?.test(words) === true && (topic === "children" || topic === "snoring" || !OF_OTHERS.test(words));
  };
  const topic = (Object.keys(TOPICS) as (keyof typeof TOPICS)[]).find(isMeant);
  return topic ? TOPICS[topic] : null;
}

/** "Slept all day" and "one of them is awake again" complain of nothing. */
const OWN_SLEEP =
  /睡[得不]|睡了[^，,。]{0,4}(?:小时|钟头)|(?<!还)没睡|睡眠|失眠|熬夜|没合眼|[总老又]是?醒(?!了?一个)|醒了.{0,2}[次回]/;
const SHORT = 20;
/** He tells how he sleeps, and of nothing else, which would weigh more. */
export const speaksOfOwnSleep = (words: string): boolean =>
  words.length <= SHORT &&
  !/[，,。；;\s]./.test(words) &&
  OWN_SLEEP.test(words) &&
  ![LOSS, JOY, ILLNESS, MOVED, LONG_AGO, OF_OTHERS, /你|梦|香|(?<!没睡|睡不)好/].some((other) => other.test(words));
