/*
 * Draws an expert's picture in a tinted circle, or an emoji when there is no address or the
 * picture fails to load.
 */
import { useState } from "react";
import { Image, StyleSheet, View } from "react-native";
import { Colors } from "@/ui";
import { DrawnEmoji } from "@/ui/DrawnEmoji";
import type { Expert } from "./types";

/** His picture, or a face of his own where there is none. */
export function ExpertAvatar({ expert, size = 52 }: { expert: Expert; size?: number }) {
  const { avatarUri, avatarBg, emoji } = expert;
  // Holds the address that failed and not a mere flag, so a new address is tried even though the
  // component stays mounted.
  const [failedUri, setFailedUri] = useState<string>();
  // "55" is appended as the alpha of a hex colour, about a third opaque, so avatarBg has to be in
  // the form #rrggbb.
  const circle = { width: size, height: size, borderRadius: size / 2, backgroundColor: `${avatarBg}55` };
  return (
    <View aria-hidden style={[styles.avatar, circle]}>
      {avatarUri && avatarUri !== failedUri ? (
        <Image source={{ uri: avatarUri }} onError={() => setFailedUri(avatarUri)} style={circle} />
      ) : (
        <DrawnEmoji emoji={emoji} size={size * 0.42} color={Colors.text.primary} />
      )}
    </View>
  );
}

const styles = StyleSheet.create({ avatar: { alignItems: "center", justifyContent: "center", overflow: "hidden" } });
