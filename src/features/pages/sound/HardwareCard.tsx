/*
 * Shows the device that steers the sound, its live readings and a picker for choosing another.
 * Sensor data comes from the bridge hook and playback from the player store; small pure functions
 * turn the two into words, with "--" where there is nothing to tell. The candidate list belongs to
 * the parent: toggling the picker asks for a new list and hands it up through onCandidates, and it
 * returns as a prop.
 */
import { useState, useSyncExternalStore } from "react";
import { StyleSheet, View } from "react-native";
import {
  listQelHardwareCandidates,
  type PillowStatus,
  type QelHardwareCandidate,
  type SensorBridgeState,
  selectSoundHardware,
  useSensorBridge,
} from "@/features/sound/bridge";
import { getPlayerState, getSnoreMaskingBoost, subscribePlayerState } from "@/features/sound/sound";
import { AppText, Colors, choiceState, Pressable, Typography, useScreenShown, useStackedLayout } from "@/ui";
import { ArrowLeftRight, Check, Radio, Volume2 } from "@/ui/lineIcons";

/**
 * The Record type demands wording for each bridge state, so a state added to the union without a
 * text here fails to compile.
 */
const STATES: Readonly<Record<SensorBridgeState, string>> = {
  inducing: "伴眠诱导",
  sleeping: "熟睡守护",
  rescuing: "夜醒安抚",
  idle: "离床待命",
};

/** What the sound does for the sleeper is said only while one plays, and of a sensor that is silent nothing. */
function workOf(state: SensorBridgeState, status: PillowStatus | null, isSounding: boolean): string {
  // With a status at hand its connection decides. Without one, a state other than idle is the only
  // sign of a working sensor: null with "idle" gives "--", while null with "sleeping" goes on to
  // the next test.
  if (status ? !status.connected : state === "idle") return "--";
  // Sleeping is told even in silence, but inducing and rescuing need a sound that plays.
  // "inducing" without sound falls through and reads 在床待命.
  if (state === "sleeping" || (state !== "idle" && isSounding)) return STATES[state];
  // A state other than idle counts as lying in bed even when the status is null or says otherwise,
  // so 离床待命 is left for idle with an empty bed.
  return status?.inBed || state !== "idle" ? "在床待命" : STATES.idle;
}

/**
 * The bed is tested before the connection, so a status with inBed set reads as in bed whatever
 * connected says. A null status and a disconnected one that is out of bed both give 待连接.
 */
function placeOf(status: PillowStatus | null): string {
  if (status?.inBed) return status.moving ? "在床·体动" : "在床·平稳";
  return status?.connected ? "离床" : "待连接";
}

/**
 * A value counts only while somebody is in bed, and 0 is treated like a missing one: 62 in bed
 * gives "62 bpm", while 0, or 62 out of bed, gives "--".
 */
const rate = (isInBed: boolean | undefined, value: number | undefined, unit: string): string =>
  isInBed && value ? `${value} ${unit}` : "--";

function Reading({ label, value }: { label: string; value: string }) {
  const isWide = useStackedLayout();
  return (
    <View style={isWide ? styles.wideReading : styles.reading}>
      <AppText style={styles.label}>{label}</AppText>
      <AppText style={styles.value}>{value}</AppText>
    </View>
  );
}

interface PickerProps {
  candidates: readonly QelHardwareCandidate[];
  /**
   * Compared with the sn of each candidate; undefined marks no row.
   */
  chosenSn?: string;
  onPick: (candidate: QelHardwareCandidate) => void;
}

/**
 * The last four characters of sn are shown and spoken with the name, so that two devices with the
 * same deviceName can be told apart.
 */
const DevicePicker = ({ candidates, chosenSn, onPick }: PickerProps) => (
  <View style={styles.picker}>
    {candidates.map((candidate) => {
      const isChosen = candidate.sn === chosenSn;
      return (
        <Pressable
          key={candidate.sn}
          role="button"
          aria-label={`${candidate.deviceName}，${candidate.sn.slice(-4)}`}
          {...choiceState(isChosen)}
          onPress={() => onPick(candidate)}
          style={({ pressed }) => [styles.device, isChosen && styles.chosen, pressed && styles.pressed]}
        >
          <View style={styles.texts}>
            <AppText style={styles.value}>{candidate.deviceName}</AppText>
            <AppText style={styles.label}>{candidate.sn.slice(-4)}</AppText>
          </View>
          {isChosen ? <Check size={18} color={Colors.brand.primaryLight} /> : null}
        </Pressable>
      );
    })}
  </View>
);

/**
 * Both snapshots return plain booleans, so useSyncExternalStore renders again when the answer
 * flips and not at each change inside the player.
 */
const isSoundOn = (): boolean => getPlayerState().isPlaying;
const isMasking = (): boolean => getSnoreMaskingBoost() > 0;

/**
 * A level of 0 or undefined drops the bracket from the text, while 55 adds "(55dB)".
 */
function Snoring({ decibels }: { decibels?: number }) {
  // The boost has a getter of its own but is checked again when the player store notifies, so the
  // masking words follow that store's notices.
  const isMasked = useSyncExternalStore(subscribePlayerState, isMasking, isMasking);
  return (
    <View style={styles.snoring}>
      <Volume2 size={16} strokeWidth={1.7} color="#FFB84C" />
      <AppText style={styles.snoreText}>
        {`感知到鼾声 ${decibels ? `(${decibels}dB)` : ""}${isMasked ? " · 智能微调声场掩蔽中" : ""}`}
      </AppText>
    </View>
  );
}

