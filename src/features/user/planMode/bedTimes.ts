/** A time at which a text would have somebody go to bed. */
export interface BedTime {
  /** Where the text names the time. */
  index: number;
  /** The minute of the day on whose evening it is; after midnight it goes on from 1440. */
  minute: number;
  /** "Before eleven", not "at eleven". */
  isLimit: boolean;
}

const TIME =
  "(?<![\\d:]|早上|上午|中午|下午|早晨)(\\d{1,2}|[一二两三四五六七八九十零]{1,3})(?::(\\d\\d)|[点时]钟?(半|[一三]刻|\\d\\d)?)";
/** "At half past ten to bed", or "before eleven". */
const TO_BED = new RegExp(
  `${TIME}分?(?:左右)?((?:之|以)?前)?[^。!?;,\\n别不后起]{0,4}(?:上床|就寝|入睡|躺|睡(?![着醒到前眠衣]))(?!了)`,
  "g",
);
/** "Move your bedtime to half past ten." */
const BEDTIME_MOVED = new RegExp(
  `(?:上床|睡觉|就寝|入睡)(?:的?时间)?[^。!?;,\\n别不]{0,4}(?:[定放排]在|[定改提调挪前]到|改成)${TIME}`,
  "g",
);
/** Words that tell of a night that was, and advise nothing. */
const IS_REPORT = /(?:昨|前[晚天几]|那[晚天几]|上周|平时|以前|原来|过去|记录|通常|习惯)[^。!?;\n]*$/;

const PARTS: Readonly<Record<string, number>> = { 半: 30, 一刻: 15, 三刻: 45 };
const DIGITS = "零一二三四五六七八九";

function readHour(text: string): number {
  if (/\d/.test(text)) return Number(text);
  const [tens = "", ones] = text.replace("两", "二").split("十");
  return ones === undefined ? DIGITS.indexOf(tens) : 10 * DIGITS.indexOf(tens || "一") + DIGITS.indexOf(ones || "零");
}

/** Nobody is sent to bed at eleven in the morning: spoken hours are those of the evening, small ones of the night. */
const eveningHour = (hour: number) => (hour < 6 ? hour + 24 : hour < 13 ? hour + 12 : hour);

export function readBedTimes(words: string): BedTime[] {
  return [TO_BED, BEDTIME_MOVED]
    .flatMap((pattern) => [...words.matchAll(pattern)])
    .filter(({ index }) => !IS_REPORT.test(words.slice(0, index)))
    .map((match) => {
      const [, hour = "", minutes, part = "", limit] = match;
      const minute = eveningHour(readHour(hour)) * 60 + (PARTS[part] ?? Number(minutes ?? part));
      return { index: match.index, minute, isLimit: limit !== undefined };
    });
}
