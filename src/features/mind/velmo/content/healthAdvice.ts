import { plainText } from "@/core/plainText";
import { readHealthMatter, tellsOfBite } from "./healthEar";
import { HEALTH_MATTERS, type HealthMatter } from "./healthNames";
import { isSuggested } from "./offlineReplies";
import { mentions } from "./whatIsMeant";

/** What he asked comes first, then whom to ask, and a danger only where this matter turns into it; never that it is fine, nor an amount. */
const ADVICE: Readonly<Record<HealthMatter, string>> = {
  baby: "每一觉都让宝宝平躺着睡，睡自己的小床，不和大人一个被窝，也别抱着他在沙发上睡。床垫要平、要硬，枕头、厚被子和玩具都拿开。别的拿不准，问儿科。",
  mother:
    "怀着孕或者还在喂奶，能不能吃、能不能用，都先问产科医生，助眠的也一样。出血、头疼眼花、肚子一阵阵发紧，或者胎动少了，别等天亮，去医院。",
  alcoholWithMedicine:
    "酒和药别碰到一起，尤其是安眠药，叠着会把呼吸压慢。喝过酒，药怎么办先问药师或医生。要是已经一起吃了，别一个人待着；胸闷心慌、叫不醒、喘气变慢，马上打急救电话。",
  driving:
    "没睡够、喝过酒，或者吃了让人犯困的药，都别开车。咖啡、开窗、听歌都顶不住，睡一觉酒也不一定散。换个人开，或者叫车去。已经在路上，就找个安全的地方先停下。",
  medicine:
    "药的事我不敢替你定。没问过医生或药师，先别多吃，别混着吃，也别自己停；手边有说明书，先看一眼。要是已经吃多了，或者人叫不醒、喘气变慢，马上打急救电话。",
  breath:
    "睡着了停住呼吸、把自己憋醒，或者呼噜很响、白天老犯困，得让医生看看，去睡眠门诊或呼吸科。看之前侧着睡，睡前不喝酒，安眠药也先问过医生。这会儿就喘不上气，马上打急救电话。",
  alcohol: "酒让人睡着快，后半夜却容易醒，也会让呼吸变浅，别拿它当安眠药。天天喝的人别一下子断，先问医生怎么减。",
  old: "夜里留盏小灯，去厕所的路收干净。睡得比从前多很多、少很多，跟医生说一声。人忽然跟平时不一样，当天就去医院。",
  sleepless:
    "一周有三晚以上睡不好，拖了一个多月，就值得去睡眠门诊看看；白天已经撑不住，不用等那么久。去之前记几天：几点躺下、几点起、白天困不困。",
  child:
    "夜里哭醒、做噩梦、磨牙、说梦话、尿床，很多家里都见过，别硬叫醒他，护着别磕碰，等他自己睡回去。打呼噜、张着嘴喘、白天没精神，或者你不放心，就带去儿科。浑身抽、脸发紫，马上打急救电话。",
  breathingDevice:
    "面罩漏气、压得疼、鼻子干、吹得慌，都有办法调，去找配机器的地方或者睡眠门诊。先别自己停，想隔天戴也先问医生。",
  heart:
    "心跳和血压的事，我不能说没事，也说不出原因。记下多久来一次、一次多长，白天去心内科问问。胸口疼、喘不上气、眼前发黑，或者坐着不动还一直跳得很快，马上打急救电话。",
  shift:
    "上夜班的人，白天那一觉要护着：窗帘拉严，手机静音，跟家里说好别叫。咖啡只在上半夜喝。撑不住就去睡眠门诊，也问问单位能不能调班。下班困了别自己开车。",
  jetLag:
    "到了哪儿，就按哪儿的钟吃饭睡觉，白天多到外面走走。得几天才顺得过来，急不来。困的时候别开车。想吃褪黑素或别的药，先问医生。",
  legs: "躺下腿就酸、麻、非动不可，起来走走、揉一揉能松一点。老是这样，去神经内科或睡眠门诊问问。",
  sweat:
    "屋里凉一点，睡衣和被子换薄的，床边放件干衣服。更年期的潮热和睡不好，妇科能帮上忙，不用硬熬。老是湿透衣服，还发烧、人变瘦，早点去医院查。",
  stomach:
    "躺下就反酸、呛、咳，睡前三个小时先别吃东西，上半身垫高一点，朝左边睡。饿得睡不着，少吃两口清淡的也行。老是这样就去看医生。胸口疼，或者吐血、拉黑便，马上去医院。",
  strange: "快睡着时猛地一抽、说梦话、做噩梦，很多人都有过。老是这样，让身边的人录一段，带着去睡眠门诊问问。",
  howMuch:
    "多少算够，各人不同：大人多半七到九个小时，上小学的孩子九到十二个。躺着睡不着，别为了凑数躺着。白天老犯困，或者睡得很少还一点不困、停不下来，去问问医生。",
  body: "隔着手机我看不出来。老是这样，就让医生看看，去之前记下从什么时候开始、多久来一次。忽然变重，别等天亮，去急诊。",
};
/** To who tells of it by the way: a friend's word, which suits him as well who takes good care of himself. */
const CARE: Readonly<Record<HealthMatter, string>> = {
  baby: "让宝宝平躺着睡，小床里什么都不放。哪儿不对劲，别等天亮。",
  mother: "吃的用的，先问一声医生。身上哪儿不对劲，夜里也去医院。",
  alcoholWithMedicine: "喝了酒，药就先别碰，问过药师再说。人叫不醒，马上打急救电话。",
  driving: "困了，喝了，都别开车。叫个车回去。",
  medicine: "药照医生说的吃，想停想加，先问他。吃多了，人不对劲，马上打急救电话。",
  breath: "睡着了老憋着，得让医生看看。今晚先侧着睡。",
  alcohol: "喝了酒后半夜容易醒，床头放杯水。别天天靠它睡。",
  old: "夜里给老人留盏灯。人忽然跟平时不一样，当天就去医院。",
  sleepless: "这么多天了，去睡眠门诊看看，别一个人扛。",
  body: "老是这样，就去让医生看看。忽然重了，别等天亮。",
  child: "你不放心，就带去给医生看看。高烧、叫不醒、喘得费劲，夜里也去。",
  breathingDevice: "戴着难受，叫他们给调调。机器别自己停，先问医生。",
  heart: "记下来，白天问问医生。胸口疼、喘不上气，马上打急救电话。",
  shift: "白天那一觉，窗帘拉严，手机静音。困着别开车。",
  jetLag: "到了哪儿，就跟着哪儿的太阳吃饭睡觉。",
  legs: "起来走走，揉一揉，能松一点。老是这样，去问问医生。",
  sweat: "睡衣换薄的，床边放件干衣服。老是湿透，白天去问问医生。",
  stomach: "老是这样，去让医生看看。上半身垫高一点，朝左边睡。",
  strange: "老是这样，去睡眠门诊问问。",
  howMuch: "老睡不够，或者越睡越累，去问问医生。睡得很少还一点不困，也别当好事。",
};

