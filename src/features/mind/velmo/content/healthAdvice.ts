import { type HealthMatter, readHealthMatter } from "./healthMatters";
import { isSuggested } from "./offlineReplies";

/** What holds for everybody, and whom to ask; never that it is fine, nor an amount. */
const ADVICE: Readonly<Record<HealthMatter, string>> = {
  baby: "一岁以前，每一觉都让宝宝平躺着睡，睡自己的小床，不和大人一个被窝。床垫要平、要硬，枕头、厚被子和玩具都拿开。叫不醒、喘得费劲、不吃奶，或者没满三个月就发烧，马上去医院。",
  mother:
    "怀着孕或者还在喂奶，能不能吃、能不能用，都先问产科医生，助眠的也一样。后几个月侧着睡更稳妥，醒来发现躺平了，翻回去就行。出血、头疼眼花、肚子一阵阵发紧，或者胎动少了，别等天亮，去医院。",
  alcoholWithMedicine:
    "酒和药别碰到一起，尤其是安眠药，两样叠着会把呼吸压慢。喝过酒，药怎么办先问药师或医生。已经一起吃了，别一个人待着；叫不醒、喘气变慢，马上打急救电话。",
  driving:
    "没睡够、喝过酒，或者吃了让人犯困的药，都别开车。咖啡、开窗、听歌都顶不住，睡一觉酒也不一定散。换个人开，或者叫车去。",
  medicine:
    "药的事我不敢替你定。没问过医生或药师，先别多吃，别混着吃，也别自己停；手边有说明书，先看一眼。要是已经吃多了，或者人叫不醒、喘气变慢，马上打急救电话。",
  breath:
    "睡着了停住呼吸、把自己憋醒，或者呼噜很响、白天老犯困，得让医生看看，去睡眠门诊或呼吸科。看之前侧着睡，睡前不喝酒，安眠药也先问过医生。这会儿就喘不上气，或者胸口疼，马上打急救电话。",
  alcohol:
    "酒让人睡着快，后半夜却容易醒，也会让呼吸变浅，别拿它当安眠药。天天喝的人别一下子断，先问医生怎么减。喝多了的人侧着躺，旁边留个人；叫不醒，马上打急救电话。",
  old: "老人摔了，磕着头，或者在吃防血栓的药，看着没事也去医院查一下。忽然糊涂、说胡话、白天也叫着迷糊，当天就去，把在吃的药带上。睡得比从前多很多、少很多，也跟医生说一声。夜里留盏小灯，去厕所的路收干净。",
  sleepless:
    "一周有三晚以上睡不好，拖了一个多月，就值得去睡眠门诊看看；白天已经撑不住，不用等那么久。去之前记几天：几点躺下、几点起、白天困不困。",
  body: "隔着手机，我不能说这没事。反复这样，就找个时间让医生看看，记下从什么时候开始、多久来一次。突然变重，胸口疼、喘不上气、说话不清，或者半边身子没劲，马上打急救电话。",
};
/** To who asks on about the same. */
const AGAIN = "这个我还是不能替医生说。等不了就去急诊，夜里也有人；等得了，明天一早打电话问。";

/**
 * What Velmo says by herself to a question that only a doctor may answer; null for all others, and for those that she
 * suggests and has her tips for. `last` is what she said before it.
 */
export function adviseOnHealth(message: string, last?: string): string | null {
  const matter = isSuggested(message) ? null : readHealthMatter(message);
  if (!matter) return null;
  return last?.includes(ADVICE[matter]) ? AGAIN : ADVICE[matter];
}
