import type { ReactNode } from "react";
import { type StyleProp, StyleSheet, View, type ViewStyle } from "react-native";
import { Pressable } from "./Pressable";
import { AppText } from "./reading/AppText";
import { choiceState } from "./spoken";
import { Colors, Spacing, Typography } from "./theme";

interface Props {
  title: string;
  subtitle: string;
  /** What stands in the picture's corner. */
  badge?: string | undefined;
  /** What is heard after the title; the subtitle when left out. */
  spoken?: string | undefined;
  /** The picture, which fills its place. */
  picture: ReactNode;
  /** Whether the tile is chosen, where it can be. */
  isChosen?: boolean;
  /** The tile's texts stand beside the picture, which would be cut to a strip across the whole width. */
  isWide: boolean;
  onPress: () => void;
  style?: StyleProp<ViewStyle>;
}

/** A picture that leads somewhere, and what is there. */
export function PictureTile(props: Props) {
  const { title, subtitle, badge, spoken = subtitle, picture, isChosen, isWide, onPress, style } = props;
  return (
    <Pressable
      role="button"
      aria-label={`${title}，${spoken}`}
      {...(isChosen !== undefined && choiceState(isChosen))}
      onPress={onPress}
      style={({ pressed }) => [isWide && styles.wide, style, pressed && styles.pressed]}
    >
      <View style={[styles.picture, isWide && styles.pictureBeside, isChosen && styles.chosen]}>
        {picture}
        {badge ? (
          <View style={styles.badge}>
            <AppText style={styles.badgeText}>{badge}</AppText>
          </View>
        ) : null}
      </View>
      <View style={[styles.texts, isWide && styles.textsBeside]}>
        <AppText numberOfLines={1} style={styles.title}>
          {title}
        </AppText>
        <AppText numberOfLines={2} style={styles.subtitle}>
          {subtitle}
        </AppText>
      </View>
    </Pressable>
  );
}

const { body, bodyMedium, bodySemibold } = Typography.fontFamily;
const styles = StyleSheet.create({
  wide: { flexDirection: "row", alignItems: "center" },
  pressed: { opacity: 0.8 },
  picture: { height: 96, borderWidth: 1, borderColor: "transparent", borderRadius: 18, overflow: "hidden" },
  pictureBeside: { width: 136 },
  chosen: { borderColor: Colors.brand.primary },
  badge: {
    position: "absolute",
    top: Spacing.sm,
    right: Spacing.sm,
    paddingHorizontal: Spacing.sm,
    paddingVertical: 2,
    borderRadius: 99,
    backgroundColor: "rgba(11,14,26,0.72)",
  },
  badgeText: { ...Typography.styles.caption, fontFamily: bodyMedium, color: Colors.text.primary },
  texts: { gap: 2, paddingVertical: Spacing.sm, paddingHorizontal: 2 },
  textsBeside: { flex: 1, paddingHorizontal: Spacing.md },
  title: { ...Typography.styles.rowTitle, fontFamily: bodySemibold, fontWeight: "600", color: Colors.text.primary },
  subtitle: { ...Typography.styles.caption, fontFamily: body, color: Colors.text.muted },
});
