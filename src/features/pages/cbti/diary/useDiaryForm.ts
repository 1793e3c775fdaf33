/*
 * Holds the state of the diary sheet for one night and runs its loading, editing and saving. A key
 * made of plan scope, night and review mode names what is on screen, and late answers are applied
 * only while that key is still held. Opening a night builds the form from the saved entry or an
 * unsaved draft, then asks the server either for a guess or for the source of the night. Saving
 * checks the open questions and the timeline first, writes the entry, and only then sends the
 * prompt verdicts and reports back.
 */
import { useEffect, useRef, useState } from "react";
import { fetchCbtiNightFact, fetchCbtiNightPrefill } from "@/features/mind/cbti/api/cbtiClient";
import { hasNightFacts, morningFeedback } from "@/features/mind/cbti/copy/builders";
import { keepDiaryNights } from "@/features/mind/cbti/store/diaryNights";
import { expectedNightFact } from "@/features/mind/cbti/store/nightFacts";
import { type CbtiDiarySave, recordCbtiNightEvent, saveCbtiDiary } from "@/features/mind/cbti/store/outbox";
import { getCbtiPlanSync, getCbtiStateSync, getDiaryEntrySync } from "@/features/mind/cbti/store/planStore";
import type { CbtiDiaryInput, CbtiNightFact, CbtiNightPrefill } from "@/features/mind/cbti/types";
import { useCbtiState } from "@/features/mind/cbti/useCbtiState";
import { keepStreak } from "@/features/play/tasks";
import { getPerson } from "@/features/user/account/insightScope";
import { addCivilDays } from "@/features/user/planMode/planClock";
import { usePlanScope } from "../usePlanScope";
import {
  type DiaryField,
  type DiaryForm,
  diaryInputOf,
  formOf,
  openFields,
  timelineMessage,
  withPrefill,
} from "./diaryInput";

export type PromptVerdict = "accurate" | "woke_me" | "late";
export const LATE_ENTRY = "只能补记计划开始后的前 2 晚。";

/** Everything about the night on screen; another night, or another plan, begins anew. */
interface Opened {
  key: string;
  form: DiaryForm;
  /**
   * Fields the user has answered; withPrefill leaves these alone. Repeats do no harm, as only
   * membership and length are read.
   */
  touched: DiaryField[];
  /** When the entry that it begins with was saved. */
  writtenAt: string | undefined;
  prefill: CbtiNightPrefill | null;
  verdicts: Readonly<Record<string, PromptVerdict>>;
  /**
   * Null until the source of the night is known, which in review mode holds back saving.
   */
  fact: CbtiNightFact | null;
  error: string | null;
  isSaving: boolean;
}

/** What was half written when the sheet was put away. */
let unsaved: Opened | null = null;

function openNight(key: string, nightDate: string): Opened {
  const entry = getDiaryEntrySync(nightDate);
  // A draft comes back only if the entry is still the one it began with; two nights without an
  // entry match as well. A save in between changes the stamp, so an outdated draft isn't put over
  // newer answers.
  if (unsaved?.key === key && unsaved.writtenAt === entry?.clientUpdatedAt) {
    // The error and the running save belonged to the earlier opening.
    return { ...unsaved, error: null, isSaving: false };
  }
  // This finds the nearest earlier night only while the diary is kept in ascending date order.
  const earlier = getCbtiStateSync().diary.findLast((other) => other.nightDate < nightDate) ?? null;
  return {
    key,
    form: formOf(entry, earlier),
    touched: [],
    writtenAt: entry?.clientUpdatedAt,
    prefill: null,
    verdicts: {},
    fact: null,
    error: null,
    isSaving: false,
  };
}

/** Last night and the two before it, as far as the plan goes back. */
function nightChoices(lastNight: string, startDate = ""): { value: string; label: string }[] {
  const nights = [0, -1, -2].map((days) => addCivilDays(lastNight, days));
  // Labels are given before filtering, so they stay tied to the distance from last night. With
  // 2026-03-01 as last night and a start on 2026-02-28, the choices are "昨晚" and "前晚", and 02-27
  // falls away.
  return nights
    .map((value, index) => ({ value, label: ["昨晚", "前晚"][index] ?? value.slice(5) }))
    .filter(({ value }) => value >= startDate);
}

