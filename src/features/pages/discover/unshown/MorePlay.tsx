/*
 * Draws two parts of the discover page: a section that folds out dream echoes with topic chips,
 * and a banner for the present phase of the day. The parent holds the state of both: it passes
 * `expanded` with `onToggle` to the section, and the circadian state with its texts to the banner.
 * The section itself fetches just the diary and today's date.
 */
import { StyleSheet, View } from "react-native";
import { localClock } from "@/core/time";
import { useStored } from "@/core/useStored";
import { dreamDiary } from "@/features/mind/dreams/diary/diaryStore";
import type { CircadianState } from "@/features/mind/velmo/persona/types";
import { DreamEcho } from "@/features/pages/dreams/archive/DreamEcho";
import {
  AppText,
  Colors,
  H5Surface,
  h5Styles,
  PictureText,
  Pressable,
  Radius,
  Spacing,
  Typography,
  useLive,
} from "@/ui";
import { ChevronDown, ChevronUp } from "@/ui/lineIcons";
import type { DiscoverPhaseLayout } from "../phaseLayout";

const { brand, semantic } = Colors;
/**
 * The text doubles as the React key of its chip, so no text may occur twice. `color` paints the
 * letters and `glow` the ground behind them.
 */
export const HOT_TOPICS = [
  { text: "#睡不着俱乐部", color: brand.primary, glow: brand.primaryGlow },
  { text: "#梦境故事", color: brand.secondary, glow: brand.secondaryGlow },
  { text: "#助眠好物", color: semantic.success, glow: semantic.successGlow },
  { text: "#深夜树洞", color: semantic.warning, glow: semantic.warningGlow },
] as const;

/**
 * Defined outside the component, so that `useLive` is handed the same function on every render. It
 * yields the date alone, a value that stays equal until the day turns.
 */
const getToday = () => localClock().date;

/** Folds out the week's dreams and what people talk about. */
export function DiscoverMorePlaySection({ expanded, onToggle }: { expanded: boolean; onToggle: () => void }) {
  // The hooks stand before the check of `expanded`, because React needs them in the same order on
  // every render. The diary is therefore read while the section is folded, too.
  const diary = useStored(dreamDiary);
  const today = useLive(getToday);
  const Chevron = expanded ? ChevronUp : ChevronDown;
  return (
    <View>
      <Pressable role="button" aria-expanded={expanded} onPress={onToggle} style={styles.toggle}>
        <AppText style={h5Styles.sectionAction}>{expanded ? "收起梦的回声" : "本周梦的回声"}</AppText>
        <Chevron size={14} color={Colors.text.muted} />
      </Pressable>
      {expanded ? (
        <>
          <DreamEcho diary={diary} today={today} />
          <View style={h5Styles.chips}>
            {HOT_TOPICS.map(({ text, color, glow }) => (
              <AppText key={text} style={[styles.topic, { color, backgroundColor: glow }]}>
                {text}
              </AppText>
            ))}
          </View>
        </>
      ) : null}
    </View>
  );
}

interface BannerProps {
  /**
   * `primaryColor` has to be a hex colour of six digits, since the banner appends `33` as its
   * alpha: 0x33 is 51, and 51 / 255 = 0.2, a border at a fifth of full strength.
   */
  circadian: Pick<CircadianState, "iconEmoji" | "phaseName" | "primaryColor">;
  layout: Pick<DiscoverPhaseLayout, "bannerTitle" | "bannerSubtitle">;
}

/** Where Velmo is in her day. */
export const DiscoverPhaseBanner = ({ circadian, layout }: BannerProps) => (
  <H5Surface style={[styles.banner, { borderColor: `${circadian.primaryColor}33` }]}>
    <View style={styles.tile}>
      <PictureText style={styles.emoji}>{circadian.iconEmoji}</PictureText>
    </View>
    <View style={styles.texts}>
      <AppText numberOfLines={1} style={h5Styles.cardTitle}>
        {layout.bannerTitle}
      </AppText>
      <AppText numberOfLines={2} style={styles.note}>
        {layout.bannerSubtitle}
      </AppText>
      <AppText numberOfLines={1} style={styles.note}>{`Velmo · ${circadian.phaseName}`}</AppText>
    </View>
  </H5Surface>
);

const { secondary } = Typography.styles;
/**
 * In `texts`, `minWidth: 0` lets the column shrink beside the tile, so that long lines are cut
 * instead of pushing outwards. In `topic`, `overflow` clips the coloured ground to the round
 * corners.
 */
const styles = StyleSheet.create({
  toggle: { flexDirection: "row", alignItems: "center", justifyContent: "center", gap: Spacing.xs, minHeight: 44 },
  topic: { ...secondary, paddingHorizontal: 12, paddingVertical: 6, borderRadius: Radius.pill, overflow: "hidden" },
  banner: { flexDirection: "row", alignItems: "center", gap: Spacing.md, minHeight: 88 },
  tile: {
    width: 40,
    height: 40,
    alignItems: "center",
    justifyContent: "center",
    borderRadius: 12,
    backgroundColor: Colors.bg.card2,
  },
  emoji: { fontSize: 20 },
  texts: { flex: 1, minWidth: 0, gap: 2 },
  note: { ...secondary, color: Colors.text.muted },
});
