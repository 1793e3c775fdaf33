/*
 * Shows the page of a running night and the page of a break in it, both inside `NightFrame`.
 * `NightView` makes its lines from the monitoring state on each render; its button stops the
 * monitoring, then asks whether the night was stored and alerts if it wasn't. `PauseView` only
 * hands its choices back to the caller.
 */
import { useEffect, useState } from "react";
import { isNightSaved, type MonitoringState, showNightPage, stopSleepMonitoring } from "@/features/sound/sleepMonitor";
import { useSoundPlayerPart } from "@/features/sound/sound/useSoundPlayerState";
import { NightButton } from "@/features/talk/cbti/NightButton";
import { alert } from "@/platform/alert";
import { useScreenShown } from "@/ui";
import { NightFrame } from "./NightFrame";

function elapsedText(minutes: number): string {
  // Rounding comes before the split, so the minutes can't read 60: 119.6 becomes 120 and gives 2
  // hours 0 minutes.
  const whole = Math.round(minutes);
  return `${Math.floor(whole / 60)}小时${whole % 60}分钟`;
}

/** What the microphone does, not what it is allowed to do. */
function recordingText(isRecording: boolean, hasMusic: boolean): string {
  // Without recording the music makes no difference, so that case returns first.
  if (!isRecording) return "只记录动作，没有录音";
  return hasMusic ? "鼾声录制中，背景音律已暂停" : "鼾声录制中";
}

export const NO_ROOM = "手机空间满了，这一晚存不下来";
const NOT_SAVED = "手机空间可能不够。请先别关掉 Velmo，清理一些空间再回来，它会再存一次。";

interface Props {
  state: MonitoringState;
  now: number;
  onClose: () => void;
}

/** The page while the phone watches. */
export function NightView({ state, now, onClose }: Props) {
  const [isEnding, setEnding] = useState(false);
  const { hasMusic } = useSoundPlayerPart(({ currentSceneId }) => ({ hasMusic: currentSceneId !== null }));
  const isShown = useScreenShown();
  // The result goes back to React, so a function returned by `showNightPage` runs as cleanup when
  // the screen is hidden or the page unmounts.
  useEffect(() => (isShown ? showNightPage() : undefined), [isShown]);
  async function end() {
    // Once `isEnding` has been rendered, further presses do nothing until the stop and the check
    // after it are done.
    if (isEnding) return;
    setEnding(true);
    await stopSleepMonitoring();
    if (!(await isNightSaved())) alert("这次记录还没存下", NOT_SAVED);
    setEnding(false);
  }
  const lines = [
    `${elapsedText(state.elapsedMinutes)} · ${recordingText(state.isRecording, hasMusic)}`,
    "将手机放在枕边，保持屏幕朝下，Velmo会一直在",
    ...(state.isSaved ? [] : [NO_ROOM]),
    "请不要锁屏，锁屏后就记录不到了",
  ];
  return (
    <NightFrame now={now} title="Velmo正在守护你的梦境" lines={lines} onClose={onClose}>
      <NightButton label={isEnding ? "正在保存这一晚…" : "结束监测，查看报告"} isLarge onPress={end} />
    </NightFrame>
  );
}

interface PauseProps {
  now: number;
  onClose: () => void;
  onGoOn: () => void;
  onReport: () => void;
}

/** The page for who is up in the middle of the night: no figures now, and nothing bright. */
export const PauseView = ({ now, onClose, onGoOn, onReport }: PauseProps) => (
  <NightFrame now={now} title="夜还没过完" lines={["回床后继续记录，会接在同一晚里，早上再一起看。"]} onClose={onClose}>
    <NightButton label="继续今晚的监测" isLarge onPress={onGoOn} />
    <NightButton label="不睡了，看报告" isQuiet onPress={onReport} />
  </NightFrame>
);
