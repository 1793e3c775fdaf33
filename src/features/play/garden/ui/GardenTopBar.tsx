/*
 * Lays a bar over the top of the screen with a round button, the title with an optional visual
 * before it, and an empty balance on the right. The icon and the label read aloud change together
 * with isBack, while the press goes to the same onPress either way.
 */
import { LinearGradient } from "expo-linear-gradient";
import type { ReactNode } from "react";
import { StyleSheet, View } from "react-native";
import { useSafeAreaInsets } from "react-native-safe-area-context";
import { AppText, Colors, Pressable, Spacing, Typography } from "@/ui";
import { ChevronLeft, X } from "@/ui/lineIcons";
import { GLASS } from "./gardenStyles";

interface Props {
  title: string;
  /** What stands before the title. */
  visual?: ReactNode;
  /** The button leads back instead of out. */
  isBack?: boolean;
  onPress: () => void;
}

export function GardenTopBar({ title, visual, isBack = false, onPress }: Props) {
  // Used as padding, not as an offset: the gradient then begins at the very edge and runs behind
  // the status bar.
  const { top } = useSafeAreaInsets();
  const Icon = isBack ? ChevronLeft : X;
  return (
    <LinearGradient colors={["rgba(8,10,24,0.7)", "rgba(8,10,24,0)"]} style={[styles.bar, { paddingTop: top }]}>
      <Pressable
        role="button"
        aria-label={isBack ? "返回" : "关闭"}
        onPress={onPress}
        style={({ pressed }) => [styles.button, pressed && styles.pressed]}
      >
        <Icon size={20} color={Colors.text.primary} />
      </Pressable>
      <View style={styles.middle}>
        {visual}
        <AppText role="heading" numberOfLines={1} style={styles.title}>
          {title}
        </AppText>
      </View>
      <View style={styles.balance} />
    </LinearGradient>
  );
}

/**
 * The balance is as wide as the button, 44, so the title is centred on the bar and not on what the
 * button leaves over. A long title shrinks and is cut to one line. With zIndex 21 the bar lies
 * above the rail and the dock, which have 20.
 */
const styles = StyleSheet.create({
  bar: {
    position: "absolute",
    top: 0,
    left: 0,
    right: 0,
    zIndex: 21,
    flexDirection: "row",
    alignItems: "center",
    paddingHorizontal: Spacing.sm,
    paddingBottom: Spacing.sm,
    pointerEvents: "box-none",
  },
  button: {
    width: 44,
    height: 44,
    alignItems: "center",
    justifyContent: "center",
    borderRadius: 22,
    backgroundColor: GLASS,
  },
  pressed: { opacity: 0.8 },
  middle: { flex: 1, minWidth: 0, flexDirection: "row", alignItems: "center", justifyContent: "center", gap: 8 },
  title: {
    ...Typography.styles.navigationTitle,
    flexShrink: 1,
    fontFamily: Typography.fontFamily.brandBold,
    color: Colors.text.primary,
  },
  balance: { width: 44 },
});
