/*
 * Renders the card on which a user takes an ECG and looks at earlier ones. The panel keeps no ECG
 * state itself: it creates one ecg object, subscribes to it and hands the state down to the views.
 * Presses go back as calls to that object, whose changes bring the next render. Effects keep it
 * open while the panel is mounted, refresh the records when the band becomes free, and bring the
 * card or a new report into view.
 */
import {
  type ComponentRef,
  useContext,
  useEffect,
  useEffectEvent,
  useRef,
  useState,
  useSyncExternalStore,
} from "react";
import { StyleSheet, View } from "react-native";
import { MINUTE_MS } from "@/core/time";
import { BringToTopContext } from "@/features/nights/deviceKit/bringToTop";
import PrivacyConsentSheet from "@/features/user/consent/PrivacyConsentSheet";
import type { EcgHand } from "@/platform/healthwearModule.types";
import { AppText, Button, Colors, choiceState, h5Styles, Pressable, Spacing, Typography } from "@/ui";
import { HEALTHWEAR_BAND } from "../kinds";
import { EcgHistory } from "./EcgHistory";
import { EcgLiveView } from "./EcgLiveView";
import { EcgReportBox } from "./EcgReportBox";
import { EcgTrace } from "./EcgTrace";
import { createEcg, type Ecg } from "./ecg";
import type { EcgState } from "./ecgState";
import { TEAL } from "./looks";

/**
 * The numbers are what choose sends to the band and what is stored with the session as handSide.
 */
const HANDS: readonly { hand: EcgHand; label: string }[] = [
  { hand: 0, label: "左手" },
  { hand: 1, label: "右手" },
];

/**
 * The stage goes before the report, so an older report never labels a run in progress. With a
 * newest session that ended at 20:01:00, a report measured at 20:00:10 is later than 20:00:00 and
 * counts as the latest, while one from 18:31 is history. Without sessions the limit is negative,
 * so a dated report counts as the latest. This relies on sessions[0] being the newest.
 */
function badgeOf({ stage, report, sessions }: EcgState): string {
  if (stage === "starting" || stage === "measuring") return "正在测量";
  if (stage !== "idle") return "生成报告中";
  if (!report) return "待测量";
  // The band's clock differs a little.
  return report.measuredAt > (sessions[0]?.endedAt ?? 0) - MINUTE_MS ? "最近一次报告" : "历史报告";
}

function Header({ state }: { state: EcgState }) {
  return (
    <View style={styles.header}>
      <View style={h5Styles.hubTexts}>
        <AppText style={h5Styles.eyebrow}>Velmo智能手环</AppText>
        <AppText role="heading" style={h5Styles.cardTitle}>
          心电图 ECG
        </AppText>
      </View>
      <View style={styles.badge}>
        <View style={[styles.dot, state.stage !== "idle" && styles.lit]} />
        <AppText style={styles.quiet}>{badgeOf(state)}</AppText>
      </View>
    </View>
  );
}

/** How to hold still, and how it went the last time. */
function Preparation({ ecg, state, syncBusy }: { ecg: Ecg; state: EcgState; syncBusy: boolean }) {
  const { stage, hand: chosen, heartRate, status } = state;
  // This view also shows during "saving", so the hand buttons need their own check for "idle". The
  // ternary on heartRate yields null for 0: a bare 0 outside a text element is an error in React
  // Native.
  return (
    <>
      <AppText style={styles.text}>选择佩戴手腕，保持手环贴合皮肤，用另一手轻触侧面金属电极并静止 60 秒。</AppText>
      <View style={styles.row}>
        {HANDS.map(({ hand, label }) => (
          <Pressable
            key={hand}
            role="button"
            {...choiceState(hand === chosen)}
            disabled={stage !== "idle"}
            onPress={() => ecg.choose(hand)}
            style={[h5Styles.chip, styles.half, hand === chosen && styles.chosen]}
          >
            <AppText style={[h5Styles.chipLabel, hand === chosen && styles.accent]}>{label}</AppText>
          </Pressable>
        ))}
      </View>
      <View style={styles.row}>
        <View style={h5Styles.hubTexts}>
          <AppText style={styles.quiet}>测量状态</AppText>
          <AppText style={styles.text}>{status || "点击下方开始测量"}</AppText>
        </View>
        {heartRate ? (
          <View>
            <AppText style={styles.quiet}>心率</AppText>
            <AppText style={styles.text}>{`${heartRate} bpm`}</AppText>
          </View>
        ) : null}
      </View>
      {syncBusy ? <AppText style={styles.quiet}>全量同步进行中，同步完成后可开始测量</AppText> : null}
    </>
  );
}

interface Props {
  connected: boolean;
  /** The page has the band read something. */
  syncBusy?: boolean;
  focused?: boolean;
  adapterId?: string;
  /**
   * Without an id, refresh still lists the band's records but restores no waves from them, and a
   * new session is stored under "unknown".
   */
  deviceId?: string;
}

