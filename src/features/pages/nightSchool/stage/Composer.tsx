/*
 * Turns the gate that is open in the class feed into the controls that answer it. One function
 * maps the gate to its contents or to null, and the exported component wraps contents in a
 * scrolling panel or draws nothing. Choices are first brought into one common shape, so the lists
 * that draw them know nothing of gates. Most answers go straight to callbacks of the feed, while
 * the wall text, the light and the finish go to the parent. A gate without controls of its own
 * ends at the continue button.
 */
import type { ReactNode } from "react";
import { ScrollView, StyleSheet, View } from "react-native";
import { BottleneckMetricGrid } from "@/features/play/nightSchool/trend/BottleneckMetricGrid";
import { AppText, Button, Colors, h5Styles, Pressable, Radius, ShortLineField, Spacing, Typography } from "@/ui";
import { DrawnText } from "@/ui/DrawnText";
import type { ClassFeed } from "../player/types";

/**
 * Limits the field and stands in the counter. The fallback hint and the field's label are plain
 * texts, and the hint names 15 itself, so a new limit has to be changed there too.
 */
const NOTE_LENGTH = 15;
const SEED_LENGTH = 40;
/**
 * Used both as the button's label and as the text drawn inside it, so the two cannot drift apart.
 */
const LIGHT = "🌙 帮同学点亮";
const PREPARING = "Velmo正在准备这一步说明…";

const Hint = ({ text }: { text: string }) => (
  <AppText role="heading" style={styles.hint}>
    {text}
  </AppText>
);

/**
 * What a list needs to draw an answer. The id stays out of it: the caller closes over it in
 * choose.
 */
interface Choice {
  label: string;
  description?: string;
  recommended?: boolean;
  choose: () => void;
}

/**
 * The label is also the React key, so the labels within one list have to differ.
 */
const ChoiceList = ({ choices }: { choices: readonly Choice[] }) =>
  choices.map(({ label, description, recommended, choose }) => (
    <Pressable
      key={label}
      role="button"
      aria-label={`${label}，${description}`}
      onPress={choose}
      style={({ pressed }) => [styles.option, recommended && styles.recommended, pressed && h5Styles.pressed]}
    >
      <AppText style={styles.optionLabel}>{label}</AppText>
      <AppText style={styles.optionText}>{description}</AppText>
    </Pressable>
  ));

/**
 * Shows the label alone and leaves out description and recommendation. Taps count as handled while
 * the keyboard is open, so a chip reacts to the first touch instead of that touch just closing the
 * keyboard.
 */
const ChipRow = ({ choices }: { choices: readonly Choice[] }) => (
  <ScrollView
    horizontal
    showsHorizontalScrollIndicator={false}
    keyboardShouldPersistTaps="handled"
    style={styles.chips}
    contentContainerStyle={styles.chipRow}
  >
    {choices.map(({ label, choose }) => (
      <Pressable
        key={label}
        role="button"
        onPress={choose}
        style={({ pressed }) => [styles.chip, pressed && h5Styles.pressed]}
      >
        <AppText style={styles.chipLabel}>{label}</AppText>
      </Pressable>
    ))}
  </ScrollView>
);

interface Props {
  feed: ClassFeed;
  /** The finished class is being kept. */
  completing?: boolean;
  isDark?: boolean;
  /**
   * Owned by the parent. Here it gives the field its initial text and the counter its length.
   */
  wallText: string;
  onChangeWallText: (text: string, whole: string) => void;
  onLight: () => void;
  onFinish: () => void;
}

/**
 * The caller has to rule out a missing experiment first. The prescription inside may still be
 * missing: then a general title stands in and the intro is left out.
 */
function PrescriptionBox({ experiment }: { experiment: NonNullable<ClassFeed["labExperiment"]> }) {
  const { prescription, expectedDeltaText } = experiment;
  return (
    <View style={styles.box}>
      <AppText style={styles.optionLabel}>{prescription?.title ?? "睡前小实验"}</AppText>
      {prescription ? <AppText style={styles.optionText}>{prescription.introLines.join("\n")}</AppText> : null}
      {expectedDeltaText ? <AppText style={styles.optionText}>{expectedDeltaText}</AppText> : null}
    </View>
  );
}

