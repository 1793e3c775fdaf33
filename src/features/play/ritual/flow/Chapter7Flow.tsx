/*
 * Turns the stored step of the evening into a page with its buttons, and lays the playable act
 * over it. useRitual holds the session and the step; showStep reads them and returns a body with
 * the ways on, whose presses call go to save answers and move to another step. The smash step has
 * a page of its own, while the others share RitualPage and a footer built from the ways. The act
 * lives beside the steps in local state: playAct opens it, and finishAct takes the evening on to
 * "planted" with the ids of the act that was played.
 */
import { type ReactNode, useState } from "react";
import { StyleSheet, View } from "react-native";
import { AppModal, BusyRow, Button, openPage, type PageProps, Spacing } from "@/ui";
import { NightAct } from "../acts/NightAct";
import { type ActScript, actScriptOf } from "../acts/script";
import { chapter7ResumeLabel } from "../tonight/session";
import { cueForStep } from "./cues";
import { PortraitStep } from "./PortraitStep";
import { RitualPage } from "./RitualPage";
import { SmashStep } from "./SmashStep";
import { DrawStep, FeelStep, IntroStep, MoodStep, Seed, Told } from "./steps";
import { type Ritual, useRitual } from "./useRitual";

const SKIP = "跳过粉碎室，直接留下感受";

/**
 * What showStep gives back: without ways the page gets no footer. The labels serve as React keys,
 * so within one step they have to differ.
 */
interface Shown {
  body: ReactNode;
  ways?: readonly { label: string; onPress: () => void; isQuiet?: boolean; isBusy?: boolean }[];
}

interface Doors {
  onClose: () => void;
  playAct: () => void;
}

/**
 * Ends the evening before the garden opens. With sows the page also gets bagWantedAt, the moment
 * of the press; without it, as when no plot is free, it gets no parameters.
 */
function openGarden({ go }: Ritual, onClose: () => void, sows = true): void {
  void go("done");
  onClose();
  openPage("garden", sows ? { bagWantedAt: Date.now() } : {});
}

/**
 * Chooses among three endings, in this order: the seed is in the garden already, no plot is free,
 * or it can be sown now. The order matters, because a seed that is planted needs no plot, even if
 * the garden is full.
 */
function lastStep(ritual: Ritual, onClose: () => void): Shown {
  const { event, isInGarden, hasPlot } = ritual;
  const seed = event && `「${event.seedName}」`;
  const end = { label: "完成", onPress: onClose };
  if (isInGarden) {
    return { body: <Told title="今晚这颗，已经种下" text={`${seed}在花园里，睡里会养。`} />, ways: [end] };
  }
  if (!hasPlot) {
    const text = `花园种满了，${seed || "它"}先在「我的种子」里等一个空坑。`;
    return {
      body: <Told title="种子已入抽屉" text={text} />,
      ways: [end, { label: "去花园看看", onPress: () => openGarden(ritual, onClose, false), isQuiet: true }],
    };
  }
  const sow = { label: "去花园播种", onPress: () => openGarden(ritual, onClose) };
  return {
    body: <Told title="种子已入抽屉" text={seed ? `${seed}可以种进深睡花园。` : "去花园播种吧。"} />,
    ways: [sow, { label: "稍后再种", onPress: onClose, isQuiet: true }],
  };
}

