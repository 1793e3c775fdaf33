/*
 * Shows one short lesson in a sheet, with chips to look at the other weeks and a button that hands
 * the lesson's destination to the caller. The outer component only decides when the inner one
 * starts afresh, by giving it a new key. The chosen week and the opened notes live in the inner
 * one and are lost with it.
 */
import { useState } from "react";
import { View } from "react-native";
import { planOn } from "@/features/mind/cbti/copy/builders";
import { cbtiToday, getCbtiPlanSync } from "@/features/mind/cbti/store/planStore";
import type { CbtiOpenIntent } from "@/features/mind/cbti/types";
import { AppSheet, Button, H5Lead, TextLink } from "@/ui";
import { CbtiLabel, CbtiNotice, CbtiParagraph, ChoiceChips } from "../form/formControls";
import { useOpening } from "../useOpening";
import { usePlanScope } from "../usePlanScope";
import { CBTI_LESSON_VERSION, CBTI_LESSONS, cbtiLessonForWeek } from "./lessons";

const WEEKS = CBTI_LESSONS.map(({ week }) => ({ value: week, label: `第 ${week} 周` }));

interface Props {
  visible: boolean;
  onClose: () => void;
  onAction: (intent: CbtiOpenIntent) => void;
}

/**
 * Without a plan the lookup receives no week and falls back to the first lesson. With one, the
 * week is that of today, not the one last stored.
 */
function thisWeek(): number {
  const plan = getCbtiPlanSync();
  return cbtiLessonForWeek(plan && planOn(plan, cbtiToday()).planWeek).week;
}

function Lessons({ visible, onClose, onAction }: Props) {
  // While there is no scope the lesson can be read, but its button is disabled.
  const scope = usePlanScope();
  // Passed as a function, so the plan is read when the component mounts. A plan that changes while
  // the sheet is open doesn't pull the reader away from the lesson he chose.
  const [week, setWeek] = useState(thisWeek);
  const [showsNotes, setShowsNotes] = useState(false);
  // The subtitle and the selected chip use the week of the lesson found, not the state, so they
  // agree with the text below even if the state were out of range.
  const lesson = cbtiLessonForWeek(week);
  return (
    <AppSheet
      visible={visible}
      onClose={onClose}
      title="短课草稿预览"
      subtitle={`第 ${lesson.week} 周 · ${CBTI_LESSON_VERSION}`}
      footer={
        <Button
          label={lesson.actionLabel}
          fullWidth
          disabled={!scope}
          onPress={() => onAction({ kind: lesson.destination })}
        />
      }
    >
      <View style={{ gap: 12 }}>
        <CbtiNotice>此版本待产品及专业审核，仅供研发预览，未作为正式课程发布。</CbtiNotice>
        <ChoiceChips options={WEEKS} value={lesson.week} onChange={setWeek} />
        <View style={{ gap: 8, marginTop: 12 }}>
          <H5Lead>{lesson.title}</H5Lead>
          <CbtiParagraph muted>{lesson.goal}</CbtiParagraph>
        </View>
        {lesson.paragraphs.map((paragraph) => (
          <CbtiParagraph key={paragraph}>{paragraph}</CbtiParagraph>
        ))}
        <View>
          <CbtiLabel>今天只做一件事</CbtiLabel>
          <CbtiParagraph>{lesson.action}</CbtiParagraph>
        </View>
        <View style={{ alignItems: "flex-start", marginTop: 8 }}>
          <TextLink label={showsNotes ? "收起审核要点" : "查看审核要点"} onPress={() => setShowsNotes(!showsNotes)} />
        </View>
        {showsNotes ? (
          <>
            <CbtiParagraph muted>{lesson.reviewNotes}</CbtiParagraph>
            <CbtiParagraph muted>
              逐张标记“通过 / 修改 / 不采用”，注明具体句子、操作成本和预期帮助。专业审核人及日期在实际审核完成后填写。
            </CbtiParagraph>
          </>
        ) : null}
      </View>
    </AppSheet>
  );
}

/** One short lesson a week; every opening begins with this week's. */
export default function CbtiLessonsSheet(props: Props) {
  // The scope is part of what useOpening is given, so a change of scope counts there as well as
  // the sheet being shown or hidden.
  const scope = usePlanScope();
  const opening = useOpening(props.visible ? `${scope}` : "");
  return <Lessons key={opening} {...props} />;
}
