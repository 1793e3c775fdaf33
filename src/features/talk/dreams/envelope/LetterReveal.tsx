/*
 * Shows a letter that has come in a modal window, in two steps: the closed envelope, then the
 * title on a sheet that stands in the opened one. `LetterReveal` holds the state and the arrival
 * animation, and the two steps just draw the report and call back. Reading, putting off and
 * closing all end in `onComplete`; reading by day then opens the letter's page as well. The parent
 * ends the showing through `visible`.
 */
import { useLayoutEffect, useState } from "react";
import { Animated, ScrollView, StyleSheet, View } from "react-native";
import { useSafeAreaInsets } from "react-native-safe-area-context";
import type { StandinReport } from "@/features/mind/dreams/proxy/types";
import { AppModal, AppText, Button, openPage, Pressable, Spacing, TextLink, Typography, useReadingWindow } from "@/ui";
import { Ink, Paper, paperStyles } from "../cards/paper";
import { ClosedEnvelope, EnvelopePocket, Stamp } from "./EnvelopeArt";
import { wasOnHerWayLastNight } from "./journeyNight";

interface Props {
  visible: boolean;
  report: StandinReport | null;
  /** By day she sleeps, and the conversation with her: the letter then opens as a page. */
  opensAsPage: boolean;
  /** The letter is read on, put off or closed: in each case it goes into the conversation. */
  onComplete: () => void;
}

/**
 * `onNext` opens the envelope in the first step and reads the letter in the second.
 */
interface StepProps {
  report: StandinReport;
  width: number;
  onNext: () => void;
}

/**
 * The picture can be tapped but is hidden from screen readers and focus, because the button below
 * does the same and would otherwise be met twice.
 */
function EnvelopeStep({ report: { isRareEvent, gardenSeedName }, width, onNext }: StepProps) {
  return (
    <>
      <Pressable aria-hidden focusable={false} onPress={onNext}>
        <ClosedEnvelope width={width} />
      </Pressable>
      <AppText role="heading" style={styles.title}>
        Velmo回来了
      </AppText>
      <AppText style={styles.text}>她替你走了一夜，带回来一封梦境来信。</AppText>
      {isRareEvent ? <AppText style={[styles.text, { color: Ink.amber }]}>今夜梦里有一点奇遇</AppText> : null}
      {gardenSeedName ? (
        <AppText style={styles.text}>{`掌心里还有一粒${gardenSeedName}，已放进花园种袋`}</AppText>
      ) : null}
      <Button label="轻轻拆开" onPress={onNext} style={styles.button} />
    </>
  );
}

/** Says where the letter waits, and names only the night and the pictures that there are. */
function whereItWaits({ imageUris }: StandinReport, isLastNight: boolean, opensAsPage: boolean): string {
  // The pictures are promised when there are exactly three. With three, last night and a page it
  // says Velmo昨夜替你去了那里。全文和三幅插画，都在信里等你。 With two or none the sentence speaks of 全文 alone.
  const pictures = imageUris.length === 3 ? "全文和三幅插画，都" : "全文";
  return `Velmo${isLastNight ? "昨夜" : ""}替你去了那里。${pictures}在${opensAsPage ? "信里" : "聊天里"}等你。`;
}

function TitleStep({ report, width, onNext, onLater, told }: StepProps & { onLater: () => void; told: string }) {
  const { title, gardenSeedName, bedtimeClosing } = report;
  return (
    <>
      <View style={{ width }}>
        <Paper style={styles.sheet}>
          <View style={styles.stamp}>
            <Stamp size={40} />
          </View>
          <AppText style={paperStyles.label}>梦境来信 · 标题</AppText>
          <AppText role="heading" style={styles.letterTitle}>
            {title}
          </AppText>
        </Paper>
        <View style={styles.pocket}>
          <EnvelopePocket width={width} />
        </View>
      </View>
      <AppText style={styles.text}>{told}</AppText>
      {gardenSeedName ? <AppText style={styles.text}>{`还带回一粒${gardenSeedName}，可去深睡花园下种`}</AppText> : null}
      {bedtimeClosing ? <AppText style={[styles.text, styles.said]}>{`你睡前说：${bedtimeClosing}`}</AppText> : null}
      <Button label="读全文" onPress={onNext} style={styles.button} />
      <View style={styles.later}>
        <TextLink label="稍后看" onPress={onLater} />
      </View>
    </>
  );
}

const WIDEST = 300;

