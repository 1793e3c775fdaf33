import { rollCivilDays } from "@/core/time";
import { NUMBER, readNumber } from "../requests/numbers";

/** Days of each year that everybody knows by a name. */
export const FEASTS: Readonly<Record<string, string>> = {
  元旦: "01-01",
  情人节: "02-14",
  妇女节: "03-08",
  清明: "04-05",
  五一: "05-01",
  劳动节: "05-01",
  六一: "06-01",
  儿童节: "06-01",
  芒种: "06-05",
  高考: "06-07",
  夏至: "06-21",
  立秋: "08-07",
  教师节: "09-10",
  国庆: "10-01",
  立冬: "11-07",
  双十一: "11-11",
  双11: "11-11",
  冬至: "12-22",
  平安夜: "12-24",
  圣诞夜: "12-24",
  圣诞: "12-25",
  跨年: "12-31",
};

/** Month and day of the farmers' calendar; the eve of the first day is the last one of the year before, the 29th or the 30th. */
const LUNAR_FEASTS: Readonly<Record<string, readonly [month: number, day: number]>> = {
  春节: [1, 1],
  除夕: [1, 0],
  年三十: [1, 0],
  大年夜: [1, 0],
  元宵: [1, 15],
  端午: [5, 5],
  七夕: [7, 7],
  中元: [7, 15],
  中秋: [8, 15],
  重阳: [9, 9],
  腊八: [12, 8],
};
const LUNAR_MONTHS: Readonly<Record<string, number>> = { 大年: 1, 正月: 1, 冬月: 11, 腊月: 12 };

/** "中秋", "正月十五", "初三晚上"; whoever was in "初三" went to school. */
export const LUNAR_DAY = `大?(?:${Object.keys(LUNAR_FEASTS).join("|")})|(?:大年|[正冬腊]月)初?${NUMBER}|初${NUMBER}(?=那?[天晚夜])`;

/**
 * The lunar years from 2024 on, as almanacs write them: the last digit is the month that comes twice, or none; of the bits before it
 * each stands for a month, and is set where that has 30 days, not 29.
 */
const YEARS = [
  0x04b60, 0x0a6e6, 0x0a4e0, 0x0d260, 0x0ea65, 0x0d530, 0x05aa0, 0x076a3, 0x096d0, 0x04afb, 0x04ad0, 0x0a4d0, 0x1d0b6,
  0x0d250, 0x0d520, 0x0dd45, 0x0b5a0, 0x056d0, 0x055b2, 0x049b0, 0x0a577, 0x0a4b0, 0x0aa50, 0x1b255, 0x06d20, 0x0ada0,
];
const FIRST_DAY = "2024-02-10";

interface LunarMonth {
  month: number;
  start: string;
  days: number;
}
const months: LunarMonth[] = [];
function lunarMonths(): readonly LunarMonth[] {
  let start = FIRST_DAY;
  const add = (month: number, isLong: boolean) => {
    const days = isLong ? 30 : 29;
    months.push({ month, start, days });
    start = rollCivilDays(start, days);
  };
  for (const year of months.length ? [] : YEARS) {
    for (let month = 1; month <= 12; month += 1) {
      add(month, Boolean(year & (1 << (16 - month))));
      if ((year & 15) === month) add(month, year > 0xffff);
    }
  }
  return months;
}

/** The latest day of that name that isn't ahead, or that of a year. */
export function findLunarDay(name: string, last: string, year?: number): string | undefined {
  const feast = Object.keys(LUNAR_FEASTS).find((known) => name.includes(known));
  const inMonth = Object.keys(LUNAR_MONTHS).find((known) => name.startsWith(known));
  const [month, day] = (feast && LUNAR_FEASTS[feast]) || [
    inMonth && LUNAR_MONTHS[inMonth],
    readNumber(name.replace(/^.*[月年初]/, "")),
  ];
  return lunarMonths()
    .flatMap((known) =>
      (month ?? known.month) === known.month && day <= known.days ? rollCivilDays(known.start, day - 1) : [],
    )
    .findLast((date) => date <= last && (year === undefined || date.startsWith(`${year}`)));
}

/** Who says "over National Day" means all the days off. */
const HOLIDAYS: Readonly<Record<string, number>> = { 国庆: 7, 春节: 7, 过年: 7, 五一: 5 };
const DAYS_OFF = 3;
export const HOLIDAY =
  "(国庆|春节|过年|五一|元旦|清明|端午|中秋)节?(?:小?长假|连假|假期|放假|期间|那?[几三五七][天晚]|那阵子?|那一?周)+";

/** The first day of the latest such holiday, and how many it has. */
export function findHoliday(name: string, last: string): { start: string; days: number } | undefined {
  const day = FEASTS[name];
  const thisYear = `${last.slice(0, 4)}-${day}`;
  const lastYear = `${Number(last.slice(0, 4)) - 1}-${day}`;
  const start = day ? (thisYear <= last ? thisYear : lastYear) : findLunarDay(name.replace("过年", "春节"), last);
  return start ? { start, days: HOLIDAYS[name] ?? DAYS_OFF } : undefined;
}
