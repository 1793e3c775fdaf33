/*
 * Assembles the sleep sound page: hero, timer, recipes and mixer on top, then rows for hardware,
 * guards and the scene library. describeMix boils the player state down to what is drawn, and
 * usePlayerActions supplies the presses, so hero and tiles share one stage. Opening the page
 * starts five independent tasks; the answers of two of them, the devices and tonight's plan, are
 * kept in local state. The mixer's drag callbacks lock the scrolling of the whole list.
 */
import { useEffect, useState } from "react";
import { ScrollView, StyleSheet, View } from "react-native";
import { useSafeAreaInsets } from "react-native-safe-area-context";
import {
  listQelHardwareCandidates,
  loadSensorBridgeSettings,
  loadSoundAttributionAnalysis,
  type QelHardwareCandidate,
} from "@/features/sound/bridge";
import type { SoundAttributionAnalysis } from "@/features/sound/bridge/types";
import {
  getPlaybackPausedReason,
  prepareSleepAudio,
  restoreLastMixState,
  type SoundPlayerState,
} from "@/features/sound/sound";
import { BUILTIN_RECIPES, getRecipeById } from "@/features/sound/sound/mixRecipes";
import {
  getScenesByCategory,
  getSoundScene,
  SOUND_SCENE_CATEGORIES,
  soundScenes,
} from "@/features/sound/sound/soundScenes";
import { SLOT_KEYS } from "@/features/sound/sound/types";
import { useSoundPlayerPart } from "@/features/sound/sound/useSoundPlayerState";
import {
  AppModal,
  AppText,
  Colors,
  H5ChipGroup,
  H5HubRow,
  H5SecondaryHeader,
  H5SectionHeader,
  LiveText,
  PageList,
  type PageProps,
  Pressable,
  Spacing,
  settingsStyles,
  Typography,
} from "@/ui";
import { Music2 } from "@/ui/lineIcons";
import { GuardCard } from "./GuardCard";
import { HardwareCard } from "./HardwareCard";
import { HeroStage, type Stage } from "./HeroStage";
import { MixerCard } from "./MixerCard";
import { SoundTile } from "./SoundTile";
import { getRecipeArt, getSceneArt } from "./soundArt";
import { TimerRow } from "./TimerRow";
import { usePlayerActions } from "./usePlayerActions";

const TITLE = "助眠音律";
/**
 * "all" is added for this page and is no category of the scene list, so it has to be caught before
 * getScenesByCategory is asked.
 */
const CATEGORIES = [
  { value: "all", label: "全部" },
  ...SOUND_SCENE_CATEGORIES.map(({ id, label }) => ({ value: id, label })),
];

/** What the page shows of the mix; no volumes, which change with every step of a finger. */
function describeMix({ isPlaying, isStarting, activeRecipeId, currentSceneId, slots, ...timer }: SoundPlayerState) {
  // Read through a getter and not from the state passed in. It matters only when the mix is
  // neither starting nor playing.
  const isWaiting = getPlaybackPausedReason() === "session";
  // The order is a ranking: a mix that is both starting and playing shows as loading, and waiting
  // comes up only when neither flag is set.
  const stage: Stage = isStarting ? "loading" : isPlaying ? "sounding" : isWaiting ? "waiting" : "silent";
  // Walking SLOT_KEYS gives the layers a fixed order whichever slot was filled first; empty slots
  // drop out.
  const held = SLOT_KEYS.map((key) => slots[key]).filter(({ sceneId }) => sceneId !== null);
  // Muted slots leave layers but still count for isAnyLoaded, so a mix with a single muted slot
  // shows no pill and keeps its stop button. Without a current scene, slot A stands in for the
  // picture and title. The end of the timer is passed on only during play and is 0 otherwise.
  return {
    stage,
    recipeId: activeRecipeId,
    sceneId: currentSceneId ?? slots.slotA.sceneId,
    isAnyLoaded: activeRecipeId !== null || held.length > 0,
    layers: held.filter(({ muted }) => !muted).map(({ sceneId, silence }) => ({ sceneId, silence })),
    timerMinutes: timer.timerMinutes,
    timerEndsAt: isPlaying ? timer.timerEndsAt : 0,
  };
}

/**
 * Even indexes take themselves and their neighbour, odd ones add nothing: five items give [0, 1],
 * [2, 3] and [4]. An empty list gives no pairs.
 */
const inPairs = <T,>(list: readonly T[]): T[][] =>
  list.flatMap((_, index) => (index % 2 ? [] : [list.slice(index, index + 2)]));

function StopButton({ onPress }: { onPress: () => void }) {
  return (
    <Pressable role="button" aria-label="停止播放" onPress={onPress} style={styles.stop}>
      <AppText style={styles.stopText}>停止</AppText>
    </Pressable>
  );
}

