/*
 * Builds the sheet in which a running plan is looked after, or a smaller one when there is none to
 * steer. Manage picks between the two from the current state and the plan mode. In the larger one,
 * the sections share one set of plan actions, so a single running action and a single error serve
 * them all, and the error is shown in the footer. Whatever leads to another page closes this sheet
 * first.
 */
import { StyleSheet, View } from "react-native";
import { buildHomeCard, hasNightFacts, planDayLabel, planOn } from "@/features/mind/cbti/copy/builders";
import { CBTI_PLAN_NAME } from "@/features/mind/cbti/copy/options";
import { openCbti } from "@/features/mind/cbti/openCbti";
import { cbtiToday } from "@/features/mind/cbti/store/planStore";
import type { CbtiCurrent, CbtiOpenIntent, CbtiPlan } from "@/features/mind/cbti/types";
import { useCbtiState } from "@/features/mind/cbti/useCbtiState";
import { usePlanMode } from "@/features/mind/cbti/usePlanMode";
import { getLastNightDate } from "@/features/nights/sleep/lastNight";
import { PAUSE_MAX_DAYS } from "@/features/user/planMode/planCalendar";
import { AppSheet, Button, H5Lead, openPage, type PageProps, Spacing, useLive } from "@/ui";
import { CbtiNotice } from "../form/formControls";
import { openLessons } from "../opening";
import { hasCbtiConsent, isCbtiSwitchedOff } from "../surfaces";
import { useOpening } from "../useOpening";
import { Consent, Exit } from "./ends";
import { Deed, Quiet, Section } from "./pieces";
import { RecordSource } from "./RecordSource";
import { NightPrompts, Pause, type SectionProps, Track, WakeTime, WorryTime } from "./rhythm";
import { type PlanActions, usePlanActions } from "./usePlanActions";

type Props = PageProps<"cbtiManage">;

/**
 * The status matters only for the track "none": during the baseline it reads as the baseline week,
 * in any other status as having no window. A track that is none of the three also falls through to
 * the baseline label.
 */
function trackLabel({ track, status }: CbtiPlan): string {
  if (track === "full") return "完整轨";
  if (track === "gentle") return "温和轨";
  return track === "none" && status !== "baseline" ? "不设窗口" : "基线周";
}

/** A failure stays in sight: the button that failed may stand far down. */
const Failure = ({ error }: Pick<PlanActions, "error">) => <CbtiNotice tone="danger">{error}</CbtiNotice>;

/**
 * A score of 0 is a real result, so a plain truth test would wrongly ask for the questionnaire
 * again.
 */
const lacks = (score: number | null | undefined) => typeof score !== "number";

/** What the plan waits for, if it does: it comes before all that may be changed. */
function NextStep({ plan, actions: { run, running }, go }: SectionProps & { go: (intent: CbtiOpenIntent) => void }) {
  const { status, planDay, isiBaseline, essBaseline, isiFinal, essFinal } = plan;
  // Both states follow the six weeks. In maintenance, the final questionnaire and the offer to
  // start over can therefore appear together.
  const isOver = status === "completed" || status === "maintenance";
  // One missing score is enough. From day 14 of a baseline, this decides between two explanations:
  // either the plan waits for answers, and the questionnaire is offered beside the restart, or the
  // scores are there and too few nights counted. On day 13 neither is shown yet.
  const needsAnswers = lacks(isiBaseline) || lacks(essBaseline);
  return (
    <>
      {status === "paused" ? (
        <Section title="计划暂停中" hint={`停了超过 ${PAUSE_MAX_DAYS} 天再恢复，会从第一周重新开始。`}>
          <Button label="恢复计划" loading={running === "resume"} onPress={() => void run({ action: "resume" })} />
        </Section>
      ) : null}
      {status === "safety_paused" ? (
        <Section title="安全暂停中" hint="确认已就医或情况好转后可以恢复，恢复后按温和方式开始。">
          <Button
            label="我已就医 / 情况好转，恢复"
            loading={running === "safety_resume"}
            onPress={() => void run({ action: "safety_resume" })}
          />
        </Section>
      ) : null}
      {isOver && (lacks(isiFinal) || lacks(essFinal)) ? (
        <Section title="六周完成">
          <Button label="做最后一次问卷" onPress={() => go({ kind: "questionnaire", phase: "final" })} />
        </Section>
      ) : null}
      {status === "baseline" && planDay >= 14 ? (
        <Section
          title="重新开始基线"
          hint={
            needsAnswers
              ? "计划在等你的问卷，做完就能继续；也可以重新记一周。"
              : "基线周记下的有效夜不够，重新开始记一周。"
          }
        >
          {needsAnswers ? (
            <Button label="做问卷" onPress={() => go({ kind: "questionnaire", phase: "baseline" })} />
          ) : null}
          <Quiet
            label="重新开始"
            loading={running === "restart_baseline"}
            onPress={() => void run({ action: "restart_baseline" })}
          />
        </Section>
      ) : null}
      {status === "maintenance" ? (
        <Deed title="重走一段" hint="入睡又慢下来时，可以回到一周基线重走一段。">
          <Quiet
            label="从基线周重新开始"
            loading={running === "relapse_restart"}
            onPress={() => void run({ action: "relapse_restart" })}
          />
        </Deed>
      ) : null}
    </>
  );
}

