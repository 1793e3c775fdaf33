/*
 * Draws the motifs of the user's dream diary with a reference heat for each, once as a card for
 * the tab and once as a sheet about a single motif. Both build their data during rendering from
 * the stored diary and the current week, so a new dream shows up without any refresh call. The
 * card passes the key of a pressed motif to its parent; the sheet can take such a key as its
 * beginning and then follows the choices made on its map.
 */
import { useState } from "react";
import { ScrollView, StyleSheet, View } from "react-native";
import { useStored } from "@/core/useStored";
import { dreamDiary } from "@/features/mind/dreams/diary/diaryStore";
import { DreamMapView } from "@/features/pages/dreams/archive/DreamMapView";
import {
  AppSheet,
  AppText,
  Button,
  Colors,
  H5Surface,
  h5Styles,
  Pressable,
  Radius,
  Spacing,
  Typography,
  useLive,
} from "@/ui";
import { ChevronRight } from "@/ui/lineIcons";
import { buildDreamResonanceWall, getResonanceItemDetail, type ResonanceItem, resonanceWeek } from "./resonance";

/**
 * Defined once outside the components, so the wall and the sheet hand useLive the same function on
 * each render and share one notion of the week.
 */
const getWeek = () => resonanceWeek();
/**
 * The colour belongs to the motif and is known only at run time, so it is laid over the fixed
 * shape from the style sheet.
 */
const Dot = ({ color }: { color: string }) => <View style={[styles.dot, { backgroundColor: color }]} />;

function ResonanceChip({ item, onPress }: { item: ResonanceItem; onPress: () => void }) {
  // starHeat serves as text and as the bar's width in percent, so it has to lie between 0 and 100
  // to fit the track: 64 fills 64% of it and reads "热64".
  const { name, color, starHeat, userCount } = item;
  return (
    <Pressable role="button" onPress={onPress} style={styles.chip}>
      <View style={styles.row}>
        <Dot color={color} />
        <AppText style={styles.text}>{name}</AppText>
      </View>
      <View style={h5Styles.track}>
        <View style={[h5Styles.fill, { width: `${starHeat}%`, backgroundColor: color }]} />
      </View>
      <AppText style={styles.note}>{`${userCount}次 · 热${starHeat}`}</AppText>
    </Pressable>
  );
}

interface WallProps {
  /**
   * Opens the wall as a whole, with no motif named; a press on a motif goes through onSelectSymbol
   * with its key.
   */
  onOpenWall: () => void;
  onSelectSymbol: (key: string) => void;
  onRecordDream?: () => void;
}

/** The motifs of the user's dreams, and how common each may be. */
export function DiscoverDreamResonanceWall({ onOpenWall, onSelectSymbol, onRecordDream }: WallProps) {
  const { items, topItem, nodeCount } = buildDreamResonanceWall(useStored(dreamDiary), useLive(getWeek));
  // Without a top motif there is nothing to rank, so the card explains itself and, if the parent
  // can record a dream, offers that instead.
  if (!topItem) {
    return (
      <H5Surface style={styles.card}>
        <AppText style={h5Styles.cardTitle}>意象共振墙</AppText>
        <AppText style={styles.text}>记下几个梦之后，这里会出现你的私人意象，以及它们在zu里的热度参考。</AppText>
        {onRecordDream ? <Button label="去记一个梦" onPress={onRecordDream} /> : null}
      </H5Surface>
    );
  }
  // The heading opens the whole wall, the framed block the top motif, and each chip its own. The
  // frame adds "44" to the motif's colour as its alpha, about 27%, which works only if colours are
  // written as six hex digits.
  return (
    <H5Surface style={styles.card}>
      <Pressable role="button" onPress={onOpenWall} style={styles.row}>
        <View style={styles.grow}>
          <AppText style={h5Styles.cardTitle}>意象共振墙</AppText>
          <AppText style={styles.note}>{`${nodeCount} 种私人意象 · zu热度为参考指数`}</AppText>
        </View>
        <ChevronRight size={16} color={Colors.text.muted} />
      </Pressable>
      <Pressable
        role="button"
        onPress={() => onSelectSymbol(topItem.key)}
        style={[styles.inner, { borderColor: `${topItem.color}44` }]}
      >
        <View style={styles.row}>
          <Dot color={topItem.color} />
          <AppText style={h5Styles.cardTitle}>{topItem.name}</AppText>
        </View>
        <AppText numberOfLines={2} style={styles.text}>
          {topItem.resonanceLine}
        </AppText>
        <View style={styles.row}>
          <AppText style={styles.note}>{`你 ${topItem.userCount} 次`}</AppText>
          <AppText style={styles.note}>{`zu热度 ${topItem.starHeat}`}</AppText>
        </View>
      </Pressable>
      <ScrollView horizontal showsHorizontalScrollIndicator={false} contentContainerStyle={styles.row}>
        {items.map((item) => (
          <ResonanceChip key={item.key} item={item} onPress={() => onSelectSymbol(item.key)} />
        ))}
      </ScrollView>
      <AppText style={styles.note}>热度为同主题梦境的模型参考，不代表真实人数统计</AppText>
    </H5Surface>
  );
}