interface Props {
  candidates: readonly QelHardwareCandidate[];
  /**
   * Receives each newly read list; the parent has to store it and pass it back, as no copy is kept
   * here.
   */
  onCandidates: (candidates: readonly QelHardwareCandidate[]) => void;
}

/** The bed or pillow that steers the sound, and what it feels now. */
export function HardwareCard({ candidates, onCandidates }: Props) {
  const { state, pillowStatus: status } = useSensorBridge(useScreenShown());
  const isSounding = useSyncExternalStore(subscribePlayerState, isSoundOn, isSoundOn);
  // Necessary but not sufficient for the picker, which also needs candidates. If a refresh returns
  // none, picker and toggle button both disappear while this flag stays true.
  const [isPicking, setPicking] = useState(false);

  function togglePicker() {
    // The picker opens at once with the list at hand, and the new list replaces it on arrival. The
    // request goes out on closing as well as on opening.
    setPicking(!isPicking);
    void listQelHardwareCandidates(true).then(onCandidates);
  }
  function pick({ sn, productKey, deviceName }: QelHardwareCandidate) {
    // The picker closes without waiting for the selection. The mark follows the sn in the bridge's
    // status, or the first candidate when there is no status, so it does not move by the press
    // alone.
    setPicking(false);
    void selectSoundHardware(sn, productKey, deviceName);
  }

  return (
    <View style={styles.card}>
      <View style={styles.head}>
        <Radio size={20} strokeWidth={1.7} color={status?.connected ? "#2ED1A2" : "#8E94A8"} />
        <AppText style={styles.name}>{status?.deviceName ?? candidates[0]?.deviceName ?? "暂无床垫或枕头"}</AppText>
        <View style={[styles.badge, status?.connected && styles.activeBadge]}>
          <AppText style={[styles.badgeText, status?.connected && styles.activeText]}>{placeOf(status)}</AppText>
        </View>
        {candidates.length ? (
          <Pressable
            role="button"
            aria-label="切换设备"
            aria-expanded={isPicking}
            onPress={togglePicker}
            style={({ pressed }) => [styles.switch, pressed && styles.pressed]}
          >
            <ArrowLeftRight size={18} strokeWidth={1.7} color={Colors.text.secondary} />
          </Pressable>
        ) : null}
      </View>
      {isPicking && candidates.length ? (
        <DevicePicker candidates={candidates} chosenSn={status?.sn ?? candidates[0]?.sn} onPick={pick} />
      ) : null}
      <View style={styles.readings}>
        <Reading label="实时心率" value={rate(status?.inBed, status?.heartRate, "bpm")} />
        <Reading label="呼吸节律" value={rate(status?.inBed, status?.breathRate, "rpm")} />
        <Reading label="感知状态" value={workOf(state, status, isSounding)} />
      </View>
      {status?.inBed && status.snoreActive ? <Snoring decibels={status.snoreDb} /> : null}
    </View>
  );
}

const { body, bodyMedium, bodySemibold } = Typography.fontFamily;
const styles = StyleSheet.create({
  card: { gap: 14 },
  head: { flexDirection: "row", flexWrap: "wrap", alignItems: "center", gap: 10, minHeight: 44 },
  name: {
    ...Typography.styles.rowTitle,
    flexGrow: 1,
    flexShrink: 1,
    fontFamily: bodySemibold,
    fontWeight: "600",
    color: Colors.text.primary,
  },
  badge: { paddingHorizontal: 10, paddingVertical: 4, borderRadius: 99, backgroundColor: Colors.bg.card3 },
  activeBadge: { backgroundColor: "rgba(46,209,162,0.14)" },
  badgeText: { ...Typography.styles.caption, fontFamily: bodyMedium, color: Colors.text.secondary },
  activeText: { color: "#63DDBA" },
  switch: { width: 44, height: 44, alignItems: "center", justifyContent: "center", marginRight: -8 },
  pressed: { opacity: 0.75 },
  picker: { gap: 8 },
  device: {
    minHeight: 56,
    flexDirection: "row",
    alignItems: "center",
    gap: 10,
    paddingHorizontal: 14,
    paddingVertical: 8,
    borderWidth: 1,
    borderColor: "transparent",
    borderRadius: 14,
    backgroundColor: Colors.bg.card2,
  },
  chosen: { borderColor: "rgba(108,123,255,0.4)", backgroundColor: Colors.brand.primaryGlow },
  texts: { flex: 1, gap: 2 },
  readings: { flexDirection: "row", flexWrap: "wrap", gap: 10 },
  reading: { flex: 1, gap: 4 },
  wideReading: { width: "100%", flexDirection: "row", justifyContent: "space-between", gap: 10 },
  label: { ...Typography.styles.caption, fontFamily: body, color: Colors.text.muted },
  value: { ...Typography.styles.secondaryAction, fontFamily: bodyMedium, color: Colors.text.primary },
  snoring: { flexDirection: "row", alignItems: "center", gap: 8 },
  snoreText: { ...Typography.styles.secondary, fontFamily: body, flexShrink: 1, color: "#FFB84C" },
});
