import { toSimplified } from "@/core/simplified";
import { twoDigits } from "@/core/time";
import { getLastNightDate } from "@/features/nights/sleep/lastNight";
import type { NightDate } from "@/features/nights/sleep/types";
import { DAY, findLength, findTimes, HALF_DAY, type ToldTime } from "../requests/clockTimes";
import { readSleepPeriod } from "./sleepPeriod";

/** What somebody tells of a sleep, with times as a clock shows them: "00:30". */
interface ToldSleep {
  bedtime?: string;
  wakeTime?: string;
  /** Which night it was; missing for last night. */
  nightDate?: NightDate;
  /** A sleep by day, beside the night's. */
  isNap?: true;
}

const SLEEPS = /睡|躺|瞓|困|眯|倒|[关熄]灯|就寝|[上落]床|[合闭]眼|趴|开始|^\s*[到至~—-]/;
const WAKES = /醒|起|爬|睁|吵|叫|喊|闹钟|下床/;
const UNTIL = /[到至~—-]\s*(?:[今第][天早朝日]二?天?)?\s*$/;
const AT_LAST_ASLEEP = /^[^，,。]{0,2}才[^醒起]{0,3}(?:睡|着|瞓|困)/;
/** "入睡 23:10，起床 6:40": what a time means stands before it. */
const NAMED = /(?:(入睡|睡觉|就寝|上床|躺下)|(?:起床|醒来?))(?:时间|的?时候)?\s*[是为写:]?\s*$/;
const DENIED = /不是\s*$/;
const BY_DAY =
  /午[觉休睡]|补(?:了?个?)觉|(?:[中晌下]午|午后|白天|下半日|中浪向)(?!.{0,2}[起醒])[^，,。]{0,8}(?:睡|眯|瞓|困|躺|趴|盹)/;
const AFTER_NIGHT_SHIFT = /下(?:了|大)?夜班|夜班下来/;
const LONGEST = 14 * 60;
const MORNING = 7 * 60;
const NAPS = { from: 11 * 60, until: 19 * 60 };

type Role = "bed" | "wake" | undefined;

function roleOf({ before, after }: ToldTime): Role {
  if (AT_LAST_ASLEEP.test(after)) return "bed";
  if (UNTIL.test(before)) return "wake";
  const [sleeps, wakes] = [after.search(SLEEPS), after.search(WAKES)];
  if (sleeps < 0 && wakes < 0) return undefined;
  return wakes < 0 || (sleeps >= 0 && sleeps < wakes) ? "bed" : "wake";
}

function rolesOf(times: readonly ToldTime[]): Role[] {
  if (!NAMED.test(times[0]?.before ?? "")) return times.map(roleOf);
  return times.map((time) => {
    const [names, sleeps] = NAMED.exec(time.before) ?? [];
    return names ? (sleeps ? "bed" : "wake") : roleOf(time);
  });
}

/** "The time I fell asleep is wrong, it was half past eleven." */
const topicOf = (before: string): Role => (/睡|躺/.test(before) ? "bed" : /醒|起/.test(before) ? "wake" : undefined);

/** Who lay down at ten and slept at eleven went to sleep at eleven; who woke at two and at six got up at six. */
function findEnds(times: readonly ToldTime[]): [bed?: ToldTime, wake?: ToldTime] {
  const denied = times.find(({ before }) => DENIED.test(before));
  const said = times.filter(({ before }) => !DENIED.test(before));
  const roles = rolesOf(said);
  const told = said.map((time, index) => ({ time, role: roles[index] }));
  const [only] = told;
  if (only && told.length === 1 && !only.role) only.role = denied ? roleOf(denied) : topicOf(only.time.before);
  const woke = told.findIndex(({ role }, index) => role === "wake" && index > 0);
  const beds = told.filter(({ role }, index) => role === "bed" && (woke < 0 || index < woke));
  const open = told.filter(({ role }) => !role).map(({ time }) => time);
  const bed = beds.at(-1)?.time ?? (told.length > 1 ? open.shift() : undefined);
  return [bed, told.findLast(({ role }) => role === "wake")?.time ?? (bed && open.at(-1))];
}

/** "12点睡" is midnight and "10点睡" the evening, unless he slept by day. */
function bedMinutes({ minutes, isExact }: ToldTime, isByDay: boolean, isAfterShift: boolean): number {
  if (isExact) return minutes;
  const hours = minutes % HALF_DAY;
  if (isByDay) return hours < MORNING + 60 ? hours + HALF_DAY : hours;
  return hours >= MORNING && !isAfterShift ? hours + HALF_DAY : hours;
}

const later = (from: number, to: number): number => ((to - from + DAY - 1) % DAY) + 1;

function readEnds(text: string, isByDay: boolean): [bed?: number, wake?: number] {
  const [bed, wake] = findEnds(findTimes(text));
  if (!bed) return [undefined, wake?.minutes];
  const from = bedMinutes(bed, isByDay, AFTER_NIGHT_SHIFT.test(text));
  if (!wake) {
    const length = findLength(text);
    return [from, length ? from + length : undefined];
  }
  if (!wake.isExact) return [from, from + ((later(from, wake.minutes) - 1) % HALF_DAY) + 1];
  const isOtherHalf = !bed.isExact && later(from, wake.minutes) > LONGEST;
  return [isOtherHalf ? from + HALF_DAY : from, wake.minutes];
}

function clock(minutes: number | undefined): string | undefined {
  if (minutes === undefined) return undefined;
  return [Math.floor((minutes % DAY) / 60), minutes % 60].map(twoDigits).join(":");
}

/** When somebody says to have gone to sleep and to have woken, and in which night. An hour that he doesn't tell is missing. */
export function readSleepTimes(message: string, last = getLastNightDate()): ToldSleep {
  const text = toSimplified(message.normalize("NFKC"));
  const isByDay = BY_DAY.test(text);
  const [bed, wake] = readEnds(text, isByDay);
  const isNap = isByDay || (bed !== undefined && bed % DAY >= NAPS.from && bed % DAY < NAPS.until);
  const { days, endDate, periodName } = readSleepPeriod(text, last);
  const isOtherNight = days === 1 && !periodName && endDate !== undefined && endDate !== last;
  return {
    bedtime: clock(bed),
    wakeTime: clock(wake),
    ...(isNap ? { isNap } : isOtherNight && { nightDate: endDate }),
  };
}
