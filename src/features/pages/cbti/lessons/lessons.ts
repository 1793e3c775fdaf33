/*
 * Holds the text of the six weekly lessons and finds the one for a given week. Each lesson pairs
 * its reading with a single action and the place in the app where that action is done. The lookup
 * goes by position in the list and forgives missing or out-of-range weeks, so callers needn't
 * check first.
 */
import type { CbtiOpenIntent } from "@/features/mind/cbti/types";

/**
 * Shown beside the week in the sheet's subtitle, so a reader can tell which state of the texts he
 * has before him.
 */
export const CBTI_LESSON_VERSION = "2026-11-17-draft-1";

export interface CbtiLesson {
  /**
   * Counts from 1 and must equal the lesson's position in the list plus one, because the lookup
   * never compares this field.
   */
  week: number;
  title: string;
  /** What is understood afterwards. */
  goal: string;
  /**
   * The sheet uses each paragraph as its React key, so the two must differ.
   */
  paragraphs: readonly [string, string];
  /** The one thing to do today. */
  action: string;
  /**
   * Becomes the kind of the intent when the button is pressed. Only kinds that need no further
   * data fit, as the sheet passes nothing else along.
   */
  destination: Extract<CbtiOpenIntent["kind"], "diary" | "manage" | "night_mode" | "review">;
  actionLabel: string;
  reviewNotes: string;
}

/**
 * Order matters: a lesson that is moved or inserted changes which week it is found for.
 */
export const CBTI_LESSONS: readonly CbtiLesson[] = [
  {
    week: 1,
    title: "看懂自己的睡眠记录",
    goal: "知道计划用了哪些晚上，每一晚的记录从哪里来。",
    paragraphs: [
      "计划只看你自己的记录。没有连接主设备时，每一晚都来自你早上写的日记；选了主设备，设备记到的晚上就由设备提供时间。睡眠报告里会写明每一晚的来源，以及有没有算进计划。",
      "设备记的时间和你记得的可能差一点，这很正常。设备看的是身体的动静，日记写的是你的感受。觉得日记不对，可以在两天内改。",
    ],
    action: "今天打开昨晚的记录，看看它来自日记还是设备。",
    destination: "diary",
    actionLabel: "看看昨晚的记录",
    reviewNotes: "产品：核对来源名称和“是否纳入”的说法与报告一致。专业：确认日记和设备差异的解释不会让人更紧张。",
  },
  {
    week: 2,
    title: "今晚为什么这样安排",
    goal: "分清起床时间和最早上床时间，知道哪些改动要等到周回顾。",
    paragraphs: [
      "起床时间每天都一样，它是节律的锚。最早上床时间是“不早于”，不是“必须睡”：到了时间还不困，就再等一等。温和方式没有最早上床时间，困了再上床就好。",
      "在计划管理里换成温和方式，马上生效；改起床时间，要等到下一次周回顾，最早上床时间也会跟着变。记录不够时，安排会保持原样，并写明原因。",
    ],
    action: "今天看一眼当前的起床时间，确认它适合你的早晨。",
    destination: "manage",
    actionLabel: "查看当前安排",
    reviewNotes: "产品：核对立即生效和等待周回顾的设置。专业：确认“不早于”的说法不会被理解为必须熬夜。",
  },
  {
    week: 3,
    title: "白天先认识夜间帮手",
    goal: "知道夜里睡不着时可以点哪里，也知道哪些提醒要靠设备。",
    paragraphs: [
      "夜里躺着很久睡不着时，先离开床，做点安静的事，困了再回来。夜间模式里可以自己点“我起来了”和“回床”。只有经过验证、正在联网的床边设备，才能自动判断你是不是还醒着。",
      "设备离线时不会有自动提醒。穿戴设备第二天才交记录，单靠枕头的信号也不够准，它们都不能决定要不要提醒你。",
    ],
    action: "趁白天打开夜间模式，认一认这两个按钮的位置。",
    destination: "night_mode",
    actionLabel: "熟悉夜间界面",
    reviewNotes: "产品：核对按钮名称和提醒条件。专业：确认离床建议适合有跌倒风险的人，必要时补充提示。",
  },
  {
    week: 4,
    title: "看一段，不看一晚",
    goal: "知道周回顾算了什么，为什么有的晚上没有算进去。",
    paragraphs: [
      "一晚睡得差说明不了什么。周回顾看的是七晚合起来：在床多久，睡着多久，起床时间守住了几天。",
      "生病、出差这样的特殊夜，还有没记全的晚上，不会算进去，回顾里会写明原因。已经结算的回顾会保留当时用到的记录。",
    ],
    action: "今天打开最近一次回顾，看看有几晚算了进去。",
    destination: "review",
    actionLabel: "查看计划回顾",
    reviewNotes: "产品：核对纳入晚数和未纳入原因的显示。专业：确认对单晚波动的解释准确。",
  },
  {
    week: 5,
    title: "白天的感受也是记录",
    goal: "知道困不困和设备记的睡眠是两种信息，都值得记下来。",
    paragraphs: [
      "设备能看到你睡了多久，看不到你白天困不困。早上回顾时选一下困倦程度，遇上特殊情况也标出来，周回顾会一起看。",
      "如果连着几天很困，犯困时不要开车。你可以在计划管理里暂停，或换成温和方式；身体或情绪不对劲，先找医生。",
    ],
    action: "今天记一下白天的困倦程度。",
    destination: "diary",
    actionLabel: "记录今天的感受",
    reviewNotes: "产品：核对暂停和温和方式的入口。专业：确认困倦的安全提示和就医建议足够清楚。",
  },
  {
    week: 6,
    title: "回头看这六周",
    goal: "知道这一轮改变了什么，为什么改变，现在走到哪一步。",
    paragraphs: [
      "把每次回顾连起来看：在床时间怎么变，起床时间守住了多少天，每次调整是因为什么。变化有快有慢，没有变化也是一种结果。",
      "没有记录的晚上会留空，不会用猜的补上。计划结束后，每天同一时间起床、困了再上床，这两件事可以一直留着。",
    ],
    action: "今天从第一次回顾看到最近一次，挑一个想留下的习惯。",
    destination: "review",
    actionLabel: "回看本轮记录",
    reviewNotes: "产品：核对结项回顾的内容和空缺的显示。专业：确认没有承诺疗效，维持建议合适。",
  },
];

export function cbtiLessonForWeek(week?: number | null): CbtiLesson {
  // A missing week and 0 both count as week 1. Fractions are rounded down: 2.7 becomes 2 and gives
  // index 1, the second lesson.
  const index = Math.floor(week || 1) - 1;
  // The index is held within the list at both ends. Week 9 gives index 8, which is cut to 5, the
  // sixth lesson; week -3 gives -4, which is raised to 0. As the list isn't empty, there is a
  // lesson at every such index.
  return CBTI_LESSONS[Math.min(Math.max(index, 0), CBTI_LESSONS.length - 1)]!;
}
