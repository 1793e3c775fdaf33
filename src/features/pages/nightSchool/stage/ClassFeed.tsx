/*
 * Lays out a class under way from the feed: a header with progress and classmates, the stage with
 * the current cue, and the composer below. The feed decides whether cue, homework or ceremony is
 * shown, and its callbacks take the user's answers; the one state kept here is the typed text.
 * Homework with a task and the ceremony are cards, which replace the cue and the classroom's
 * picture. Once the parent sets isDark, the header, the picture and the flying comments go as
 * well. Lights out and finishing both hand the parent a result built at that moment.
 */
import classroom from "@assets/garden/night-classroom.webp";
import { LinearGradient } from "expo-linear-gradient";
import { useState } from "react";
import { Image, ScrollView, StyleSheet, View } from "react-native";
import { useSafeAreaInsets } from "react-native-safe-area-context";
import type { HomeInsightAction } from "@/features/mind/insights/pipeline/dailyBundle";
import type { Ep6SessionMeta, NightSchoolEpisode } from "@/features/play/nightSchool/classTypes";
import type { NightLabExperiment } from "@/features/play/nightSchool/labTypes";
import { EP6_MANTRA_OPTIONS } from "@/features/play/nightSchool/lessons/episode6";
import { nightSchoolPlaybackOrder } from "@/features/play/nightSchool/switches";
import { AppText, Button, Colors, Pressable, Spacing, Typography, useScreenShown } from "@/ui";
import { useKeyboardHeight } from "@/ui/sheetHooks";
import type { ClassFeed } from "../player/types";
import { useCramped } from "../useCramped";
import { InteractiveCeremony } from "./Ceremony";
import { ClassmateRail } from "./ClassmateRail";
import { NightSchoolFeedComposer } from "./Composer";
import { DanmakuTrack } from "./DanmakuTrack";
import { HomeworkLab } from "./HomeworkLab";
import { buildDanmakuPool, buildRailClassmates, quoteOf, railPhaseOf, resolveOnlineCount } from "./rail";
import { PlayedCue } from "./StageCue";
import { experimentSummary, prophecyLineOf, segmentLabelOf, taskOf } from "./words";

/** What the class leaves to whoever keeps it. */
export interface ClassResult {
  /**
   * Left undefined when the feed holds null.
   */
  wallNote?: string;
  ep6?: Ep6SessionMeta;
  /**
   * Left undefined when the feed has no experiment.
   */
  experiment?: NightLabExperiment;
  dreamSeedText: string;
}

interface Props {
  /**
   * Both the state of the class and the callbacks that drive it on.
   */
  feed: ClassFeed;
  episode: NightSchoolEpisode;
  classmateName: string;
  classmateAvatar: string;
  /**
   * Passed to the rail, and decides whether the ceremony says that the classmate puts out the
   * light, too.
   */
  classmateHere: boolean;
  /**
   * May be missing; resolveOnlineCount makes of it the number that is shown.
   */
  cohortOnline?: number;
  youAvatar?: string;
  youAvatarUri?: string;
  /** How many of the last seven nights are recorded; it picks the episode. */
  chapter: number;
  completing?: boolean;
  /**
   * Handed to the ceremony: when false, it ends on a last bright card, without countdown or dark.
   */
  endsInDark: boolean;
  /** The lights have gone out: nothing bright comes after that. */
  isDark: boolean;
  /**
   * Called from the homework alone.
   */
  onRunAction: (action: HomeInsightAction) => void;
  /**
   * Sent when the dark has come. Finishing the episode is a call of its own, made from the
   * composer.
   */
  onLightsOut: (result: ClassResult) => void;
  onFinishEpisode: (result: ClassResult) => void;
  onLeave: () => void;
}

/** How far the class has come. */
const Progress = ({ count, current }: { count: number; current: number }) => (
  <View aria-hidden style={styles.progress}>
    {Array.from({ length: count }, (_, index) => (
      // biome-ignore lint/suspicious/noArrayIndexKey: the bars differ in nothing else
      <View key={index} style={[styles.bar, index < current && styles.done, index === current && styles.active]} />
    ))}
  </View>
);

/** The classroom's picture fades into the page above it, and stays where it is whatever is asked over it. */
const Classroom = ({ bottom, isBehindWords }: { bottom: number; isBehindWords: boolean }) => (
  <View aria-hidden style={[styles.room, { bottom }, isBehindWords && styles.faint]}>
    <Image source={classroom} resizeMode="cover" style={styles.picture} />
    <LinearGradient colors={[Colors.bg.deep, "rgba(11,14,26,0)"]} style={styles.fade} />
    <LinearGradient colors={["rgba(11,14,26,0)", Colors.bg.deep]} style={[styles.fade, styles.floor]} />
  </View>
);

