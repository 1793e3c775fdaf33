import { BODY } from "./body";
import { ANSWER_NAMES, type AnswerName, answerOf } from "./menu";

/**
 * What a friend lets fall who only knows how it sounded: no single answer is likely enough, and yet those of its kind are together.
 */
export interface Sound {
  of: readonly AnswerName[];
  says: readonly string[];
}

const withMood = (mood: string) => ANSWER_NAMES.filter((name) => answerOf(name).mood === mood);

export const SAD: Sound = {
  of: [...withMood("heavy"), "sighAlong", "poorThem", "notAshamed"],
  says: ["唉。", "哎。", "唉，你说。", "嗯，我在。", "我在呢。", "嗯，我听着。"],
};
export const HARD: Sound = {
  of: [
    ...(Object.keys(BODY) as AnswerName[]),
    ...withMood("side"),
    ...(["sighAlong", "ohNo", "againThat", "pity", "noise", "soLongTime", "tooDear"] as const),
  ],
  says: ["哎哟。", "哎呀。", "啧。", "够呛。", "哎哟喂。", "真是的。", "啧啧。", "这可真是。"],
};
export const DROLL: Sound = {
  of: [...withMood("jest"), "oh", "interesting", "clever", "wryJoke"],
  // Many tell what hurts them as if it were droll: who isn't sure is surprised, and doesn't laugh.
  says: ["啊，真的？", "还能这样。", "真的啊。", "这也行。", "好家伙。", "哎哟，是嘛。"],
};
export const NICE: Sound = {
  of: [...withMood("glad"), "relief", "thatsGood", "youngDays", "niceSound"],
  says: ["挺好。", "真好。", "不错啊。", "多好。", "嗯，真好。", "这个好。"],
};
/** Nothing is known of it: after a word or two, or on an evening with a loss; where he may be hurt; and anywhere else. */
export const SHORT = ["嗯。", "噢。", "是嘛。", "嗯，你讲。", "嗯嗯。", "嗯，听着呢。", "我听着呢。"];
export const SOFT = ["哎。", "嗯，你说。", "哎哟。", "嗯，我听着。", "嗯，我在。"];
export const ANY = ["哦哟。", "真的啊。", "哟。", "嚯。", "啊，真的？", "哟，是嘛。", "嗬。", "噢，是嘛。", "好家伙。"];
