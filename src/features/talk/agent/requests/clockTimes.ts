import { NUMBER, readNumber } from "./numbers";

const HOUR = 60;
export const HALF_DAY = 12 * HOUR;
export const DAY = 24 * HOUR;

/** A time of day as somebody tells it. */
export interface ToldTime {
  /** The minutes of the clock's twelve hours or, when `isExact`, of the day. */
  minutes: number;
  isExact: boolean;
  /** The words before and after the time, up to the next one. */
  before: string;
  after: string;
}

const PARTS = {
  morning: "凌晨|[后半前]+夜|早上|早晨|[清一大]早|今[早朝晨]|上午|(?<![得很太好么])早",
  noon: "[中晌正]午头?儿?|中浪向",
  afternoon: "下午|午后|后晌|下半[日天]|傍晚",
  night: "晚上|晚间|夜里|夜头|晚|夜",
} as const;
type Part = keyof typeof PARTS;

const ONES = "[一二三四五六七八九]";
/** Cantonese counts minutes in fives: "十一点三" is a quarter past eleven. */
const FIVES = `${ONES}(?=[才就上落睡瞓困躺起醒到至熄关\\s，,。-]|$)`;
const MINUTES = `半|[一三]刻|\\d\\d?(?!\\d*[点:时个])|[二三四五]?十(?!${ONES}?点)${ONES}?|零${ONES}|${FIVES}`;
const named = (Object.keys(PARTS) as Part[]).map((part) => `(?<${part}>${PARTS[part]})`).join("|");
const TIME = new RegExp(
  `(?:(?:${named})的?\\s*)?(?:(?<hour>${NUMBER})\\s*(?:点钟?|[时:]|\\.(?=[0-5]\\d(?![\\d个小h])))\\s*(?<minute>${MINUTES})?|(?<!\\d)(?<digits>[012]\\d[0-5]\\d)(?!\\d))`,
  "g",
);
const SHARES: Readonly<Record<string, number>> = { 半: 30, 一刻: 15, 三刻: 45 };

function readMinutes(text = ""): number {
  if (!text) return 0;
  return SHARES[text] ?? readNumber(text.replace("零", "")) * (new RegExp(`^${ONES}$`).test(text) ? 5 : 1);
}

/** "Nine in the evening" is 21:00, "twelve at night" midnight. */
function inPart(minutes: number, part: Part): number {
  const isLate = { morning: false, noon: minutes < 5 * HOUR, afternoon: true, night: minutes >= 6 * HOUR }[part];
  const isNoon = minutes >= HALF_DAY;
  if (isNoon) return part === "noon" || part === "afternoon" ? minutes : minutes - HALF_DAY;
  return isLate ? minutes + HALF_DAY : minutes;
}

/** Every time of day in a text, in its order; one that no clock shows is left out. */
export function findTimes(text: string): ToldTime[] {
  const found = [...text.matchAll(TIME)];
  return found.flatMap((match, index) => {
    const { hour = "", minute, digits } = match.groups ?? {};
    const [hours, rest] = digits
      ? [Number(digits.slice(0, 2)), Number(digits.slice(2))]
      : [readNumber(hour), readMinutes(minute)];
    if (hours < 0 || hours > 24 || rest < 0 || rest > 59) return [];
    const part = (Object.keys(PARTS) as Part[]).find((name) => match.groups?.[name]);
    const isByDay = hours > 12 || hours === 0 || digits !== undefined || /^0\d/.test(hour);
    const minutes = (hours * HOUR + rest) % DAY;
    const previous = found[index - 1];
    return {
      minutes: part && !isByDay ? inPart(minutes, part) : minutes,
      isExact: isByDay || part !== undefined,
      before: text.slice(previous ? previous.index + previous[0].length : 0, match.index),
      after: text.slice(match.index + match[0].length, found[index + 1]?.index),
    };
  });
}

const LENGTH = new RegExp(
  `(?:(?<half>半)[个拉]*|(?<hours>${NUMBER})(?:\\.(?<tenths>\\d))?个?(?<more>半)?)(?:小时|钟头|钟(?!头)|h)(?:零?(?<rest>${NUMBER})分)?|(?<minutes>${NUMBER})分钟?`,
  "i",
);

/** "Forty minutes", "seven and a half hours": how many minutes; 0 when none are told. */
export function findLength(text: string): number {
  const { half, hours, tenths = "0", more, rest, minutes } = LENGTH.exec(text)?.groups ?? {};
  if (minutes) return Math.max(0, readNumber(minutes));
  if (half) return HOUR / 2;
  if (!hours) return 0;
  const beyond = Number(tenths) * 6 + (more ? HOUR / 2 : 0) + (rest ? readNumber(rest) : 0);
  return Math.max(0, readNumber(hours) * HOUR + beyond);
}
