import { rollCivilDays } from "@/core/time";
import { hasNightDevice } from "@/features/nights/devices/userDevices";
import { buildConsumptionSleepState } from "@/features/nights/sleep/consumptionState";
import { getLastNightDate, getTonightDate } from "@/features/nights/sleep/lastNight";
import type { AnalysisNightState } from "@/features/nights/sleep/nightAnalysis";
import { formatNightDateLabel } from "@/features/nights/sleep/nightDate";
import { currentNights } from "@/features/nights/sleep/nightStore";
import type { NightDate } from "@/features/nights/sleep/types";
import { isNightWatched } from "@/features/user/notifications/nightWatch";
import type { AgentPayload, AgentToolArgs, ToolAnswer } from "../agentTypes";
import { problem } from "./nightTables";
import { MOST_NIGHTS } from "./sleepPeriod";

/** What is said, what the card says, and what helps. */
export type Trouble = [summary: string, message: string, suggest: string];

/** Lists call a night by its morning, people by its evening: "12月7日晚到8日早" leaves no doubt. */
export function nightOf(nightDate: NightDate): string {
  if (nightDate === getLastNightDate()) return "昨夜";
  const [evening, morning] = [rollCivilDays(nightDate, -1), nightDate].map(formatNightDateLabel);
  const isSameMonth = nightDate.slice(8) !== "01";
  return `${evening}晚到${isSameMonth ? morning?.replace(/^.*月/, "") : morning}早`;
}

/** To whoever says that he didn't sleep in a night that was measured. */
export const LAY_STILL = "躺着没动，设备也可能当成睡着";

/** To whoever asks whether the figures can be trusted, or knows better. */
export const HOW_SURE = `睡没睡着，设备是按动作、心跳这些估的：${LAY_STILL}，深睡浅睡更只是个大概。你觉得不一样，以你说的为准。`;

/** The night in progress: whom nothing watches, he isn't told to ask again tomorrow. */
function tellTonight(): Trouble {
  const isWatched = hasNightDevice() || isNightWatched();
  const then = isWatched ? "明早再来问我。" : "不过没有东西在记。想让手机记，说「开始睡眠监测」。";
  return [`这一晚还没过完，${then}`, "这一晚还没过完", "想看昨晚，说「昨晚怎么样」"];
}

/** A night of which nothing can be told; `state` is what is known of it. */
export function tellUnknownNight(nightDate: NightDate, state: AnalysisNightState = "missing"): Trouble {
  const name = nightOf(nightDate);
  if (nightDate === getTonightDate()) return tellTonight();
  if (nightDate > getLastNightDate()) return [`${name}还没到呢。`, "那一晚还没到", "想看昨晚，说「昨晚怎么样」"];
  const message = `${name}没有记录`;
  if (state === "fragment")
    return [`${name}只记到一半，睡得怎样我就不猜了。`, message, "说「最近7天怎么样」看看前后几晚"];
  const [first] = buildConsumptionSleepState().allRecords;
  if (!first) return [`${message}，别的晚上也还没有。`, message, "戴上设备睡一晚，或者早上打个卡"];
  const isBeforeAll = nightDate < first.nightDate;
  const since = isBeforeAll ? `我这儿最早的一晚是${nightOf(first.nightDate)}。` : "";
  return [`${message}。${since}`, message, "说「最近7天怎么样」看看有记录的几晚"];
}

/** Stretches of nights of which none is known; where all that are known came later, since when there are any. */
export function tellNoNights(name: string, endDate?: NightDate): Trouble {
  const { allRecords } = buildConsumptionSleepState();
  const [first] = allRecords;
  const isBeforeAll = first !== undefined && endDate !== undefined && endDate < first.nightDate;
  const kept = currentNights().length < MOST_NIGHTS ? "" : `，只留最近 ${MOST_NIGHTS} 晚`;
  return [
    `${name}没有可用的睡眠记录。${isBeforeAll ? `我这儿最早的一晚是${nightOf(first.nightDate)}${kept}。` : ""}`,
    `${name}暂无可用记录`,
    isBeforeAll ? "说「最近一个月怎么样」看看近来的" : "先积累几晚监测数据，再来问我趋势",
  ];
}

/** Of a year of nights only the last ones are kept: their sum isn't the year's. */
export function tellSince({
  days,
  endDate = getLastNightDate(),
}: Pick<AgentToolArgs, "endDate"> & { days: number }): string {
  const { allRecords } = buildConsumptionSleepState();
  const [first] = allRecords;
  const isCut = first && currentNights().length >= MOST_NIGHTS && rollCivilDays(endDate, 1 - days) < first.nightDate;
  return isCut ? `更早的没有留，最早的一晚是${nightOf(first.nightDate)}。` : "";
}

const ASKS_WHEN = "要先知道是哪几天";
const ASKS_SINCE = "要先知道从哪天起";

/** What Velmo has asked before she can tell of a time that only the user knows. */
export function askedWhen(lastAnswer: AgentPayload | undefined): "time" | "since" | undefined {
  if (lastAnswer?.kind !== "error") return undefined;
  return lastAnswer.message === ASKS_WHEN ? "time" : lastAnswer.message === ASKS_SINCE ? "since" : undefined;
}

/** Asks which nights are meant, or says what can be compared. */
const UNCLEAR: Readonly<Record<NonNullable<AgentToolArgs["unclear"]>, Trouble>> = {
  time: ["那是哪天的事？说「上周三」，或者几号到几号，我就去翻。", ASKS_WHEN, "记不清也行，最近几晚都列得出来"],
  since: ["那是从哪天开始的？说「上周三」这样就行，我拿前后比一比。", ASKS_SINCE, "记不清也行，最近几晚都列得出来"],
  comparison: [
    "这样分开来比，我还不会。两段日子我能比，比如这周和上周。",
    "这几种日子没法分开比",
    "说「看看这周和上周的睡眠」，或者给我两个日子",
  ],
};
const DAYS = ["昨晚", "前天晚上", "最近7天"];

export const askWhatIsMeant = (unclear: NonNullable<AgentToolArgs["unclear"]>): ToolAnswer =>
  problem(...UNCLEAR[unclear], unclear === "time" ? DAYS : undefined);
