/*
 * Holds the words of the ritual by step: what is said and the button's label in CUES, the heading
 * in HEADINGS. Both lookups take any string and fall back to a default, so a stored step that
 * isn't listed still gets a page. mayGoToBed decides whether the text may mention sleep; where it
 * may not, the caller passes the text through withoutHurry.
 */
import { currentPlanMode, planBlocksNow } from "@/features/user/planMode/planMode";
import { isPastBedTime } from "@/features/user/planMode/planPolicy";

export interface Chapter7Cue {
  /** What Velmo says at the step. */
  text: string;
  speak: boolean;
  nextCta: string;
  /** Names the spoken line. */
  slot: string;
}

const CUES: Readonly<Record<string, readonly [text: string, nextCta: string]>> = {
  intro: ["把今天的残留收一收，再挑一件小事做完就睡。", "开始今晚"],
  mood: ["先告诉我今晚心里偏哪边；有火的话，我们去粉碎室倒掉一点。", "去粉碎室"],
  smash: ["打的是压力替身。倒完一点，我们再把剩下的留下来。", "继续"],
  feel: ["倒完了。剩下的，用一个选项或一句话留下来——不用完美，够真就行。", "生成今夜态"],
  portrait: [
    "我把你的感受、今晚身体和最近睡眠拼成一张「今夜态」——不是成绩单，是今晚的天气图。可以存成壁纸。",
    "去抽今晚的签",
  ],
  draw: ["签不是惩罚，是匹配：更贴你今夜态的幕，更容易被抽到。", "抽签"],
  event: ["这一幕做完，种子就进抽屉。", "开始"],
  planted: ["种子进抽屉了。去花园种下，睡里会养，明早再看。", "去花园播种"],
  done: ["今晚的入夜仪式先到这里。好好睡。", "完成"],
};

export function cueForStep(step: string): Chapter7Cue {
  // Object.hasOwn keeps a step such as "constructor" from finding a member inherited from Object.
  // "later" isn't listed and gets the general pair.
  const [text, nextCta] = (Object.hasOwn(CUES, step) && CUES[step]) || ["我们继续。", "继续"];
  return { text, nextCta, speak: true, slot: step };
}

interface Heading {
  /** The third of the way that it belongs to. */
  beat: 1 | 2 | 3;
  kicker: string;
  hint?: string;
}

const DONE: Heading = { beat: 3, kicker: "第三拍 · 得种" };
/**
 * Also the heading for unknown steps, so it stands apart from the table.
 */
const INTRO: Heading = { beat: 1, kicker: "第一拍 · 入夜", hint: "把白天先放下" };
const HEADINGS: Readonly<Record<string, Heading>> = {
  intro: INTRO,
  mood: { beat: 2, kicker: "第二拍 · 收心", hint: "点一下心里偏哪边" },
  smash: { beat: 2, kicker: "第二拍 · 泄压" },
  feel: { beat: 2, kicker: "第二拍 · 收口", hint: "留下今晚的痕迹" },
  portrait: { beat: 2, kicker: "第二拍 · 今夜态", hint: "不是成绩单，是天气图" },
  draw: { beat: 3, kicker: "第三拍 · 抽签", hint: "匹配今晚更贴的一幕" },
  event: { beat: 3, kicker: "第三拍 · 一事", hint: "做完这一幕就睡" },
  planted: { ...DONE, hint: "可以去花园种下" },
  // The seed is sown already, or waits for a plot.
  done: DONE,
};

export const headingOf = (step: string): Heading => (Object.hasOwn(HEADINGS, step) && HEADINGS[step]) || INTRO;

/** The six-week plan says when its users go to bed. */
export const mayGoToBed = (): boolean => !planBlocksNow("earlyBedPersonaCopy") || isPastBedTime(currentPlanMode());

/**
 * Cuts the first 就睡 and leaves other texts as they are: 做完这一幕就睡 becomes 做完这一幕. New wording has to
 * use these two characters for the cut to work.
 */
export const withoutHurry = (text: string): string => text.replace("就睡", "");