export const nightName = (nightDate: string, lastNight: string): string =>
  nightDate === lastNight ? "昨晚" : `${nightDate.slice(5)} 那晚`;

/**
 * A function of the held state, not a finished value, so an answer that arrives late is merged
 * with what the user has typed meanwhile.
 */
type News = (held: Opened) => Partial<Opened>;

/** What the device saw; without it the form is as good. */
async function askGuess(nightDate: string): Promise<News> {
  const answer = await fetchCbtiNightPrefill(nightDate);
  if (!answer.ok || !answer.data.prefill.available) return () => ({});
  const { prefill } = answer.data;
  // A saved entry keeps its answers. The prefill is stored all the same, for the hints, the doubts
  // and the origin of each answer.
  return ({ form, touched, writtenAt }) => ({ prefill, form: writtenAt ? form : withPrefill(form, prefill, touched) });
}

/** Whether the plan takes this night from the diary or from a device. */
async function askFact(nightDate: string): Promise<News> {
  const plan = getCbtiPlanSync();
  const answer = plan && (await fetchCbtiNightFact(nightDate, plan));
  const told = answer?.ok ? answer.data.nights[0] : undefined;
  // With no plan, a failed request or an empty list, the facts already held locally have to
  // answer.
  const fact = told ?? expectedNightFact(getCbtiStateSync().nightFacts, nightDate);
  // Finding a fact also clears the earlier error. Without one `isKnown` stays false in review
  // mode, so save() does nothing.
  return () => (fact ? { fact, error: null } : { error: "暂时无法确认这晚的数据来源，请刷新后再保存。" });
}

/** The saved night, or what the user reads instead. */
async function trySave(nightDate: string, input: CbtiDiaryInput): Promise<CbtiDiarySave | string> {
  // Remembered before the wait: if another person is active when the save ends, the entry isn't
  // kept under that one.
  const owner = getPerson();
  try {
    const saved = await saveCbtiDiary(nightDate, input);
    if (owner === getPerson()) await keepDiaryNights(saved.entry).catch(() => undefined);
    // Not awaited, and its failure is swallowed, because the entry is already saved and must not
    // be reported as lost.
    void keepStreak().catch(() => undefined);
    return saved;
  } catch (failure) {
    const code = failure instanceof Error ? failure.message : "";
    // Success is an object and failure a message to show; save() tells them apart by type.
    return code === "outside_edit_window" || code === "before_plan_start" ? LATE_ENTRY : "没能保存，请稍后再试。";
  }
}

function feedbackOn({ entry, queued }: CbtiDiarySave, isDeviceNight: boolean, night: string): string {
  const plan = getCbtiPlanSync();
  const feedback = plan ? morningFeedback(entry, plan, getCbtiStateSync().diary, night) : "记下了。";
  // On a device night the message only confirms the feelings. The suffix is added when the save is
  // still queued.
  return `${isDeviceNight ? "感受已记录。" : feedback}${queued ? "（联网后同步）" : ""}`;
}

interface Diary {
  visible: boolean;
  nightDate: string;
  lastNight: string;
  onSaved(message: string, energyEarned: number): void;
}

