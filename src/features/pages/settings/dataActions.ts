/*
 * Maps each data action to a step: the words for its row while it works, an optional question, the
 * work itself and the words for a failure. Work that answers false instead of throwing goes
 * through orFail, so that failure reaches the caller as a rejection. The order is left to whoever
 * runs a step: await `ask`, pass its Question to agreesTo, and call `act` only on true.
 */
import { clearDreamDiary } from "@/features/mind/dreams/diary/clearDiary";
import { dreamDiary } from "@/features/mind/dreams/diary/diaryStore";
import { clearAllLocalHealthData, countHealthRecords } from "@/features/nights/health/healthData";
import { exportHealthData } from "@/features/nights/health/shareExport";
import {
  clearLocalSleepHistory,
  findCloudCopy,
  resumeSleepHistoryCloudSync,
} from "@/features/nights/sleep/historyClear";
import { clearAllLocalVoiceData } from "@/features/sound/voice/voiceCleanup";
import { clearToldDreams } from "@/features/talk/dreams/tellDream";
import { isApiEnabled } from "@/features/user/account/apiConfig";
import { alert } from "@/platform/alert";
import { askDreams, askHealth, askRestore, askSleepHistory, askVoice, type Question } from "./dataQuestions";

export type DataAction = "summary" | "package" | "dreams" | "history" | "restore" | "health" | "voice";

interface Step {
  /** What the step's row says meanwhile. */
  working: string;
  /**
   * Left out by the two exports, which delete nothing and may start at once.
   */
  ask?(): Promise<Question>;
  /** Does the step and says how it went; where it fails, `failure` is said. */
  act(): Promise<unknown>;
  failure: [title: string, message: string];
}

/**
 * `satisfies` checks the shape yet keeps `failure` a pair, so steps can spread this in and add
 * their own `ask` and `act`.
 */
const CLEARING = { working: "正在清空…", failure: ["清空失败", "请稍后重试。"] } satisfies Partial<Step>;

/**
 * The value of `act` is typed unknown and tells a caller nothing, so a false answer has to become
 * a throw.
 */
function orFail(isDone: boolean): void {
  if (!isDone) throw new Error("not done");
}

/**
 * Catches the error here to show its own message, so the step resolves even when the export
 * failed.
 */
async function share(includesWaves: boolean): Promise<void> {
  try {
    await exportHealthData(includesWaves);
  } catch (failure) {
    alert("导出失败", failure instanceof Error ? failure.message : String(failure));
  }
}
const exporting = (includesWaves: boolean): Step => ({
  working: "正在打包…",
  act: () => share(includesWaves),
  failure: ["导出失败", "请稍后重试。"],
});

export const DATA_STEPS: Readonly<Record<DataAction, Step>> = {
  summary: exporting(false),
  package: exporting(true),
  dreams: {
    ...CLEARING,
    ask: async () => askDreams((await dreamDiary.load()).length, isApiEnabled()),
    // The told dreams are cleared only after the diary was; if the second clearing answers false,
    // the step fails with the diary already empty.
    act: async () => orFail((await clearDreamDiary()) && (await clearToldDreams())),
  },
  history: {
    ...CLEARING,
    // The answer (whole, part or none) picks the ending of the question, which says what can still
    // be recovered.
    ask: async () => askSleepHistory(await findCloudCopy()),
    async act() {
      await clearLocalSleepHistory();
      alert("已清空", "本机睡眠档案已清空，新的睡眠记录仍可保存在本机。");
    },
  },
  restore: {
    working: "正在恢复…",
    ask: async () => askRestore,
    async act() {
      // A false answer gets its own advice here, while a throw is left to `failure`.
      if (!(await resumeSleepHistoryCloudSync())) alert("暂未恢复", "请确认已开启健康数据云同步，联网后重试。");
    },
    failure: ["暂未恢复", "请稍后重试。"],
  },
  health: {
    ...CLEARING,
    ask: async () => askHealth(await countHealthRecords()),
    async act() {
      orFail(await clearAllLocalHealthData());
      alert("已清空", "本机测量与心电图档案已删除");
    },
  },
  voice: {
    working: "正在清理…",
    ask: async () => askVoice,
    async act() {
      // One item that could not be deleted fails the whole step: with `failed` at 1 the success
      // dialog is skipped, though other items may be gone.
      orFail((await clearAllLocalVoiceData()).failed === 0);
      alert("已清理", "本机语音缓存与录音文件已删除");
    },
    failure: ["清理失败", "请稍后重试"],
  },
};

/** Answers whether the user agreed. */
export const agreesTo = ({ title, message, action, isDestructive = true }: Question) =>
  new Promise<boolean>((answer) => {
    // The promise settles only through one of the two buttons.
    alert(title, message, [
      { text: "取消", style: "cancel", onPress: () => answer(false) },
      { text: action, style: isDestructive ? "destructive" : undefined, onPress: () => answer(true) },
    ]);
  });
