/*
 * Asks the morning questions for one night and stores the answers. The outer component picks the
 * night and gives the inner one a new key for each opening, so that all answers start over; the
 * inner one reports the first touch back up, which pins the night. Saving stores the check-in
 * first and the trial's answer second. The sheet closes itself only when both went well and the
 * answers still belong to who is here.
 */
import { type ReactNode, useDeferredValue, useState } from "react";
import { StyleSheet, View } from "react-native";
import { hearNote } from "@/core/noteEar";
import type { CheckInQuestion } from "@/features/nights/sleep/checkInAnswers";
import {
  BEDTIME_OPTIONS,
  MOOD_OPTIONS,
  MORNING_TAG_OPTIONS,
  NAP_OPTIONS,
} from "@/features/nights/sleep/checkInOptions";
import { upsertSubjectiveCheckIn } from "@/features/nights/sleep/morningCheckIn";
import { formatNightDateLabel, getNightDateFromDate } from "@/features/nights/sleep/nightDate";
import type { BedtimeBucket, NightDate } from "@/features/nights/sleep/types";
import { useLastNightDate } from "@/features/nights/sleep/useLastNightDate";
import {
  getSleepInsightScope,
  isSleepInsightScopeCurrent,
  type SleepInsightScope,
} from "@/features/user/account/insightScope";
import { alert } from "@/platform/alert";
import {
  AppSheet,
  AppText,
  AppTextInput,
  Button,
  Colors,
  H5ChipGroup,
  h5Styles,
  Spacing,
  showToast,
  useLive,
} from "@/ui";
import { TrialQuestion } from "./TrialQuestion";
import { useTrialQuestion } from "./useTrialQuestion";

/**
 * The answers hold chip values as text, so the numbers become text here and are turned back with
 * Number when they are saved.
 */
const texts = (options: readonly { value: number; label: string }[]) =>
  options.map(({ value, label }) => ({ value: String(value), label }));
const MOODS = texts(MOOD_OPTIONS);
const NAPS = texts(NAP_OPTIONS);
const CAFFEINE = [
  { value: "no", label: "没有" },
  { value: "yes", label: "有喝" },
] as const;
const TAGS = MORNING_TAG_OPTIONS.map((value) => ({ value, label: value }));
const NOTE_LENGTH = 120;

/**
 * Mood and nap hold the option's number as text. Even an option of 0 would then be "0", which is
 * truthy and counts as an answer.
 */
interface Answers {
  mood: string;
  bedtime: BedtimeBucket | "";
  nap: string;
  caffeine: "yes" | "no" | "";
  /** The chosen tags; absent until one is touched. */
  tags?: string[];
  note: string;
}
const UNANSWERED: Answers = { mood: "", bedtime: "", nap: "", caffeine: "", note: "" };

interface Props {
  visible: boolean;
  onClose: () => void;
  /** Last night when absent. */
  nightDate?: NightDate;
}

/** Whether the answers still belong to who is here. A guest who gets his first session while he answers is the same. */
const mayTell = (scope: SleepInsightScope): boolean =>
  isSleepInsightScopeCurrent(scope) || /^(?:local|guest):/.test(scope.ownerKey);

interface QuestionProps {
  title: string;
  /** The question may be left out; the two that are needed stand out. */
  isOptional?: boolean;
  children: ReactNode;
}

const Question = ({ title, isOptional = false, children }: QuestionProps) => (
  <View style={styles.question}>
    <AppText role="heading" style={isOptional ? styles.optional : h5Styles.sectionTitle}>
      {title}
    </AppText>
    {children}
  </View>
);

interface Opening extends Props {
  lastNight: NightDate;
  onTouch: () => void;
}

