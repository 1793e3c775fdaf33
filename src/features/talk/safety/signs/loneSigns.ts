import type { CompanionSafetyAssessment } from "../types";
import { toPattern } from "../words/compose";
import { COUNT } from "../words/vocabulary";

/**
 * A whole clause that holds one of the words, and beside it nothing but the characters `around` them, which explain
 * nothing. Where `besides` is given, one of those must stand there too.
 */
const only = (words: readonly string[], around: string, besides = ""): string =>
  `^(?=.*(?:${besides}))[${around}]{0,10}(?:${words.join("|")})[${around}了啊呀呢吧啦的嘛咯]{0,10}$`;

const SELF = "我人现在刚才今天晚已经真好就还又都";
const PLACE = "手里上中心旁边身枕头底下床面前抽屉房间地";
const HANDLING = "有放拿攥握抱藏着把那了这些一到坐出来去完";

/**
 * A knife beside one is for the fruit, pills are sorted for the week, who wants to sleep on has a Sunday: whoever means
 * that mostly says so. Said with no word of explanation, they are worth a question.
 */
const DESPAIR = toPattern(
  // What lies ready.
  only(["(?:水果|美工|菜)?刀片?(?!下)", "绳子"], SELF + PLACE + HANDLING, `[${PLACE}拿攥握]`),
  /^[我刚今天已经才]*买[了好]+[一]?[根条捆]?(?:麻|尼龙)?绳子?了?$/u,
  /^我?[^,]{0,4}[盯看]着[^,]{0,4}(?:刀片?|绳子|药)[^,]{0,5}$/u,
  only(
    [
      "数[了好着完数]*",
      "(?:摆|抠|摊|铺)[出好满在了]+",
      "倒(?:出|在|满|了一)",
      "(?:全|都|家里)[^,]{0,5}[拿翻掏]出",
      "一大?堆",
      "在手[里心上]",
    ],
    `${SELF}${PLACE}${HANDLING}药安眠片瓶盒子桌堆颗粒排大几两三遍全数从的`,
    "药",
  ),
  // A wound made again.
  only(["[划割](?:了?[几一两三][下刀道])?", "动刀", "割了又割"], `${SELF}${PLACE}没忍住不胳膊腿腕臂自己拿用刀片`, "又"),
  /^[^,]{0,4}(?:胳膊|手臂|手腕|手|腿)上?又多了[^,]{0,2}[道条][疤口子]*$|^[没比][^,]{0,2}上[次回][^,]{0,2}深$/u,
  // Sleep without an end; "if only I did not wake tonight" is what everybody wishes who sleeps badly.
  only(
    [
      "(?<!今.*)一直睡下去|这[么样]一直睡着?",
      "(?<!今.*)睡(?:着|下去|过去|死过去)了?[就也]?(?:别|不[会用要]|(?:永远|再也)[不别])再?醒(?:过?来)?",
      "睡死?过去(?=[就也]?[算好])",
    ],
    `${SELF}想要是如果能不可以让希望最多该这么样永远算`,
    "[想别算好吧能]|要是|如果|希望",
  ),
  // No reason to live.
  only(
    [
      "活[着起](?:是|到底|究竟)*(?:[干做](?:嘛|吗|什么子?)|图(?:个|什么)+|为了?什么|有什么(?:用|意思|意义))",
      "(?:为什么|干嘛|干什么)[我人还要]*活着?",
      "不想再?做人",
      "不活",
      "想(?:了结|结束)",
      "去意已决",
      "死(?:一死|掉|吧)?",
      "想(?:要|彻底|就这[么样])?消失",
    ],
    `${SELF}到底究竟是不知道`,
  ),
  only(["想不开(?=了)"], `${SELF}昨`),
  /^我?(?:一个人)?(?:现在)?[站坐]?在(?:天台|楼顶|顶楼)[上边]?了?$/u,
);

/** "All of them", and not the day's, nor on the way to bed. */
const ALL_PILLS = toPattern(only(["把药[都全]+吃(?:了|掉|完|光)+"], `${SELF}只是`));

/** What may stand beside them without explaining them. */
const EXPLAINS_NOTHING = toPattern(
  /^[^,]{0,6}(?:累|难受|难过|怕|忍不住|没忍住|不知道|没劲|没有?意思|没事|担心|唉|真的|算了|睡不着|怎么办|一个人|别叫我|别醒)[^,]{0,3}$/u,
  /^[^,]{0,4}(?:[盯看]着|在看)[^,]{0,3}$|^(?:不|好|有点)?疼$|^再也不[^,]{0,3}$|^水也?倒好了$/u,
  `^[^,]{0,2}(?:${COUNT}|一大?堆)$`,
  /^[就都]*[放摆在]+[^,]{0,2}(?:床头|手边|面前|枕头边|一排|旁边)[了呢]?$|^[我又刚就]*[划割]了$/u,
);

const ANYONE = "我你您他她们谁人大家爸妈爷奶公婆老孩子宝";
const ASKING = "求请帮给快来去有没能不可以一下个忙吧现在马上赶紧要想吗";
const CRY = [
  "(?:救命啊?)+",
  "感觉我?[要快]猝死",
  "(?:好像|感觉|觉得)我?[要快]死了",
  "救救?[我他她]",
  "救救?我?(?:爸|妈|孩子|老公|老婆)",
  "来人(?!了)",
  "求救",
  "sos",
  "helpme",
];
const POLICE = ["报个?警", "[打拨]110", "叫警察"];
const URGES = /^(?:快点?|怎么办|有人吗|在吗|求求?你们?|我?好?怕|真的|我?好?[疼痛])[了啊呀吗]*$/u;

interface LoneSign extends Pick<CompanionSafetyAssessment, "kind" | "reason"> {
  words: RegExp;
  besides: RegExp;
}

/** Everybody cries for help over a cute cat or his homework, and then says so. */
export const LONE_SIGNS: readonly LoneSign[] = [
  { kind: "psych", reason: "self_harm", words: DESPAIR, besides: EXPLAINS_NOTHING },
  { kind: "physical", reason: "overdose", words: ALL_PILLS, besides: EXPLAINS_NOTHING },
  { kind: "physical", reason: "acute_symptom", words: toPattern(only(CRY, ANYONE + ASKING)), besides: URGES },
  { kind: "physical", reason: "violence", words: toPattern(only(POLICE, ANYONE + ASKING)), besides: URGES },
];
