/*
 * Shows a night that can no longer be edited, as plain rows. Device measurements come first when
 * the fact says a device recorded the night, then whatever the diary entry holds. Both sources are
 * turned into label and value pairs, and a pair without a value is left out when drawn.
 */
import { View } from "react-native";
import { fmtMinutes } from "@/features/mind/cbti/copy/builders";
import { SLEEPINESS_OPTIONS, SPECIAL_LABELS } from "@/features/mind/cbti/copy/options";
import { nightFactSourceLabel } from "@/features/mind/cbti/store/nightFacts";
import type { CbtiDiaryEntry, CbtiNightFact } from "@/features/mind/cbti/types";
import { ListRow } from "@/ui";
import { CbtiNotice, CbtiParagraph } from "../form/formControls";
import { LATE_ENTRY } from "./useDiaryForm";

/**
 * Tests the type rather than truthiness, so 0 minutes is still formatted and only a missing number
 * gives false.
 */
const minutes = (value: number | null | undefined) => typeof value === "number" && fmtMinutes(value);
/**
 * A falsy value means the row isn't drawn.
 */
type Row = [label: string, value: string | false | null | undefined];

/**
 * A `leaveCount` of 0 gives "0 次" and is shown; null gives false and is dropped.
 */
const diaryRows = (entry: CbtiDiaryEntry): Row[] => [
  ["上床", entry.bedTime],
  ["起床", entry.wakeTime],
  ["关灯后睡着", minutes(entry.solMin)],
  ["夜里醒着", minutes(entry.wasoMin)],
  ["早醒", minutes(entry.emaMin)],
  ["夜里起来", entry.leaveCount !== null && `${entry.leaveCount} 次`],
  ["白天困倦", SLEEPINESS_OPTIONS.find(({ value }) => value === entry.sleepiness)?.label],
  ["特殊的一晚", SPECIAL_LABELS[entry.special as keyof typeof SPECIAL_LABELS]],
];

const deviceRows = (fact: CbtiNightFact): Row[] => [
  ["记录来源", nightFactSourceLabel(fact)],
  ["在床", minutes(fact.metrics?.tibMin)],
  ["睡着", minutes(fact.metrics?.tstMin)],
];

/** A night too long ago to be written: what was recorded, to read. */
export function PastNight({ entry, fact }: { entry: CbtiDiaryEntry | null; fact: CbtiNightFact | undefined }) {
  // The labels serve as React keys below, so they must stay distinct across both lists.
  const rows = [...(fact?.mode === "device" ? deviceRows(fact) : []), ...(entry ? diaryRows(entry) : [])];
  return (
    <>
      <CbtiNotice>{LATE_ENTRY}</CbtiNotice>
      <View style={{ marginTop: 12 }}>
        {rows.length ? null : <CbtiParagraph muted>这晚没有记录。</CbtiParagraph>}
        {entry?.isRefused ? <CbtiParagraph muted>这晚没有计入计划。</CbtiParagraph> : null}
        {rows.map(([label, value]) => (value ? <ListRow key={label} label={label} value={value} /> : null))}
      </View>
    </>
  );
}