interface SheetProps {
  visible: boolean;
  /**
   * Read on mounting only; changing it later has no effect unless the sheet is given a new React
   * key.
   */
  initialSymbolKey?: string;
  onClose: () => void;
  onRecordDream?: () => void;
  onOpenBottle?: () => void;
}

/** One motif, and the map of all. Drawn with another key for another beginning. */
export function DreamResonanceSheet(props: SheetProps) {
  const { visible, initialSymbolKey, onClose, onRecordDream, onOpenBottle } = props;
  const [diary, week] = [useStored(dreamDiary), useLive(getWeek)];
  // Stays undefined until a motif is given or picked, and only then stops following the top motif.
  const [chosen, setChosen] = useState(initialSymbolKey);
  // A picked motif comes first, then the current top one, which may change with the diary or the
  // week while the sheet is open.
  const key = chosen ?? buildDreamResonanceWall(diary, week).topItem?.key ?? "";
  const { item, recentSnippet } = getResonanceItemDetail(key, diary, week);
  // Closes the sheet before the next thing opens, so the two don't lie over each other.
  const leaveFor = (open: () => void) => () => {
    onClose();
    open();
  };
  // The map is drawn whether or not a motif was found, so another can be picked from there.
  // Stress, snippet and related motifs appear only where there is something to show, and the two
  // buttons only if the parent passes their actions.
  return (
    <AppSheet visible={visible} onClose={onClose} title="意象共振墙" contentStyle={styles.card}>
      {item ? (
        <View style={[styles.inner, { borderColor: `${item.color}55` }]}>
          <AppText style={h5Styles.cardTitle}>{item.name}</AppText>
          <AppText style={styles.text}>{item.resonanceLine}</AppText>
          <AppText style={styles.text}>{`你本周 ${item.userCount} 次 · 占梦境意象 ${item.userPercentage}%`}</AppText>
          <AppText style={styles.text}>{`zu热度参考 ${item.starHeat}`}</AppText>
          {item.relatedStress ? <AppText style={styles.text}>{item.relatedStress}</AppText> : null}
          {recentSnippet ? (
            <View style={styles.snippet}>
              <AppText style={styles.note}>相关梦片段</AppText>
              <AppText style={[styles.text, styles.told]}>{recentSnippet}</AppText>
            </View>
          ) : null}
          {item.relatedSymbols.length ? (
            <AppText style={styles.note}>
              {`常共鸣意象：${item.relatedSymbols.map(({ name }) => name).join("、")}`}
            </AppText>
          ) : null}
        </View>
      ) : (
        <AppText style={styles.text}>还没有可展示的意象，先记几个梦吧。</AppText>
      )}
      <DreamMapView diary={diary} selected={key} onSelect={setChosen} />
      {onRecordDream ? <Button label="记一个梦" onPress={leaveFor(onRecordDream)} /> : null}
      {onOpenBottle ? <Button label="写成漂流瓶" variant="secondary" onPress={leaveFor(onOpenBottle)} /> : null}
      <AppText style={styles.note}>私人地图来自你的梦日记；zu热度为同主题参考指数，非真实用户计数。</AppText>
    </AppSheet>
  );
}

/**
 * Taken out under short names because the styles below spread them and then set their own colour,
 * which has to come after the spread to win.
 */
const { secondary, caption } = Typography.styles;
const styles = StyleSheet.create({
  card: { gap: Spacing.md },
  row: { flexDirection: "row", alignItems: "center", gap: Spacing.sm },
  grow: { flex: 1 },
  dot: { width: 8, height: 8, borderRadius: 4 },
  inner: { gap: Spacing.sm, padding: Spacing.md, borderWidth: 1, borderRadius: Radius.card },
  chip: { width: 108, gap: 6, padding: Spacing.md, borderRadius: Radius.input, backgroundColor: Colors.bg.card2 },
  snippet: { gap: 4, padding: Spacing.md, borderRadius: Radius.input, backgroundColor: Colors.bg.card },
  told: { fontStyle: "italic" },
  text: { ...secondary, color: Colors.text.secondary },
  note: { ...caption, color: Colors.text.muted },
});
