/*
 * Draws a large pressable card with a gradient, an icon plate, three texts and a line that looks
 * like a link. The tone picks fill, border and kicker colour together, and the stacked layout
 * drops the plate to leave the width to the words.
 */
import { LinearGradient } from "expo-linear-gradient";
import { View } from "react-native";
import { ChevronRight } from "../lineIcons";
import { Pressable } from "../Pressable";
import { AppText } from "../reading/AppText";
import { useStackedLayout } from "../reading/ReadingPreferencesProvider";
import { Colors } from "../theme";
import type { KitIcon } from "./rows";
import { H5_LINK_COLOR, h5Styles } from "./styles";

/**
 * The const assertion keeps each fill a pair instead of an array of any length, and the keys
 * double as the allowed values of the tone prop.
 */
const TONES = {
  purple: {
    fill: ["rgba(108,123,255,0.27)", "rgba(108,123,255,0.08)"],
    border: "rgba(108,123,255,0.20)",
    kicker: Colors.brand.primaryLight,
  },
  green: {
    fill: ["rgba(74,222,128,0.14)", "rgba(108,123,255,0.06)"],
    border: "rgba(74,222,128,0.16)",
    kicker: Colors.semantic.success,
  },
  amber: {
    fill: ["rgba(255,183,77,0.13)", "rgba(108,123,255,0.05)"],
    border: "rgba(255,183,77,0.16)",
    kicker: Colors.brand.secondary,
  },
} as const;

interface Props {
  Icon: KitIcon;
  kicker: string;
  title: string;
  caption: string;
  /**
   * Only a label: it has no handler of its own, since the whole card is the button.
   */
  action: string;
  onPress?: () => void;
  tone?: keyof typeof TONES;
  compact?: boolean;
}

export function H5VisualCard({ Icon, kicker, title, caption, action, onPress, tone = "purple", compact }: Props) {
  const isCopyOnly = useStackedLayout();
  const { fill, border, kicker: kickerColor } = TONES[tone];
  // Later styles win, so the copy layout can override the compact one when both apply. The
  // gradient comes first among the children and thus lies beneath the texts.
  return (
    <Pressable
      role="button"
      aria-label={title}
      onPress={onPress}
      style={[
        h5Styles.visualCard,
        { borderColor: border },
        compact && h5Styles.visualCardCompact,
        isCopyOnly && h5Styles.visualCardCopy,
      ]}
    >
      <LinearGradient colors={fill} start={{ x: 0, y: 0 }} end={{ x: 1, y: 1 }} style={h5Styles.visualFill} />
      {isCopyOnly ? null : (
        <View style={[h5Styles.visualPlate, compact && h5Styles.visualPlateCompact]}>
          <Icon size={compact ? 28 : 34} color="rgba(255,255,255,0.72)" strokeWidth={1.5} />
        </View>
      )}
      <AppText style={[h5Styles.visualKicker, { color: kickerColor }]}>{kicker}</AppText>
      <AppText style={h5Styles.visualTitle}>{title}</AppText>
      <AppText style={h5Styles.visualCaption}>{caption}</AppText>
      <View style={h5Styles.visualAction}>
        <AppText style={h5Styles.sectionAction}>{action}</AppText>
        <ChevronRight size={12} color={H5_LINK_COLOR} />
      </View>
    </Pressable>
  );
}