/** Takes an ECG with the band, and shows those that were taken. */
export function HealthWearEcgPanel(props: Props) {
  const { connected, syncBusy = false, focused = false, adapterId = HEALTHWEAR_BAND, deviceId = "" } = props;
  // createEcg is passed, not called, so React runs it for the first render only and the object
  // stays the same for the life of the panel.
  const [ecg] = useState(createEcg);
  const state = useSyncExternalStore(ecg.subscribe, ecg.get, ecg.get);
  // As an effect event it uses the latest context function without being a dependency. Otherwise a
  // new function from the context would move the page again.
  const bringToTop = useEffectEvent(useContext(BringToTopContext));
  const card = useRef<ComponentRef<typeof View>>(null);
  const reportPlace = useRef<ComponentRef<typeof View>>(null);
  const { stage, report } = state;
  // "saving" is left out: the report arrives in the same change as that stage, and the live view
  // then gives way to it.
  const isRunning = stage === "starting" || stage === "measuring" || stage === "stopping";
  const isBandBusy = !connected || syncBusy;

  // open answers its own release, which React calls on unmount. That ends a run in progress and
  // also answers a pending consent question, so that the run doesn't wait forever.
  useEffect(() => ecg.open(), [ecg]);
  useEffect(() => {
    // Runs on mount, on a change of device and each time the band becomes free again. refresh
    // itself does nothing during a run.
    if (!isBandBusy) void ecg.refresh({ adapterId, deviceId });
  }, [ecg, isBandBusy, adapterId, deviceId]);
  // The boolean stays true from "starting" through "stopping", so the page moves once for each
  // run, not at each stage.
  useEffect(() => {
    if (isRunning) bringToTop(card.current);
  }, [isRunning]);
  // Compares by identity: another report object moves the page even if its figures are the same.
  // The ref is already set here, since the view around the report is mounted in the same commit.
  useEffect(() => {
    if (report) bringToTop(reportPlace.current);
  }, [report]);

  // Stop also works during "starting", before the band has begun. Closing and completing the
  // consent sheet both call goOn, because the run only waits for the question to be over. What was
  // decided is looked up when the report is to be stored.
  return (
    <View ref={card}>
      <View style={[styles.card, focused && styles.focused]}>
        <Header state={state} />
        {isRunning ? <EcgLiveView state={state} /> : <Preparation ecg={ecg} state={state} syncBusy={syncBusy} />}
        {report ? (
          <View ref={reportPlace}>
            <EcgReportBox report={report} isStored={state.sessionId !== null} />
          </View>
        ) : null}
        <EcgTrace wave={ecg.wave} isLive={isRunning} hasReport={report !== null} />
        {isRunning ? (
          <Button label="停止" variant="danger" fullWidth loading={stage === "stopping"} onPress={ecg.stop} />
        ) : (
          <View style={styles.row}>
            <Button
              label="开始测量"
              disabled={isBandBusy || stage !== "idle"}
              onPress={() => void ecg.start({ adapterId, deviceId })}
              style={styles.half}
            />
            <Button
              label="历史记录"
              variant="secondary"
              loading={state.isListing}
              disabled={isBandBusy || stage !== "idle"}
              onPress={() => void ecg.list()}
              style={styles.half}
            />
          </View>
        )}
        <EcgHistory ecg={ecg} state={state} isBandBusy={isBandBusy} />
      </View>
      <PrivacyConsentSheet visible={state.isAsking} flow="device_bind" onClose={ecg.goOn} onComplete={ecg.goOn} />
    </View>
  );
}

/**
 * The margin of -10 offsets the padding of 8 and the border of 2, so the content keeps its place
 * at the sides. The border is always there, transparent until focused, so the frame shifts
 * nothing. Appending 22 to TEAL adds an alpha of about 13% and needs a six-digit hex colour.
 */
const styles = StyleSheet.create({
  /** Room for the frame that shows where the page has led. */
  card: {
    gap: Spacing.md,
    margin: -10,
    marginTop: 6,
    padding: 8,
    borderRadius: 20,
    borderWidth: 2,
    borderColor: "transparent",
  },
  focused: { borderColor: TEAL },
  header: { flexDirection: "row", flexWrap: "wrap", alignItems: "center", gap: Spacing.sm },
  badge: { flexDirection: "row", alignItems: "center", gap: Spacing.xs },
  dot: { width: 8, height: 8, borderRadius: 4, backgroundColor: Colors.text.muted },
  lit: { backgroundColor: TEAL },
  row: { flexDirection: "row", flexWrap: "wrap", alignItems: "center", gap: Spacing.md },
  half: { flexGrow: 1, flexBasis: "40%" },
  chosen: { borderColor: TEAL, backgroundColor: `${TEAL}22` },
  accent: { color: TEAL },
  text: { ...Typography.styles.body, color: Colors.text.primary },
  quiet: { ...Typography.styles.secondary, color: Colors.text.muted },
});
