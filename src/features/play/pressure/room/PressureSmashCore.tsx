/*
 * Leads through one game: pick a monster, rate the pressure, cut, seal, rate again, take the
 * reward. The game object owns the phase and all values; this component draws the view it gives
 * and hands the user's input back to its methods. Only the end passes through here, where the
 * outcome becomes a toast or a call to the parent. The rest of the work is fitting the screens to
 * low windows and large type.
 */
import { type ReactNode, useEffect, useState, useSyncExternalStore } from "react";
import { Image, ScrollView, StyleSheet, View } from "react-native";
import { AppText, Button, Colors, h5Styles, Spacing, showToast, Typography, useReadingWindow } from "@/ui";
import type { PressureSmashOutcome } from "../types";
import { PRESSURE_SMASH_BREATH_SE } from "../values";
import { MonsterPicker } from "./MonsterPicker";
import { RoomBackdrop } from "./RoomBackdrop";
import { RoomHeader } from "./RoomHeader";
import { SmashScreen } from "./SmashScreen";
import { StressPicker } from "./StressPicker";
import { createSmashGame, type SmashGame, type SmashView } from "./smashGame";

const INTRO = "打的是压力替身，不是真人。用手指划过立绘切开它，每刀都会留下划痕。";
/**
 * Compared with the full window height, for the cutting screen alone; an embedded room has the
 * short header there at any height.
 */
const SHORT_HEIGHT = 620;
/** What the page around an embedded room takes of the height. */
const PAGE_HEIGHT = 160;
/** Below it there is room for the question alone. */
const LOWEST_HEIGHT = 470;

/**
 * Compares the two ratings, and answers null until both are given. From 4 to 2 it tells of 2 steps
 * lighter; an unchanged or higher rating gets a comforting line without a number.
 */
function afterwards({ stressBefore, stressAfter }: SmashView): string | null {
  if (stressBefore === null || stressAfter === null) return null;
  const lighter = stressBefore - stressAfter;
  if (lighter > 0) return `比刚才轻了 ${lighter} 格。可以进探索了。`;
  return lighter === 0 ? "还一样沉也没关系。今晚先封存，不追着它。" : "更沉也正常。今晚先封存，不追着它。";
}

/** The way on stays in sight. */
const Rating = ({ button, children }: { button: ReactNode; children: ReactNode }) => (
  <>
    <ScrollView nestedScrollEnabled style={styles.scroll} contentContainerStyle={styles.rating}>
      {children}
    </ScrollView>
    <View style={styles.button}>{button}</View>
  </>
);

interface RateProps {
  game: SmashGame;
  view: SmashView;
  /**
   * Leaves out the portrait, so that the question keeps its room on a low screen.
   */
  isShort: boolean;
}

/**
 * Beginning is barred until a rating is chosen. The test is for null, so a rating of 0 would count
 * as an answer.
 */
const RateBefore = ({ game, view: { monster, stressBefore }, isShort }: RateProps) => (
  <Rating button={<Button label="进入粉碎室" disabled={stressBefore === null} onPress={game.begin} />}>
    {monster && !isShort ? (
      <Image source={monster.art} resizeMode="contain" aria-hidden style={styles.portrait} />
    ) : null}
    <AppText style={styles.guide}>Velmo：先摸一下今晚有多沉。</AppText>
    <StressPicker title="释放前，压力有多重？" value={stressBefore} onChange={game.rate} />
  </Rating>
);

function RateAfter({ view, game, onFinish }: { view: SmashView; game: SmashGame; onFinish: () => void }) {
  const { stressAfter, isFinishing } = view;
  const note = afterwards(view);
  // Disabled while the reward is being booked, and free again if that fails, which lets the user
  // try once more.
  const button = (
    <Button
      label={isFinishing ? "入账中…" : `收下今晚奖励 +${PRESSURE_SMASH_BREATH_SE} SE`}
      disabled={stressAfter === null || isFinishing}
      onPress={onFinish}
    />
  );
  return (
    <Rating button={button}>
      <AppText style={styles.guide}>Velmo：身体现在怎样？</AppText>
      <StressPicker title="释放后，压力还多重？" value={stressAfter} onChange={game.rate} />
      {note ? <AppText style={styles.guide}>{note}</AppText> : null}
    </Rating>
  );
}