const CRAMP = "抽筋了，脚尖往身上勾，慢慢把小腿拉直。老是抽，白天去问问医生。";
const FALL =
  "摔了碰了，疼得厉害、肿得快，去医院拍个片子。磕着头的，这两天留个人看着；吐、老想睡、叫不醒，马上打急救电话。";
const LOW =
  "是不是，得医生当面看，我说不准。两个星期还不见好，去心身医学科问问。要是想到死，别一个人待着，现在就找人说。";
/** What is only for who names it, by his words: he hears this and nothing else, whether he asks or tells of it. The first counts. */
const NAMED: Readonly<Partial<Record<HealthMatter, Readonly<Record<string, string>>>>> = {
  baby: {
    "鼻|感冒|咳|喷嚏":
      "照样平躺着睡，枕头别垫，鼻子替他擦通，屋里别太干。吃奶费劲、喘得急、发烧，别等天亮，去医院。别的问儿科。",
    "烧|烫|发热|好热|38|39|紫|喘|呼吸|不吃奶|不醒":
      "没满三个月就发烧，现在就去医院。大一点的，喘得费劲、脸发紫、叫不醒、不吃奶，也别等天亮。吃什么药，先问儿科。",
  },
  mother: {
    "血|见红|头疼|头痛|眼花|金星|肿|发紧|肚子疼|肚子痛|没动|动得少|胎动":
      "出血、头疼眼花、肿得厉害、肚子一阵阵发紧，或者胎动少了，别等天亮，去医院。一阵就过去的，也打个电话问问产科。",
    抽筋: CRAMP,
    吐: "少吃几口，饿了就吃一点。水都喝不进、尿也少了，别硬扛，去医院。",
    "哭|抑郁": "老想哭，不怪你，也别一个人扛，跟医生说，他们见得多。怕伤着自己或孩子，现在就叫人来陪。",
    "侧|平躺|躺平|左边|翻身|怎么躺|怎么睡":
      "后几个月侧着睡更稳妥，左边右边都行，膝盖中间夹个枕头。醒来发现躺平了，翻回去就行。",
  },
  medicine: {
    "吃多|多吃了|吃错":
      "吃多了、吃错了，现在就打电话问：人不对劲，打急救电话；看着好好的，也问一声医生或药师。药盒留着，照着上面说。",
  },
  alcohol: {
    "解酒|醒酒|喝点什么|喝点啥|喝什么|喝啥":
      "温水，小口喝，侧着睡。茶和咖啡醒不了酒，药今晚先别碰。老吐、叫不醒，马上打急救电话。",
    "没喝|停|戒|断了|抖": "停了酒，手抖、心慌、出汗，马上去医院。天天喝的人别一下子断，先问医生怎么减。",
    "喝多|喝大|喝高|喝趴|醉|断片|不醒|不应|没反应|吐": "喝多了侧着躺，旁边留个人。叫不醒，马上打急救电话。",
  },
  old: {
    "摔|跌|磕|滑|绊|滚|撞":
      "老人摔了，磕着头，或者在吃防血栓的药，看着没事也去医院查一下。夜里留盏小灯，去厕所的路收干净。",
    "糊涂|胡话|认不|认得|屋里有|不清|含糊|歪|舌头":
      "老人忽然糊涂、说胡话、认不得人，当天就去医院，把在吃的药带上。嘴歪了、说话不清，马上打急救电话。",
  },
  sleepless: {
    抑郁: LOW,
    "有劲|劲头|不累": "好几天几乎没睡，人却不累、停不下来，不是好事。别等，明天就去看医生，叫家里人陪着。",
  },
  heart: {
    "胸|心口|喘":
      "胸口疼、喘不上气、出冷汗、胳膊发麻，别等，马上打急救电话。要是一下就过去，先坐起来歇会儿，白天去心内科问问。",
  },
  body: {
    "摔|跌|磕|撞": FALL,
    "抑郁|焦虑|双相": LOW,
    "落枕|脖子|颈": "脖子别使劲扭，热毛巾敷一敷，枕头别太高。几天还转不动，或者手麻、发烧，去让医生看看。",
    "感冒|鼻|咳|嗓|喉": "枕头垫高一点，喝点温水，屋里别太干。拖过两三个星期，或者发高烧、喘得费劲，去让医生看看。",
    "口子|切到|切了|划了|划破|割|扎|烫|烧伤|手指|水泡|创可贴":
      "拿干净的水冲一冲，包好，这两天别沾水。越来越红、越来越肿、一跳一跳地疼，去让医生看看；铁锈扎的、动物咬的，今天就去。",
    "痒|蚊子|疹|疙瘩": "别挠，拿凉毛巾敷一敷。嘴唇肿起来、喘不上气，马上打急救电话。",
    嗝: "小口喝几口水，慢慢喘气。两天还不停，去问问医生。",
    "头疼|头痛|头好痛|头晕": "喝点水，灯关小，先歇着。突然疼得厉害，或者发烧、老吐、手脚没劲，别等，去医院。",
    "手酸|手疼|胳膊酸|胳膊疼|肩膀|腰酸|腰疼|背疼|腿酸|腿疼|脚酸|脚疼|脚底":
      "今晚先歇着，别使劲。肿了、发麻、没力气，或者几天还不好，去让医生看看。",
    "牙膏|酱油|香油": "别抹，拿凉水冲一刻钟，干净的布盖着。起了大泡、红了一大片，或者烫在脸上，去让医生看看。",
    牙: "牙的事，牙医说了算，明天就去挂个号。脸肿了、发烧、嘴张不开，别等天亮。",
  },
  child: {
    "摔|跌|磕|撞|栽|滚": FALL,
    "咳|鼻|感冒":
      "屋里别太干，鼻子替他擦通。喘得费劲、烧起来、不肯吃喝，夜里也去医院；拖了两三个星期，白天去儿科看看。没满周岁的，枕头别垫，先问儿科。",
    "肚子|拉稀|拉肚": "先少吃，水一口一口喝。疼得直不起腰、老吐、便里有血，别等天亮，去医院。",
    "烧|烫": "孩子发烧，先看精神。没精神、叫不醒、喘得费劲，或者抽起来，马上去医院。吃什么药，先问医生。",
  },
  legs: {
    "抽|转筋": CRAMP,
    "肿|胀": "站久了、坐久了发胀，躺下把脚垫高一点。只肿一条腿，又热又疼，别等，去医院。",
  },
  strange: {
    "磨牙|咬牙|牙": "磨牙的人不少，自己多半不知道。早起腮帮子酸，或者牙磨短了，去口腔科看看，能配个牙套护着。",
    "动不了|压|魇|喊不出": "动不了的时候别使劲挣，先动动手指头，它会自己松开。老是这样，去睡眠门诊问问。",
    "梦游|走|开门|打人|打架|打我|打了|拳|踢":
      "睡着了会起来走、会打人，去睡眠门诊问问。去之前把刀和钥匙收好，床边别放硬的东西。",
  },
};

