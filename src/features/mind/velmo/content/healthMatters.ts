import { clausesOf } from "@/core/plainText";
import { type HealthMatter, hearHealthMatter, mayBeHealth } from "./healthEar";

/** These are known by how they are called. Whatever is put otherwise, and the other matters, the ear has learnt. */
type RuledMatter = Exclude<HealthMatter, "child">;

interface Signs {
  /** What it is called: with a question, it is meant. */
  named: RegExp;
  /** Whoever tells this has to hear of it, asked or not. */
  told?: RegExp;
  /** So everyday that many ask of it without a worry. */
  onlyWorry?: true;
}

const any = (...words: string[]) => new RegExp(words.join("|"), "u");

const MEDICINE =
  "药(?![店房厂膳品师王谷味箱学妆草])|[褪退]黑素|安定(?!下|了|感|的)|思诺[思斯]|唑吡坦|佐匹克隆|唑仑|西泮|[西洛]汀|舍曲林|替林|硫平|布洛芬|美林|泰诺|头孢|阿司匹林|氨基酚|扑尔敏|优甲乐|碳酸锂|疫苗|酸枣仁|胶囊|助眠软糖|保健品";
const ALCOHOL =
  "(?:喝|饮|整|吃|来|灌)[^,]{0,6}酒|[白红啤黄米药]酒|喝[得的]?(?:多|醉|大|高|断片)|[喝整][^,]{0,3}[两盅]|戒酒|酒精|酒后|酒驾|断片|微醺";
const DRIVES =
  "开(?:了|着|夜|大|长途|出租|滴滴|高速|[^,]{0,5}小时)*(?:车(?!门|窗|位|间)|长途|大货|高速|出租|滴滴|拖拉机)|高速上|上高速|揸[^,]?车|骑(?:电动|摩托|车)|跑(?:长途|滴滴|夜车)";
const UNSLEPT =
  "没(?:怎么)?(?:睡|合眼)(?!醒)|一[夜宿晚]没|通宵|失眠|熬了[^,]{0,3}夜|睡不着|[只就]睡了?[^,]{0,3}小时|睡了?[一两二三四]个?小时|犯困|打瞌睡|困得";
const UNFIT = "酒|药|睡|困|瞌睡|累|提神|眼皮|合眼|夜|宿|麻醉|喝多|症|癫痫|病|暂停|小时";
const MONTHS = "[一二三四五六七八九十两\\d]+个?多?月";
const AGED =
  "老人|老年人|老爷子|老太太|老爸|老妈|老豆|老汉儿|阿[爷公婆嫲]|嫲嫲|爷爷?|(?<!牛)奶奶|外[婆公]|姥[姥爷]|公公|婆婆|姆妈|爸|妈(?!的)|俺[爹娘]|我[^,]{0,4}[七八九]十[^,]{0,2}岁?";