/** The class under way: who is there, what is said, and what it asks of the user. */
export function NightSchoolClassFeed(props: Props) {
  const { feed, episode, classmateName, classmateAvatar, classmateHere, isDark } = props;
  const { currentPhase, activeGate, canSkipCue, showHomework, showCeremony, labExperiment, labDreamSeedText } = feed;
  // Words that were taken out of the class go from their field, too.
  const [typed, setTyped] = useState({ text: "", whole: "", takenOut: feed.takenOut });
  // The typed text remembers which takenOut it was written under. When the feed's value changes,
  // the two differ and the field reads as empty at once, with no effect to clear it; the next
  // change of the text stores the new value.
  const isThere = typed.takenOut === feed.takenOut;
  const insets = useSafeAreaInsets();
  const keyboard = useKeyboardHeight(useScreenShown());
  // The keyboard's height goes into the measure, so the rail can make way and the picture fade
  // while the user types.
  const isCramped = useCramped(keyboard);
  // An open keyboard takes the place of the inset and isn't added to it: at a height of 300 the
  // padding is 300, at 0 it is the inset plus Spacing.md.
  const bottom = keyboard || insets.bottom + Spacing.md;
  // Gives the progress its bars, one for each entry. A phase that isn't in the order has index -1,
  // and then no bar is marked done or active.
  const order = nightSchoolPlaybackOrder(episode);
  // The rail's own notion of the phase; besides the classmates it governs when the flying comments
  // run, which is during main_lesson and class_corner.
  const phase = railPhaseOf(currentPhase);
  const online = resolveOnlineCount(props.cohortOnline);
  // An episode without a class_corner segment passes undefined, which quoteOf has to accept.
  const quote = quoteOf(episode.segments.find(({ id }) => id === "class_corner")?.lines);
  const task = taskOf(episode, labExperiment);
  // The mere presence of nightLab counts. It changes the ceremony's words to those of an
  // experiment; the summary also needs the experiment itself.
  const isLab = episode.nightLab !== undefined;
  // Homework without a task is no card: the cue stays on the stage, and a plain button below it
  // calls onHomeworkComplete. Without that case the homework would show nothing to press.
  const hasCard = showCeremony || (showHomework && task !== undefined);

  // A function and not a value, so that the feed is asked for its ep6 data when the lights go out
  // or the episode is finished, and not on each render.
  const result = (): ClassResult => ({
    wallNote: feed.wallNote ?? undefined,
    ep6: feed.buildSessionEp6Meta(),
    experiment: labExperiment ?? undefined,
    dreamSeedText: labDreamSeedText,
  });

  // The ceremony stays mounted and learns through visible when to show itself, so its step
  // outlasts renders in which it is hidden. The user isn't counted among the others: 12 online
  // become 11, and the count passed on is at least 1. The wall step is switched off, so the
  // ceremony has no note to give and wallNote comes from the feed. Lighting a classmate's lamp
  // sends the typed text in both its forms, or a moon when the field is empty.
  return (
    <View style={[styles.feed, isDark && styles.dark, { paddingBottom: bottom }]}>
      {hasCard || isDark ? null : <Classroom bottom={bottom} isBehindWords={isCramped} />}
      {isDark ? null : (
        <View style={styles.head}>
          <View style={styles.live}>
            <View style={styles.dot} />
            <AppText style={styles.caption}>直播中</AppText>
            <AppText style={[styles.caption, styles.chapter]}>{`连载 ${props.chapter}/7`}</AppText>
          </View>
          <Progress count={order.length} current={order.indexOf(currentPhase)} />
          {isCramped ? null : (
            <ClassmateRail
              youAvatar={props.youAvatar}
              youAvatarUri={props.youAvatarUri}
              classmates={buildRailClassmates(classmateName, classmateAvatar, classmateHere, phase)}
              onlineCount={online}
            />
          )}
        </View>
      )}
      <View style={styles.stage}>
        {hasCard ? null : (
          <ScrollView
            keyboardShouldPersistTaps="handled"
            showsVerticalScrollIndicator={false}
            contentContainerStyle={styles.grow}
          >
            {/* The whole stage is a button; who can't see it has the words below, and hears each line. */}
            <Pressable
              accessible={false}
              tabIndex={-1}
              disabled={!canSkipCue}
              onPress={feed.requestSkipCurrentCue}
              style={styles.cue}
            >
              <PlayedCue
                source={feed.cue}
                segmentLabel={segmentLabelOf(episode, currentPhase, activeGate)}
                thinking={feed.isTyping}
              />
              {canSkipCue ? (
                <Pressable role="button" aria-label="跳过当前文字" onPress={feed.requestSkipCurrentCue}>
                  <AppText style={styles.skip}>轻敲屏幕可跳过</AppText>
                </Pressable>
              ) : null}
            </Pressable>
          </ScrollView>
        )}
        {showHomework && task ? (
          <HomeworkLab
            {...task}
            onRunAction={props.onRunAction}
            onComplete={feed.onHomeworkComplete}
            diagnosisDraft={feed.pendingDiagnosisCard}
          />
        ) : null}
        <InteractiveCeremony
          visible={showCeremony}
          endsInDark={props.endsInDark}
          prophecyLine={prophecyLineOf(episode)}
          classmateLine={classmateHere ? `${classmateAvatar} ${classmateName} 和你一起在班里熄灯` : undefined}
          cohortCount={Math.max(1, online - 1)}
          offerWallNote={false}
          mantraOptions={feed.isEp6 ? EP6_MANTRA_OPTIONS : undefined}
          onMantraSelect={feed.onMantraSelect}
          experimentSummary={isLab && labExperiment ? experimentSummary(labExperiment) : undefined}
          dreamSeedLine={isLab ? `梦种：${labDreamSeedText}` : undefined}
          lightsOutLine={isLab ? "实验已提交给今晚。现在把手机放下，明早Velmo来开奖。" : undefined}
          completeLabel={isLab ? "提交实验，明早开奖 ›" : undefined}
          onLightsOut={() => props.onLightsOut(result())}
          onComplete={() => feed.onCeremonyComplete()}
          onLeave={props.onLeave}
        />
        <DanmakuTrack
          pool={buildDanmakuPool(classmateName, quote)}
          active={!isDark && (phase === "main_lesson" || phase === "class_corner")}
        />
      </View>
      {showHomework && !task ? <Button label="听懂了 · 继续" onPress={feed.onHomeworkComplete} fullWidth /> : null}
      <NightSchoolFeedComposer
        feed={feed}
        completing={props.completing}
        isDark={isDark}
        wallText={isThere ? typed.text : ""}
        onChangeWallText={(text, whole) => setTyped({ text, whole, takenOut: feed.takenOut })}
        onLight={() => feed.onLightClassmate(...(isThere && typed.text ? [typed.text, typed.whole] : ["🌙"]))}
        onFinish={() => props.onFinishEpisode(result())}
      />
    </View>
  );
}