/** What each step asks, and where it leads. */
function showStep(ritual: Ritual, { onClose, playAct }: Doors): Shown {
  const { session, step, event, go, runDraw } = ritual;
  const { nextCta } = cueForStep(step);
  switch (step) {
    case "intro":
      return { body: <IntroStep />, ways: [{ label: chapter7ResumeLabel("intro"), onPress: () => void go("mood") }] };
    case "mood": {
      // Skipping still stores a mood: the one chosen earlier, or "flat" if there is none. It leads
      // past "smash" straight to "feel".
      const skip = () => void go("feel", { mood: session.mood ?? "flat" });
      return { body: <MoodStep ritual={ritual} />, ways: [{ label: SKIP, onPress: skip, isQuiet: true }] };
    }
    case "feel": {
      const { isGenerating: isBusy, generatePortrait: onPress } = ritual;
      return { body: <FeelStep ritual={ritual} />, ways: [{ label: isBusy ? "生成中…" : nextCta, onPress, isBusy }] };
    }
    case "portrait": {
      const { portrait, nightDate } = session;
      // The step can be reached without a portrait; then the only way leads back to "feel", where
      // one is generated.
      if (!portrait) {
        const back = { label: "回去留下感受", onPress: () => void go("feel") };
        return { body: <Told title="今夜态还没生成，先留下感受。" />, ways: [back] };
      }
      // The draw begins once go has resolved, so the move to "draw" comes first. The same press
      // therefore changes the page and draws.
      const draw = () => void go("draw").then(() => runDraw(false));
      return {
        body: <PortraitStep portrait={portrait} dateLabel={nightDate} />,
        ways: [{ label: nextCta, onPress: draw }],
      };
    }
    case "draw": {
      const body = <DrawStep ritual={ritual} />;
      // While the draw runs there are no ways, so neither a second draw nor the act can be started
      // from the footer.
      if (ritual.isDrawing) return { body };
      if (!event) return { body, ways: [{ label: "抽签", onPress: () => runDraw(false) }] };
      const again = { label: "再抽一次（每晚 1 次）", onPress: () => runDraw(true), isQuiet: true };
      // Drawing again passes true to runDraw, unlike a first draw. Once session.redrawUsed is set,
      // only the way into the act is left.
      return { body, ways: [{ label: "进入这一幕", onPress: playAct }, ...(session.redrawUsed ? [] : [again])] };
    }
    case "event": {
      if (!event) {
        const back = { label: "回去抽签", onPress: () => void go("draw") };
        return { body: <Told title="这一幕还没抽到，先回去抽签。" />, ways: [back] };
      }
      const { playable, verb } = event;
      // The verb takes one form in the title and another on the button: for "seal_bottle" they
      // read 还没封完 and 继续封存. "night_post" has a whole title of its own, and other acts use their
      // own verb in both places.
      const doing = playable === "seal_bottle" ? "封" : playable === "night_post" ? "寄" : verb;
      const more = playable === "seal_bottle" ? "封存" : playable === "night_post" ? "写信" : verb;
      const title = playable === "night_post" ? "这一幕还没寄出" : `这一幕还没${doing}完`;
      return { body: <Told title={title} />, ways: [{ label: `继续${more}`, onPress: playAct }] };
    }
    case "planted":
    case "done": {
      const { body, ways } = lastStep(ritual, onClose);
      return {
        body: (
          <>
            {event ? <Seed id={event.seedId} /> : null}
            {body}
          </>
        ),
        ways,
      };
    }
    default:
      return { body: null };
  }
}

/** The evening ritual: in three minutes from the day to a seed. */
export default function Chapter7Flow({ visible, onClose }: PageProps<"chapter7">) {
  const ritual = useRitual(visible);
  const [isActOpen, setActOpen] = useState(false);
  /** The act that is played. It stays in the user's hands, even if the evening ends meanwhile. */
  const [script, setScript] = useState<ActScript>();
  const { step, session, event, go } = ritual;

  function playAct() {
    // The script is copied into state at the press, so a later change of the drawn event doesn't
    // swap the act that is open.
    setScript(event && actScriptOf(event.id));
    setActOpen(true);
    // The step moves to "event" while the act lies on top. Whoever closes the act early finds the
    // page that offers to continue it.
    void go("event");
  }
  function finishAct() {
    setActOpen(false);
    // The ids come from the script that was played and not from ritual.event, which may have
    // changed since the act was opened.
    void go("planted", { drawnEventId: script?.eventId, seedId: script?.seedId });
  }
  function close() {
    // Without this the flag would outlast the closing, and the act would lie open at the next
    // visit.
    setActOpen(false);
    onClose();
  }

  // Until the session is loaded its step isn't used: the page shows the intro heading over a busy
  // row, without a footer.
  const { body, ways = [] } = ritual.isLoaded
    ? showStep(ritual, { onClose: close, playAct })
    : { body: <BusyRow text="" /> };
  const footer = ways.length ? (
    <View style={styles.ways}>
      {ways.map(({ label, onPress, isQuiet = false, isBusy = false }) => (
        <Button
          key={label}
          variant={isQuiet ? "ghost" : "primary"}
          label={label}
          disabled={isBusy}
          onPress={onPress}
          fullWidth
        />
      ))}
    </View>
  ) : undefined;
  // The key gives each step a fresh page. isShown turns false while the act is open, which keeps
  // the guide below from speaking into it. The act's own close button leaves the ritual open,
  // whereas onRequestClose closes both.
  return (
    <AppModal visible={visible} animationType="slide" onRequestClose={close} aria-label="入夜仪式">
      {step === "smash" && ritual.isLoaded ? (
        <SmashStep
          onClose={close}
          onSkip={() => void go("feel", { mood: session.mood ?? "flat" })}
          onComplete={(outcome) => void go("feel", { smash: { ...outcome, breathDone: true } })}
        />
      ) : (
        <RitualPage
          key={step}
          step={ritual.isLoaded ? step : "intro"}
          isShown={visible && ritual.isLoaded && !isActOpen}
          skippedSmash={!session.smash}
          onClose={close}
          footer={footer}
        >
          {body}
        </RitualPage>
      )}
      <NightAct
        visible={visible && isActOpen}
        script={script}
        onClose={() => setActOpen(false)}
        onFinished={finishAct}
      />
    </AppModal>
  );
}

const styles = StyleSheet.create({ ways: { gap: Spacing.sm } });