/** Sounds to fall asleep by: one touch plays, the rest is there for who wants to mix. */
export default function SoundPlayerScreen({ visible, onClose }: PageProps<"soundPlayer">) {
  const insets = useSafeAreaInsets();
  const { stage, recipeId, sceneId, isAnyLoaded, layers, timerMinutes, timerEndsAt } = useSoundPlayerPart(describeMix);
  const { error, stop, pressHero, pressRecipe, pressScene, pressSource } = usePlayerActions();
  // While true the list does not scroll; otherwise a finger on a vertical fader could move the
  // page along with it.
  const [isDragging, setDragging] = useState(false);
  const [category, setCategory] = useState("all");
  // Undefined until the analysis arrives, and the plan row stays away until then.
  const [plan, setPlan] = useState<SoundAttributionAnalysis["prescription"]>();
  const [candidates, setCandidates] = useState<readonly QelHardwareCandidate[]>([]);

  useEffect(() => {
    // Runs at each opening, and none of the calls below waits for another, so a slow device search
    // does not hold up the last mix. There is no cleanup: unlike the wave page, closing does not
    // stop the sound from here.
    if (!visible) return;
    void prepareSleepAudio();
    void restoreLastMixState();
    void loadSensorBridgeSettings();
    void listQelHardwareCandidates(true).then(setCandidates);
    void loadSoundAttributionAnalysis().then(({ prescription }) => setPlan(prescription));
  }, [visible]);

  const recipe = getRecipeById(recipeId);
  // Only a built-in recipe can be offered. Without a plan, or with an id that matches none, best
  // is undefined and the plan row is left out.
  const best = BUILTIN_RECIPES.find(({ id }) => id === plan?.recommendedRecipeId);
  const scenes = category === "all" ? soundScenes : getScenesByCategory(category);

  // Tiles are paired beforehand so that each pair becomes one row of the list, keyed by its first
  // scene. An odd last tile gets an empty partner with the same flex, which keeps it at half
  // width. A scene is marked as current only when no recipe is active, as the mark then belongs to
  // the recipe's tile.
  const library = inPairs(scenes).map((pair) => (
    <View key={pair[0]?.id} style={styles.pair}>
      {pair.map(({ id, name }) => (
        <SoundTile
          key={id}
          name={name}
          picture={getSceneArt(id)}
          isCurrent={!recipeId && id === sceneId}
          stage={stage}
          onPress={() => pressScene(id)}
          style={styles.sceneTile}
        />
      ))}
      {pair.length < 2 ? <View style={styles.sceneTile} /> : null}
    </View>
  ));

  return (
    <AppModal visible={visible} animationType="slide" onRequestClose={onClose} aria-label={TITLE}>
      <View style={[settingsStyles.page, { paddingTop: insets.top }]}>
        <H5SecondaryHeader
          eyebrow="睡前空间"
          title={TITLE}
          onBack={onClose}
          trailing={isAnyLoaded ? <StopButton onPress={stop} /> : undefined}
        />
        <PageList
          scrollEnabled={!isDragging}
          contentContainerStyle={[settingsStyles.content, { paddingBottom: insets.bottom + 36 }]}
          rows={[
            <View key="bed">
              <H5SectionHeader title="智能硬件" />
              <HardwareCard candidates={candidates} onCandidates={setCandidates} />
              <H5SectionHeader title="夜间守护" />
              <GuardCard />
            </View>,
            <View key="library">
              <H5SectionHeader title="独立场景库" />
              <View style={styles.categories}>
                <H5ChipGroup options={CATEGORIES} value={category} onChange={setCategory} />
              </View>
            </View>,
            ...library,
          ]}
        >
          <HeroStage
            stage={stage}
            artwork={recipe ? getRecipeArt(recipe.id) : getSceneArt(sceneId)}
            title={recipe?.name ?? getSoundScene(sceneId)?.name ?? TITLE}
            layers={layers}
            onPress={pressHero}
          />
          {error ? (
            <LiveText urgent style={styles.error}>
              {error}
            </LiveText>
          ) : null}
          <TimerRow minutes={timerMinutes} endsAt={timerEndsAt} />
          {best && plan ? (
            <H5HubRow
              Icon={Music2}
              title={`今晚方案 · ${plan.title}`}
              caption="按个人最佳配方播放"
              onPress={() => pressRecipe(best)}
            />
          ) : null}
          <H5SectionHeader title="今晚配方" />
          <ScrollView horizontal showsHorizontalScrollIndicator={false} style={styles.strip}>
            <View style={styles.recipes}>
              {BUILTIN_RECIPES.map((built) => (
                <SoundTile
                  key={built.id}
                  name={built.name}
                  picture={getRecipeArt(built.id)}
                  isCurrent={built.id === recipeId}
                  stage={stage}
                  onPress={() => pressRecipe(built)}
                  style={styles.recipeTile}
                />
              ))}
            </View>
          </ScrollView>
          <MixerCard
            onSource={pressSource}
            onDragStart={() => setDragging(true)}
            onDragEnd={() => setDragging(false)}
          />
        </PageList>
      </View>
    </AppModal>
  );
}

/**
 * The negative margin of strip and the padding of recipes are both Spacing.lg and cancel out: the
 * first tile lines up with the rest of the page, yet tiles can scroll out to the edge.
 */
const styles = StyleSheet.create({
  stop: {
    minWidth: 64,
    minHeight: 44,
    alignItems: "center",
    justifyContent: "center",
    paddingHorizontal: 14,
    borderRadius: 14,
    backgroundColor: Colors.bg.card2,
  },
  stopText: {
    ...Typography.styles.secondaryAction,
    fontFamily: Typography.fontFamily.bodyMedium,
    color: Colors.text.secondary,
  },
  error: {
    ...Typography.styles.secondary,
    fontFamily: Typography.fontFamily.body,
    marginTop: Spacing.md,
    color: Colors.semantic.warning,
  },
  /** A strip that reaches the edges of the screen. */
  strip: { marginHorizontal: -Spacing.lg },
  recipes: { flexDirection: "row", gap: 10, paddingHorizontal: Spacing.lg },
  recipeTile: { width: 148, height: 128 },
  categories: { marginBottom: 12 },
  pair: { flexDirection: "row", gap: 10, marginBottom: 10 },
  sceneTile: { flex: 1 },
});
