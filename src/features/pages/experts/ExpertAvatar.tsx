import { useState } from "react";
import { Image, StyleSheet, View } from "react-native";
import { AppText } from "@/ui";
import type { Expert } from "./types";

/** His picture, or a face of his own where there is none. */
export function ExpertAvatar({ expert, size = 52 }: { expert: Expert; size?: number }) {
  const { avatarUri, avatarBg, emoji } = expert;
  const [failedUri, setFailedUri] = useState<string>();
  const circle = { width: size, height: size, borderRadius: size / 2, backgroundColor: avatarBg };
  return (
    <View aria-hidden style={[styles.avatar, circle]}>
      {avatarUri && avatarUri !== failedUri ? (
        <Image source={{ uri: avatarUri }} onError={() => setFailedUri(avatarUri)} style={circle} />
      ) : (
        <AppText allowFontScaling={false} style={{ fontSize: size * 0.42, lineHeight: size * 0.6 }}>
          {emoji}
        </AppText>
      )}
    </View>
  );
}

const styles = StyleSheet.create({ avatar: { alignItems: "center", justifyContent: "center", overflow: "hidden" } });
