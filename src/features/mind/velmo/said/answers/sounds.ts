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
  says: ["嗯，我在。", "嗯，我听着。", "我在呢。"],
};
export const HARD: Sound = {
  of: [
    ...(Object.keys(BODY) as AnswerName[]),
    ...withMood("side"),
    ...(["sighAlong", "ohNo", "againThat", "pity", "noise", "soLongTime", "tooDear"] as const),
  ],
  says: ["哎哟。", "哎呀。", "哎哟喂。", "哎呀呀。"],
};
export const NICE: Sound = {
  of: [...withMood("glad"), "relief", "thatsGood", "youngDays", "niceSound"],
  says: ["挺好。", "真好。", "不错啊。", "多好。", "嗯，真好。", "这个好。"],
};
/** It sounds droll, and may have hurt him all the same: "她把我饺子吃了". None of these laughs. */
export const DROLL: Sound = {
  of: withMood("jest"),
  says: ["好家伙。", "哎哟，好家伙。", "哟，好家伙。"],
};
/**
 * Nothing is known of it. Many tell what shames or hurts them as if it were droll: none of these is surprised, doubts or agrees
 * ("really?", "oh well", "that's true"), which is an answer, and there the wrong one. Nor does any sigh: "哎哟" is pity to every fifth to whom something good
 * has happened, "你说" a demand to nearly half of those who have said it all, and "嗯嗯" and "在听呢" send every third away.
 */
export const SOFT = ["嗯，我听着。", "嗯，在听。", "嗯，听着呢。", "我听着呢。", "听着呢。"];
/** After an alarm, where "mm" might be taken for a yes. */
export const AWAKE = ["我听着呢。", "我在呢。", "你说，我听着。", "我在，你说。"];
export const SHORT = ["嗯。", "嗯嗯。", "嗯，听着呢。", "我听着呢。"];
