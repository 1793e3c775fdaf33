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
  says: ["唉。", "唉，你说。", "嗯，我在。", "我在呢。", "嗯，我听着。"],
};
export const HARD: Sound = {
  of: [
    ...(Object.keys(BODY) as AnswerName[]),
    ...withMood("side"),
    ...(["sighAlong", "ohNo", "againThat", "pity", "noise", "soLongTime", "tooDear"] as const),
  ],
  says: ["哎哟。", "哎呀。", "够呛。", "哎哟喂。", "真是的。", "这可真是。"],
};
export const NICE: Sound = {
  of: [...withMood("glad"), "relief", "thatsGood", "youngDays", "niceSound"],
  says: ["挺好。", "真好。", "不错啊。", "多好。", "嗯，真好。", "这个好。"],
};
/** It sounds droll, and may have hurt him all the same: "她把我饺子吃了". None of these laughs. */
export const DROLL: Sound = {
  of: withMood("jest"),
  says: ["好家伙。", "嚯，好家伙。", "哎哟，好家伙。", "哟，好家伙。"],
};
/**
 * Nothing is known of it. Many tell what shames or hurts them as if it were droll: none of these is surprised, doubts or agrees
 * ("really?", "oh well", "that's true"), which is an answer, and there the wrong one. Nor does any sigh: a bare "哎" was taken
 * for pity by every third to whom something good had happened.
 */
export const SOFT = ["嗯，你说。", "嗯，我听着。", "嗯，听着呢。", "我听着呢。"];
/** After an alarm, where "mm" might be taken for a yes. */
export const AWAKE = ["我听着呢。", "我在呢。", "你说，我听着。", "我在，你说。"];
export const SHORT = ["嗯。", "嗯嗯。", "嗯，听着呢。", "我听着呢。"];
/**
 * Where he tells something and isn't sad: six of ten feel heard by such a sound, be it joy, a nuisance or something droll, and only one
 * of ten by "I'm listening". But nobody wants to hear the same one all evening.
 */
export const ANY = ["哎哟。", "哦哟。", "哎哟，是嘛。", "哎哟喂。"];
