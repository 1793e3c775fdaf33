/*
 * Draws a card of sounds, each with a button that starts, pauses or resumes it in the sound
 * feature's player. What is current and whether it plays is read from that player, so the rows
 * follow changes made elsewhere. The component itself remembers just the start it is waiting for.
 * A press goes to togglePlayback for the current sound and to playScene for another one.
 */
import { useState, useSyncExternalStore } from "react";
import { ActivityIndicator, StyleSheet, View } from "react-native";
import { getPlaybackPausedReason, playScene, subscribePlayerState, togglePlayback } from "@/features/sound/sound";
import { getSceneIcon } from "@/features/sound/sound/sceneIcons";
import { useSoundPlayerState } from "@/features/sound/sound/useSoundPlayerState";
import { hasStartFailed, whyNoSound } from "@/features/sound/sound/whyNoSound";
import type { SoundItem } from "@/features/talk/agent/agentTypes";
import { AppText, Colors, Pressable, showToast } from "@/ui";
import { Pause, Play } from "@/ui/lineIcons";
import { cardStyles } from "./cardStyles";

interface Props {
  title: string;
  intro?: string;
  items: SoundItem[];
}

/** Sounds offered in the conversation: started, paused and changed without leaving it. */
export function ChatSoundPicker({ title, intro, items }: Props) {
  const { currentSceneId, activeRecipeId, isPlaying } = useSoundPlayerState();
  // The reader is passed twice because the third argument serves rendering on a server. Only the
  // reason "session" counts as waiting.
  const isWaiting =
    useSyncExternalStore(subscribePlayerState, getPlaybackPausedReason, getPlaybackPausedReason) === "session";
  // Has room for one id: pressing a second sound while the first still loads moves the spinner to
  // the second.
  const [pending, setPending] = useState<string | null>(null);
  // An active recipe comes before the scene: with recipe "a" and scene "b" only "a" is current,
  // and the scene counts once the recipe is null.
  const isCurrent = (id: string) => id === activeRecipeId || (activeRecipeId === null && id === currentSceneId);

  /** A single sound under its own name: the card would say everything twice. */
  const isAlone = items.length === 1 && items[0]?.name === title;

  async function press(id: string) {
    if (isCurrent(id)) return void togglePlayback();
    setPending(id);
    const isHeard = await playScene(id);
    // Clears its own mark alone. If A is pressed and then B, the end of A finds B pending and
    // leaves B's spinner turning.
    setPending((current) => (current === id ? null : current));
    // A start that wasn't heard brings no message by itself; hasStartFailed has to agree.
    if (!isHeard && hasStartFailed()) showToast(whyNoSound("加载音频失败，请重试"));
  }

  return (
    <View style={cardStyles.card}>
      {isAlone ? null : <AppText style={cardStyles.title}>{title}</AppText>}
      {intro && !isAlone ? <AppText style={cardStyles.body}>{intro}</AppText> : null}
      {items.map(({ id, name, description, color }) => {
        const Icon = getSceneIcon(id);
        const waits = isWaiting && isCurrent(id);
        // A waiting sound counts as on, so its button shows and says pause although nothing is
        // heard yet.
        const isOn = waits || (isPlaying && isCurrent(id));
        const Glyph = isOn ? Pause : Play;
        // The badge appends 26 to the colour as its alpha, 38 of 255 or about 15 percent, which
        // needs a colour written as # and six digits.
        return (
          <View key={id} style={[cardStyles.row, isAlone && styles.alone]}>
            <View style={[styles.badge, { backgroundColor: `${color}26` }]}>
              <Icon size={18} color={color} strokeWidth={1.7} />
            </View>
            <View style={cardStyles.rowTexts}>
              <AppText style={cardStyles.title}>{name}</AppText>
              <AppText style={cardStyles.caption}>{waits ? "说完就开始播放" : description}</AppText>
            </View>
            <Pressable
              role="button"
              aria-label={`${isOn ? "暂停" : "播放"}${name}`}
              aria-busy={pending === id}
              disabled={pending === id}
              onPress={() => press(id)}
              style={styles.play}
            >
              {pending === id ? (
                <ActivityIndicator size="small" color={Colors.text.primary} />
              ) : (
                <Glyph size={18} color={Colors.text.primary} fill={Colors.text.primary} />
              )}
            </Pressable>
          </View>
        );
      })}
    </View>
  );
}

/**
 * A lone sound drops the line and the padding that part a row from what stands above it.
 */
const styles = StyleSheet.create({
  alone: { paddingVertical: 0, borderTopWidth: 0 },
  badge: { width: 36, height: 36, alignItems: "center", justifyContent: "center", borderRadius: 18 },
  play: {
    width: 44,
    height: 44,
    alignItems: "center",
    justifyContent: "center",
    borderRadius: 22,
    backgroundColor: Colors.bg.card3,
  },
});