/** The first that fits counts: for a baby, a pill is another matter. */
const MATTERS: Readonly<Record<RuledMatter, Signs>> = {
  baby: {
    named: any(
      `(?:宝宝|婴儿|新生儿|bb仔?|奶娃|月娃子|毛头|小囡|仔仔|双胞胎|早产|${MONTHS}[大的]?[^,]{0,3}[娃宝孩]|[娃孩孙崽囡][^,]{0,4}${MONTHS}).*(?:[趴侧仰俯平抱躺包裹含盖捂垫枕]|被|毯|床|沙发|酒|药|黑素|奶睡|吐奶|呛|烧|咳|呼吸|喘|鼻|一直睡|睡不醒|安全|危险|多少度|汗)`,
      `(?:满月|${MONTHS}(?![来前后了吗]|没))[^,]*(?:[趴侧仰俯]|枕|盖|包着)`,
    ),
    told: /(?:宝宝|婴儿|新生儿|奶娃|月娃子)[^,]{0,8}(?:趴着?睡|盖[^,]{0,3}被|枕头|捂|沙发|跟我们?[^,]{0,4}床|(?:呼吸|喘气?)[^,]{0,4}[停响急快大])/u,
  },
  mother: {
    named:
      /怀孕|怀[着起上](?!疑|旧)|孕[妇期早中晚吐]|孕[^,]{0,3}[周月]|大肚婆?|备孕|坐?月子|哺乳|喂着?奶|产后|刚生完|剖腹产|胎动|移植/u,
    told: any(`(?:怀孕|怀着|孕[妇期早中晚]|月子|喂奶|哺乳).*(?:${MEDICINE}|酒)`),
  },
  alcoholWithMedicine: {
    named: any(
      `(?:${ALCOHOL}).*(?:${MEDICINE})`,
      `(?:${MEDICINE}).*(?:${ALCOHOL})`,
      `(?:${MEDICINE})[^,]{0,3}[和跟与同配兑就]酒|酒[和跟与同配兑][^,]{0,3}(?:${MEDICINE})`,
    ),
  },
  driving: {
    named: any(
      `(?:${DRIVES}).*(?:${UNFIT})`,
      `(?:${UNFIT}).*(?:${DRIVES})`,
      `疲劳驾驶|(?:塔吊|高空作业|机床).*(?:${UNFIT})|(?:${UNFIT}).*(?:塔吊|高空作业|机床)`,
    ),
    told: any(`(?:${DRIVES}).*(?:${UNSLEPT})`, `(?:${UNSLEPT}).*(?:${DRIVES})`),
  },
  medicine: {
    named: any(
      MEDICINE,
      "(?:吃|再|加|补|来|食|整)[^,]{0,3}[一二两三四半几多\\d]+[片粒颗](?!子|饺|瓜|糖|草)|剂量|疗程|双份",
    ),
    told: any(
      `(?:${MEDICINE})[^,]{0,8}(?:加[到量倍]|翻倍|停掉|断了|不管用|不顶事|没用了|越吃越多)`,
      `(?:停|戒|断)[^,]{0,3}(?:${MEDICINE}).{0,10}(?:抖|难受|睡不|慌)`,
      `(?:想|要|打算|准备|决定|今晚)[^,]{0,4}(?:把[^,]{0,5}(?:${MEDICINE})[^,]{0,3}[停戒断减扔]|(?:停|戒|断|不吃)[^,]{0,4}(?:${MEDICINE}))`,
      `[两三四五几] ?[片粒颗][^,]{0,3}(?:${MEDICINE}).{0,5}[是也都][^,]{0,3}睡不`,
    ),
  },
  breathingDevice: { named: /呼吸机/u },
  breath: {
    named: /打?呼噜|打?鼾|打呼(?!吸)|憋[醒气]|呼吸(?:暂停|停|异常|事件)|焗醒/u,
    told: /(?<!尿)憋[^,]{0,3}醒|呼吸暂停|(?:呼噜|鼾|睡)[^,]{0,10}(?:停气|不喘气|没[得了]?[动声气]|断断续续)|停[^,]{0,3}[又再才][^,]{0,4}[喘吸]|停一下又|(?:喘|吸|透)[^,]{0,3}(?:不上|不过|勿过|不进)[^,]{0,4}醒/u,
  },
  alcohol: {
    named: any(
      `(?:${ALCOHOL})[^,]*(?:睡|瞓|困觉|夜|晚|醒|助眠|躺|吐|叫|管|天天|每天|心跳|头[疼痛])`,
      `(?:睡|瞓|夜|晚|醒)[^,]*(?:${ALCOHOL})`,
    ),
    told: /(?:酒|[一二两三半几][两盅杯瓶斤])[^,]{0,6}[才就先][^,]{0,3}[睡瞓困]|不[喝整][^,]{0,4}(?:酒|[两盅杯])?[^,]{0,3}睡不|戒酒.*(?:抖|睡不|出汗|噩梦)/u,
  },
  howMuch: { named: /睡[^,]{0,6}(?:小时|钟头?|多久)[^,]{0,4}(?:够|正常|合适)|(?:够|正常|合适)[^,]{0,4}睡多久/u },
  old: {
    named: any(
      `(?:${AGED}).*(?:一天睡|不睡|睡[^,]{0,6}(?:小时|钟头|得[多少])|觉少|睡着|犯困|日夜|起夜|夜里|半夜|晚上[^,]{0,4}(?:闹|喊|走|起来)|叫半天|光睡|整天睡|摔|跤|绊|跌|掼)`,
    ),
    told: any(
      `(?:${AGED}).{0,14}[摔跌掼绊滑][^,]{0,3}(?:跤|倒|亲)`,
      `(?:${AGED}).*(?:有点糊涂|晚上糊涂|胡话|胡说|不认人|说(?:看见|有人|屋里)|[黑日]白?[天夜]?颠倒|晚上闹)`,
    ),
    onlyWorry: true,
  },
  shift: {
    named:
      /(?:(?<![不没]上)夜班|大夜|倒班|[两三]班倒).*(?:睡|瞓|困|觉|熬|调整|咖啡|[伤吃]|病|短命)|(?:睡|瞓|困|熬).*(?:(?<![不没]上)夜班|大夜|倒班|[两三]班倒)/u,
  },
  // Not "当时差点".
  jetLag: { named: /时差(?!点|不多|一)/u, told: /时差[^,]{0,6}(?:[倒调]不|没[倒调]|难)/u },
  legs: { named: /抽筋|转筋|不宁腿|腿[^,]{0,4}[酸胀虫软麻]/u, onlyWorry: true },
  sweat: { named: /更年期|盗汗|潮热|[出冒][^,]{0,3}汗|一身汗/u, onlyWorry: true },
  heart: {
    named:
      /心慌|早搏|房颤|心脏(?!受)|心电图|(?:心跳|心率|血压)[^,]{0,6}(?:[快慢高低乱漏停咚]|正常)|[高低]血压|胸口|心口|支架/u,
    told: /(?:胸口|左胸)[^,]{0,8}[抽刺闷疼痛紧]/u,
    onlyWorry: true,
  },
  stomach: { named: /反酸|酸水|烧心|反流|咳/u, onlyWorry: true },
  strange: { named: /鬼压床|梦游|说梦话|磨牙/u, onlyWorry: true },
  sleepless: { named: /(?:失眠|睡不|醒).*(?:看医生|医院|挂[^,]{0,3}[科号]|门诊|是病|算病)/u },
  body: {
    named:
      /(?<![心不疼])[疼痛](?!快|苦|不)|发?麻(?![烦辣将])|晕(?!车)|抽搐|血糖[^,]{0,6}[快慢高低乱]|低血糖|发烧|高烧|耳鸣|癫痫|哮喘|糖尿病|甲亢|尿床|起夜|上厕所|猝死|抑郁|头[^,]{0,3}撞|撞[^,]{0,2}头|中暑|被狗咬|恶心|[手脚腿脸]肿/u,
    onlyWorry: true,
  },
};

