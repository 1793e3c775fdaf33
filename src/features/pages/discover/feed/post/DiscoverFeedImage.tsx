import { useState } from "react";
import { Image, type ImageResizeMode, type StyleProp, StyleSheet, View, type ViewStyle } from "react-native";
import { localClock } from "@/core/time";
import { AppText, Colors, Pressable, Typography, useLive } from "@/ui";

interface Props {
  uri: string;
  index: number;
  style: StyleProp<ViewStyle>;
  resizeMode?: ImageResizeMode;
  onPreview?: () => void;
}

/** Whether a bright photo would light up the room. */
function isDarkOutside(): boolean {
  const { hour } = localClock();
  return hour >= 22 || hour < 6;
}

/** A photo of a post. What didn't load is loaded anew at a touch, past the phone's cache. */
export function DiscoverFeedImage({ uri, index, style, resizeMode = "cover", onPreview }: Props) {
  const [reloads, setReloads] = useState(0);
  const [hasFailed, setFailed] = useState(false);
  const isVeiled = useLive(isDarkOutside) && onPreview !== undefined;
  if (hasFailed) {
    const reload = () => {
      setReloads(reloads + 1);
      setFailed(false);
    };
    return (
      <Pressable
        role="button"
        aria-label={`重试加载图片 ${index + 1}`}
        onPress={reload}
        style={[style, styles.failed, onPreview && styles.small]}
      >
        <AppText style={styles.text}>图片加载失败，点击重试</AppText>
      </Pressable>
    );
  }
  const picture = (
    <Image
      key={reloads}
      source={{ uri, cache: reloads ? "reload" : "default" }}
      resizeMode={resizeMode}
      // Large photos would fill a small phone's memory.
      resizeMethod="resize"
      onError={() => setFailed(true)}
      aria-label={onPreview ? undefined : `动态图片 ${index + 1}`}
      style={StyleSheet.absoluteFill}
    />
  );
  if (!onPreview) return <View style={[style, styles.box]}>{picture}</View>;
  return (
    <Pressable role="button" aria-label={`查看图片 ${index + 1}`} onPress={onPreview} style={[style, styles.box]}>
      {picture}
      {isVeiled ? <View style={styles.veil} /> : null}
    </Pressable>
  );
}

const styles = StyleSheet.create({
  box: { overflow: "hidden" },
  /** The veil over a photo, until one opens it. */
  veil: { ...StyleSheet.absoluteFill, backgroundColor: `${Colors.bg.deep}A6`, pointerEvents: "none" },
  failed: { alignItems: "center", justifyContent: "center", minHeight: 48, padding: 8 },
  small: { height: "auto" },
  text: { ...Typography.styles.secondary, color: Colors.text.muted, textAlign: "center" },
});
