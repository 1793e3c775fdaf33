/*
 * Chooses which page fills the modal: the running night first, then the pause if the last report
 * is due but its night is still on, then the report, and otherwise the start page. The monitoring
 * state and the last session come in through hooks, while the user's choices are kept here by the
 * end time of a session. `handleStart` checks consent before it starts, and completing the consent
 * sheet takes the start up again.
 */
import { useEffect, useState } from "react";
import { View } from "react-native";
import { useSafeAreaInsets } from "react-native-safe-area-context";
import { startSleepMonitoring } from "@/features/sound/sleepMonitor";
import { getPlayerState } from "@/features/sound/sound";
import { loadPrivacyConsent } from "@/features/user/consent/consentStore";
import { canUseMicrophoneSnore, canUseSleepMonitoring } from "@/features/user/consent/gates";
import PrivacyConsentSheet from "@/features/user/consent/PrivacyConsentSheet";
import { alert } from "@/platform/alert";
import { AppModal, H5SecondaryHeader, type PageProps, settingsStyles, showToast } from "@/ui";
import { NightView, NO_ROOM, PauseView } from "./NightView";
import { ReportView } from "./ReportView";
import { isNightStillOn } from "./reportTexts";
import { StartView } from "./StartView";
import { isReportDue, useLastSession, useMinute, useMonitoringState } from "./useMonitor";

const TITLE = "睡眠监测";

/** The phone beside the pillow: begun in the evening, dark at night, a report in the morning. */
export default function SleepMonitorScreen({ visible, onClose }: PageProps<"sleepMonitor">) {
  const insets = useSafeAreaInsets();
  const state = useMonitoringState();
  const last = useLastSession();
  const now = useMinute(visible);
  const [isStarting, setStarting] = useState(false);
  /** What follows when the user has chosen what may be recorded. */
  const [asking, setAsking] = useState<"sleep_start" | "choice" | null>(null);
  /** The end of the report that was put away: a night that goes on ends again, and is another report. */
  const [putAway, setPutAway] = useState<string | undefined>();
  /** The end of the report that is wanted before the morning. */
  const [wanted, setWanted] = useState<string | undefined>();

  // Runs on mount and when `isSaved` changes, so the user is told once per failure and not in
  // every render.
  useEffect(() => {
    if (!state.isSaved) alert(NO_ROOM, "清理出一些空间，Velmo 会接着存。", [{ text: "知道了" }]);
  }, [state.isSaved]);

  async function start() {
    setStarting(true);
    const hasStarted = await startSleepMonitoring();
    setStarting(false);
    if (!hasStarted) alert("需要权限", "请允许访问加速度计以进行睡眠监测", [{ text: "知道了" }]);
  }

  async function handleStart() {
    // Comes first because the two gates below answer at once, from consent that has to be loaded
    // by then.
    await loadPrivacyConsent();
    if (!canUseSleepMonitoring()) return setAsking("sleep_start");
    // Told before the start, and only if there is both a scene to pause and consent to record.
    if (getPlayerState().currentSceneId && canUseMicrophoneSnore()) showToast("鼾声录制将开启，背景音律会暂停");
    await start();
  }

  function handleConsentComplete() {
    // `asking` keeps this render's value after the reset, so the next line can still tell a start
    // from a mere choice, which ends here.
    setAsking(null);
    if (asking === "sleep_start") void start();
  }

  const report = last && last.endTime !== putAway && isReportDue(last, now) ? last : null;
  // Asking for the report stores its end time in `wanted` and so lifts the pause. If the night
  // goes on and ends later, the new end time no longer matches and a pause can come again.
  const isPaused = report !== null && report.endTime !== wanted && isNightStillOn(report, now);

  // Called as a function, not rendered as a component: a component defined in here would be a new
  // type in each render and lose the state of its pages. Monitoring is asked first, so an earlier
  // report can't cover a running night.
  function page() {
    if (state.isMonitoring) return <NightView state={state} now={now} onClose={onClose} />;
    if (isPaused) {
      return <PauseView now={now} onClose={onClose} onGoOn={handleStart} onReport={() => setWanted(report.endTime)} />;
    }
    // The key gives another report a fresh `ReportView`, without local state from the one before.
    return (
      <View style={[settingsStyles.page, { paddingTop: insets.top }]}>
        <H5SecondaryHeader eyebrow="睡眠工具" title={TITLE} onBack={onClose} />
        {report ? (
          <ReportView
            key={report.endTime}
            session={report}
            isShown={visible}
            onAgain={() => setPutAway(report.endTime)}
          />
        ) : (
          <StartView isStarting={isStarting} onStart={handleStart} onChoose={() => setAsking("choice")} />
        )}
      </View>
    );
  }
  return (
    <AppModal visible={visible} animationType="slide" onRequestClose={onClose} aria-label={TITLE}>
      {page()}
      <PrivacyConsentSheet
        visible={asking !== null}
        flow="sleep_start"
        onClose={() => setAsking(null)}
        onComplete={handleConsentComplete}
      />
    </AppModal>
  );
}
