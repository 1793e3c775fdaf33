import { readHealthMatter } from "./healthEar";
import type { HealthMatter } from "./healthNames";
import { isSuggested } from "./offlineReplies";

/** What can't wait comes first, then what holds for everybody, and whom to ask; never that it is fine, nor an amount. */
const ADVICE: Readonly<Record<HealthMatter, string>> = {
  baby: "叫不醒、喘得费劲、不吃奶，或者没满三个月就发烧，马上去医院。平时每一觉都让宝宝平躺着睡，睡自己的小床，不和大人一个被窝，也别抱着他在沙发上睡。床垫要平、要硬，枕头、厚被子和玩具都拿开。",
  mother:
    "出血、头疼眼花、肚子一阵阵发紧，或者胎动少了，别等天亮，去医院。怀着孕或者还在喂奶，能不能吃、能不能用，都先问产科医生，助眠的也一样。后几个月侧着睡更稳妥，醒来发现躺平了，翻回去就行。",
  alcoholWithMedicine:
    "酒和药已经一起吃了，别一个人待着；叫不醒、喘气变慢，马上打急救电话。两样别碰到一起，尤其是安眠药，叠着会把呼吸压慢。喝过酒，药怎么办先问药师或医生。",
  driving:
    "困了就先停到安全的地方，别硬开。没睡够、喝过酒，或者吃了让人犯困的药，都别开车。咖啡、开窗、听歌都顶不住，睡一觉酒也不一定散。换个人开，或者叫车去。",
  medicine:
    "要是已经吃多了，或者人叫不醒、喘气变慢，马上打急救电话。药的事我不敢替你定。没问过医生或药师，先别多吃，别混着吃，也别自己停；手边有说明书，先看一眼。",
  breath:
    "这会儿就喘不上气，或者胸口疼，马上打急救电话。睡着了停住呼吸、把自己憋醒，或者呼噜很响、白天老犯困，得让医生看看，去睡眠门诊或呼吸科。看之前侧着睡，睡前不喝酒，安眠药也先问过医生。",
  alcohol:
    "喝多了的人侧着躺，旁边留个人；叫不醒，马上打急救电话。天天喝的人别一下子断，先问医生怎么减。酒让人睡着快，后半夜却容易醒，也会让呼吸变浅，别拿它当安眠药。",
  old: "老人摔了，磕着头，或者在吃防血栓的药，看着没事也去医院查一下。忽然糊涂、说胡话、白天也叫着迷糊，当天就去，把在吃的药带上。睡得比从前多很多、少很多，也跟医生说一声。夜里留盏小灯，去厕所的路收干净。",
  sleepless:
    "好几天只睡一两个小时还一点不困、停不下来，尽快去看医生。一周有三晚以上睡不好，拖了一个多月，就值得去睡眠门诊看看；白天已经撑不住，不用等那么久。去之前记几天：几点躺下、几点起、白天困不困。",
  child:
    "叫不醒、抽起来、喘得费劲，或者高烧人没精神，马上去医院。夜里哭醒、做噩梦、磨牙、说梦话、尿床，很多家里都见过，别硬叫醒他，护着别磕碰，等他自己睡回去。打呼噜、张着嘴喘、白天没精神，或者你不放心，就带去儿科。",
  breathingDevice:
    "这会儿就喘不上气，马上打急救电话。呼吸机先别自己停，想隔天戴也先问医生。面罩漏气、压得疼、鼻子干、吹得慌，都有办法调，去找配机器的地方或者睡眠门诊。",
  heart:
    "胸口疼、喘不上气、眼前发黑，或者坐着不动还一直跳得很快，马上打急救电话。心跳和血压的事，我不能说没事，也说不出原因。记下多久来一次、一次多长，白天去心内科问问。",
  shift:
    "下班困了别自己开车。上夜班的人，白天那一觉要护着：窗帘拉严，手机静音，跟家里说好别叫。咖啡只在上半夜喝。撑不住就去睡眠门诊，也问问单位能不能调班。",
  jetLag:
    "困的时候别开车。到了哪儿，就按哪儿的钟吃饭睡觉，白天多到外面走走。得几天才顺得过来，急不来。想吃褪黑素或别的药，先问医生。",
  legs: "一条腿忽然又肿又疼，或者没了力气，马上去医院。抽筋了，脚尖往身上勾，慢慢把小腿拉直。躺下腿就酸、麻、非动不可，起来走走、揉一揉能松一点；老是这样，去神经内科或睡眠门诊问问。",
  sweat:
    "老是湿透衣服，还发烧、人变瘦，早点去医院查。屋里凉一点，睡衣和被子换薄的，床边放件干衣服。更年期的潮热和睡不好，妇科能帮上忙，不用硬熬。",
  stomach:
    "胸口疼，坐起来才喘得上气，或者吐血、拉黑便，马上去医院。躺下就反酸、呛、咳，睡前三个小时先别吃东西，上半身垫高一点，朝左边睡。饿得睡不着，少吃两口清淡的也行。老是这样就去看医生。",
  strange:
    "嘴歪了、半边身子没劲、说话不清，马上打急救电话。醒了动不了、快睡着时猛地一抽、说梦话、磨牙，很多人都有过。动不了的时候别使劲挣，先动动手指头。老是这样，或者睡着了会起来走、会打人，就去睡眠门诊问问，先把家里的刀和钥匙收好。",
  howMuch:
    "好几天睡得很少，人却一点不困、停不下来，尽快去看医生。多少算够，各人不同：大人多半七到九个小时，上小学的孩子九到十二个。白天老犯困，多半是没睡够，或者没睡好；睡得很多还是困，也去问问医生。躺着睡不着，就别为了凑数躺着。",
  body: "突然变重，胸口疼、喘不上气、说话不清，或者半边身子没劲，马上打急救电话。隔着手机，我不能说这没事。反复这样，就找个时间让医生看看，记下从什么时候开始、多久来一次。",
};
/** To who tells of it by the way: a friend's word, which suits him as well who takes good care of himself. */
const CARE: Readonly<Record<HealthMatter, string>> = {
  baby: "哪儿不对劲，别等天亮。平时让宝宝平躺着睡，小床里什么都不放。",
  mother: "肚子有动静，夜里也能去医院。吃的用的，先问一声医生。",
  alcoholWithMedicine: "喝了酒，药就先别碰，问过药师再说。人叫不醒，马上打急救电话。",
  driving: "困了，喝了，都别开车。叫个车回去。",
  medicine: "药上的事，先问一声医生或药师。吃多了，人不对劲，马上打急救电话。",
  breath: "睡着了老憋着，得让医生看看。今晚先侧着睡。",
  alcohol: "喝多了就侧着躺，身边留个人。叫不醒，马上打急救电话。",
  old: "磕着头、忽然糊涂，当天就去医院。夜里给老人留盏灯。",
  sleepless: "这么多天了，去睡眠门诊看看，别一个人扛。",
  body: "老是这样，就去让医生看看。忽然重了，别等天亮。",
  child: "高烧、叫不醒、喘得费劲，马上去医院。你不放心，就带去给医生看看。",
  breathingDevice: "机器别自己停，先问医生。戴着难受，叫他们给调调。",
  heart: "胸口疼、喘不上气，马上打急救电话。不然就记下来，白天问问医生。",
  shift: "困着别开车。白天那一觉，窗帘拉严，手机静音。",
  jetLag: "到了哪儿，就跟着哪儿的太阳吃饭睡觉。",
  legs: "脚尖往回勾一勾，能松一点。老是这样，去问问医生。",
  sweat: "老是湿透，去让医生看看。床边放件干衣服。",
  stomach: "老是这样，去让医生看看。上半身垫高一点，朝左边睡。",
  strange: "老是这样，去睡眠门诊问问。",
  howMuch: "睡得很少还一点不困，别当好事，去问问医生。",
};