/** What the class asks, and the ways to answer; nothing while it asks nothing, or on the stage itself. */
function askedBy({ feed, completing = false, isDark = false, wallText, onFinish, ...props }: Props): ReactNode {
  const { activeGate, labExperiment, labGateHints: hints, dwellReady, isPresenting } = feed;
  // A case either returns its controls or breaks, and a break leads to the continue button below
  // the switch.
  switch (activeGate) {
    case null:
    case "homework":
    case "ceremony":
      return null;
    case "lab_hypothesis":
      // Without the experiment there are no options to offer. Breaking out shows the continue
      // button, so the class is not left without a control.
      if (!labExperiment) break;
      return (
        <>
          <Hint text={hints.hypothesis ?? PREPARING} />
          <ChoiceList
            choices={labExperiment.hypothesisOptions.map(({ id, ...option }) => ({
              ...option,
              // The id is taken out of the option and kept in this closure, so the rest can be
              // spread as a choice.
              choose: () => feed.onSelectLabHypothesis(id),
            }))}
          />
        </>
      );
    case "lab_prescription":
      // The box below needs an experiment that is not null, so this check has to come before it.
      if (!labExperiment) break;
      return (
        <>
          <Hint text={hints.prescription ?? PREPARING} />
          <PrescriptionBox experiment={labExperiment} />
          <Button label="确认今晚练习" onPress={feed.onConfirmLabPrescription} fullWidth />
        </>
      );
    // The field reports its text to the feed, and the button sends what the feed holds, not what
    // the field holds. When takenOut changes, the field gets a new key, and React mounts it afresh
    // with the initial text of that moment.
    case "lab_seed":
      return (
        <>
          <Hint text={hints.seed ?? PREPARING} />
          <ShortLineField
            key={feed.takenOut}
            label="梦种"
            longest={SEED_LENGTH}
            placeholder="例如：月光、门、远处的海"
            initial={feed.labDreamSeedText}
            onChange={feed.setLabDreamSeedText}
          />
          <Button label="种下梦种 · 准备熄灯" onPress={() => feed.onSubmitLabSeed(feed.labDreamSeedText)} fullWidth />
        </>
      );
    case "lesson_pattern":
      return (
        <>
          <Hint text="这周的「形」更像哪一种？" />
          <ChipRow
            choices={feed.patternOptions.map(({ id, label }) => ({
              label,
              // The feed is given the label along with the id, so it need not look the wording up
              // again.
              choose: () => feed.onSelectPattern(id, label),
            }))}
          />
        </>
      );
    case "lesson_bottleneck":
      // The grid takes the feed's options and callback as they are, without the detour through the
      // common choice shape.
      return <BottleneckMetricGrid options={feed.bottleneckOptions} onSelect={feed.onSelectBottleneck} />;
    case "lesson_lever":
      return (
        <>
          <Hint text="本周只动哪一杠杆？" />
          <ChoiceList
            choices={feed.leverOptions.map(({ lever, ...option }) => ({
              ...option,
              // Passes on the wording and the recommendation beside the lever itself, so both have
              // to stay in the option after the lever is taken out.
              choose: () => feed.onSelectLever(lever, option.label, option.recommended),
            }))}
          />
        </>
      );
    // These options are bare strings: the same string is the chip's text, its key and the answer
    // sent back.
    case "data_beat":
      return (
        <>
          <Hint text={hints.dataBeat ?? "哪一句更像你今晚的状态？点选一项。"} />
          <ChipRow
            choices={feed.dataBeatOptions.map((label) => ({ label, choose: () => feed.onSelectDataBeat(label) }))}
          />
        </>
      );
    // The note is optional, so the button works with an empty field as well. The counter uses the
    // string's length in UTF-16 units, in which an emoji such as 🌙 counts as 2, so one moon shows
    // 2/15.
    case "class_corner":
      return (
        <>
          <Hint text={hints.classCorner ?? "帮同学点个到，或留一句话（15 字内，可选）"} />
          <ShortLineField
            key={feed.takenOut}
            label="留给班里的一句话"
            longest={NOTE_LENGTH}
            placeholder="例如：今晚先放下手机"
            initial={wallText}
            onChange={props.onChangeWallText}
          />
          <AppText style={styles.counter}>{`${wallText.length}/${NOTE_LENGTH}`}</AppText>
          <Button label={LIGHT} onPress={props.onLight} fullWidth>
            <DrawnText style={styles.onButton}>{LIGHT}</DrawnText>
          </Button>
        </>
      );
    // While the class is being kept, the button is disabled and says so, which stops a second
    // press from finishing it again.
    case "finish":
      return (
        <Button
          variant={isDark ? "ghost" : "primary"}
          label={completing ? "归档中…" : "完成今集 · 明早见"}
          disabled={completing}
          onPress={onFinish}
          fullWidth
        />
      );
  }
  // Both must hold: the dwell time is over and nothing is being presented. If the dwell is over
  // but the presentation still runs, the button stays disabled with its waiting label.
  const isReady = dwellReady && !isPresenting;
  return (
    <Button
      label={isReady ? "听懂了 · 继续" : "Velmo说课中…"}
      disabled={!isReady}
      onPress={feed.onContinue}
      fullWidth
    />
  );
}

