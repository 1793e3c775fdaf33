/*
 * Lists the newest nights of the plan, either from night facts or from diary entries. Both kinds
 * are first brought into the same `Row` of title and lines, so that one piece of markup serves
 * them. `newest` sorts and cuts before the rows are made, and `Folded` then shows the first few. A
 * press hands the night's date to the caller.
 */
import { fmtMinutes } from "@/features/mind/cbti/copy/builders";
import { NIGHT_EXCLUSION_LABELS, nightFactSourceLabel } from "@/features/mind/cbti/store/nightFacts";
import type { CbtiDiaryEntry, CbtiNightFact } from "@/features/mind/cbti/types";
import { formatNightDateLabel } from "@/features/nights/sleep/nightDate";
import { AppText, Pressable } from "@/ui";
import { Folded } from "./Folded";
import { sectionStyles } from "./sectionStyles";

/**
 * Cuts the list before it is counted: with 30 nights the link offers 14, not 30.
 */
const MOST_SHOWN = 14;
const SHOWN_AT_FIRST = 4;
/**
 * Zero minutes is a real value and is written out; only a missing one becomes a dash.
 */
const minutes = (value: number | null | undefined) => (typeof value === "number" ? fmtMinutes(value) : "—");

interface Row {
  nightDate: string;
  title: string;
  lines: string[];
}

function diaryRow(entry: CbtiDiaryEntry): Row {
  const { nightDate, bedTime, wakeTime, solMin, wasoMin } = entry;
  // Each mark brings its own separator, so a night without marks ends cleanly after the waking
  // time.
  const marks = [entry.special && "特殊夜", entry.isRefused && "未计入计划"]
    .filter(Boolean)
    .map((mark) => ` · ${mark}`);
  return {
    nightDate,
    title: formatNightDateLabel(nightDate),
    lines: [
      `${bedTime ?? "—"} 上床 · ${wakeTime ?? "—"} 起床`,
      `入睡 ${minutes(solMin)} · 夜醒 ${minutes(wasoMin)}${marks.join("")}`,
    ],
  };
}

function factRow(fact: CbtiNightFact): Row {
  const { nightDate, reason, state, metrics } = fact;
  // Only the fallback: a reason with a known label is shown in its place, whatever the state. An
  // unknown reason falls back to this too.
  const verdict = state === "included" ? "本晚已纳入计划" : "正在确认";
  return {
    nightDate,
    title: `${formatNightDateLabel(nightDate)} · ${nightFactSourceLabel(fact)}`,
    lines: [
      NIGHT_EXCLUSION_LABELS[reason ?? ""] ?? verdict,
      ...(metrics ? [`在床 ${minutes(metrics.tibMin)} · 睡着 ${minutes(metrics.tstMin)}`] : []),
    ],
  };
}

/**
 * Copied first, because `sort` would reorder the caller's array. Dates are compared as text, and
 * the cut must follow the sorting or newer nights could be lost.
 */
const newest = <T extends { nightDate: string }>(nights: readonly T[]) =>
  [...nights].sort((a, b) => (a.nightDate < b.nightDate ? 1 : -1)).slice(0, MOST_SHOWN);

interface Props {
  diary: CbtiDiaryEntry[];
  /** Null where the diary alone counts. */
  facts: CbtiNightFact[] | null;
  onOpenDiary: (nightDate: string) => void;
}

export function NightList({ diary, facts, onOpenDiary }: Props) {
  // Null facts mean the diary; an empty array of facts does not fall back to it but leads to the
  // notice that records are being confirmed.
  const rows = facts ? newest(facts).map(factRow) : newest(diary).map(diaryRow);
  if (!rows.length) {
    return (
      <AppText style={sectionStyles.quiet}>
        {facts ? "正在确认睡眠记录，联网后可刷新查看。" : "还没有日记。每天早上花半分钟记一下昨晚就好。"}
      </AppText>
    );
  }
  return (
    <Folded
      shown={SHOWN_AT_FIRST}
      label={`看全部 ${rows.length} 晚`}
      rows={rows.map(({ nightDate, title, lines }) => (
        <Pressable
          key={nightDate}
          role="button"
          aria-label={[title, ...lines].join("，")}
          onPress={() => onOpenDiary(nightDate)}
          style={({ pressed }) => [sectionStyles.row, pressed && { opacity: 0.7 }]}
        >
          <AppText style={sectionStyles.text}>{title}</AppText>
          {lines.map((line) => (
            <AppText key={line} style={sectionStyles.quiet}>
              {line}
            </AppText>
          ))}
        </Pressable>
      ))}
    />
  );
}
