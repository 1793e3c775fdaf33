/** To who may be sad. */
export const SAD = ["嗯，我在。", "嗯，我听着。", "我在呢。"];
/**
 * Nothing is known of it. Many tell what shames or hurts them as if it were droll: none of these is surprised, doubts or agrees
 * ("really?", "oh well", "that's true"), which is an answer, and there the wrong one. Nor does any sigh: "哎哟" is pity to every fifth to whom something good
 * has happened, "你说" a demand to nearly half of those who have said it all, and "嗯嗯" and "在听呢" send every third away.
 */
export const SOFT = ["嗯，我听着。", "嗯，在听。", "嗯，听着呢。", "我听着呢。", "听着呢。"];
/** After an alarm, where "mm" might be taken for a yes. */
export const AWAKE = ["我听着呢。", "我在呢。", "你说，我听着。", "我在，你说。"];
/** To who goes to sleep then: no good night. */
export const NO_GOOD_NIGHT = [
  "我还在这儿。哪儿不对，就叫人。",
  "我没走。不舒服就叫人，别忍。",
  "我在呢。身边有人的话，说一声。",
];
export const SHORT = ["嗯。", "嗯嗯。", "嗯，听着呢。", "我听着呢。"];