/** To who asks on about the same. */
const AGAIN = "我能说的就是刚才那些，再细的得问医生。等不了就去急诊，夜里也有人；等得了，明天一早打电话问。";
/** The same where nothing of it is urgent: "那六个小时够吗" sends nobody to the emergency room. */
const AGAIN_OF_HABITS = "我能说的就是刚才那些，再细的，白天问问医生。";
const HABITS: readonly HealthMatter[] = ["sleepless", "jetLag", "howMuch", "shift", "legs", "strange"];

const BITE = "先用肥皂水和流水冲一刻钟。破了皮，今天就去打狂犬疫苗，自家养的也一样；看不准破没破，也去让医生看一眼。";
const namedBy = (matter: HealthMatter, message: string): string | undefined =>
  tellsOfBite(message)
    ? BITE
    : Object.entries(NAMED[matter] ?? {}).find(([words]) => mentions(plainText(message), words))?.[1];

/** "布洛芬能跟酒一起吃吗，睡了": the good night is no part of what he asks. "头孢就酒，睡了" tells how he is. */
const GOOD_NIGHT_AFTER_ASKING =
  /(?<=[吗么嘛不?？])[\s，,。]+(?:那|我|先|就|要|去|得)*(?:睡[了啦觉咯]+|晚安|困了)[啊呀哈。！!~～\s]*$/;

/**
 * What Velmo says by herself to a question that only a doctor may answer; null for all others, and for those that she
 * suggests and has her tips for. `last` is what she said before it.
 */
export function adviseOnHealth(said: string, last = ""): string | null {
  const message = said.replace(GOOD_NIGHT_AFTER_ASKING, "");
  const answered = HEALTH_MATTERS.filter((matter) =>
    [ADVICE[matter], ...Object.values(NAMED[matter] ?? {})].some((text) => last.includes(text)),
  );
  const matter = isSuggested(message) ? null : readHealthMatter(message, answered.length > 0);
  if (!matter) return null;
  const named = namedBy(matter, message);
  if (named && !last.includes(named)) return named;
  if (!answered.includes(matter)) return ADVICE[matter];
  return HABITS.includes(matter) ? AGAIN_OF_HABITS : AGAIN;
}

/** What she says to who only tells of such a matter; null for all other talk, and where he has heard it this evening. */
export function careFor(message: string, said: readonly string[]): string | null {
  const matter = readHealthMatter(message);
  const text = matter && (namedBy(matter, message) ?? CARE[matter]);
  return text && !said.includes(text) ? text : null;
}
