import { plainText } from "@/core/plainText";
import { civilDayNumber, clockText, localClock, MINUTE_MS, rollCivilDays } from "@/core/time";
import { formatMeasuredMinutes } from "@/features/nights/sleepWording/format";
import { readSleepTimes } from "@/features/talk/agent/nights/sleepTimes";
import { DAY, findTimes, HALF_DAY } from "@/features/talk/agent/requests/clockTimes";

const LONGEST = 30;
const DAYS = ["大前天", "前天", "昨天", "今天", "明天", "后天", "大后天"];
const WEEKDAYS = "四五六日一二三";
const ASKS_DATE =
  /^(大前天|前天|昨天|今天|明天|后天|大后天|今儿)?是?(?:几月几?|几?月)?(?:几[号日]|(?:星期|周|礼拜)几)$/;

function tellDate(words: string): string | null {
  const asked = ASKS_DATE.exec(words);
  if (!asked) return null;
  const day = asked[1]?.replace("今儿", "今天") ?? "今天";
  const date = rollCivilDays(localClock().date, DAYS.indexOf(day) - DAYS.indexOf("今天"));
  const [, month, dayOfMonth] = date.split("-").map(Number);
  return `${day}是${month}月${dayOfMonth}号，星期${WEEKDAYS[civilDayNumber(date) % 7]}。`;
}

const HOW_LONG = "(?:几个?|多少个?|多)(?:小时|钟头|久|长时间|长)";
const ASKS_LENGTH = new RegExp(`(?:是|有|一共|睡了?|能睡)${HOW_LONG}$`);
const ASKS_HOURS_LEFT = new RegExp(`还[能可][以够]?睡${HOW_LONG}`);

const minutesOf = (clock: string): number => {
  const [hours = 0, minutes = 0] = clock.split(":").map(Number);
  return hours * 60 + minutes;
};

/** "It's three already": the time that it is, not the one to get up at. */
const IS_NOW = /^(?:多|[来几]分)?了/;

function tellHoursLeft(text: string): string {
  const [time, other] = findTimes(text).filter(({ after }) => !IS_NOW.test(after));
  if (!time || other) return "看你几点起。像「六点半起，还能睡多久」这样问，我就算得出来。";
  const { hour, minute } = localClock();
  const day = time.isExact ? DAY : HALF_DAY;
  const left = (time.minutes - hour * 60 - minute + 2 * DAY) % day;
  return `到 ${clockText(Date.now() + left * MINUTE_MS)} 还有 ${formatMeasuredMinutes(left)}。算过就放下吧。`;
}

function tellLength(text: string): string | null {
  if (findTimes(text).length !== 2) return null;
  const { bedtime, wakeTime } = readSleepTimes(text);
  if (!bedtime || !wakeTime) return null;
  return `${bedtime} 到 ${wakeTime}，${formatMeasuredMinutes((minutesOf(wakeTime) - minutesOf(bedtime) + DAY) % DAY)}。`;
}

/** What is asked of Velmo herself, and what is true of her while nothing answers but the phone. */
const OF_HERSELF: readonly (readonly [asks: RegExp, answer: string])[] = [
  [
    /^你(?:到底|究竟)?是不?是?个?(?:真人|活人|人(?=[吗么不]?$)|机器人?|人工智能|ai|程序)(?:还是.{1,4})?[吗么不没]?$/,
    "不是真人，是 AI。这会儿连不上网络那头，说的都是先写好的话。",
  ],
  [
    /^(?!.*我(?:可以|应该|[要该能])+把)(?=.*[你谁])(?=.*(?:[吗么没不]$|会不会|有没有|是不是|能不能)).*(?:我说的|我讲的|我的话|聊天|对话|这些|秘密).{0,6}(?:发|告诉|说|传|讲|泄露|透露|卖)给?(?:别人|其他人|人家|出去|公司)|谁.{0,3}(?:能|会)看到?我(?:说|写|讲)的/,
    "要我好好回话，你写的字得经Velmo的服务器交给大语言模型。还有谁会经手，「隐私政策」里列着。",
  ],
  [
    /^(?:我的?)(?:数据|记录|聊天|聊天记录|对话|信息|隐私|梦)(?:都|会|是|被)*(?:存|保存|放|传)(?:在|到)?(?:了)?(?:哪|什么地方|手机|云)/,
    "这部手机里有一份。资料和梦这些，连着网时会在我们的服务器上也留一份；睡眠、对话和记忆，你同意了云端同步才上去。",
  ],
  [
    /[你您侬恁](?:到底|究竟)?长(?:[得的])?(?:啥|什么|嘛|么子?|个?甚|咋|怎么?|哪能)样|(?<!不)[你您侬恁]还?有一?张脸/,
    "白白的圆脸，两只尖耳朵，有点像猫。眼睛大，夜里上班用的。",
  ],
  // Who has only ever had a telephone looks for a way to hang up.
  [
    /(?:^|这个?(?:东西|玩意儿?)?|[你您侬])(?:[要该是])?(?:怎么|咋|哪能|点样?)(?:才能)?(?:关|挂|退出)(?:$|[掉断了的呢呀啊来侬你是按以])/,
    "不用关，放下手机就行。要是正放着声音，说一声「停」。",
  ],
];

/** What the phone can answer for itself, without the AI: the date, a sum of hours, and plain words about Velmo. */
export function answerOfPhone(message: string): string | null {
  const text = plainText(message).trim().toLowerCase();
  if (text.length > LONGEST) return null;
  const words = text.replace(/[\s，,。.！!？?~]+/g, "").replace(/[啊呀呢吧呗嘛了]+$/, "");
  if (ASKS_HOURS_LEFT.test(words)) return tellHoursLeft(text);
  const [, answer] = OF_HERSELF.find(([asks]) => asks.test(words)) ?? [];
  return tellDate(words) ?? (ASKS_LENGTH.test(words) ? tellLength(text) : null) ?? answer ?? null;
}
