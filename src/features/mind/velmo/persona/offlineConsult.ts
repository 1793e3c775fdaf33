/*
 * Composes answers from fixed texts when the server cannot be reached. A consultation finds the
 * symptom topic of the message and joins that topic's question, advice for tonight and warning
 * signs into one paragraph that ends with the disclaimer. An explanation tries two special answers
 * about coffee first, then a list of patterns in order. Both say when no sleep data is at hand,
 * unless the caller reports a health summary.
 */
import { cutText } from "@/core/cutText";
import { toSimplified } from "@/core/simplified";
import { CONSULT_DISCLAIMER } from "./consultExamples";
import { type ConsultSymptomTopic, detectConsultSymptomTopic } from "./consultTopics";

const LONGEST_COMPLAINT = 40;

interface TopicAdvice {
  question: string;
  tonight: string;
  care: string;
}

/**
 * The Record type demands an entry for each topic, so a new topic does not compile until its
 * advice is written.
 */
const ADVICE: Record<ConsultSymptomTopic, TopicAdvice> = {
  headache: {
    question: "想先确认：是今天突然开始，还是近一周反复出现？有没有恶心、怕光或看东西异常？",
    tonight: "今晚先在暗一点的地方休息，喝够水，少看屏幕。",
    care: "如果疼痛持续加重，或出现说话不清、手脚无力等神经系统症状，请尽快到神经内科或急诊就诊。",
  },
  anxiety: {
    question: "想确认：反复担心的是一件具体的事，还是什么都会想？",
    tonight: "今晚把担心的事写下来，留到明天处理，睡前 30 分钟固定做同一件低刺激的事。",
    care: "如果情绪持续低落，或白天的状态明显变差，建议到睡眠门诊或心身医学科评估。",
  },
  psych_rumination: {
    question: "想确认：是刚躺下时最明显，还是白天也一直在脑子里转？",
    tonight: "今晚把反复出现的念头写在纸上，留给明天，固定明早的起床时间，少在床上琢磨。",
    care: "如果持续两周以上，并伴有情绪低落或影响日常生活，建议到睡眠门诊或心身医学科评估。",
  },
  onset: {
    question: "想确认：是一上床就开始着急，还是其实不困，却强迫自己睡？",
    tonight: "今晚先定好固定的起床时间，白天少躺着，床上不看手机。",
    care: "如果每周有 3 晚以上这样，并持续一个月，建议到睡眠门诊评估。",
  },
  maintenance: {
    question: "想确认：每次醒来以后，大约多久才能再睡着？",
    tonight: "今晚检查一下卧室的光线和温度，睡前不喝酒，也别喝太多水。",
    care: "如果鼾声很响或白天总是犯困，建议到睡眠门诊排除呼吸方面的原因。",
  },
  early_wake: {
    question: "想确认：醒来时有没有心慌、情绪低落，或者反复担心什么？",
    tonight: "今天傍晚不再小睡，晚上按固定时间上床，早上先晒晒自然光再活动。",
    care: "如果早醒并伴有情绪低落超过两周，建议到心身医学科评估。",
  },
  palpitation: {
    question: "想确认：是最近才出现，还是已经持续几周？有没有胸痛或晕倒过？",
    tonight: "今晚少碰咖啡因，记下心慌开始的时间和持续多久。",
    care: "如果出现胸痛、晕厥或逐渐加重，请尽快到心内科或急诊就诊。",
  },
  general: {
    question: "想确认：现在最困扰你的是哪一点？",
    tonight: "今晚先固定明早的起床时间，白天少躺着，观察 2–3 天的变化。",
    care: "如果白天的工作或学习受到影响，或情况持续加重，建议到睡眠门诊评估。",
  },
};