/**
 * The stage's negative margin cancels the feed's padding and then adds the same padding inside, so
 * its content stays in line while the clipping happens at the outer edges. The two fades cover the
 * picture's top 45% and, from 55% down, its lower 45%, leaving a strip of 10% between them
 * untouched. The room has no bottom of its own here; it is given inline, to keep the picture above
 * the keyboard or the inset.
 */
const styles = StyleSheet.create({
  feed: { flex: 1, gap: Spacing.md, paddingHorizontal: Spacing.lg },
  /** The eyes are used to the dark by now. */
  dark: { paddingTop: Spacing["2xl"], opacity: 0.6 },
  head: { gap: Spacing.sm },
  live: { flexDirection: "row", alignItems: "center", gap: 6 },
  dot: { width: 6, height: 6, borderRadius: 3, backgroundColor: Colors.semantic.error },
  caption: { ...Typography.styles.caption, color: Colors.text.muted },
  chapter: { marginLeft: "auto" },
  progress: { flexDirection: "row", gap: 4 },
  bar: { flex: 1, height: 3, borderRadius: 2, backgroundColor: Colors.bg.card3 },
  done: { backgroundColor: Colors.brand.primaryGlowStrong },
  active: { backgroundColor: Colors.brand.primary },
  /** The stage is as wide as the screen, for what flies past. */
  stage: { flex: 1, minHeight: 0, marginHorizontal: -Spacing.lg, paddingHorizontal: Spacing.lg, overflow: "hidden" },
  room: { position: "absolute", right: 0, left: 0, aspectRatio: 1.6, opacity: 0.7 },
  faint: { opacity: 0.25 },
  picture: { width: "100%", height: "100%" },
  fade: { position: "absolute", top: 0, right: 0, left: 0, height: "45%" },
  /** The picture's foot, where the answers stand. */
  floor: { top: "55%" },
  grow: { flexGrow: 1 },
  cue: { flexGrow: 1, justifyContent: "space-between", gap: Spacing.md, paddingBottom: Spacing["4xl"] },
  skip: { ...Typography.styles.caption, color: Colors.text.secondary, textAlign: "center" },
});
