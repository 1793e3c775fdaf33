/*
 * Shows one night of the sleep diary and lets the user switch between nights. useDiaryForm holds
 * the input and decides whether the night can be edited, whether its data source is known and
 * whether a device recorded it; the sheet draws fields, feelings or a read-only view accordingly.
 * The outer component remounts Diary for each opening, so its state starts anew. While the sheet
 * stays open, Diary itself follows the change to a new last night.
 */
import { useState } from "react";
import { View } from "react-native";
import { NIGHT_EXCLUSION_LABELS, nightFactSourceLabel } from "@/features/mind/cbti/store/nightFacts";
import type { CbtiNightFact } from "@/features/mind/cbti/types";
import { useCbtiState } from "@/features/mind/cbti/useCbtiState";
import { useLastNightDate } from "@/features/nights/sleep/useLastNightDate";
import { AppSheet, AppText, Button } from "@/ui";
import { CbtiNotice, CbtiParagraph, ChoiceChips } from "../form/formControls";
import { cbtiFormStyles } from "../form/formStyles";
import { useOpening } from "../useOpening";
import { DiaryFeelings } from "./DiaryFeelings";
import { DiaryFields } from "./DiaryFields";
import { nameOpenFields } from "./diaryInput";
import { PastNight } from "./PastNight";
import { nightName, useDiaryForm } from "./useDiaryForm";

interface Props {
  visible: boolean;
  /** Last night when absent. */
  nightDate?: string;
  /**
   * Also called after a successful save, right after `onSaved`.
   */
  onClose: () => void;
  onSaved?: (message: string, energyEarned: number) => void;
}

/**
 * The reason is looked at before the state, since it tells the user more: a missing main device
 * can be put right, and a special or paused night was left out on purpose. The last line covers
 * every remaining state.
 */
function tellFact(fact: CbtiNightFact): string {
  const { reason, state } = fact;
  if (reason === "role_unconfigured") return "请在设备配置中选择用于记录睡眠的主设备。";
  if (reason === "special_night" || reason === "paused") {
    return `${NIGHT_EXCLUSION_LABELS[reason]}，本晚不纳入计划结算。`;
  }
  if (state === "included") return "本晚已纳入计划结算。可继续记录困倦或特殊情况。";
  if (state === "waiting") return "设备记录正在等待同步。可以稍后回来查看，也可以先记下感受。";
  return "设备这晚的记录暂不能用于计划计算，本晚未纳入。可以记录困倦或特殊情况。";
}

function Diary({ visible, nightDate, onClose, onSaved }: Props) {
  const lastNight = useLastNightDate();
  // The last night as it was when the sheet opened, kept to notice when a new one takes its place.
  const [openedOn, setOpenedOn] = useState(lastNight);
  const [shownNight, showNight] = useState(nightDate ?? lastNight);
  // The form follows `shownNight`, so choosing another chip switches the input, the checks and the
  // save together.
  const night = useDiaryForm({
    visible,
    nightDate: shownNight,
    lastNight,
    onSaved(message, energyEarned) {
      onSaved?.(message, energyEarned);
      onClose();
    },
  });
  const { canEdit, isReview, isKnown, isDeviceNight, fact, open, error, isSaving } = night;
  // A new morning finds the sheet open: it asks about its own night, unless the one before is half written.
  if (openedOn !== lastNight) {
    // State is set while rendering, so React renders again at once; storing the new night makes
    // the condition false then and ends the loop.
    setOpenedOn(lastNight);
    // `openedOn` still holds the old night in this pass. A sheet left on Monday's night moves to
    // Tuesday's when that becomes the last, but stays if the user had picked an earlier night or
    // begun to write.
    if (shownNight === openedOn && !night.isTouched) showNight(lastNight);
  }
  // Both lookups serve the read-only view, but as hooks they have to run on every render, whatever
  // is shown.
  const pastEntry = useCbtiState(({ diary }) => diary.find((entry) => entry.nightDate === shownNight) ?? null);
  const pastFact = useCbtiState(({ nightFacts }) => nightFacts.find((other) => other.nightDate === shownNight));

  // An error appears here only once the source is known; before that the notice in the body shows
  // it, so it isn't told twice. Saving waits until no required field is open, and the line above
  // the button names those that are.
  const footer = (
    <View style={{ gap: 8 }}>
      {isKnown && error ? <CbtiNotice tone="danger">{error}</CbtiNotice> : null}
      {isKnown && open.length ? (
        <AppText style={[cbtiFormStyles.hint, { textAlign: "center" }]}>{`还没填：${nameOpenFields(open)}`}</AppText>
      ) : null}
      <Button
        label={isDeviceNight ? "保存感受" : "记好了"}
        fullWidth
        disabled={!isKnown || open.length > 0}
        loading={isSaving}
        onPress={() => void night.save()}
      />
    </View>
  );
  // An editable night whose source is unknown offers a refresh and the feelings, but no sleep
  // fields and no saving. Once it is known, the sleep fields appear only if no device recorded the
  // night. A night that can't be edited shows what was stored, without a footer.
  return (
    <AppSheet
      visible={visible}
      onClose={onClose}
      title={isReview ? "晨间回顾" : "睡眠日记"}
      subtitle={nightName(shownNight, lastNight)}
      maxHeight="92%"
      footer={canEdit ? footer : undefined}
    >
      <ChoiceChips options={night.choices} value={shownNight} onChange={showNight} style={{ marginBottom: 12 }} />
      {canEdit ? (
        <>
          {isKnown ? null : (
            <View style={{ gap: 8 }}>
              <CbtiNotice tone={error ? "danger" : "info"}>{error ?? "正在确认这晚的数据来源。"}</CbtiNotice>
              <Button label="刷新" variant="ghost" onPress={() => void night.refresh()} />
            </View>
          )}
          {fact && isDeviceNight ? (
            <CbtiNotice>{`${nightFactSourceLabel(fact)}。 ${tellFact(fact)}`}</CbtiNotice>
          ) : null}
          {isKnown && !isDeviceNight ? <DiaryFields night={night} /> : null}
          <DiaryFeelings night={night} />
          <View style={{ marginTop: 20 }}>
            <CbtiParagraph muted>
              {isKnown ? "记录可先保存在本机，联网后自动同步。" : "联网确认数据来源后即可记录。"}
            </CbtiParagraph>
          </View>
        </>
      ) : (
        <PastNight entry={pastEntry} fact={pastFact} />
      )}
    </AppSheet>
  );
}

/** The plan's morning diary. Every opening begins with what is stored, or was half written. */
export default function CbtiDiarySheet(props: Props) {
  // Hidden counts as an empty string. "last" is passed instead of a date, so a new morning doesn't
  // change this value and remount a half-written diary; Diary handles that case itself.
  const opening = useOpening(props.visible ? (props.nightDate ?? "last") : "");
  return <Diary key={opening} {...props} />;
}
