/*
 * Shows one sentence about sleeping with sounds, beside a round icon. The sentence comes ready
 * made from the analysis of the nights handed in, and without one the card draws nothing, its
 * header included.
 */
import { StyleSheet, View } from "react-native";
import type { SleepNight } from "@/features/nights/sleep/types";
import { analyzeSoundAttribution } from "@/features/sound/bridge/soundAttribution";
import { AppText, Colors, getLineIcon, H5SectionHeader, Spacing } from "@/ui";
import { cardStyles } from "./cardStyles";

/**
 * Looked up once when the module loads, so each render uses the same component.
 */
const Melody = getLineIcon("sleep_melody");

/** How often the user slept with sounds, and how soon. */
export function SoundAttributionCard({ nights }: { nights: readonly SleepNight[] }) {
  const { reportQuote } = analyzeSoundAttribution(nights);
  if (!reportQuote) return null;
  return (
    <View>
      <H5SectionHeader title="助眠音频记录" />
      <View style={styles.row}>
        <View style={styles.badge}>
          <Melody size={24} color={Colors.brand.icon.lavender} strokeWidth={1.7} />
        </View>
        <AppText style={[cardStyles.text, styles.quote]}>{reportQuote}</AppText>
      </View>
    </View>
  );
}

/**
 * The badge is a circle because its radius of 22 is half its side of 44. The quote takes the
 * remaining width and wraps there.
 */
const styles = StyleSheet.create({
  row: { flexDirection: "row", alignItems: "center", gap: Spacing.md },
  badge: {
    width: 44,
    height: 44,
    borderRadius: 22,
    alignItems: "center",
    justifyContent: "center",
    backgroundColor: Colors.brand.primaryGlow,
  },
  quote: { flex: 1 },
});
