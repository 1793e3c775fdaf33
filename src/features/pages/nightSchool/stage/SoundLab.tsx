/*
 * Plays one sleep scene while a count of 30 seconds runs, then offers the done button. A press
 * prepares the audio, tries to start the scene and starts the count whether or not a sound is
 * heard. When the count ends, the callback given to the clock stops the playback, and leaving the
 * card stops it too. Before the start the user can step on to another scene.
 */
import { useEffect, useRef, useState } from "react";
import { StyleSheet, View } from "react-native";
import { playScene, stopPlayback } from "@/features/sound/sound";
import { prepareSleepAudio } from "@/features/sound/sound/mixAutomation";
import { soundScenes } from "@/features/sound/sound/soundScenes";
import { whyNoSound } from "@/features/sound/sound/whyNoSound";
import { AppText, Borders, Button, Colors, Radius, Spacing, showToast, Typography } from "@/ui";
import { Count, DoneButton, LabCard, type LabProps } from "./labParts";
import { useSeconds } from "./useSeconds";

const SOUND_SECONDS = 30;

/** The practice with half a minute of a sound, which the phone chooses. */
export function SoundLab({ homework, onComplete }: LabProps) {
  // Grows with each change of scene. The remainder below brings it back into the list: with 4
  // scenes, offset 5 gives the scene at index 1.
  const [offset, setOffset] = useState(0);
  const [sound, setSound] = useState<"off" | "starting" | "on">("off");
  // Tells the waiting play function whether the card is still mounted.
  const isHere = useRef(true);
  const end = () => {
    stopPlayback();
    setSound("off");
  };
  const { elapsed, isRunning, isDone, start } = useSeconds(SOUND_SECONDS, end);
  // Includes the time between the press and the start of the count, when the clock is not running
  // yet. Without it a second press could start the scene twice.
  const isBusy = isRunning || sound === "starting";
  const scene = soundScenes[offset % soundScenes.length];

  useEffect(() => {
    // Set again here because React's Strict Mode runs the cleanup and then the effect once more in
    // development, which would leave it false.
    isHere.current = true;
    return () => {
      isHere.current = false;
      stopPlayback();
    };
  }, []);

  /** The practice is the half minute: it counts in silence, too. */
  async function play() {
    if (!scene) return;
    setSound("starting");
    // A failed preparation is swallowed, so the scene is still tried and the count still comes.
    await prepareSleepAudio().catch(() => undefined);
    const isHeard = await playScene(scene.id).catch(() => false);
    // After the waits the card may be gone. Then there is no state to set, no toast to show and no
    // count to start.
    if (!isHere.current) return;
    setSound(isHeard ? "on" : "off");
    if (!isHeard) showToast(whyNoSound("加载音频失败，请重试"));
    // Comes after the loading, so the seconds spent on it are not taken from the 30.
    start();
  }

  return (
    <LabCard
      homework={homework}
      hint="Velmo为你随机放一段助眠音律，听 30 秒交给身体"
      footer={
        isDone ? (
          <DoneButton onPress={onComplete} />
        ) : (
          <>
            <Button
              label={isBusy ? "播放中…" : "▶ 播放并开始 30 秒"}
              accessibilityLabel={isBusy ? "播放中" : "播放并开始 30 秒"}
              disabled={isBusy}
              onPress={() => void play()}
              fullWidth
            />
            {isBusy ? null : (
              <Button variant="secondary" label="换一段" onPress={() => setOffset(offset + 1)} fullWidth />
            )}
          </>
        )
      }
    >
      <View style={styles.box}>
        <AppText style={styles.name}>
          {`${sound === "on" ? "正在播放" : "今晚这一段"} · ${scene?.name ?? "助眠音律"}`}
        </AppText>
        <AppText style={styles.hint}>{scene?.description}</AppText>
        <Count elapsed={elapsed} length={SOUND_SECONDS} />
      </View>
    </LabCard>
  );
}

const styles = StyleSheet.create({
  box: {
    gap: Spacing.xs,
    padding: Spacing.lg,
    borderRadius: Radius.input,
    backgroundColor: Colors.bg.deep,
    ...Borders.card,
  },
  name: { ...Typography.styles.rowTitle, color: Colors.text.primary },
  hint: { ...Typography.styles.secondary, color: Colors.text.secondary },
});
