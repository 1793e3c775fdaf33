/*
 * Leads the user through the introduction and then the steps of joining. Flow pages through the
 * introduction by itself; from there on useJoinFlow holds the step, and StepBody and StepFooter
 * each switch on it, so a new step has to be considered in both and in TITLES. Where a step asks
 * for answers that must be complete, the footer button stays disabled until joinRules says so.
 * Read-only use ends with the introduction and closes the sheet.
 */
import { useState } from "react";
import { StyleSheet, View } from "react-native";
import { INTRO_SCREENS } from "@/features/mind/cbti/copy/longTexts";
import { useAuthGate } from "@/features/user/account/authGate";
import { AppSheet, AppText, Button, type PageProps, Spacing, TextLink } from "@/ui";
import { CbtiLead, CbtiParagraph } from "../form/formControls";
import { cbtiFormStyles } from "../form/formStyles";
import { useOpening } from "../useOpening";
import { DevicesStep } from "./DevicesStep";
import { hasAllConsents, isIntakeDone, isSafetyDone, type JoinStep } from "./joinRules";
import {
  AnchorStep,
  ConsentStep,
  CrisisStep,
  IntakeStep,
  LoginStep,
  RefusedStep,
  SafetyResultStep,
  SafetyStep,
} from "./joinSteps";
import { type JoinFlow, useJoinFlow } from "./useJoinFlow";

/**
 * The key order counts: a step's position plus the number of intro screens is its page number, so
 * login directly follows the last intro page and safety comes two after login. Intro has no entry
 * because its screens bring their own titles.
 */
const TITLES: Record<Exclude<JoinStep, "intro">, string> = {
  login: "加入计划需要先登录",
  intake: "先了解一下",
  safety: "安全确认",
  safety_result: "会用温和方式进行",
  consent: "开始前确认",
  anchor: "定一个起床时间",
  devices: "夜里用哪些设备",
  crisis: "先照顾好自己",
  not_eligible: "暂时不需要这个计划",
};

function StepBody({ flow }: { flow: JoinFlow }) {
  switch (flow.step) {
    case "login":
      return <LoginStep />;
    case "intake":
      return <IntakeStep flow={flow} />;
    case "safety":
      return <SafetyStep flow={flow} />;
    case "safety_result":
      return <SafetyResultStep flow={flow} />;
    case "consent":
      return <ConsentStep flow={flow} />;
    case "anchor":
      return <AnchorStep flow={flow} />;
    case "devices":
      return <DevicesStep devices={flow.devices} error={flow.error} />;
    case "crisis":
      return <CrisisStep />;
    // Stands for not_eligible; intro never gets here, as Flow renders this body only for the other
    // steps.
    default:
      return <RefusedStep flow={flow} />;
  }
}

function StepFooter({ flow, onClose }: { flow: JoinFlow; onClose: () => void }) {
  const { openLogin } = useAuthGate();
  const { step, answers, devices, isSending } = flow;
  const next = (onPress: () => void, isDone = true, label = "下一步") => (
    <Button label={label} fullWidth disabled={!isDone} onPress={onPress} />
  );
  switch (step) {
    case "login":
      return next(openLogin, true, "去登录");
    case "intake":
      return next(flow.endIntake, isIntakeDone(answers));
    case "safety":
      return next(flow.endSafety, isSafetyDone(answers));
    case "safety_result":
      return next(() => flow.go("consent"), true, "知道了，继续");
    case "consent":
      return next(() => flow.go("anchor"), hasAllConsents(answers));
    case "anchor":
      return next(() => flow.go("devices"));
    case "devices": {
      // Consents are checked once more, although the consent step did so, and the device list must
      // have loaded: while it is loading or has failed, the plan can't be started from here.
      const isReady = hasAllConsents(answers) && devices.loaded === "ready";
      return <Button label="开始第一周" fullWidth disabled={!isReady} loading={isSending} onPress={flow.submit} />;
    }
    // Crisis and not_eligible are ends of the way: their button only closes the sheet.
    default:
      return next(onClose, true, step === "crisis" ? "我知道了" : "好的");
  }
}

type Props = PageProps<"cbtiJoin">;

function Flow({ visible, onClose, onJoined, readOnly = false }: Props) {
  const [page, setPage] = useState(0);
  const [showsMore, setShowsMore] = useState(false);
  const flow = useJoinFlow({ isJoining: visible && !readOnly, onJoined: () => onJoined?.() });
  const { step } = flow;

  if (step !== "intro") {
    return (
      <AppSheet
        visible={visible}
        onClose={onClose}
        title={TITLES[step]}
        page={Object.keys(TITLES).indexOf(step) + INTRO_SCREENS.length}
        footer={<StepFooter flow={flow} onClose={onClose} />}
      >
        <StepBody flow={flow} />
      </AppSheet>
    );
  }

  const screen = INTRO_SCREENS[page] ?? INTRO_SCREENS[0];
  const isLast = page === INTRO_SCREENS.length - 1;
  // Turning also folds the longer text, so each page starts with its short one.
  const turn = (to: number) => {
    setPage(to);
    setShowsMore(false);
  };
  const goOn = () => {
    // With three screens, pages 0 and 1 turn to the next; page 2 closes a read-only sheet or hands
    // over to the joining steps.
    if (!isLast) turn(page + 1);
    else if (readOnly) onClose();
    else flow.endIntro();
  };
  return (
    <AppSheet
      visible={visible}
      onClose={onClose}
      title={screen.title}
      page={page}
      footer={
        <View style={cbtiFormStyles.footerRow}>
          {page > 0 ? (
            <Button label="上一步" variant="ghost" onPress={() => turn(page - 1)} style={cbtiFormStyles.grow} />
          ) : null}
          <Button label={isLast && readOnly ? "读完了" : "下一步"} onPress={goOn} style={cbtiFormStyles.grow} />
        </View>
      }
    >
      <View style={styles.intro}>
        <AppText style={cbtiFormStyles.hint}>{`${page + 1} / ${INTRO_SCREENS.length}`}</AppText>
        <CbtiLead>{screen.body}</CbtiLead>
        <TextLink label={showsMore ? "收起" : "了解更多"} onPress={() => setShowsMore(!showsMore)} />
        {showsMore ? <CbtiParagraph muted>{screen.more}</CbtiParagraph> : null}
      </View>
    </AppSheet>
  );
}

/** The way into the plan; read-only, its introduction alone. Each opening begins at the first page. */
export default function CbtiJoinFlow(props: Props) {
  // The argument is empty while hidden and otherwise tells read-only from joining. A changed key
  // makes React mount a new Flow, which drops the page and the unfolded text of the last opening.
  const opening = useOpening(props.visible ? String(props.readOnly ?? false) : "");
  return <Flow key={opening} {...props} />;
}

const styles = StyleSheet.create({ intro: { alignItems: "flex-start", gap: Spacing.md } });
