/*
 * Takes the user through the closing ceremony as a small state machine: intro, perhaps a mantra,
 * the breaths, the archive, perhaps a prophecy and a wall note, then the countdown and the dark,
 * or a plain last card. InteractiveCeremony owns the step and the note; Steps draws the card of
 * the current step and moves on through go. LightsOut stands beside the cards the whole time and
 * becomes visible at the step lightsout.
 */
import { useState } from "react";
import { Button } from "@/ui";
import { BreathCircle } from "./BreathCircle";
import {
  ArchiveStep,
  Box,
  CeremonyCard,
  Countdown,
  Invitation,
  MantraStep,
  Quiet,
  Together,
  WallStep,
} from "./ceremonySteps";
import { LightsOut } from "./LightsOut";

/**
 * A cycle is one breath in and one out, so Breaths counts ten halves.
 */
const CYCLES = 5;

type Step = "intro" | "mantra" | "breath" | "archive" | "prophecy" | "wall" | "countdown" | "lightsout" | "done";

interface Props {
  visible: boolean;
  /** False for whoever isn't to go to bed yet or still needs the phone: then the lights stay on. */
  endsInDark: boolean;
  prophecyLine?: string;
  classmateLine?: string;
  cohortCount?: number;
  offerWallNote?: boolean;
  mantraOptions?: readonly string[];
  onMantraSelect?: (mantra: string) => void;
  experimentSummary?: readonly string[];
  dreamSeedLine?: string;
  lightsOutLine?: string;
  completeLabel?: string;
  /** The dark has come: who puts the phone down now has been to class. */
  onLightsOut: () => void;
  onComplete: (note?: string) => void;
  /** The back button, in the dark. */
  onLeave: () => void;
}

/**
 * An experiment is named before the mantras when both are there; the hint has no say in the order
 * of the steps.
 */
function introHint(hasExperiment: boolean, hasMantras: boolean): string {
  if (hasExperiment) return "跟着Velmo呼吸五轮，然后提交今晚实验";
  return hasMantras ? "先选一句今晚的带走句，再跟着Velmo呼吸五轮" : "跟着Velmo呼吸五轮，轻触圆圈切换吸 / 呼";
}

function Breaths({ cohortCount, onDone }: { cohortCount: number; onDone: () => void }) {
  // The half breaths done so far; even numbers breathe in, odd ones out. At 3 the kicker shows
  // round floor(3 / 2) + 1 = 2.
  const [halves, setHalves] = useState(0);
  // The tap at 9 would make 10, so it calls onDone and the counter stays in range.
  const turn = () => (halves + 1 < 2 * CYCLES ? setHalves(halves + 1) : onDone());
  return (
    <CeremonyCard kicker={`第 ${Math.floor(halves / 2) + 1} / ${CYCLES} 轮`}>
      <BreathCircle inhaling={halves % 2 === 0} onTurn={turn} />
      <Quiet text={cohortCount > 0 ? `${cohortCount} 位同学正与你同频呼吸` : "轻触跟拍"} />
    </CeremonyCard>
  );
}

/** The steps that bring the evening's class to its end. */
function Steps({
  step,
  go,
  onNote,
  ...props
}: Props & { step: Step; go: (step: Step) => void; onNote: Props["onComplete"] }) {
  // The wall note is offered unless the caller says false. Missing lists count as empty, which
  // leaves out the mantra step and the box of the experiment.
  const { endsInDark, prophecyLine, offerWallNote = true, mantraOptions = [], experimentSummary = [] } = props;
  /** Nobody is told of others who go to sleep while he isn't to. */
  const cohortCount = endsInDark ? (props.cohortCount ?? 0) : 0;
  // Where the cards lead once nothing more is to be asked. Without the dark, countdown and
  // lightsout are never entered.
  const end = endsInDark ? "countdown" : "done";
  const hasMantras = mantraOptions.length > 0;
  // A footer button that does nothing but go to the given step.
  const to = (label: string, next: Step) => <Button label={label} onPress={() => go(next)} fullWidth />;
  switch (step) {
    case "intro":
      return (
        <CeremonyCard footer={hasMantras ? to("选带走句", "mantra") : to("开始跟练", "breath")}>
          {cohortCount > 0 ? <Together text={`🌙 此刻 ${cohortCount} 位同学和你一起熄灯`} /> : null}
          {props.classmateLine && endsInDark ? <Quiet text={props.classmateLine} /> : null}
          {experimentSummary.length > 0 ? (
            <Box lines={[...experimentSummary, ...(props.dreamSeedLine ? [props.dreamSeedLine] : [])]} />
          ) : null}
          <Invitation text={introHint(experimentSummary.length > 0, hasMantras)} />
        </CeremonyCard>
      );
    case "mantra": {
      // The choice is reported before the step changes; without a listener the breaths follow all
      // the same.
      const choose = (mantra: string) => {
        props.onMantraSelect?.(mantra);
        go("breath");
      };
      return <MantraStep options={mantraOptions} onChoose={choose} />;
    }
    case "breath":
      return <Breaths cohortCount={cohortCount} onDone={() => go("archive")} />;
    case "archive":
      // The wall note's turn comes after the prophecy. Without a prophecy it is asked for right
      // here, and without either the way goes straight to the end.
      return <ArchiveStep onDone={() => go(prophecyLine ? "prophecy" : offerWallNote ? "wall" : end)} />;
    case "prophecy":
      return (
        <CeremonyCard kicker="Velmo预言" footer={to("收下预言", offerWallNote ? "wall" : end)}>
          <Box lines={[prophecyLine ?? ""]} />
          <Quiet text="仅供参考，不构成医疗建议" />
        </CeremonyCard>
      );
    case "wall": {
      // Leaving without a note sets it to undefined and goes on just the same.
      const leave = (note?: string) => {
        onNote(note);
        go(end);
      };
      return <WallStep onDone={leave} />;
    }
    case "countdown":
    // Both steps share one card, so it stays in place when the countdown runs out. Just the
    // countdown itself is taken away.
    case "lightsout":
      return (
        <CeremonyCard kicker="准备熄灯">
          {cohortCount > 0 ? <Together text={`🌙 ${cohortCount} 位同学也准备睡了`} /> : null}
          {step === "countdown" ? <Countdown onDone={() => go("lightsout")} /> : null}
          <Quiet text={props.lightsOutLine ?? "跟着Velmo，把今天合上"} />
        </CeremonyCard>
      );
    case "done":
      return (
        <CeremonyCard kicker="典礼完成" footer={<Button label="完成" onPress={() => props.onComplete()} fullWidth />}>
          <Quiet text={prophecyLine ? "明早见，记得回来看预言揭晓" : "明早见"} />
        </CeremonyCard>
      );
  }
}

/** Five breaths, what the morning will show, and the light goes out. */
export function InteractiveCeremony(props: Props) {
  const { visible, cohortCount = 0, completeLabel = "放下手机，明早见 ›", onLightsOut, onComplete, onLeave } = props;
  // Kept here and not in Steps, which is unmounted while visible is false: the ceremony resumes
  // where it stood and doesn't begin again at the intro.
  const [step, setStep] = useState<Step>("intro");
  // Waits here from the wall step until LightsOut is pressed, which hands it to onComplete.
  const [note, setNote] = useState<string>();
  return (
    <>
      {visible ? <Steps {...props} step={step} go={setStep} onNote={setNote} /> : null}
      <LightsOut
        visible={visible && step === "lightsout"}
        cohortCount={cohortCount}
        label={completeLabel}
        onDark={onLightsOut}
        onPress={() => onComplete(note)}
        onLeave={onLeave}
      />
    </>
  );
}
