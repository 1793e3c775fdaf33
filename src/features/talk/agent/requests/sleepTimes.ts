import { readNumerals } from "./numbers";

const NUMBER = "(\\d{1,2}|[一二两三四五六七八九十]{1,3})";
const CLOCK = `(凌晨|半夜|早上|上午|中午|下午|晚上)?\\s*${NUMBER}\\s*(?:点钟?|[:：])\\s*(半|[一三]刻|${NUMBER}分?)?`;
const MANNER = "(?:多|左右|才|就|准时|差不多|的时候)*";
const SLEPT = new RegExp(`${CLOCK}${MANNER}(?:去|上床)?(?:睡|躺|入睡|上床|关灯)`);
const WOKE = new RegExp(`${CLOCK}${MANNER}(?:自然|被\\S{0,4})?(?:醒|起)`);

const MINUTES: Readonly<Record<string, number>> = { 半: 30, 一刻: 15, 三刻: 45 };
const amount = (text: string) => (/\d/.test(text) ? Number(text) : readNumerals(text.replaceAll("两", "二")));
const two = (value: number) => String(value).padStart(2, "0");

/** "12点睡" is midnight, and "10点睡" the evening, unless the user says otherwise. */
function bedHour(hour: number, part = ""): number {
  if (hour === 12) return part === "中午" ? 12 : 0;
  return hour > 6 && hour < 12 && !/凌晨|早|上午/.test(part) ? hour + 12 : hour;
}

const wakeHour = (hour: number, part = ""): number => (hour < 12 && /下午|晚/.test(part) ? hour + 12 : hour);

function readClock(text: string, pattern: RegExp, toHour: typeof bedHour): string | undefined {
  const [, part, hourText = "", rest = "", minuteText = ""] = pattern.exec(text) ?? [];
  if (!hourText) return undefined;
  const hour = toHour(amount(hourText), part);
  const minute = MINUTES[rest] ?? (minuteText ? amount(minuteText) : 0);
  return hour >= 0 && hour <= 24 && minute >= 0 && minute < 60 ? `${two(hour % 24)}:${two(minute)}` : undefined;
}

/** When somebody says to have gone to sleep and to have woken, as a clock shows it: "00:30". */
export const readSleepTimes = (text: string): { bedtime?: string; wakeTime?: string } => ({
  bedtime: readClock(text, SLEPT, bedHour),
  wakeTime: readClock(text, WOKE, wakeHour),
});