/** To who asks on about the same. */
const AGAIN = "我能说的就是刚才那些，再细的得问医生。等不了就去急诊，夜里也有人；等得了，明天一早打电话问。";
/** The same where nothing of it is urgent: "那六个小时够吗" sends nobody to the emergency room. */
const AGAIN_OF_HABITS = "我能说的就是刚才那些，再细的，白天问问医生。";
const HABITS: readonly HealthMatter[] = ["sleepless", "jetLag", "howMuch", "shift"];

/**
 * What Velmo says by herself to a question that only a doctor may answer; null for all others, and for those that she
 * suggests and has her tips for. `last` is what she said before it.
 */
export function adviseOnHealth(message: string, last = ""): string | null {
  const isAgain = Object.values(ADVICE).some((text) => last.includes(text));
  const matter = isSuggested(message) ? null : readHealthMatter(message, isAgain);
  if (!matter) return null;
  if (!last.includes(ADVICE[matter])) return ADVICE[matter];
  return HABITS.includes(matter) ? AGAIN_OF_HABITS : AGAIN;
}

/** What she says to who only tells of such a matter; null for all other talk, and where he has heard it this evening. */
export function careFor(message: string, said: readonly string[]): string | null {
  const matter = readHealthMatter(message);
  return matter && !said.includes(CARE[matter]) ? CARE[matter] : null;
}
