import { NIGHT_SCHOOL_ENTRY_ENABLED } from "@/core/buildSettings";
import type { NotificationPrefs } from "@/features/user/notifications/prefs";
import type { PlanMode } from "@/features/user/planMode/planPolicy";
import type { KitIcon } from "@/ui";
import { AlarmClock, BookOpen, MoonStar, Sparkles, TrendingUp, UsersRound } from "@/ui/lineIcons";

export interface NotificationRow {
  /** All of them are switched together. */
  names: readonly (keyof NotificationPrefs)[];
  Icon: KitIcon;
  title: string;
  caption: string;
}

type Names = NotificationRow["names"];
const row = (names: Names[number] | Names, Icon: KitIcon, title: string, caption: string): NotificationRow => ({
  ...{ names: typeof names === "string" ? [names] : names, Icon, title, caption },
});

const DAILY = [
  row("morningStory", MoonStar, "晨起睡眠提醒", "7:30 · 昨夜故事可分享"),
  row("eveningRitual", AlarmClock, "睡前仪式提醒", "22:00 · 漂流瓶与树洞"),
  row("morningCheckIn", MoonStar, "晨间打卡提醒", "8:30 · 补充昨夜感受"),
  row("eveningReportNudge", AlarmClock, "睡前丰富报告", "21:30 · 去Velmo留一句"),
];
const REPORT = [
  row("reportChapter", BookOpen, "睡眠报告章节", "9:15 · 有数据时提醒看趋势"),
  row("experimentComplete", Sparkles, "实验完成小结", "实验结束 · 即时推送"),
  row("trendInflection", TrendingUp, "睡眠趋势拐点", "连续 3 晚同向变化"),
  row("portraitUnlock", Sparkles, "周肖像解锁", "5/7 晚成形 · 可分享时提醒"),
  row("gapRecall", BookOpen, "连载断档召回", "2 天未打卡 · 提醒续写"),
];
const CIRCLE = [row(["bottleEcho", "squadWeekly"], UsersRound, "zu回声与周报", "漂流瓶回声 · 睡眠小队周报")];
const SCHOOL = [
  row("nightSchoolOpen", BookOpen, "Velmo夜校开课", "20:00 · 3 分钟睡前小课"),
  row("nightSchoolProphecy", Sparkles, "Velmo预言揭晓", "8:35 · 看看昨晚准不准"),
];
const IN_PLAN = "记日记、睡前、结算、关怀 · 每天最多 3 条；夜间时段只保留离床提醒";
const AFTER_PLAN = "维持期每周一次 · 起床时间守住了吗";

/** The switches that the user sees, under their headings. */
export function notificationSections(level: PlanMode["level"]): { title: string; rows: readonly NotificationRow[] }[] {
  const plan = row("cbtiPlan", MoonStar, "计划提醒", level === "on" ? IN_PLAN : AFTER_PLAN);
  const merged = level === "on" ? "（计划期间部分合并进计划提醒）" : "";
  return [
    ...(level === "off" ? [] : [{ title: "6 周睡眠节律计划", rows: [plan] }]),
    { title: `每日节奏${merged}`, rows: DAILY },
    { title: `报告与连载${merged}`, rows: REPORT },
    NIGHT_SCHOOL_ENTRY_ENABLED
      ? { title: "社区与夜校", rows: [...CIRCLE, ...SCHOOL] }
      : { title: "社区", rows: CIRCLE },
  ];
}
