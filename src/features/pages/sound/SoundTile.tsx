import { LinearGradient } from "expo-linear-gradient";
import {
  ActivityIndicator,
  Image,
  type ImageSourcePropType,
  type StyleProp,
  StyleSheet,
  View,
  type ViewStyle,
} from "react-native";
import { AppText, Borders, Colors, choiceState, Pressable, Typography } from "@/ui";
import { EqBars } from "./EqBars";
import type { Stage } from "./HeroStage";

interface Props {
  name: string;
  picture: ImageSourcePropType;
  /** Whether the player holds this sound. */
  isCurrent: boolean;
  stage: Stage;
  onPress: () => void;
  style?: StyleProp<ViewStyle>;
}

/** A recipe or a scene: one touch plays it, the next one pauses it. */
export function SoundTile({ name, picture, isCurrent, stage, onPress, style }: Props) {
  return (
    <Pressable
      role="button"
      aria-label={name}
      {...choiceState(isCurrent)}
      onPress={onPress}
      style={({ pressed }) => [styles.tile, style, pressed && styles.pressed]}
    >
      <Image
        source={picture}
        aria-hidden
        resizeMode="cover"
        resizeMethod="resize"
        fadeDuration={0}
        style={styles.picture}
      />
      <LinearGradient colors={["rgba(11,14,26,0)", "rgba(11,14,26,0.86)"]} style={styles.shade} />
      <View style={styles.foot}>
        <AppText numberOfLines={1} style={[styles.name, isCurrent && styles.currentName]}>
          {name}
        </AppText>
        {isCurrent && stage === "sounding" ? <EqBars /> : null}
        {isCurrent && stage === "loading" ? <ActivityIndicator size="small" color={Colors.brand.primaryLight} /> : null}
      </View>
      {/* Above the picture, which would cover a border of the tile itself. */}
      <View style={[styles.frame, isCurrent && styles.currentFrame]} />
    </Pressable>
  );
}

const styles = StyleSheet.create({
  tile: {
    height: 112,
    justifyContent: "flex-end",
    borderRadius: 16,
    overflow: "hidden",
    backgroundColor: Colors.bg.card,
  },
  pressed: { opacity: 0.8 },
  picture: { ...StyleSheet.absoluteFill, width: "100%", height: "100%" },
  shade: { position: "absolute", right: 0, bottom: 0, left: 0, height: "62%", pointerEvents: "none" },
  foot: { flexDirection: "row", alignItems: "center", gap: 6, paddingHorizontal: 12, paddingBottom: 10 },
  name: {
    ...Typography.styles.secondaryAction,
    flex: 1,
    fontFamily: Typography.fontFamily.bodyMedium,
    color: Colors.text.primary,
  },
  currentName: { color: "#C3CCFF" },
  frame: { ...StyleSheet.absoluteFill, borderRadius: 16, ...Borders.card, pointerEvents: "none" },
  currentFrame: { borderWidth: 1.5, borderColor: Colors.brand.primary },
});