/**
 * Earning 0 is no error here: the night's reward was taken in an earlier game. Without a way to
 * leave, the button is left out.
 */
const Done = ({ earned, onLeave }: { earned: number; onLeave: (() => void) | undefined }) => (
  <View style={styles.done}>
    <AppText role="heading" style={[h5Styles.lead, styles.enough]}>
      今晚这一刀够了
    </AppText>
    <AppText style={styles.guide}>{earned > 0 ? `怪已封存，+${earned} SE` : "今晚奖励已领过。怪已封存。"}</AppText>
    {onLeave ? <Button label="离开粉碎室" onPress={onLeave} /> : null}
  </View>
);

interface Props {
  intro?: string | undefined;
  /**
   * Called after each finished game, also when it earned 0, but not after a failed booking or a
   * game that was left.
   */
  onComplete?: (outcome: PressureSmashOutcome) => void;
  onCancel?: () => void;
  /** Part of another page, which has its own way out. */
  embedded?: boolean;
  onTouching?: ((isTouching: boolean) => void) | undefined;
}

/** The day's pressure is let out on a substitute. */
export function PressureSmashCore({ intro = INTRO, onComplete, onCancel, embedded = false, onTouching }: Props) {
  // The function itself is handed over, so React makes one game at the first render and keeps it
  // for as long as the component stands.
  const [game] = useState(createSmashGame);
  // The methods are passed on without their object, so they must not rely on `this`. The view has
  // to stay the same object until something changes, or React would render without end.
  const view = useSyncExternalStore(game.subscribe, game.view);
  const { height, readingScale } = useReadingWindow();
  // What open returns closes the game on unmount; a finish still under way then answers null.
  useEffect(() => game.open(), [game]);

  async function finish() {
    // Null means that the game was left or is being finished already, so nothing is reported. The
    // change to the last phase comes from the game, not from here.
    const outcome = await game.finish();
    if (outcome === "failed") showToast("没有保存成功，请再试一次");
    else if (outcome) onComplete?.(outcome);
  }

  const { phase, monster } = view;
  // An embedded room in a window 600 high has 440 left, below 470, and counts as low; the same
  // window without a page around it does not. Larger type raises the limit in proportion.
  const isLow = height - (embedded ? PAGE_HEIGHT : 0) < LOWEST_HEIGHT * readingScale;
  // Embedded, the header shows no way out, even if onCancel is given.
  const header = { onClose: embedded ? undefined : onCancel };
  // Before a pick and after the end the backdrop goes without the monster's colour.
  return (
    <RoomBackdrop embedded={embedded} accent={phase === "pick" || phase === "done" ? undefined : monster?.accent}>
      {phase === "pick" ? (
        <>
          <RoomHeader {...header} />
          <MonsterPicker intro={intro} isDoneTonight={view.isDoneTonight} onPick={game.pick} />
        </>
      ) : null}
      {phase === "rate_before" ? (
        <>
          <RoomHeader {...header} monster={monster} isShort={isLow} />
          <RateBefore game={game} view={view} isShort={isLow} />
        </>
      ) : null}
      {phase === "smash" || phase === "seal" ? (
        <>
          <RoomHeader {...header} monster={monster} isShort={embedded || height < SHORT_HEIGHT * readingScale} />
          <SmashScreen game={game} view={view} onTouching={onTouching} />
        </>
      ) : null}
      {phase === "rate_after" ? (
        <>
          <RoomHeader {...header} />
          <RateAfter game={game} view={view} onFinish={finish} />
        </>
      ) : null}
      {phase === "done" ? <Done earned={view.earned} onLeave={onCancel} /> : null}
    </RoomBackdrop>
  );
}

const styles = StyleSheet.create({
  scroll: { flex: 1 },
  button: { paddingHorizontal: Spacing.lg, paddingTop: Spacing.sm },
  rating: { flexGrow: 1, justifyContent: "center", padding: Spacing.lg, gap: Spacing.lg },
  portrait: { width: 108, height: 108, alignSelf: "center" },
  guide: { ...Typography.styles.body, color: Colors.text.secondary, textAlign: "center" },
  done: { flex: 1, justifyContent: "center", padding: Spacing.lg, gap: Spacing.lg },
  enough: { textAlign: "center" },
});