/** A letter has come: first its envelope, then its title. */
export function LetterReveal({ visible, report, opensAsPage, onComplete }: Props) {
  const insets = useSafeAreaInsets();
  // Takes off the same padding that the scrolled content has on both sides, so envelope and sheet
  // fit on a narrow window.
  const width = Math.min(WIDEST, useReadingWindow().width - 2 * Spacing["2xl"]);
  // The letter stays while the window fades away.
  const [letter, setLetter] = useState(report);
  // Set while rendering, so React renders again at once with the new letter and no old one is
  // painted. A report of null is passed over, which keeps the last letter, and after one pass both
  // are equal and it stops.
  if (report && report !== letter) setLetter(report);
  const [isOpen, setOpen] = useState(false);
  const [isLastNight, setLastNight] = useState(true);
  const [opacity] = useState(() => new Animated.Value(0));
  const [scale] = useState(() => new Animated.Value(0.92));
  const missionId = letter?.missionId ?? "";
  // A layout effect, so that the step and the animated values are reset before the window is
  // painted; otherwise the last letter's open sheet could flash up. A new mission while the window
  // is visible starts again at the envelope too.
  useLayoutEffect(() => {
    // Nothing is reset on closing, or the title would turn back into the envelope during the fade.
    if (!visible) return;
    setOpen(false);
    // Asked once on arrival and then kept, so the sentence doesn't change while the window stands
    // open past a change of day.
    setLastNight(wasOnHerWayLastNight(missionId));
    opacity.setValue(0);
    scale.setValue(0.92);
    const arrival = Animated.parallel([
      Animated.timing(opacity, { toValue: 1, duration: 500, useNativeDriver: true }),
      Animated.spring(scale, { toValue: 1, friction: 8, useNativeDriver: true }),
    ]);
    arrival.start();
    // Stops the running animation when the window closes or another letter comes, so it can't work
    // against the next start.
    return () => arrival.stop();
  }, [visible, missionId, opacity, scale]);
  if (!letter) return null;
  // `onComplete` runs first, so the letter is handed to the conversation before its page opens.
  // The second check of `letter` is for TypeScript, which doesn't carry the one above into a
  // function declaration.
  function read() {
    onComplete();
    if (opensAsPage && letter) openPage("dreamLetter", { reportId: letter.id });
  }
  return (
    <AppModal visible={visible} transparent animationType="fade" onRequestClose={onComplete} aria-label="梦境来信">
      <View style={[styles.shade, { paddingTop: insets.top, paddingBottom: insets.bottom }]}>
        <ScrollView showsVerticalScrollIndicator={false} contentContainerStyle={styles.scrolled}>
          <Animated.View style={[styles.content, { opacity, transform: [{ scale }] }]}>
            {isOpen ? (
              <TitleStep
                report={letter}
                width={width}
                onNext={read}
                onLater={onComplete}
                told={whereItWaits(letter, isLastNight, opensAsPage)}
              />
            ) : (
              <EnvelopeStep report={letter} width={width} onNext={() => setOpen(true)} />
            )}
          </Animated.View>
        </ScrollView>
      </View>
    </AppModal>
  );
}

/**
 * `sheet` and `pocket` belong together. The pocket is pulled 76 up over the sheet, whose padding
 * of 88 keeps the title 12 clear of it; at a width of 300 the pocket is 92 high and so reaches 16
 * below the sheet. Change one of these numbers and check the others. The stamp's negative margin
 * lets the label start beside it, not under it.
 */
const styles = StyleSheet.create({
  shade: { flex: 1, backgroundColor: "rgba(7,9,22,0.975)" },
  scrolled: { flexGrow: 1, justifyContent: "center", padding: Spacing["2xl"] },
  content: { alignItems: "center", gap: Spacing.md, width: "100%", maxWidth: 420, alignSelf: "center" },
  title: { ...Typography.styles.screenTitle, textAlign: "center", color: Ink.text },
  text: { ...Typography.styles.body, lineHeight: 26, textAlign: "center", color: Ink.soft },
  said: { fontStyle: "italic" },
  later: { paddingVertical: Spacing.md },
  button: { alignSelf: "stretch", marginTop: Spacing.sm },
  /** The sheet's foot stands in the envelope. */
  sheet: {
    gap: Spacing.sm,
    marginHorizontal: 14,
    paddingBottom: 88,
    borderBottomLeftRadius: 0,
    borderBottomRightRadius: 0,
  },
  stamp: { alignSelf: "flex-end", marginBottom: -Spacing["3xl"] },
  letterTitle: { ...Typography.styles.sectionTitle, fontSize: 24, lineHeight: 36, fontWeight: "700", color: Ink.text },
  pocket: { marginTop: -76 },
});
