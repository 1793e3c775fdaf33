/*
 * Draws one episode as a dark full-screen modal and drives its telling. An effect starts the
 * telling when the page becomes visible; the telling reports back through `setView`, and state,
 * segment and timer are drawn from that view. Presses go the other way, through the `telling` ref.
 * The component keeps no progress of its own, so hiding the page ends the telling and puts the
 * view back to `NOT_BEGUN`.
 */
import { useEffect, useRef, useState } from "react";
import { ScrollView, StyleSheet, View } from "react-native";
import { useSafeAreaInsets } from "react-native-safe-area-context";
import {
  AppModal,
  AppText,
  choiceState,
  LiveText,
  type PageProps,
  Pressable,
  PulseGlow,
  Spacing,
  Typography,
} from "@/ui";
import { Pause, Play } from "@/ui/lineIcons";
import { NO_STORY_MEANWHILE, useNightRecording } from "./nightRecording";
import { NOT_BEGUN, SLEEP_TIMERS, type Telling, type TellingView, tellStory } from "./telling";
import { getBedtimeRecipe } from "./tonight";

/**
 * Keyed by the telling's own states, so a new state doesn't compile until it has words here. The
 * action is both the text under the big button and its spoken label; the hint gives way to
 * `NO_STORY_MEANWHILE` while a recording keeps the story from going on.
 */
const WORDS: Record<TellingView["state"], { hint: string; action: string }> = {
  opening: { hint: "正在准备故事", action: "继续" },
  speaking: { hint: "闭眼就行。她自己会出丑。", action: "暂停" },
  paused: { hint: "暂停了。想听再按。", action: "继续" },
  interrupted: { hint: "播放中断，可以重试或从本段重新开始。", action: "重试" },
  finished: { hint: "她先睡着了。", action: "再听一遍" },
};

/** A dark room in which Velmo tells how she can't sleep. */
export default function BedtimeStoryPlayer({ visible, episode, onClose }: PageProps<"bedtimeStory">) {
  const insets = useSafeAreaInsets();
  const [view, setView] = useState(NOT_BEGUN);
  // A ref and not state: the press handlers need the current telling, but nothing on the screen is
  // drawn from it, so setting it needn't render again.
  const telling = useRef<Telling>(null);
  const isRecording = useNightRecording();

  // One telling lives as long as the page is visible with this episode. The episode is compared by
  // identity, so a caller that passes a fresh object with the same id on a later render ends the
  // running telling and begins another.
  useEffect(() => {
    if (!visible) return;
    // Kept in a local as well, so that the cleanup leaves exactly the telling which this run of
    // the effect has begun.
    const mine = tellStory(episode, setView);
    telling.current = mine;
    return () => {
      // Leaving comes before the reset: a view reported during the call to `leave` is overwritten,
      // and the next opening doesn't flash the old segment or timer.
      mine.leave();
      setView(NOT_BEGUN);
    };
  }, [visible, episode]);

  const { state, segment, timer, canRestart } = view;
  const { hint, action } = WORDS[state];
  const isSpeaking = state === "speaking";
  // During a recording the button works only while she is speaking, when its action is to pause.
  // From paused, interrupted or finished it would start sound again, so there it is disabled.
  const isDisabled = state === "opening" || (isRecording && !isSpeaking);
  // Before the beginning and after the end there is nothing to stop, so no timer is offered.
  const timers = state === "opening" || state === "finished" ? [] : SLEEP_TIMERS;
  const Glyph = isSpeaking ? Pause : Play;
  return (
    <AppModal visible={visible} transparent animationType="fade" onRequestClose={onClose} aria-label={episode.title}>
      <View style={[styles.room, { paddingTop: insets.top, paddingBottom: insets.bottom + Spacing.md }]}>
        <View style={styles.header}>
          <AppText style={styles.small}>Velmo还没睡着</AppText>
          <Pressable role="button" onPress={onClose} style={({ pressed }) => [styles.touch, pressed && styles.pressed]}>
            <AppText style={styles.small}>关闭</AppText>
          </Pressable>
        </View>
        <ScrollView style={styles.fill} contentContainerStyle={styles.story}>
          <AppText role="heading" style={styles.title}>
            {episode.title}
          </AppText>
          <AppText style={styles.small}>{getBedtimeRecipe(episode.recipeId).label}</AppText>
          <LiveText style={styles.hint}>{isRecording && !isSpeaking ? NO_STORY_MEANWHILE : hint}</LiveText>
          <AppText numberOfLines={8} style={styles.words}>
            {episode.segments[segment] ?? ""}
          </AppText>
        </ScrollView>
        <View style={styles.footer}>
          <Pressable
            role="button"
            aria-label={action}
            disabled={isDisabled}
            onPress={() => telling.current?.press()}
            style={({ pressed }) => [styles.main, (pressed || isDisabled) && styles.pressed]}
          >
            <PulseGlow color={DIM} paused={!isSpeaking}>
              <View style={styles.circle}>
                <Glyph size={26} strokeWidth={1.6} color={BRIGHT} />
              </View>
            </PulseGlow>
            <AppText style={styles.small}>{action}</AppText>
          </Pressable>
          {state === "interrupted" && canRestart && !isRecording ? (
            <Pressable
              role="button"
              onPress={() => telling.current?.restartSegment()}
              style={({ pressed }) => [styles.touch, pressed && styles.pressed]}
            >
              <AppText style={styles.small}>从本段重新开始</AppText>
            </Pressable>
          ) : null}
          <View style={styles.timers}>
            {timers.map((minutes) => (
              <Pressable
                key={minutes}
                role="button"
                {...choiceState(minutes === timer)}
                onPress={() => telling.current?.chooseTimer(minutes)}
                style={({ pressed }) => [styles.timer, minutes === timer && styles.chosen, pressed && styles.pressed]}
              >
                <AppText style={styles.small}>
                  {minutes === timer ? `取消 ${minutes} 分钟定时` : `${minutes} 分钟后停止`}
                </AppText>
              </Pressable>
            ))}
          </View>
        </View>
      </View>
    </AppModal>
  );
}