/** The way to answer stands at the foot of the class, and scrolls in itself where texts are large. */
export function NightSchoolFeedComposer(props: Props) {
  // Called as a plain function so that its null can be tested. Rendered as a component it would be
  // an element, which is truthy even when it draws nothing, and an empty panel would remain.
  const asked = askedBy(props);
  return asked ? (
    <ScrollView
      keyboardShouldPersistTaps="handled"
      showsVerticalScrollIndicator={false}
      style={[styles.panel, props.isDark && styles.dark]}
      contentContainerStyle={styles.content}
    >
      {asked}
    </ScrollView>
  ) : null;
}

/**
 * The common look of option, prescription box and chip. Each spreads it first, so its own entries
 * can override it.
 */
const choice = { borderRadius: Radius.input, backgroundColor: Colors.bg.card2 };

/**
 * Panel and chip row widen themselves by a negative margin, and their contents take the same
 * Spacing.lg back as padding. So the background and the sliding chips reach the edge while the
 * texts stay in line. The two values have to change together.
 */
const styles = StyleSheet.create({
  /** The panel runs out under the edges of the screen. */
  panel: {
    marginHorizontal: -Spacing.lg,
    flexGrow: 0,
    flexShrink: 1,
    maxHeight: "62%",
    backgroundColor: Colors.bg.deep,
  },
  dark: { backgroundColor: "transparent" },
  content: { gap: Spacing.sm, paddingHorizontal: Spacing.lg, paddingTop: Spacing.md, paddingBottom: Spacing.sm },
  onButton: { color: Colors.text.onPrimary },
  hint: { ...Typography.styles.sectionTitle, marginBottom: Spacing.xs, color: Colors.text.primary },
  option: { ...choice, minHeight: 56, gap: 2, paddingHorizontal: Spacing.lg, paddingVertical: Spacing.md },
  recommended: { borderWidth: 1, borderColor: Colors.brand.primary, backgroundColor: Colors.brand.primaryGlow },
  optionLabel: { ...Typography.styles.rowTitle, color: Colors.text.primary },
  optionText: { ...Typography.styles.secondary, color: Colors.text.secondary },
  box: { ...choice, gap: Spacing.xs, padding: Spacing.lg },
  chips: { marginHorizontal: -Spacing.lg, flexGrow: 0 },
  chipRow: { gap: Spacing.sm, paddingHorizontal: Spacing.lg },
  chip: {
    ...choice,
    maxWidth: 260,
    minHeight: 48,
    justifyContent: "center",
    paddingHorizontal: Spacing.lg,
    paddingVertical: Spacing.md,
  },
  chipLabel: { ...Typography.styles.body, color: Colors.text.primary },
  counter: { ...Typography.styles.caption, alignSelf: "flex-end", color: Colors.text.muted },
});