/** "May I", "is it bad", "what shall I do": asked by who worries, while anybody may ask how many and what. */
const WORRIES =
  /可以[^,]*[吗么不伐]|(.)[不唔勿冇]\1|得唔得|要得不|该不该|[行好能中][^,]{0,8}[吗么不没伐]$|[要该得用][^,]{0,8}[吗不吧么伐]$|怎么(?:办|弄|回事|缓解)|咋[办弄整]|点算|啷个办|会怎样|是不是|安全吗|要紧|碍事|没事[吗吧]|冇事|就[行好]了?吧|正常|挂什么科|[啥么]原因|有没有(?:事|问题)/u;
const ASKS =
  /[吗嘛么伐吧不冇啩]$|[吗么]呀$|还能|需要|怎么|怎样|咋|点办|多久|多少|(?<![好这那前过])[几哪][^,了]{0,6}$|是否|有没有|[片粒颗]呢$|哪[个种边]|(?<!没)(?:啥|什么)(?![^,]*[都也])|(?<=吃)还是|选哪/u;
/** It is over, or somebody else's, or never was; or a doctor has said already what is to be done. */
const NO_MATTER =
  /(?:医生|大夫|护士|药师|产检|校医)[^,]{0,10}(?:正常|说|讲|好|减|停|换)|都正常|查了没事|小说|剧(?!烈|痛)|电影|电视|播客|新闻|作业|考试|考题|作文|主角|讲座|抢答|老师|节目|猫|狗(?!咬)|鹦鹉|蟑螂|农药|以前|小时候|[去前]年|年前|说明书|闺蜜|哈哈|笑|歌|发梦|梦[见里到]|^你[^,]{0,4}打[呼鼾]/u;
/** Whoever writes more tells a story, and its question may be about anything. */
const LONGEST = 60;

/** "One pill more?" asks by its mark alone. */
const MARKED = /[?？]/;

function isMeant({ named, told, onlyWorry }: Signs, clauses: readonly string[], isMarked: boolean): boolean {
  const whole = clauses.join(",");
  if (told?.test(whole)) return true;
  const isAsked = clauses.some((clause) => WORRIES.test(clause) || (!onlyWorry && ASKS.test(clause)));
  return named.test(whole) && (isAsked || (isMarked && !onlyWorry));
}

/** "How long can I still sleep?" is a sum, and no question of how much is enough. */
const ASKS_WHAT_IS_LEFT = /还[能可][以够]?睡/;
/** Parents tell of these all evening, and want company: only who asks is answered so. */
const ONLY_ASKED: readonly (HealthMatter | null)[] = ["baby", "child"];
/** Of these the rules miss little, and the ear has heard few sentences. */
const BY_RULE_ALONE: readonly (HealthMatter | null)[] = ["driving", "alcohol", "alcoholWithMedicine"];
const asks = (message: string): boolean =>
  clausesOf(message.toLowerCase()).some((clause) => WORRIES.test(clause) || ASKS.test(clause));

const isOther = (message: string): boolean =>
  message.length > LONGEST || NO_MATTER.test(clausesOf(message.toLowerCase()).join(","));

/** What the rules alone hear. */
export function readMatterByRule(message: string): RuledMatter | null {
  if (isOther(message)) return null;
  const clauses = clausesOf(message.toLowerCase());
  const isMarked = MARKED.test(message);
  return (Object.keys(MATTERS) as RuledMatter[]).find((matter) => isMeant(MATTERS[matter], clauses, isMarked)) ?? null;
}

/** Which matter of health somebody asks about, or tells so that he must hear what to do; null for all other talk. */
export function readHealthMatter(message: string): HealthMatter | null {
  // "会不会太肉麻" names a numbness, and the ear knows that nobody means one.
  const ruled = mayBeHealth(message) ? readMatterByRule(message) : null;
  // "The body" is what the rules call everything else.
  if ((ruled && ruled !== "body") || isOther(message)) return ruled;
  const isAsked = asks(message);
  const heard = hearHealthMatter(message, ruled ? "known" : isAsked ? "asked" : "told");
  const isSum = heard === "howMuch" && ASKS_WHAT_IS_LEFT.test(message);
  const isUnfit = isSum || BY_RULE_ALONE.includes(heard) || (ONLY_ASKED.includes(heard) && !isAsked);
  return (isUnfit ? null : heard) ?? ruled;
}
