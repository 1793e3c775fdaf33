/*
 * Builds the night school's section: a switch for the always open door, a start from the first
 * episode, a circle through the episodes and a reset of tonight's class. The switch and the circle
 * move on from the settings they are given, so they need a fresh snapshot after each tap. Session
 * changes are confirmed with the night school's store before they are told, and the reset asks for
 * consent first.
 */
import { forcedNightSchoolEpisodeLabel, setNightSchoolDebugAlwaysOpen } from "@/features/play/nightSchool/preferences";
import {
  clearNightSchoolDebugSession,
  clearTonightNightSchoolSession,
  nightSchoolState,
  startNightSchoolDebugSession,
} from "@/features/play/nightSchool/store/state";
import { Bug, Eraser, FlaskConical, RefreshCw } from "@/ui/lineIcons";
import { agreesTo } from "../dataActions";
import { type DevSection, expectKept, nextOf, type Outcome, orFail } from "./table";

/**
 * Null stands for the automatic episode and closes the circle: after 7 comes null, and from null
 * (index 7) the next is (7 + 1) % 8 = 0, episode 1.
 */
const EPISODES: readonly (number | null)[] = [1, 2, 3, 4, 5, 6, 7, null];

async function handleStartNightSchoolFromEpisodeOne(): Promise<Outcome> {
  await startNightSchoolDebugSession({ episode: 1, enableAlwaysOpen: true });
  await expectKept(nightSchoolState);
  return ["已从第 1 集开始", "已锁定第 1 集、清除今晚完课与课稿缓存，并打开恒开门。返回首页进入课堂。"];
}

async function cycleForcedNightSchoolEpisode(current: number | null): Promise<Outcome> {
  const episode = nextOf(EPISODES, current);
  // Null is no episode to start, so it ends the debug session instead. A numbered one is started
  // with `resetTonight` false, unlike the start from episode 1, which leaves that option out.
  if (episode === null) await clearNightSchoolDebugSession();
  else await startNightSchoolDebugSession({ episode, resetTonight: false });
  const told = `已设为：${forcedNightSchoolEpisodeLabel(episode)}。返回首页进入课堂。`;
  return ["夜校调试", episode === null ? "已恢复自动集数（跟睡眠晚数）。" : told];
}

async function handleResetTonightNightSchool(): Promise<Outcome | undefined> {
  const question = {
    title: "重置今晚夜校",
    message: "清除今晚完课记录，可重新进入课堂（能量/任务不会回滚）。",
    action: "重置",
  };
  // Undefined makes the section say nothing after a refusal; the dialog has already been answered.
  if (!(await agreesTo(question))) return undefined;
  const hadClass = await clearTonightNightSchoolSession();
  await expectKept(nightSchoolState);
  // Nothing to clear is no failure: it gets its own words, after the same check of the store.
  return hadClass
    ? ["已重置", "今晚完课记录已清除，打开恒开门后返回首页进入课堂。"]
    : ["无需重置", "今晚尚无完课记录。"];
}

export const schoolSection: DevSection = {
  title: "夜校调试",
  rows: ({ isAlwaysOpen, episode }) => [
    {
      Icon: FlaskConical,
      title: "Velmo夜校恒开门",
      caption: "白天与结业后也可进入课堂",
      isOn: isAlwaysOpen,
      // `void` makes the result undefined, so a kept change opens no dialog and the moved switch
      // is the only sign. A false answer still rejects.
      act: async () => void orFail(await setNightSchoolDebugAlwaysOpen(!isAlwaysOpen)),
    },
    {
      Icon: RefreshCw,
      title: "从第一集开始",
      caption: "锁定第 1 集并清除完课与缓存",
      act: handleStartNightSchoolFromEpisodeOne,
    },
    {
      Icon: Bug,
      title: "切换集数",
      caption: `当前：${forcedNightSchoolEpisodeLabel(episode)} · 1→7→自动`,
      act: () => cycleForcedNightSchoolEpisode(episode),
    },
    {
      Icon: Eraser,
      title: "重置今晚夜校",
      caption: "清除今晚完课记录",
      destructive: true,
      act: handleResetTonightNightSchool,
    },
  ],
};
