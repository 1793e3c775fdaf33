/*
 * Shows the catalogue as cards in two columns, from which a tap picks tonight's monster. The
 * stored counts are read once for the whole list, which also settles the single card that bears
 * the badge; the cards themselves only draw what they are given. The parent decides what a pick
 * leads to.
 */
import { LinearGradient } from "expo-linear-gradient";
import { Image, ScrollView, StyleSheet, View } from "react-native";
import { useStored } from "@/core/useStored";
import { AppText, Borders, Colors, h5Styles, Pressable, Radius, Spacing, Typography } from "@/ui";
import { PRESSURE_MONSTERS } from "../monsters";
import { pressureSmashCounts } from "../smashRecord";
import type { PressureMonster } from "../types";
import { PRESSURE_SMASH_BREATH_SE } from "../values";
import { mostSmashed } from "./slashRules";

interface CardProps {
  monster: PressureMonster;
  count: number;
  isMostSmashed: boolean;
  onPress: () => void;
}

/**
 * The layers depend on their order: picture, then shade, then text, each drawn over the one
 * before. The border adds 66 to the monster's accent, which makes it 40% opaque (0x66 of 0xFF);
 * the style for the most smashed comes later in the list and so replaces that colour.
 */
const MonsterCard = ({ monster, count, isMostSmashed, onPress }: CardProps) => (
  <Pressable
    role="button"
    onPress={onPress}
    style={({ pressed }) => [
      styles.card,
      { borderColor: `${monster.accent}66` },
      isMostSmashed && styles.mostSmashed,
      pressed && styles.pressed,
    ]}
  >
    {/* Eleven whole pictures would be too much for a weak phone's memory. */}
    <Image source={monster.art} resizeMode="contain" resizeMethod="resize" aria-hidden style={styles.art} />
    <LinearGradient colors={["rgba(14,15,32,0)", "rgba(14,15,32,0.92)"]} style={styles.shade} />
    {isMostSmashed ? <AppText style={styles.badge}>最不受欢迎</AppText> : null}
    <AppText style={styles.name}>{monster.name}</AppText>
    <AppText style={styles.tagline}>{monster.tagline}</AppText>
    <View style={styles.facts}>
      <AppText style={styles.count}>{`被粉碎值 ${count}`}</AppText>
      <AppText style={styles.reward}>{`封存 +${PRESSURE_SMASH_BREATH_SE} SE`}</AppText>
    </View>
  </Pressable>
);

interface Props {
  intro: string;
  /**
   * Adds a note about the reward and nothing else: the cards can still be picked.
   */
  isDoneTonight: boolean;
  onPick: (monsterId: string) => void;
}

export function MonsterPicker({ intro, isDoneTonight, onPick }: Props) {
  // Subscribed to the store, so numbers and badge follow when a smash is counted.
  const counts = useStored(pressureSmashCounts);
  // Undefined as long as nothing has been smashed; no id equals that, so no card gets the badge.
  const most = mostSmashed(counts);
  return (
    <ScrollView nestedScrollEnabled showsVerticalScrollIndicator={false} contentContainerStyle={styles.content}>
      <AppText style={styles.intro}>{intro}</AppText>
      {isDoneTonight ? <AppText style={styles.note}>今晚已做过一次。再来也行，奖励每晚只领一次。</AppText> : null}
      <AppText role="heading" style={[h5Styles.longLead, styles.heading]}>
        图鉴 · 选一只今晚的替身
      </AppText>
      <AppText style={styles.hint}>被粉碎值越高，越常被选来泄压（最不受欢迎）</AppText>
      <View style={styles.cards}>
        {PRESSURE_MONSTERS.map((monster) => (
          <MonsterCard
            key={monster.id}
            monster={monster}
            count={counts[monster.id] ?? 0}
            isMostSmashed={monster.id === most}
            onPress={() => onPick(monster.id)}
          />
        ))}
      </View>
      <AppText style={styles.hint}>禁止：真人照片、真名、把Velmo当沙袋。</AppText>
    </ScrollView>
  );
}

/**
 * Two cards of 48.3% leave 3.4% of the row between them, and the eleventh stands alone at the
 * left. The picture lies outside the layout, so the top padding keeps its room free: it reaches
 * down to 156 and the text may begin at 142, an overlap of at most 14 that the shade, starting at
 * 84, darkens. The least height of the tagline keeps short ones from making the facts below jump
 * up.
 */
const styles = StyleSheet.create({
  content: { padding: Spacing.lg, gap: Spacing.sm },
  intro: { ...Typography.styles.secondary, color: Colors.text.secondary },
  note: { ...Typography.styles.secondary, color: Colors.brand.secondary },
  heading: { marginTop: Spacing.sm },
  hint: { ...Typography.styles.caption, color: Colors.text.secondary },
  cards: { flexDirection: "row", flexWrap: "wrap", justifyContent: "space-between", rowGap: Spacing.md },
  card: {
    width: "48.3%",
    justifyContent: "flex-end",
    padding: Spacing.md,
    paddingTop: 142,
    borderRadius: Radius.card,
    backgroundColor: "rgba(20,22,48,0.72)",
    overflow: "hidden",
    ...Borders.cardAccent,
  },
  mostSmashed: { ...Borders.selected, borderColor: Colors.brand.secondary },
  pressed: { opacity: 0.8 },
  art: { position: "absolute", top: 0, left: 0, right: 0, width: "auto", height: 156 },
  shade: { position: "absolute", top: 84, left: 0, right: 0, bottom: 0 },
  badge: {
    ...Typography.styles.caption,
    position: "absolute",
    top: Spacing.sm,
    right: Spacing.sm,
    paddingHorizontal: Spacing.sm,
    paddingVertical: 2,
    borderRadius: Radius.tag,
    overflow: "hidden",
    backgroundColor: "#3a2a12",
    color: Colors.brand.secondary,
  },
  name: { ...Typography.styles.rowTitle, color: Colors.text.primary },
  tagline: { ...Typography.styles.caption, color: Colors.text.secondary, minHeight: 32 },
  facts: {
    flexDirection: "row",
    flexWrap: "wrap",
    justifyContent: "space-between",
    columnGap: 6,
    marginTop: Spacing.xs,
  },
  count: { ...Typography.styles.caption, color: Colors.text.secondary },
  reward: { ...Typography.styles.caption, color: Colors.brand.secondary },
});
