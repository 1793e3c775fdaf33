/*
 * Shows the night screen: a title, at most one line of advice, the buttons for getting up and
 * going back, and a breathing guide on request. What is known of the night comes from
 * `useNightWatch`, which follows the presses and the bed while the screen is visible; `lineOf`
 * turns it into the line. Only the breathing guide is state of this component.
 */
import { useLayoutEffect, useState } from "react";
import { ScrollView, StyleSheet, useWindowDimensions, View } from "react-native";
import { NightButton } from "@/features/talk/cbti/NightButton";
import { NightScreen } from "@/features/talk/cbti/NightScreen";
import { NightColors } from "@/features/talk/cbti/nightLook";
import { AppModal, AppText, LiveText, type PageProps, Spacing, Typography } from "@/ui";
import { BreathingRing } from "./BreathingRing";
import { lineOf } from "./nightRules";
import { useNightWatch } from "./useNightWatch";

/** The whole phone for somebody who lies awake: dark, few words, two large buttons. */
export default function CbtiNightMode({ visible, startBreathing, onClose, onOpenChat }: PageProps<"cbtiNight">) {
  // `onClose` serves twice: for the user who leaves, and for the watch when it finds that the
  // night is over.
  const { night, getUp, goBack } = useNightWatch(visible, onClose);
  const [isBreathing, setBreathing] = useState(startBreathing);
  // The initial state counts only at mount, so each opening sets the guide anew, or one left
  // running would still be there next time. A layout effect does it before the screen is painted.
  useLayoutEffect(() => {
    if (visible) setBreathing(startBreathing);
  }, [visible, startBreathing]);
  const line = lineOf(night);
  // A window 640 high gets the small ring, one of 641 the large one.
  const ringSize = useWindowDimensions().height <= 640 ? 150 : 200;
  // The louder of the two large buttons is the step that comes next: "我起来了" in bed, "回床" once up.
  // The quiet one can still be pressed.
  return (
    <AppModal visible={visible} transparent animationType="fade" onRequestClose={onClose} aria-label="夜间模式">
      <NightScreen>
        <NightButton label="离开" accessibilityLabel="离开夜间模式" isQuiet onPress={onClose} style={styles.leave} />
        <ScrollView contentContainerStyle={styles.middle} showsVerticalScrollIndicator={false}>
          {isBreathing ? (
            <BreathingRing
              size={ringSize}
              strokeWidth={6}
              color={NightColors.ring}
              wordColor={NightColors.ember}
              style={styles.ring}
            />
          ) : null}
          <AppText role="heading" style={styles.title}>
            {night.isUp ? "困了再回去" : "睡不着就起来坐一会儿"}
          </AppText>
          {line ? <LiveText style={styles.line}>{line}</LiveText> : null}
        </ScrollView>
        <View style={styles.row}>
          <NightButton label="我起来了" isLarge isQuiet={night.isUp} onPress={getUp} style={styles.button} />
          <NightButton label="回床" isLarge isQuiet={!night.isUp} onPress={goBack} style={styles.button} />
        </View>
        <View style={styles.row}>
          <NightButton
            label={isBreathing ? "停下呼吸引导" : "放一段呼吸引导"}
            onPress={() => setBreathing(!isBreathing)}
            style={styles.button}
          />
          <NightButton label="和Velmo说说" onPress={onOpenChat} style={styles.button} />
        </View>
      </NightScreen>
    </AppModal>
  );
}

/**
 * `flexGrow` in `middle` centres short content and lets long content scroll. Two buttons share a
 * row while 140 each and the gap fit; otherwise the second wraps.
 */
const styles = StyleSheet.create({
  leave: { alignSelf: "flex-end", minWidth: 72, borderColor: "transparent" },
  middle: { flexGrow: 1, alignItems: "center", justifyContent: "center", gap: Spacing.lg },
  ring: { opacity: 0.6 },
  title: {
    ...Typography.styles.sectionTitle,
    fontSize: 24,
    lineHeight: 34,
    textAlign: "center",
    color: NightColors.text,
  },
  line: { ...Typography.styles.body, fontSize: 18, lineHeight: 28, textAlign: "center", color: NightColors.text },
  row: { flexDirection: "row", flexWrap: "wrap", gap: Spacing.sm },
  button: { flexGrow: 1, flexBasis: 140 },
});
