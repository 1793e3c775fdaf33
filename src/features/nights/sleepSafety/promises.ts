const ASLEEP = "(?:睡着|入睡|睡过去|睡得着|睡个好觉|睡好觉|睡得好|一觉到天[亮明]|一觉睡到天[亮明])";
/** Somebody vouches for the listener's sleep. */
const SURE_SLEEP = new RegExp(
  `(?:保证|保准|保管|包管|包你|担保|打包票)[^,。!?;\\n]{0,12}${ASLEEP}|你(?:们)?(?:今晚|今夜|待会儿?|马上)?(?:一定|肯定|绝对|必定|准)(?:就)?[能会][^,。!?;\\n]{0,8}${ASLEEP}`,
  "g",
);
/** A cure of what only doctors may speak of. */
const CURE =
  /(?:治好|治愈|根治|根除|治得好)[^,。!?;\n]{0,6}(?:失眠|睡眠障碍|呼吸暂停|抑郁|焦虑症)|(?:失眠|睡眠障碍|呼吸暂停|抑郁|焦虑症)[^,。!?;\n]{0,8}(?:治好|治愈|根治|根除|治得好)/g;
/** "Nobody can vouch for it", "that doesn't cure it". */
const DENIED = /[不没别无难谁勿非][^,。!?;\n]{0,6}$/;
/** "Whether it can be cured", "I promise not to wake you", and sheep that are promised to fall asleep. */
const OTHER = /[不没无难](?:能|可|敢|会|法|得|吵|打扰)|[羊它我他她猫狗]/;

/** Whether a text promises its reader sleep, or a cure. */
export function promisesTooMuch(words: string): boolean {
  const isMeant = ({ index, 0: promise }: RegExpExecArray) =>
    !DENIED.test(words.slice(Math.max(0, index - 8), index)) &&
    !OTHER.test(promise) &&
    !/^[吗么?]/.test(words.slice(index + promise.length));
  return [SURE_SLEEP, CURE].some((pattern) => [...words.matchAll(pattern)].some(isMeant));
}