/**
 * Both colours stand below the component, which is fine because it reads them when it renders,
 * after the module has run. They must stay above `styles`, which reads them at once.
 */
const BRIGHT = "rgba(214,218,236,0.72)";
const DIM = "rgba(178,184,212,0.56)";

/**
 * The story takes the height that header and footer leave over. Its content grows to fill that
 * space, so a short text sits in the middle and a long one scrolls.
 */
const styles = StyleSheet.create({
  room: { flex: 1, backgroundColor: "#07080c", paddingHorizontal: Spacing["2xl"] },
  header: { flexDirection: "row", alignItems: "center", justifyContent: "space-between", minHeight: 48 },
  fill: { flex: 1 },
  story: { flexGrow: 1, justifyContent: "center", gap: Spacing.sm, paddingVertical: Spacing.md },
  title: { ...Typography.styles.screenTitle, fontWeight: "400", color: BRIGHT },
  small: { ...Typography.styles.secondary, color: DIM },
  hint: { ...Typography.styles.body, marginTop: Spacing.xl, color: BRIGHT },
  words: { ...Typography.styles.secondary, lineHeight: 24, color: DIM },
  footer: { alignItems: "center", gap: Spacing.md },
  main: { alignItems: "center", gap: Spacing.md, minWidth: 96, paddingTop: Spacing.lg },
  circle: {
    width: 64,
    height: 64,
    alignItems: "center",
    justifyContent: "center",
    borderRadius: 32,
    borderWidth: 1,
    borderColor: "rgba(178,184,212,0.28)",
    backgroundColor: "#0d0f17",
  },
  touch: { minHeight: 44, minWidth: 44, alignItems: "center", justifyContent: "center" },
  /** The row is as high without timers, and with any words: the big button stays under the finger. */
  timers: { alignSelf: "stretch", flexDirection: "row", justifyContent: "center", gap: Spacing.sm, minHeight: 44 },
  timer: {
    flex: 1,
    maxWidth: 180,
    minHeight: 44,
    alignItems: "center",
    justifyContent: "center",
    paddingHorizontal: Spacing.xs,
    borderRadius: 22,
    borderWidth: 1,
    borderColor: "rgba(178,184,212,0.14)",
  },
  chosen: { borderColor: "rgba(178,184,212,0.5)" },
  pressed: { opacity: 0.5 },
});
