/*
 * Shows the report of one session with its recorded sounds below. `whyUnjudged` decides the form:
 * with a reason it is `PlainReport`, otherwise `ReportCard`. Beside the session it reads the night
 * that `useSleepConsumption` gives for the same date, for a note on another source, a breath
 * signal and the need for a doctor. The recordings are filtered by session, joined into stretches
 * and shown as rows, and `Silence` takes their place if there are none.
 */
import { useSyncExternalStore } from "react";
import { StyleSheet, View } from "react-native";
import { useSafeAreaInsets } from "react-native-safe-area-context";
import { clockText } from "@/core/time";
import { weekUntil } from "@/features/mind/insights/advice/figures";
import { getNightDateFromIso } from "@/features/nights/sleep/nightDate";
import { sleepNightToRecord } from "@/features/nights/sleep/sleepRecords";
import { useSleepConsumption } from "@/features/nights/sleep/useSleepConsumption";
import { sleepsFarTooLittle } from "@/features/nights/sleepSafety/farTooLittle";
import { tellBreathSignal } from "@/features/nights/sleepWording/breathSignal";
import { formatMeasuredMinutes } from "@/features/nights/sleepWording/format";
import {
  getRecordings,
  LEAST_COVERAGE,
  type SleepMonitorSession,
  type SleepRecording,
  subscribeRecordings,
} from "@/features/sound/sleepMonitor";
import {
  AppText,
  Button,
  Colors,
  EmptyState,
  H5Lead,
  H5SectionHeader,
  h5Styles,
  PageList,
  Spacing,
  settingsStyles,
  Typography,
} from "@/ui";
import { AdviceCard, ReportCard } from "./ReportCard";
import { tellOtherSource, type Unjudged, whyUnjudged } from "./reportTexts";
import { SoundRow } from "./SoundRow";
import { StageBar } from "./StageBar";
import { joinStretches } from "./soundStretches";
import { usePlayedSounds } from "./usePlayedSounds";

/** Only what was measured, where nothing more can be said. */
function PlainReport({ session, lead, reason, advice }: Unjudged & { session: SleepMonitorSession }) {
  // Without an end time the start stands in for it, so the page shows the same time twice rather
  // than an invalid one.
  const { startTime, endTime = startTime, durationMinutes } = session;
  const times = `${clockText(Date.parse(startTime))} – ${clockText(Date.parse(endTime))}`;
  return (
    <View style={styles.plain}>
      <View>
        <AppText style={h5Styles.kicker}>{times}</AppText>
        <H5Lead>{lead ?? `记录到 ${formatMeasuredMinutes(durationMinutes)}`}</H5Lead>
      </View>
      <AppText style={styles.text}>{reason}</AppText>
      {session.stages.length && !session.isStill ? <StageBar session={session} /> : null}
      {advice ? <AdviceCard session={session} advice={advice} /> : null}
    </View>
  );
}

function Silence({ session: { hasListened, kind, coverageRatio } }: { session: SleepMonitorSession }) {
  // The reasons for hearing nothing are asked before quiet is claimed: no listening, then too
  // little coverage. In both cases a sound may have been missed, so only the last return may call
  // the time quiet.
  if (!hasListened) {
    return <EmptyState title="这次没有录音" subtitle="允许Velmo使用麦克风后，会自动录制梦话和鼾声" />;
  }
  // A phone that holds the app still hears nothing either.
  if (coverageRatio < LEAST_COVERAGE) {
    return <EmptyState title="这次没有听全" subtitle="手机有一段时间没在记录，听到的部分没有梦话和鼾声" />;
  }
  // Only a night is spoken of as last night; another kind of session gets the words without a
  // time.
  const title = kind === "night" ? "Velmo昨晚很安静" : "很安静";
  return <EmptyState title={title} subtitle="没有录到梦话和鼾声" />;
}

interface Props {
  session: SleepMonitorSession;
  isShown: boolean;
  onAgain: () => void;
}

export function ReportView({ session, isShown, onAgain }: Props) {
  const insets = useSafeAreaInsets();
  // React compares snapshots with `Object.is`. Equal content gives equal text, so nothing
  // rerenders until the recordings change, whereas a fresh array as the snapshot would render
  // without end.
  const text = useSyncExternalStore(subscribeRecordings, recordingsText, recordingsText);
  const { playingId, press } = usePlayedSounds(isShown);
  const unjudged = whyUnjudged(session);
  // A session without an end is dated by its start.
  const { lastNight, analysisRecentNights } = useSleepConsumption(
    isShown,
    getNightDateFromIso(session.endTime ?? session.startTime),
  );
  // A nap is left out here and for the breath signal, since `lastNight` speaks of a night and not
  // of the nap on the page.
  const otherSource = session.kind === "nap" ? null : tellOtherSource(lastNight);
  // This one text feeds both the sentence above the report and `hasSignal`, so the card's words
  // and the page agree.
  const signal = lastNight && session.kind !== "nap" ? tellBreathSignal(sleepNightToRecord(lastNight)) : "";
  // Judged from recent nights up to the date of `lastNight`, not from this session alone; without
  // such a night it is false.
  const needsDoctor = lastNight !== null && sleepsFarTooLittle(weekUntil(analysisRecentNights, lastNight.nightDate));
  // Parsing makes new objects in each render, so a stretch can't be recognised by reference;
  // `playingId` is compared with its id instead.
  const recordings = (JSON.parse(text) as SleepRecording[]).filter(({ sessionId }) => sessionId === session.id);
  const rows = joinStretches(recordings).map((stretch) => (
    <SoundRow key={stretch.id} stretch={stretch} isPlaying={stretch.id === playingId} onPress={press} />
  ));
  // The list gets at least one row, as `Silence` fills an empty one. The button for a new session
  // is primary only where no advice card is shown, since that card brings a button of its own.
  return (
    <PageList
      contentContainerStyle={[settingsStyles.content, { paddingBottom: insets.bottom + Spacing["2xl"] }]}
      rows={rows.length ? rows : [<Silence key="silence" session={session} />]}
    >
      {otherSource ? <AppText style={styles.note}>{otherSource}</AppText> : null}
      {signal ? <AppText style={styles.signal}>{`昨晚${signal}。`}</AppText> : null}
      {unjudged ? (
        <PlainReport session={session} {...unjudged} />
      ) : (
        <ReportCard session={session} hasSignal={signal !== ""} needsDoctor={needsDoctor} />
      )}
      <Button
        label="开始新的监测"
        variant={unjudged && !unjudged.advice ? "primary" : "ghost"}
        onPress={onAgain}
        style={styles.again}
      />
      <H5SectionHeader title="Velmo听到的夜间声音" />
      {session.snoreMinutes > 0 ? (
        <AppText style={styles.note}>{`鼾声约 ${formatMeasuredMinutes(session.snoreMinutes)}`}</AppText>
      ) : null}
    </PageList>
  );
}

/**
 * May stand below its use, as the component runs only after the module has loaded.
 */
const recordingsText = () => JSON.stringify(getRecordings());

const { body } = Typography.fontFamily;
const styles = StyleSheet.create({
  plain: { gap: Spacing.md },
  text: { ...Typography.styles.body, fontFamily: body, color: Colors.text.secondary },
  signal: { ...Typography.styles.body, fontFamily: body, marginBottom: Spacing.md, color: Colors.text.primary },
  again: { marginTop: Spacing.lg },
  note: {
    ...Typography.styles.secondary,
    fontFamily: body,
    marginBottom: Spacing.sm,
    color: Colors.text.secondary,
  },
});
