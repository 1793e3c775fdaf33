/*
 * Shows one act in a full-screen modal and leads it from picking a card to the reward. NightAct
 * decides whether anything is shown and when the play begins afresh. ActScreen owns the play state
 * through useNightAct and chooses the view by its phase: PickStep, then ActStage for both drop and
 * hold, then ActDone. The steps move the phase on through the play they are handed; closing and
 * finishing leave by separate callbacks.
 */
import { LinearGradient } from "expo-linear-gradient";
import { useState } from "react";
import { StyleSheet, View } from "react-native";
import { useSafeAreaInsets } from "react-native-safe-area-context";
import { AppModal, AppText, Colors, IconButton, Layout, Spacing, Typography } from "@/ui";
import { GuideRow } from "../GuideRow";
import { ActDone } from "./ActDone";
import { ActStage } from "./ActStage";
import { PickStep } from "./PickStep";
import type { ActScript } from "./script";
import { useNightAct } from "./useNightAct";

interface Props {
  visible: boolean;
  /** Without one nothing is shown. */
  script: ActScript | undefined;
  /**
   * Called by the close button and by the modal's own request to close, such as Android's back
   * button.
   */
  onClose: () => void;
  /** "完成" was pressed after a finished act. */
  onFinished: () => void;
}

/**
 * The guide line for the phase. Whatever is neither pick, drop nor hold gets the closing line
 * about the seed.
 */
function guideOf(script: ActScript, { phase, isOwn }: ReturnType<typeof useNightAct>): string {
  if (phase === "pick") return isOwn ? script.pickOtherGuide : script.pickGuide;
  if (phase === "drop") return script.dropGuide;
  return phase === "hold" ? script.holdGuide : `${script.seedName}已进「我的种子」抽屉。`;
}

/**
 * The intersection takes undefined out of script, so the hooks and views below can rely on having
 * one.
 */
function ActScreen({ script, onClose, onFinished }: Omit<Props, "visible"> & { script: ActScript }) {
  const insets = useSafeAreaInsets();
  const play = useNightAct(script);
  // Drop and hold share one ActStage element, which stays mounted between them and keeps its
  // measured room. The last view needs the reward as well as the phase "done".
  const { phase, reward } = play;
  return (
    <LinearGradient
      colors={[Colors.bg.card3, Colors.bg.card, Colors.bg.deep]}
      locations={[0, 0.5, 1]}
      style={styles.fill}
    >
      <View style={[styles.screen, { paddingTop: insets.top + Spacing.md, paddingBottom: insets.bottom + Spacing.lg }]}>
        <View style={styles.header}>
          <View style={styles.titles}>
            <AppText style={styles.kicker}>{`今夜一事 · ${script.kicker}`}</AppText>
            <AppText role="heading" style={styles.title}>
              {script.name}
            </AppText>
            {phase === "pick" ? <AppText style={styles.blurb}>{script.blurb}</AppText> : null}
          </View>
          <IconButton icon="close" accessibilityLabel="关闭" onPress={onClose} />
        </View>
        <GuideRow text={guideOf(script, play)} />
        {phase === "pick" ? <PickStep script={script} play={play} /> : null}
        {phase === "drop" || phase === "hold" ? <ActStage script={script} play={play} /> : null}
        {phase === "done" && reward ? <ActDone script={script} reward={reward} onDone={onFinished} /> : null}
      </View>
    </LinearGradient>
  );
}

/** The act of one night event, from "E01" to "E30". Every opening begins anew. */
export function NightAct({ visible, script, onClose, onFinished }: Props) {
  // The count is part of ActScreen's key. A new key mounts a new ActScreen, which drops the old
  // play state.
  const [opening, setOpening] = useState({ visible, count: 0 });
  // Set during rendering, so React renders again with the new count before the children are drawn;
  // the comparison keeps this from looping. Mounted hidden, the first opening gives "1:E01" and
  // the second "2:E01". Closing leaves the count alone, so the screen isn't reset while it slides
  // out.
  if (opening.visible !== visible) setOpening({ visible, count: opening.count + (visible ? 1 : 0) });
  return (
    <AppModal
      visible={visible && script !== undefined}
      animationType="slide"
      onRequestClose={onClose}
      aria-label={script?.name}
    >
      {script ? (
        <ActScreen
          key={`${opening.count}:${script.eventId}`}
          script={script}
          onClose={onClose}
          onFinished={onFinished}
        />
      ) : null}
    </AppModal>
  );
}

const styles = StyleSheet.create({
  fill: { flex: 1 },
  screen: { flex: 1, gap: Spacing.md, paddingHorizontal: Spacing.lg, ...Layout.column },
  header: { flexDirection: "row", alignItems: "flex-start", gap: Spacing.sm },
  titles: { flex: 1, minWidth: 0, gap: 2 },
  kicker: { ...Typography.styles.caption, color: Colors.text.muted },
  title: { ...Typography.styles.screenTitle, fontFamily: Typography.fontFamily.brandBold, color: Colors.text.primary },
  blurb: { ...Typography.styles.secondary, color: Colors.text.secondary },
});
