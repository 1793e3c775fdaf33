/*
 * Draws the diary's motifs as a map of circles joined by lines, with a row of chips below that
 * names them. getDreamMap counts the motifs, placeMotifs gives each a place and a radius, and that
 * one placed list then feeds the lines, the circles, the spoken label and the chips. A press on a
 * circle or on its chip hands the same id to onSelect. The selection itself is held by the parent
 * and comes back as a prop.
 */
import { ScrollView, StyleSheet, View } from "react-native";
import Svg, { Circle, Defs, G, Line, RadialGradient, Stop, Text as SvgText } from "react-native-svg";
import { getDreamMap, getImageFrequencies } from "@/features/mind/dreams/diary/echo";
import type { DreamEntry } from "@/features/mind/dreams/diary/types";
import { AppText, Colors, choiceState, Figure, h5Styles, Pressable, Spacing, Typography, useReadingWindow } from "@/ui";
import { Compass, MoonStar, Sparkles } from "@/ui/lineIcons";
import { archiveStyles } from "./archiveStyles";
import { getEdges, MAP_HEIGHT, type PlacedMotif, placeMotifs } from "./mapLayout";
import { MOTIF_COLORS } from "./motifColors";
import { SectionTitle } from "./SectionTitle";

/**
 * A motif without a colour of its own gets the brand colour. Circle and chip dot both ask here, so
 * they match.
 */
const colorOf = (id: string) => MOTIF_COLORS[id] ?? Colors.brand.primary;

/** The moon stands at the upper left: it takes the glare out of every colour, and makes a ball of the disc. */
const Moonlight = () => (
  <Defs>
    <RadialGradient id="moonlit" cx="0.34" cy="0.28" r="0.8">
      <Stop offset="0" stopColor="#D5DFFA" stopOpacity={0.34} />
      <Stop offset="0.4" stopColor="#34387C" stopOpacity={0.3} />
      <Stop offset="1" stopColor="#12143C" stopOpacity={0.78} />
    </RadialGradient>
  </Defs>
);

/**
 * The motif must already be placed: its x, y and r are used as they are, in the units of the
 * canvas.
 */
interface MotifProps {
  motif: PlacedMotif;
  onPress: (id: string) => void;
}

/**
 * Three discs lie on each other: a faint halo 4 wider than the motif, the colour, and the
 * moonlight over it. The fill "url(#moonlit)" finds its gradient by id, so Moonlight has to be
 * drawn in the same Svg. The number's size follows the radius within 9 and 14: a radius of 18
 * would give 8.1 and gets 9, 25 gives 11.25, and 40 would give 18 and gets 14.
 */
function MotifCircle({ motif: { id, count, x, y, r }, onPress }: MotifProps) {
  const color = colorOf(id);
  return (
    <G onPress={() => onPress(id)}>
      <Circle cx={x} cy={y} r={r + 4} fill={color} opacity={0.1} />
      <Circle cx={x} cy={y} r={r} fill={color} opacity={0.85} />
      <Circle cx={x} cy={y} r={r} fill="url(#moonlit)" />
      <SvgText
        x={x}
        y={y + 1}
        fill="#FFFFFF"
        fontSize={Math.max(9, Math.min(14, 0.45 * r))}
        fontWeight="600"
        fontFamily={Typography.fontFamily.body}
        textAnchor="middle"
        alignmentBaseline="central"
      >
        {count}
      </SvgText>
    </G>
  );
}

/**
 * Stands in for the whole view, title included, as long as the diary yields no motif.
 */
const NoMap = () => (
  <View style={styles.empty}>
    <MoonStar size={40} strokeWidth={1.2} color={Colors.brand.icon.lavender} />
    <AppText style={h5Styles.cardTitle}>梦境地图还是空的</AppText>
    <AppText style={[archiveStyles.text, styles.centred]}>
      记录几个梦之后，这里会出现你的私人意象图谱。 水、坠落、被追赶、旧校舍…每个意象都是一扇了解自己的窗。
    </AppText>
  </View>
);

interface Props {
  diary: readonly DreamEntry[];
  /**
   * Compared with the motif ids only; an id that is not on the map leaves every chip unmarked.
   */
  selected: string;
  onSelect: (id: string) => void;
}

/** Every motif of the diary, by how often it came, and with which others. */
export function DreamMapView({ diary, selected, onSelect }: Props) {
  const { width: windowWidth } = useReadingWindow();
  // The canvas leaves 64 of the window free but stays between 240 and 340: a window of 360 gives
  // 296, one of 280 gives 240, one of 500 gives 340.
  const width = Math.max(240, Math.min(340, windowWidth - 64));
  // The order of the nodes matters here: placeMotifs puts the first four on the inner ring and
  // measures all the circles against the first one's count.
  const placed = placeMotifs(getDreamMap(diary), width);
  if (!placed.length) return <NoMap />;
  // Only the top motif's stress text is shown below the map; without one that block is left out.
  const [first] = getImageFrequencies(diary);
  // What comes later in an Svg is painted on top, so the lines are drawn before the circles and
  // end beneath them.
  return (
    <View style={archiveStyles.section}>
      <SectionTitle Icon={Compass} title="私人梦境地图" />
      <AppText style={archiveStyles.note}>{`梦境意象图谱 · 共 ${placed.length} 种意象`}</AppText>
      <Figure label={`梦境地图：${placed.map(({ name, count }) => `${name} ${count} 次`).join("，")}`}>
        <Svg width={width} height={MAP_HEIGHT} style={styles.canvas}>
          <Moonlight />
          {getEdges(placed).map(([from, to]) => (
            <Line
              key={`${from.id} ${to.id}`}
              x1={from.x}
              y1={from.y}
              x2={to.x}
              y2={to.y}
              stroke="rgba(108,123,255,0.12)"
              strokeWidth={1}
            />
          ))}
          {placed.map((motif) => (
            <MotifCircle key={motif.id} motif={motif} onPress={onSelect} />
          ))}
        </Svg>
      </Figure>
      <ScrollView horizontal showsHorizontalScrollIndicator={false} contentContainerStyle={styles.legend}>
        {placed.map(({ id, name, count }) => (
          <Pressable
            key={id}
            role="button"
            aria-label={`${name}，${count} 次`}
            {...choiceState(id === selected)}
            onPress={() => onSelect(id)}
            style={[h5Styles.chip, id === selected && h5Styles.chipSelected]}
          >
            <View style={[styles.dot, { backgroundColor: colorOf(id) }]} />
            <AppText style={h5Styles.chipLabel}>{`${name} ${count}`}</AppText>
          </Pressable>
        ))}
      </ScrollView>
      {first?.relatedStress ? (
        <View style={styles.stress}>
          <Sparkles size={18} strokeWidth={1.7} color={Colors.brand.icon.lavender} />
          <AppText style={[archiveStyles.text, styles.stressText]}>{first.relatedStress}</AppText>
        </View>
      ) : null}
    </View>
  );
}

/**
 * The dot's radius is half its side, which makes it round.
 */
const styles = StyleSheet.create({
  empty: { alignItems: "center", gap: Spacing.sm, paddingVertical: Spacing["2xl"] },
  centred: { textAlign: "center" },
  canvas: { alignSelf: "center" },
  legend: { gap: Spacing.sm },
  stress: { flexDirection: "row", gap: Spacing.sm },
  stressText: { flex: 1 },
  dot: { width: 8, height: 8, borderRadius: 4 },
});
