/*
 * Shows one questionnaire at a time, sends its scores and moves on to the next stage or to the
 * closing text. `stageOf` reads from the stored plan where to begin; after each successful sending
 * the plan in the answer decides whether the second form follows. Stage, answers, sending state,
 * error and result live in one `Opened` object, so that a new stage replaces them together. Its
 * tag ties them to a plan scope and phase, and a late answer for another tag is dropped.
 */
import { useEffect, useRef, useState } from "react";
import { View } from "react-native";
import { ESS_ITEMS, ESS_SCALE, ISI_ITEMS, ISI_SCALE } from "@/features/mind/cbti/copy/options";
import { getCbtiPlanSync, getCbtiStateSync, submitCbtiAnswers } from "@/features/mind/cbti/store/planStore";
import { AppSheet, AppText, Button } from "@/ui";
import { CbtiLabel, CbtiLead, CbtiNotice, CbtiParagraph, ChoiceChips } from "../form/formControls";
import { cbtiFormStyles } from "../form/formStyles";
import { useOpening } from "../useOpening";
import { usePlanScope } from "../usePlanScope";
import { type Phase, resultText, type Stage, stageOf } from "./questionnaireTexts";

/**
 * The position of a label is its score: the first gives 0, the fourth 3. Reordering the labels
 * would change what is sent.
 */
const options = (labels: readonly string[]) => labels.map((label, value) => ({ value, label }));
const FORMS = {
  isi: { title: "失眠严重程度", items: ISI_ITEMS, scale: options(ISI_SCALE) },
  ess: { title: "白天嗜睡", items: ESS_ITEMS, scale: options(ESS_SCALE) },
} as const;

interface Props {
  visible: boolean;
  onClose: () => void;
  phase: Phase;
  /** Both questionnaires are answered; the sheet goes on showing what follows from them. */
  onDone?: () => void;
}

interface Opened {
  /**
   * Plan scope and phase for which the other fields were begun; empty if the sheet was hidden
   * then.
   */
  tag: string;
  stage: Stage;
  /**
   * Scores by the item's index; an item without a key is still unanswered.
   */
  answers: Readonly<Record<number, number>>;
  isSending: boolean;
  error: string | null;
  /**
   * The closing text; null where the sheet opened with both forms already answered.
   */
  result: string | null;
}

const open = (tag: string, stage: Stage): Opened => ({
  tag,
  stage,
  answers: {},
  isSending: false,
  error: null,
  result: null,
});

function Questionnaire({ visible, onClose, phase, onDone }: Props) {
  const scope = usePlanScope();
  // Empty while hidden, which keeps the old content in place and makes a pending `submit` drop its
  // answer.
  const tag = visible ? `${scope}:${phase}` : "";
  const [opened, setOpened] = useState(() => open(tag, stageOf(getCbtiPlanSync(), phase)));
  // The hidden sheet keeps what it showed until it has slid away.
  if (tag && opened.tag !== tag) setOpened(open(tag, stageOf(getCbtiPlanSync(), phase)));
  // A ref, because `submit` keeps the `tag` of its own render: after the wait it can compare that
  // with what is shown now. The cleanup empties it on unmounting too.
  const shown = useRef(tag);
  useEffect(() => {
    shown.current = tag;
    return () => {
      shown.current = "";
    };
  }, [tag]);

  const { stage, answers, isSending, error, result } = opened;
  const form = stage === "done" ? null : FORMS[stage];
  // Compared with undefined, so that a chosen 0 counts as an answer.
  const missing = form ? form.items.filter((_, index) => answers[index] === undefined).length : 0;

  async function submit() {
    if (stage === "done" || !form || missing || isSending) return;
    setOpened({ ...opened, isSending: true, error: null });
    // Scores go out in the order of the items. With `missing` at 0 each index has a value, so the
    // 0 here is not used.
    const scores = form.items.map((_, index) => answers[index] ?? 0);
    const answer = await submitCbtiAnswers(stage, phase, scores);
    // The sheet was closed or now belongs to another plan or phase: neither its state nor `onDone`
    // may be touched.
    if (shown.current !== tag) return;
    if (!answer.ok) {
      const told = answer.status === 0 ? "网络不太好，联网后再提交一次。" : "没能提交，请稍后再试。";
      // Built on the held state, so that the answers stay and can be sent again.
      return setOpened((held) => ({ ...held, isSending: false, error: told }));
    }
    const { plan, assignment } = answer.data;
    // The second form starts with no answers, since its indexes would otherwise meet the scores of
    // the first. A plan that has the second score already goes straight to the result.
    if (stage === "isi" && stageOf(plan, phase) === "ess") return setOpened(open(tag, "ess"));
    // Read from the store after the wait, not from the state at the time of the press.
    const told = resultText(phase, assignment?.track, getCbtiStateSync());
    setOpened({ ...open(tag, "done"), result: told });
    onDone?.();
  }

  const send = (
    <View style={{ gap: 8 }}>
      {error ? <CbtiNotice tone="danger">{error}</CbtiNotice> : null}
      {missing ? (
        <AppText style={[cbtiFormStyles.hint, { textAlign: "center" }]}>{`还有 ${missing} 题`}</AppText>
      ) : null}
      <Button
        label={stage === "isi" && phase === "baseline" ? "下一份" : "提交"}
        fullWidth
        disabled={missing > 0}
        loading={isSending}
        onPress={() => void submit()}
      />
    </View>
  );
  return (
    <AppSheet
      visible={visible}
      onClose={onClose}
      title={form?.title ?? "问卷完成"}
      subtitle={form ? "约 2 分钟 · 分数只用来决定接下来怎么走" : undefined}
      page={["isi", "ess", "done"].indexOf(stage)}
      footer={form ? send : <Button label="好的" fullWidth onPress={onClose} />}
    >
      {form ? null : <CbtiLead>{result ?? "已经做过了。"}</CbtiLead>}
      {stage === "ess" ? <CbtiParagraph muted>下面这些情况下，你打瞌睡的可能性有多大？</CbtiParagraph> : null}
      {form?.items.map((item, index) => (
        <View key={item}>
          <CbtiLabel isOpen={answers[index] === undefined}>{`${index + 1}. ${item}`}</CbtiLabel>
          <ChoiceChips
            options={form.scale}
            value={answers[index] ?? null}
            onChange={(score) => setOpened((held) => ({ ...held, answers: { ...held.answers, [index]: score } }))}
          />
        </View>
      ))}
      {form ? (
        <AppText style={[cbtiFormStyles.hint, { marginTop: 20 }]}>量表条目为简述版，正式条目待授权确认后替换。</AppText>
      ) : null}
    </AppSheet>
  );
}

/** The two standard questionnaires, at the plan's start and at its end. Every opening begins with what is missing. */
export default function CbtiQuestionnaireSheet(props: Props) {
  // A changed key mounts the form anew, and its first state is then read from the stored plan.
  const opening = useOpening(props.visible ? props.phase : "");
  return <Questionnaire key={opening} {...props} />;
}