/** A consultation's answer without the server: ordered like the real one, and plain about what it does not know. */
export function getConsultFallbackReply(message: string, hasHealthSummary = false): string {
  // Closing punctuation is stripped after the cut, because the cut may itself end on a comma.
  // "我总是早醒。" becomes "我总是早醒", and a message of nothing but punctuation ends up empty and takes the
  // general phrase below.
  const complaint = cutText(message.trim(), LONGEST_COMPLAINT).replace(/[\s。！？!?，,；;.]+$/, "");
  // The topic is sought in the whole message, so a symptom named after the fortieth character
  // still counts.
  const { question, tonight, care } = ADVICE[detectConsultSymptomTopic(message)];
  return [
    `主诉是${complaint || "你描述的不适"}。我这边暂时连不上云端分析服务，先按专科访谈思路帮你梳理。`,
    hasHealthSummary
      ? "你的健康摘要仍会作为后续判断依据，但本条先避免对未完成的分析作具体数据推断。"
      : "我这边暂无可用的睡眠监测数据，以下只能依据你的描述作初步判断。",
    question,
    tonight,
    care,
    CONSULT_DISCLAIMER,
  ].join("");
}

/**
 * Order matters, as the first match wins: a question with both 深睡 and 睡不着 gets the answer about
 * deep sleep. The patterns carry no g flag, so testing them again and again keeps no position
 * between calls.
 */
const EXPLANATIONS: readonly { about: RegExp; mechanism: string; actions: string }[] = [
  {
    about: /深睡/,
    mechanism:
      "单看一晚的深睡占比，并不能说明有没有疾病。手环、戒指这类设备用不同的传感器和算法估算睡眠分期，两台设备结果不一致很常见。",
    actions: "更值得看的是同一台设备在相近条件下的连续趋势，再结合自己白天清不清醒。",
  },
  {
    about: /失眠|睡不着|入睡/,
    mechanism: "入睡困难多半来自睡眠动力不足、作息节律偏移，或睡前身心还太兴奋，不只是「不够累」。",
    actions:
      "今晚可以先把明早的起床时间定下来，睡前半小时换成低刺激的活动；躺久了还清醒，就短暂离开床，放松一下再回来。",
  },
  {
    about: /焦虑|担心(?!吗)|反刍|胡思乱想/,
    mechanism: "焦虑会让身体和思绪都保持警觉，大脑一直在留意危险，于是入睡变慢，夜里也更容易醒。",
    actions: "可以把担心的事写在纸上，约好明天再处理；每晚保持同一套低刺激的睡前流程，不在床上解决问题。",
  },
];

/**
 * 深睡 is listed here too, so the deep sleep answer comes with its advice even when nobody asks what
 * to do.
 */
const ASKS_FOR_ACTION = /怎么办|如何|怎么改善|怎样|建议|深睡/;

export const EXPLAINS_NOTHING = "Velmo暂时连不上回答服务，这个问题需要稍后再试。";

/** A short explanation without the server, or the plain word that there is none. */
export function getExplainFallbackReply(question: string, hasHealthSummary = false): string {
  // The patterns are written in simplified characters; without this step a question in traditional
  // ones could miss them.
  const message = toSimplified(question);
  // This must precede the caffeine check, since 无咖啡因 contains 咖啡因.
  if (/无咖啡因|低因咖啡/.test(message)) return "低因咖啡通常仍含有少量咖啡因，具体多少取决于产品和饮用量。";
  // Naming coffee is not enough; without a word that asks for the cause or effect, the question
  // goes on to the list below.
  if (/咖啡因|喝咖啡/.test(message) && /为什么|原理|影响/.test(message)) {
    return "咖啡因会暂时挡住一部分腺苷受体，让困意变弱；作用往往持续数小时，长短取决于摄入量和个人代谢。";
  }
  const explanation = EXPLANATIONS.find(({ about }) => about.test(message));
  if (!explanation) return EXPLAINS_NOTHING;
  return [
    explanation.mechanism,
    hasHealthSummary
      ? "以下先按一般睡眠机制解释。"
      : "我这边暂无可用的睡眠监测数据，以下先按一般睡眠机制解释，不能代替个体评估。",
    ASKS_FOR_ACTION.test(message) ? explanation.actions : "",
  ].join("");
}
