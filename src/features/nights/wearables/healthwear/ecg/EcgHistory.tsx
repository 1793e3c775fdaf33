/*
 * Lists the ECG sessions kept on the phone and the records kept on the band, each in a short
 * scrolling list that is left out when empty. All that is shown comes from `state`; a press only
 * calls `ecg`, with the id of a phone session or with the position of a band record. While a
 * recording runs, neither list can be pressed.
 */
import type { ReactNode } from "react";
import { ActivityIndicator, ScrollView, StyleSheet, View } from "react-native";
import { ecgSessionTitle } from "@/features/nights/health/ecgReport";
import type { EcgBandRecord } from "@/platform/healthwearModule.types";
import { AppText, Borders, Colors, choiceState, h5Styles, Pressable, Spacing, Typography } from "@/ui";
import type { Ecg } from "./ecg";
import type { EcgState } from "./ecgState";
import { TEAL } from "./looks";

/**
 * Three rows of the least height, 3 × 52; a longer list scrolls inside this room.
 */
const LONGEST = 156;

/**
 * Takes milliseconds since 1970 and gives the time in the phone's own zone.
 */
const timeOf = (at: number) => new Date(at).toLocaleString("zh-CN");

function List({ title, children }: { title: string; children: ReactNode }) {
  // `nestedScrollEnabled` lets the list scroll on Android even when the page around it scrolls as
  // well.
  return (
    <View>
      <AppText role="heading" style={h5Styles.hubTitle}>
        {title}
      </AppText>
      <ScrollView nestedScrollEnabled keyboardShouldPersistTaps="handled" style={styles.list}>
        {children}
      </ScrollView>
    </View>
  );
}

interface RowProps {
  title: string;
  caption?: string;
  isChosen?: boolean;
  isDisabled: boolean;
  onPress: () => void;
  children: ReactNode;
}

function Row({ title, caption, isChosen = false, isDisabled, onPress, children }: RowProps) {
  return (
    <Pressable
      role="button"
      {...choiceState(isChosen)}
      disabled={isDisabled}
      onPress={onPress}
      style={({ pressed }) => [styles.row, pressed && h5Styles.pressed, isDisabled && styles.dimmed]}
    >
      <View style={h5Styles.hubTexts}>
        <AppText style={[h5Styles.hubTitle, isChosen && styles.accent]}>{title}</AppText>
        {caption ? <AppText style={h5Styles.hubCaption}>{caption}</AppText> : null}
      </View>
      {children}
    </Pressable>
  );
}

/**
 * The position makes the key unique even for two records with the same start and number. It also
 * names a record without a start time, so index 0 becomes "#1", and it goes along because
 * `ecg.fetch` asks for it. A `collectSN` of 0 is still shown, as only `undefined` counts as none.
 */
const rowOf = ({ startTimeMs, collectSN }: EcgBandRecord, index: number) => ({
  key: `${startTimeMs} ${collectSN} ${index}`,
  title: startTimeMs ? timeOf(startTimeMs) : `记录 #${index + 1}`,
  number: collectSN === undefined ? "" : `SN ${collectSN}`,
  index,
});

interface Props {
  ecg: Ecg;
  state: EcgState;
  /** The band has something else to do. */
  isBandBusy: boolean;
}

/** What the phone and the band have kept. */
export function EcgHistory({ ecg, state, isBandBusy }: Props) {
  // `fetching` is the index of the band record being loaded, or null. Since 0 is a valid index, it
  // has to be compared with null and not tested for truth.
  const { stage, sessions, sessionId, bandRecords, fetching } = state;
  const isRunning = stage !== "idle";
  return (
    <>
      {sessions.length ? (
        <List title="本机历史（退出后可查看）">
          {sessions.map((session) => (
            <Row
              key={session.id}
              title={ecgSessionTitle(session)}
              caption={`${timeOf(session.endedAt)} · ${session.hasWaveform ? "含波形" : "仅结论"}`}
              isChosen={session.id === sessionId}
              isDisabled={isRunning}
              onPress={() => void ecg.show(session.id)}
            >
              <AppText style={[styles.quiet, styles.accent]}>查看</AppText>
            </Row>
          ))}
        </List>
      ) : null}
      {bandRecords.length ? (
        <List title="手环历史">
          {bandRecords.map(rowOf).map(({ key, title, number, index }) => (
            <Row
              key={key}
              title={title}
              isDisabled={isRunning || isBandBusy || fetching !== null}
              onPress={() => void ecg.fetch(index)}
            >
              {fetching === index ? (
                <ActivityIndicator size="small" color={TEAL} />
              ) : (
                <AppText style={styles.quiet}>{number}</AppText>
              )}
            </Row>
          ))}
        </List>
      ) : null}
    </>
  );
}

const styles = StyleSheet.create({
  list: { maxHeight: LONGEST },
  row: { ...Borders.dividerBottom, flexDirection: "row", alignItems: "center", gap: Spacing.md, minHeight: 52 },
  dimmed: { opacity: 0.45 },
  quiet: { ...Typography.styles.secondary, color: Colors.text.muted },
  accent: { color: TEAL },
});