function CheckIn({ visible, onClose, nightDate, lastNight, onTouch }: Opening) {
  // useState keeps its first value, so the night stays put when lastNight moves on under an open
  // sheet. Another night comes only with a new key from the parent.
  const [night] = useState(nightDate ?? lastNight);
  const [answers, setAnswers] = useState(UNANSWERED);
  const [isSaving, setSaving] = useState(false);
  // Who lies awake at three would take yesterday's night for the one he is in.
  const isOfToday = useLive(() => night === getNightDateFromDate());
  // With a night that was asked for, or one that is no longer today's, the words "last night" and
  // "yesterday" would be wrong. The title then names the date, and the questions speak of the day
  // before.
  const isDated = nightDate !== undefined || !isOfToday;
  const dayBefore = isDated ? "前一天" : "昨天";
  const trial = useTrialQuestion(night, visible);
  // The two questions that are needed show at once. All at a time, a phone of some years takes half as long again.
  const isWhole = useDeferredValue(true, false);
  const { mood, bedtime, nap, caffeine, tags, note } = answers;
  // Each change is laid over the current answers, not over those of the last render, so two quick
  // changes don't undo one another. The touch goes up as well, so that a new morning can't replace
  // the half-filled form.
  const answer = (part: Partial<Answers>) => {
    onTouch();
    setAnswers((current) => ({ ...current, ...part }));
  };
  // An answer to the trial's question pins the night just as the others do.
  const answerTrial: typeof trial.setAnswer = (response) => {
    onTouch();
    trial.setAnswer(response);
  };

  // The scope is taken before the first wait, so that it can be compared with whoever is here
  // afterwards. A check-in that fails becomes false and does not throw, so the trial's answer is
  // tried in either case.
  async function save() {
    const scope = getSleepInsightScope();
    if (!mood || !bedtime || !scope || isSaving) return;
    // Help comes before the thanks; the night is kept all the same.
    const isInDanger = hearNote(note);
    setSaving(true);
    // The satisfies clause makes the compiler refuse a question that is missing here. Optional
    // questions without an answer become undefined, which differs from a real "no": caffeine "no"
    // gives false, and a nap of "0" gives 0.
    const told = {
      mood: Number(mood),
      bedtimeBucket: bedtime,
      napMinutes: nap ? Number(nap) : undefined,
      caffeineAfter14: caffeine ? caffeine === "yes" : undefined,
      tags,
    } satisfies Record<CheckInQuestion, unknown>;
    const isSaved = await upsertSubjectiveCheckIn({
      ...told,
      nightDate: night,
      note: note.trim() || undefined,
    }).then(
      () => true,
      () => false,
    );
    const isAnswerSaved = await trial.save();
    setSaving(false);
    // The account may have changed during the two waits. The outcome then concerns someone else,
    // so nothing is said and the sheet is left as it is.
    if (!mayTell(scope)) return;
    // A failed check-in is told before a failed trial answer, and only one alert is shown. Both
    // returns leave the sheet open with its answers, so the button can be pressed again.
    if (!isSaved) return alert("暂时无法保存打卡", "请稍后重试。");
    if (!isAnswerSaved) return alert("暂时无法记录尝试", "睡眠打卡已经保存。请稍后再试一次。");
    if (!isInDanger) showToast("已点亮一格 · 去能量钱包领取梦能量");
    onClose();
  }

  return (
    <AppSheet
      visible={visible}
      onClose={onClose}
      title={isDated ? `${formatNightDateLabel(night)}睡眠打卡` : "昨夜睡得怎样？"}
      subtitle="约 30 秒 · 无设备也能写进睡眠日记"
      scrollable
      keyboardAvoiding
      footer={
        <Button
          label={isSaving ? "保存中…" : "完成晨间打卡"}
          fullWidth
          disabled={!mood || !bedtime || isSaving}
          onPress={() => void save()}
        />
      }
    >
      <Question title="整体感受">
        <H5ChipGroup wide options={MOODS} value={mood} onChange={(value) => answer({ mood: value })} />
      </Question>
      <Question title="大概几点睡的">
        <H5ChipGroup wide options={BEDTIME_OPTIONS} value={bedtime} onChange={(value) => answer({ bedtime: value })} />
      </Question>
      {isWhole ? (
        <>
          <Question title={`${dayBefore}午睡（可选）`} isOptional>
            <H5ChipGroup options={NAPS} value={nap} onChange={(value) => answer({ nap: value })} />
          </Question>
          <Question title={`${dayBefore} 14 点后咖啡因（可选）`} isOptional>
            <H5ChipGroup options={CAFFEINE} value={caffeine} onChange={(value) => answer({ caffeine: value })} />
          </Question>
          <Question title={`${isOfToday ? "今早" : "那天早上"}感觉（可多选）`} isOptional>
            <H5ChipGroup
              options={TAGS}
              value={tags ?? []}
              onChange={(tag) =>
                answer({ tags: tags?.includes(tag) ? tags.filter((held) => held !== tag) : [...(tags ?? []), tag] })
              }
            />
          </Question>
          <Question title="可选 · 一句话" isOptional>
            <AppTextInput
              aria-label="一句话"
              value={note}
              onChangeText={(text) => answer({ note: text })}
              placeholder="例如：脑子一直转、做了奇怪的梦…"
              maxLength={NOTE_LENGTH}
              multiline
              style={[h5Styles.field, h5Styles.longField]}
            />
          </Question>
          <TrialQuestion trial={{ ...trial, setAnswer: answerTrial }} />
        </>
      ) : null}
    </AppSheet>
  );
}

/**
 * How last night felt, in half a minute. Every opening starts empty, and so does a new morning that finds the sheet open as
 * it was; what was answered before it stays with its own night.
 */
export default function MorningCheckInSheet(props: Props) {
  const lastNight = useLastNightDate();
  const [opening, setOpening] = useState({ night: "", count: 0, isTouched: false });
  // A night that was asked for wins. Otherwise a touched sheet stays with the night it was opened
  // for, and an untouched one follows last night.
  const open = props.nightDate ?? (opening.isTouched ? opening.night : lastNight);
  const night = props.visible ? open : "";
  // Setting state while rendering makes React run this component again before its children, and
  // the second run finds the nights equal and stops. Opened on 8 June the count is 1; untouched
  // until 11 June, the night differs, the count becomes 2 and the form is new. Closing leaves the
  // count alone, so the form keeps its content while the sheet goes away; the next opening raises
  // it.
  if (opening.night !== night) setOpening({ night, count: opening.count + (night ? 1 : 0), isTouched: false });
  // Night and count stay as they are, so the key holds and the touch that pins the night doesn't
  // wipe the answer that caused it.
  const touch = () => setOpening((current) => ({ ...current, isTouched: true }));
  return <CheckIn key={opening.count} {...props} lastNight={lastNight} onTouch={touch} />;
}

const styles = StyleSheet.create({
  question: { gap: Spacing.sm, marginTop: Spacing.lg },
  optional: { ...h5Styles.hubTitle, color: Colors.text.secondary },
});