function Plan({ plan, visible, onClose }: Props & { plan: CbtiPlan }) {
  const { diary, nightFacts } = useCbtiState();
  const mode = usePlanMode();
  const actions = usePlanActions();
  // The date is read live, so a sheet left open past a change of day moves on with it, and so do
  // the plan's day and the line for tonight.
  const today = useLive(cbtiToday);
  const lastNightDate = useLive(() => getLastNightDate());
  const { tonight } = buildHomeCard({ plan, mode, diary, nightFacts, lastNightDate, today });
  // The sections get the plan as it stands on today's date, together with the shared actions.
  // NextStep relies on this, since its test of the plan day would otherwise use the stored day.
  const section = { plan: planOn(plan, today), actions };
  // Returns a handler instead of acting at once, so it can be given straight to a button. The
  // sheet is closed before the next one is opened.
  const leaveFor = (open: () => void) => () => {
    onClose();
    open();
  };
  // Calls the handler right away, because the intent is known only when a button in one of the
  // sections is pressed.
  const go = (intent: CbtiOpenIntent) => leaveFor(() => openCbti(intent))();
  return (
    <AppSheet
      visible={visible}
      onClose={onClose}
      title="计划管理"
      subtitle={`${planDayLabel(section.plan)} · ${trackLabel(plan)}`}
      footer={actions.error ? <Failure {...actions} /> : undefined}
    >
      <H5Lead>{tonight}</H5Lead>
      <NextStep {...section} go={go} />
      <Deed title="日记">
        <Quiet label="补记 / 修改近两晚" onPress={() => go({ kind: "diary" })} />
      </Deed>
      <Deed title="计划内容">
        <Quiet label="本周短课" onPress={leaveFor(openLessons)} />
        <Quiet label="计划回顾" onPress={() => go({ kind: "review" })} />
      </Deed>
      <WakeTime {...section} />
      <Pause {...section} />
      <Track {...section} />
      <WorryTime />
      <NightPrompts {...section} />
      {hasNightFacts(plan) ? <RecordSource {...section} onClose={onClose} /> : null}
      <Deed title="介绍与免责声明">
        <Quiet label="重读全文" onPress={leaveFor(() => openPage("cbtiJoin", { readOnly: true }))} />
      </Deed>
      <Exit actions={actions} onClose={onClose} />
      <Consent actions={actions} onClose={onClose} hasPlan />
    </AppSheet>
  );
}

/** After the plan, and while the programme is switched off: the consent can still be taken back. */
function NoPlan({ current, visible, onClose }: Props & { current: CbtiCurrent | null }) {
  const actions = usePlanActions();
  // While switched off, the sheet offers no way to join, but the introduction can still be read.
  const isOff = isCbtiSwitchedOff(current);
  // A plan may exist even here, because Manage also comes this way when the mode is off. One that
  // was exited doesn't count as held. Consent is shown for a held plan or for a consent that still
  // stands, and is told which of the two it deals with through hasPlan.
  const isHeld = current?.plan != null && current.plan.status !== "exited";
  // As in Plan, closing comes first and opening second.
  const leaveFor = (open: () => void) => () => {
    onClose();
    open();
  };
  return (
    <AppSheet
      visible={visible}
      onClose={onClose}
      title={CBTI_PLAN_NAME}
      footer={actions.error ? <Failure {...actions} /> : undefined}
    >
      <View style={styles.rows}>
        <H5Lead>{isOff ? "睡眠节律计划暂时停用。" : "目前没有进行中的计划。"}</H5Lead>
        {isOff ? null : <Button label="加入计划" onPress={leaveFor(() => openCbti({ kind: "join" }))} />}
        <Button
          label="重读介绍"
          variant="secondary"
          onPress={leaveFor(() => openPage("cbtiJoin", { readOnly: true }))}
        />
      </View>
      {isHeld || hasCbtiConsent(current) ? <Consent actions={actions} onClose={onClose} hasPlan={isHeld} /> : null}
    </AppSheet>
  );
}

function Manage(props: Props) {
  const current = useCbtiState((state) => state.current);
  const { level } = usePlanMode();
  // The level "off" hides an existing plan from the managing sheet. NoPlan still receives the
  // whole current state, so it can tell a hidden plan from none at all. Without a current state
  // the result is undefined, which leads to NoPlan as well.
  const plan = level === "off" ? null : current?.plan;
  return plan ? <Plan {...props} plan={plan} /> : <NoPlan {...props} current={current} />;
}

/** Where the user steers his plan, and leaves it. Each opening begins with the plan as it stands. */
export default function CbtiManageSheet(props: Props) {
  // A changed key mounts Manage anew, so an old error message or a half-made choice in one of the
  // sections doesn't outlive the opening it belongs to.
  const opening = useOpening(props.visible ? "open" : "");
  return <Manage key={opening} {...props} />;
}

const styles = StyleSheet.create({ rows: { gap: Spacing.md } });
