/** To who asks, or while something may be at stake: "mm" might be taken for a yes. */
export const AWAKE = ["我听着呢。", "我在呢。", "你说，我听着。", "我在，你说。"];
/** To who goes to sleep then: no good night. */
export const NO_GOOD_NIGHT = [
  "我还在这儿。哪儿不对，就叫人。",
  "我没走。不舒服就叫人，别忍。",
  "我在呢。身边有人的话，说一声。",
];

/** "是吗？" is cold after the third merry tale. These suit what is droll, glad or dear, and a tear in it, too. */
export const TO_JOY: readonly string[] = [
  "我爱听这个。",
  "你一讲，我都看见了。",
  "说得跟在眼前似的。",
  "再讲点，我爱听。",
  "听你说这些，真好。",
  "你讲得真好。",
];
