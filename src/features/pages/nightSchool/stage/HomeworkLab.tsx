/*
 * Shows the homework that fits its kind, in a shared card with the way on as its footer. A switch
 * picks the practice: breathing, sound, a checklist, a promise, the monitor or a diagnosis card.
 * The practices take the same props and report through onComplete, but each sets its own
 * condition: a finished count, enough ticks, a saved card or just a press. The count, the ticks
 * and the saving state live inside the practice and are gone when it is unmounted.
 */
import { useState } from "react";
import { StyleSheet, View } from "react-native";
import { CheckRow } from "@/features/pages/cbti/form/formControls";
import { BreathingRing } from "@/features/pages/cbti/nightMode/BreathingRing";
import { saveDiagnosisCard } from "@/features/play/nightSchool/trend/cards";
import { isPracticeCard } from "@/features/play/nightSchool/trend/diagnosis";
import { TrendDiagnosisCardView } from "@/features/play/nightSchool/trend/TrendDiagnosisCardView";
import type { TrendDiagnosisCard } from "@/features/play/nightSchool/trendTypes";
import { Button, Spacing } from "@/ui";
import { Count, DoneButton, LabCard, type LabProps } from "./labParts";
import { SoundLab } from "./SoundLab";
import { useSeconds } from "./useSeconds";

/**
 * Drives the clock and the count. The button label and the hint spell out 60 on their own and have
 * to follow a change.
 */
const BREATH_SECONDS = 60;

function BreathLab({ homework, onComplete }: LabProps) {
  // One clock steers the whole card: while it runs, the ring moves and the button is disabled, and
  // once it is done, the done button takes the start button's place.
  const { elapsed, isRunning, isDone, start } = useSeconds(BREATH_SECONDS);
  const label = isRunning ? "练习中…" : "开始 60 秒呼吸";
  return (
    <LabCard
      homework={homework}
      hint="跟练 60 秒，轻触开始计时"
      footer={
        isDone ? (
          <DoneButton onPress={onComplete} />
        ) : (
          <Button label={label} disabled={isRunning} onPress={start} fullWidth />
        )
      }
    >
      <View style={styles.middle}>
        <BreathingRing size={120} autoPlay={isRunning} showLabel={false} />
        <Count elapsed={elapsed} length={BREATH_SECONDS} />
      </View>
    </LabCard>
  );
}

function CheckLab({ homework, onComplete }: LabProps) {
  const items = homework.checklistItems ?? [];
  // Asks for three ticks, or for as many as there are: 5 items need 3, 2 items need 2. With no
  // items it is 0, and the done button shows at once.
  const least = Math.min(3, items.length);
  const [ticked, setTicked] = useState<readonly string[]>([]);
  const when = homework.kind === "morning_checkin" ? "明早" : "今晚";
  return (
    <LabCard
      homework={homework}
      hint={`勾选你${when}要做的（至少 ${least} 项）`}
      footer={ticked.length >= least ? <DoneButton onPress={onComplete} /> : null}
    >
      {items.map((item) => {
        // Ticking adds to the list without the item, and unticking keeps just that list, so an
        // item cannot be in it twice. The text is the item's identity, so two equal texts would be
        // ticked together.
        const others = ticked.filter((other) => other !== item);
        const checked = ticked.includes(item);
        return (
          <CheckRow
            key={item}
            label={item}
            checked={checked}
            onToggle={() => setTicked(checked ? others : [...others, item])}
          />
        );
      })}
    </LabCard>
  );
}

/**
 * Kinds not listed here give undefined, and the card then gets no hint.
 */
const PROMISES: Partial<Record<LabProps["homework"]["kind"], string>> = {
  companion_prompt: "去Velmo陪伴留一句，或在此确认「我记住了」",
  morning_checkin: "明早醒后做 30 秒感受打卡；今晚先确认你会记得",
};

/** Homework that asks for nothing now but to be remembered. */
const PromiseLab = ({ homework, actionLabel, action, onRunAction, onComplete }: LabProps) => (
  <LabCard
    homework={homework}
    hint={PROMISES[homework.kind]}
    footer={
      <>
        <Button variant="secondary" label={actionLabel} onPress={() => onRunAction(action)} fullWidth />
        <Button label="我记住了，继续" onPress={onComplete} fullWidth />
      </>
    }
  />
);

function MonitorLab({ homework, actionLabel, action, onRunAction, onComplete }: LabProps) {
  // One press does both: it starts the action and reports the homework as done right after,
  // without waiting for what comes of the action.
  const open = () => {
    onRunAction(action);
    onComplete();
  };
  return (
    <LabCard
      homework={homework}
      hint="开启睡眠监测，让手机替你记这一晚"
      footer={<Button label={actionLabel} onPress={open} fullWidth />}
    />
  );
}

function DiagnosisLab({ homework, action, onRunAction, onComplete, diagnosisDraft }: LabProps) {
  // Goes from open through saving to saved. Just the last state offers the way on to the ceremony.
  const [state, setState] = useState<"open" | "saving" | "saved">("open");
  // A draft outranks the card that came with the homework. With neither, the card shows its
  // loading hint and no footer, so there is nothing to confirm yet.
  const card = diagnosisDraft ?? homework.diagnosisCard;
  if (!card) return <LabCard homework={homework} hint="说明卡加载中…" />;
  // The report can be opened from the card if the homework marks its action as optional and that
  // action is a report. Otherwise the view gets no handler.
  const hasReport = homework.actionLabelOptional && action.kind === "report";
  const confirm = isPracticeCard(card) ? "确认收卡 · 练习卡不写入档案" : "确认收卡 · 写入夜校档案";
  // Takes the card as an argument because TypeScript does not carry the null check above into a
  // function declaration. The saving state is set before the wait, so the button is disabled while
  // the card is being stored.
  async function save(confirmed: TrendDiagnosisCard) {
    setState("saving");
    await saveDiagnosisCard(confirmed);
    setState("saved");
  }
  return (
    <LabCard
      homework={homework}
      footer={
        state === "saved" ? (
          <Button label="收卡完成 · 进入熄灯典礼" onPress={onComplete} fullWidth />
        ) : (
          <Button
            label={state === "saving" ? "收卡中…" : confirm}
            disabled={state === "saving"}
            onPress={() => void save(card)}
            fullWidth
          />
        )
      }
    >
      <TrendDiagnosisCardView
        card={card}
        mode={card.pendingActivation ? "pending_activation" : "draft"}
        onOpenReport={hasReport ? () => onRunAction(action) : undefined}
      />
    </LabCard>
  );
}

/** Tonight's small practice. */
export function HomeworkLab(props: LabProps) {
  const { kind, checklistItems } = props.homework;
  switch (kind) {
    case "breath_60s":
      return <BreathLab {...props} />;
    case "play_sound_30s":
      return <SoundLab {...props} />;
    case "open_monitor":
      return <MonitorLab {...props} />;
    case "companion_prompt":
      return <PromiseLab {...props} />;
    case "diagnosis_confirm":
      return <DiagnosisLab {...props} />;
    case "morning_checkin":
      // The mere presence of a list decides, so an empty one still leads to the checklist, which
      // then asks for 0 ticks.
      return checklistItems ? <CheckLab {...props} /> : <PromiseLab {...props} />;
    default:
      return <CheckLab {...props} />;
  }
}

const styles = StyleSheet.create({ middle: { alignItems: "center", gap: Spacing.sm } });
