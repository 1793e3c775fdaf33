import { DAY, findLength, findTimes, HALF_DAY } from "../requests/clockTimes";

/** When a sound is to end by itself. */
export type SoundEnd =
  /** `isMore`: so much longer than it would play. */
  { do: "timer"; minutes: number; isMore?: boolean } | { do: "untilAsleep" };

/** What has played for an hour isn't to play for an hour. */
const PAST = /(?<![别莫])[放听响播]了[^，。\s]{0,6}(?:分|小时|钟)|(?:分钟?|小时|钟头?)了/;

/** "Half an hour", or "until twelve": how long from now, in minutes; 0 when a text tells no such thing. */
export function readSoundLength(text: string, now = new Date()): number {
  const length = PAST.test(text) ? 0 : findLength(text);
  if (length) return Math.min(HALF_DAY, Math.round(length));
  const end = findTimes(text).find(
    ({ before, after }) => /到(?:明[天早]|今晚)?$/.test(before) || /^[^，。\s了]{0,6}[停关掐熄]/.test(after),
  );
  if (!end) return 0;
  const round = end.isExact ? DAY : HALF_DAY;
  const left = (end.minutes - now.getHours() * 60 - now.getMinutes()) % round;
  return left > 0 ? left : left + round;
}

const AMOUNT = "(?:\\d|[一二两三四五六七八九十半个刻])";
const UNIT = "(?:分钟?|小时|钟头?|刻)";
/** "For half an hour", "off in an hour", and not "I've lain here for an hour, off with it". */
const FOR_SO_LONG = new RegExp(
  [
    `[放听播响唱来设定][个上满够置定成]?${AMOUNT}[^，。\\s了]{0,5}${UNIT}(?!了|没)`,
    `(?:(?<![通经])过|定时|倒计时)[^，。\\s了]{0,6}${UNIT}`,
    `${UNIT}(?:[之以]?后|到?就(?!能?[睡困])|的?定时|[^，。\\s了]{0,4}(?:[停关掐收歇断灭熄]|足?够))`,
    "点[^，。\\s了]{0,6}[停关掐熄]",
    "到[^，。\\s]{1,6}(?:点|半)",
  ].join("|"),
);

/** "Some rain, twenty minutes": a length that stands alone. */
const ALONE = new RegExp(
  `(?:^|[，,。\\s])(?:就|要|改成?|算了|还是|那)*${AMOUNT}[^，。\\s了]{0,5}${UNIT}(?:就行|就好|吧)?(?=$|[，,。\\s])`,
);
/** "Ten minutes more". */
const MORE = new RegExp(`(?:再?加|延长|再?多[放听])个?${AMOUNT}[^，。\\s了]{0,5}${UNIT}`);
/** Sets when the sound ends, or how much later. */
export const timerFor = (text: string, minutes: number): SoundEnd => ({
  do: "timer",
  minutes,
  ...(MORE.test(text) && { isMore: true }),
});
/** "Not for an hour": the length that isn't wanted any more. */
const NOT_SO_LONG = new RegExp(`(?:不用|不要|不是|别)${AMOUNT}[^，。\\s了]{0,5}${UNIT}`, "g");

const ENDS = /不用|撤|停|关|掐|收|歇|断|灭|熄|够|定时|自[动己个]|别|莫|覅|不要|唔好|为止|闭|慢慢|渐/;
const ASLEEP =
  "(?:睡(?:[着熟沉实]|踏实)|睡过去|睡死|入[睡眠]|睡下|梦乡|眯着|没动静|我没声|呼呼|打呼噜?|打?鼾|困着|瞓[着咗])";
const ONCE_ASLEEP = new RegExp(
  `(?:等|到|看|要是|如果|若|[一只]要?)[^，。\\s]{0,6}(?:${ASLEEP}|睡了)|(?<![刚都经才])(?:${ASLEEP}[了咗]?|睡了(?=之?以?后|你?[就再便]|自[动己]))[^，。]{0,6}(?:后|时候|就|再|便|自)`,
);
const TILL_ASLEEP = new RegExp(`[放播听响唱陪]\\S{0,3}到我?\\S?(?:${ASLEEP}|睡)|直到[^，。]{0,3}${ASLEEP}`);

/** "Ten minutes after I've dropped off" can't be counted from now. */
const AFTER_SLEEP = /睡[着了]*[之以]?后/;
/** "Off in half an hour", "until I sleep"; null where a text speaks of no such end. */
export function readSoundEnd(message: string, now?: Date): SoundEnd | null {
  const text = message.replace(NOT_SO_LONG, "");
  if (AFTER_SLEEP.test(text) && ENDS.test(text)) return { do: "untilAsleep" };
  const minutes = FOR_SO_LONG.test(text) || ALONE.test(text) ? readSoundLength(text, now) : 0;
  if (minutes) return timerFor(text, minutes);
  return (ONCE_ASLEEP.test(text) && ENDS.test(text)) || TILL_ASLEEP.test(text) ? { do: "untilAsleep" } : null;
}