export function useDiaryForm({ visible, nightDate, lastNight, onSaved }: Diary) {
  const plan = useCbtiState(({ current }) => current?.plan ?? null);
  const isReview = hasNightFacts(plan);
  const key = `${usePlanScope()}:${nightDate}:${isReview}`;
  const [opened, setOpened] = useState(() => openNight(key, nightDate));
  // Setting state during render makes React render again before anything is painted, so the
  // previous night's answers don't flash up under the new one.
  if (opened.key !== key) setOpened(openNight(key, nightDate));
  // An update begun under another key is dropped.
  const update = (part: News) => setOpened((held) => (held.key === key ? { ...held, ...part(held) } : held));

  const choices = nightChoices(lastNight, plan?.startDate);
  const canEdit = choices.some(({ value }) => value === nightDate);
  // Names the night only while the sheet is visible and the night may be edited; loading and
  // saving both hang on it.
  const target = visible && canEdit ? key : "";
  /** What a save that ends late is compared with. */
  const shown = useRef(target);
  // save() holds the `target` of its own render, so it needs this ref to learn what is on screen
  // after the wait. Cleanup empties it when the sheet closes or unmounts.
  useEffect(() => {
    shown.current = target;
    return () => {
      shown.current = "";
    };
  }, [target]);

  useEffect(() => {
    if (!target) return;
    // Runs again at each showing of the sheet. Untouched fields may then take a newer guess;
    // touched ones stay.
    void (isReview ? askFact(nightDate) : askGuess(nightDate)).then((news) =>
      setOpened((held) => (held.key === target ? { ...held, ...news(held) } : held)),
    );
  }, [target, nightDate, isReview]);

  const { form, prefill, fact, verdicts, isSaving } = opened;
  // Guesses alone don't count, because withPrefill adds nothing to `touched`.
  const isTouched = opened.touched.length > 0 || Object.keys(verdicts).length > 0 || isSaving;
  useEffect(() => {
    // A touched form is put away when the sheet is hidden. While it is visible, or untouched, the
    // state here is the only copy and a draft with the same key is dropped.
    if (!visible && isTouched) unsaved = opened;
    else if (unsaved?.key === opened.key) unsaved = null;
  }, [visible, isTouched, opened]);

  const isDeviceNight = fact?.mode === "device";
  // Outside review mode no fact is asked for, so there is nothing to wait for.
  const isKnown = !isReview || fact !== null;
  const open = openFields(form, isDeviceNight);

  async function save() {
    if (!target || !isKnown || open.length || isSaving) return;
    // The entry is read now, not at opening, so a device night keeps the times as last saved.
    const input = diaryInputOf(form, prefill, isDeviceNight, getDiaryEntrySync(nightDate));
    const wrong = timelineMessage(nightDate, input);
    // One update either shows the problem or starts the save, so a refused timeline never looks
    // busy.
    update(() => ({ error: wrong, isSaving: !wrong }));
    if (wrong) return;
    const saved = await trySave(nightDate, input);
    // Comes before the check below, so a sheet hidden during the save doesn't stay marked as
    // saving.
    update(() => ({ isSaving: false, error: typeof saved === "string" ? saved : null }));
    // If the sheet was closed or moved to another night meanwhile, the entry stands but no message
    // appears over something else.
    if (typeof saved === "string" || shown.current !== target) return;
    // One event for each judged prompt, sent only once the entry is saved, so a failed attempt
    // that is repeated doesn't send them twice.
    for (const [promptEventId, verdict] of Object.entries(verdicts)) {
      void recordCbtiNightEvent("prompt_feedback", nightDate, { promptEventId, verdict });
    }
    onSaved(feedbackOn(saved, isDeviceNight, nightName(nightDate, lastNight)), saved.energyEarned);
  }

  return {
    ...opened,
    isTouched,
    choices,
    canEdit,
    isReview,
    isKnown,
    isDeviceNight,
    open,
    answer: (part: Partial<DiaryForm>) =>
      update((held) => ({
        form: { ...held.form, ...part },
        touched: [...held.touched, ...(Object.keys(part) as DiaryField[])],
      })),
    // A second choice for the same prompt replaces the first.
    judge: (eventId: string, verdict: PromptVerdict) =>
      update((held) => ({ verdicts: { ...held.verdicts, [eventId]: verdict } })),
    async refresh() {
      update(() => ({ error: null }));
      // askFact returns a fact or an error in each case, so the error cleared above is either
      // settled or set anew.
      update(await askFact(nightDate));
    },
    save,
  };
}

export type DiaryNight = ReturnType<typeof useDiaryForm>;
