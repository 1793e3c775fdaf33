/*
 * Lets the reader choose a card for the act or write a line of their own. The choice and the line
 * live in play, so this view keeps nothing but its measured height. While isOwn is set, the text
 * field replaces the vessel and the cards shrink to their titles, which leaves space for the
 * keyboard. The button below the list hands the choice on through take() once canTake allows it.
 */
import { type ComponentRef, useRef, useState } from "react";
import { ScrollView, StyleSheet, View } from "react-native";
import {
  AppText,
  Button,
  Colors,
  choiceState,
  h5Styles,
  Pressable,
  Radius,
  ShortLineField,
  Spacing,
  Typography,
  useReadingWindow,
} from "@/ui";
import { RITUAL_CUSTOM_MAX_LEN } from "./acts";
import type { ActScript } from "./script";
import type { NightActPlay } from "./useNightAct";
import { ratioOf, Vessel } from "./Vessel";

interface Props {
  script: ActScript;
  play: NightActPlay;
}

/** The vessel may take this much of the height: the cards below are what is asked for. */
const VESSEL_SHARE = 0.42;

/**
 * Mounted anew each time the own line is chosen. The field then starts from the line that play
 * holds and sends each change back through write().
 */
function OwnLine({ script, play, onFocus }: Props & { onFocus: () => void }) {
  const { line, write } = play;
  return (
    <View style={styles.own}>
      <AppText style={styles.ownLabel}>{script.otherLabel}</AppText>
      <ShortLineField
        autoFocus
        label={script.otherLabel}
        longest={RITUAL_CUSTOM_MAX_LEN}
        placeholder={script.otherExample}
        initial={line}
        onChange={write}
        onFocus={onFocus}
      />
      <AppText style={styles.count}>{`${line.length}/${RITUAL_CUSTOM_MAX_LEN}`}</AppText>
    </View>
  );
}

/** What of the day goes into the act. */
export function PickStep({ script, play }: Props) {
  const { width, readingScale } = useReadingWindow();
  // Measured on the whole step and not on the list, so the content's length has no effect on the
  // vessel's size. While it is 0 the vessel isn't drawn.
  const [height, setHeight] = useState(0);
  const list = useRef<ComponentRef<typeof ScrollView>>(null);
  const { pickedId, pick, isOwn, canTake, take } = play;
  // The field is the first thing in the list, so the top is where it can be seen. The scroll waits
  // for the next frame, by which time the list may be gone; hence the optional call.
  const toTop = () => void requestAnimationFrame(() => list.current?.scrollTo({ y: 0, animated: true }));
  // The width at which the vessel is as high as its share allows. A step 600 high gives a bottle
  // 252 of height, so 252 / 1.15 = 219 of width.
  const room = (height * VESSEL_SHARE) / ratioOf(script);
  // Large type or a small window puts one card on a row. Otherwise a basis of 46% makes two to a
  // row, and 30% leaves space for three when just the titles are shown.
  const isNarrow = readingScale >= 1.3 || width < 350;
  return (
    <View style={styles.step} onLayout={({ nativeEvent }) => setHeight(nativeEvent.layout.height)}>
      <ScrollView
        ref={list}
        keyboardShouldPersistTaps="handled"
        keyboardDismissMode="on-drag"
        automaticallyAdjustKeyboardInsets
        showsVerticalScrollIndicator={false}
        contentContainerStyle={[styles.list, isOwn && styles.typing]}
      >
        {isOwn ? (
          <OwnLine script={script} play={play} onFocus={toTop} />
        ) : (
          <View style={styles.vessel}>
            {height > 0 ? <Vessel script={script} width={Math.min(400, Math.round(width * 0.92), room)} /> : null}
          </View>
        )}
        <View style={styles.cards}>
          {script.cards.map(({ id, title, body }) => (
            <Pressable
              key={id}
              role="button"
              {...choiceState(id === pickedId)}
              onPress={() => pick(id)}
              style={({ pressed }) => [
                styles.card,
                { flexBasis: isNarrow ? "100%" : isOwn ? "30%" : "46%" },
                id === pickedId && styles.picked,
                pressed && h5Styles.pressed,
              ]}
            >
              <AppText style={styles.cardTitle}>{title}</AppText>
              {isOwn ? null : <AppText style={styles.cardBody}>{body}</AppText>}
            </Pressable>
          ))}
        </View>
      </ScrollView>
      <Button label={script.pickCta} disabled={!canTake} onPress={take} fullWidth />
    </View>
  );
}

const styles = StyleSheet.create({
  step: { flex: 1, gap: Spacing.md },
  list: { gap: Spacing.md, paddingBottom: Spacing.sm },
  typing: { paddingBottom: 120 },
  vessel: { alignItems: "center" },
  own: { gap: Spacing.sm },
  ownLabel: { ...Typography.styles.secondary, color: Colors.text.secondary },
  count: { ...Typography.styles.caption, alignSelf: "flex-end", color: Colors.text.muted },
  cards: { flexDirection: "row", flexWrap: "wrap", gap: Spacing.sm },
  card: {
    flexGrow: 1,
    minHeight: 44,
    justifyContent: "center",
    gap: 2,
    padding: Spacing.md,
    borderRadius: Radius.input,
    backgroundColor: "rgba(170,185,240,0.06)",
  },
  picked: { backgroundColor: Colors.brand.primaryGlowStrong },
  cardTitle: { ...Typography.styles.rowTitle, color: Colors.text.primary },
  cardBody: { ...Typography.styles.secondary, color: Colors.text.muted },
});
