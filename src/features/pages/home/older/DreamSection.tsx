/*
 * Offers two ways into the dream tools, each a row with a line on where the user stands. The
 * section subscribes to the missions, the profile, the interpretations and the diary, and two
 * helpers turn them into subtitle and action. The row itself knows nothing of the stores: it draws
 * the words and opens its tool.
 */
import { StyleSheet, View } from "react-native";
import { useStored } from "@/core/useStored";
import { dreamDiary } from "@/features/mind/dreams/diary/diaryStore";
import { getWeeklyDreamEcho, ownDreams, recentDreams } from "@/features/mind/dreams/diary/echo";
import { dreamInterprets } from "@/features/mind/dreams/interpret/interpretStore";
import { getActiveStandinMission, standinMissions, standinProfile } from "@/features/mind/dreams/proxy/standinStore";
import { toTool } from "@/features/talk/intents/toTool";
import { AppText, Colors, getIcon, H5Surface, Pressable, SectionHeader, Spacing, Typography, useLive } from "@/ui";
import { interpretLines, standinLines } from "./dreamLines";

/**
 * The tool's name picks both the icon and the page. The helpers' results are spread into these
 * props, so their fields have to keep the names subtitle and action.
 */
interface RowProps {
  tool: "dream_standin" | "dream_interpret";
  title: string;
  subtitle: string;
  action: string;
  tip?: string;
}

function DreamRow({ tool, title, subtitle, action, tip }: RowProps) {
  // toTool gives back the handler for the press; the tool does not open while the row is drawn.
  const open = toTool(tool);
  const Icon = getIcon(tool);
  return (
    <Pressable role="button" aria-label={`${title}，${subtitle}，${action}`} onPress={open} style={styles.gap}>
      <View style={styles.row}>
        <Icon size={26} color={Colors.brand.primaryLight} active />
        <View style={styles.texts}>
          <AppText style={styles.title}>{title}</AppText>
          <AppText numberOfLines={2} style={styles.note}>
            {subtitle}
          </AppText>
        </View>
        <AppText style={styles.action}>{action}</AppText>
      </View>
      {tip ? <AppText style={styles.note}>{tip}</AppText> : null}
    </Pressable>
  );
}

/** The ways into the user's dreams. */
export function DreamSection() {
  const missions = useStored(standinMissions);
  // Just the id of the active mission is watched here. The mission itself is looked up in the
  // subscribed list below, so its contents come from the same list that triggers a redraw.
  const activeId = useLive(() => getActiveStandinMission()?.id ?? null);
  const habits = useStored(standinProfile);
  const interprets = useStored(dreamInterprets);
  const diary = useStored(dreamDiary);
  const { totalInterprets, unlockedMotifs } = interprets;
  // An id that is not in the list counts as no mission, and the helper then gets null.
  const mission = missions.find(({ id }) => id === activeId) ?? null;
  // The diary is narrowed to the user's own dreams, then to recent ones, and the echo is drawn
  // from what is left.
  const echo = getWeeklyDreamEcho(recentDreams(ownDreams(diary)));
  // Motifs are counted by their keys. The line is used as a tip once there has been an
  // interpretation; at zero the row gets undefined and leaves the tip out.
  const known = `已解读 ${totalInterprets} 次 · 个人意象 ${Object.keys(unlockedMotifs).length} 个`;
  return (
    <H5Surface style={styles.card}>
      <SectionHeader title="Velmo带你玩转梦境" subtitle="替身入梦 · 三层解梦 · 拆信得能量" />
      <DreamRow
        tool="dream_standin"
        title="梦境替身 · Velmo替你入梦"
        {...standinLines(mission, habits)}
        tip="拆信带回物件可得能量，有时还会带回一粒花园种子"
      />
      <DreamRow
        tool="dream_interpret"
        title="梦境解译 · 梦档案"
        {...interpretLines(interprets, echo)}
        tip={totalInterprets > 0 ? known : undefined}
      />
    </H5Surface>
  );
}

/**
 * In texts, minWidth 0 lets the column shrink below the width of its words, so that a long
 * subtitle wraps and leaves room for the action.
 */
const styles = StyleSheet.create({
  card: { gap: Spacing.md },
  gap: { gap: Spacing.xs, minHeight: 44, justifyContent: "center" },
  row: { flexDirection: "row", alignItems: "center", gap: Spacing.md },
  texts: { flex: 1, minWidth: 0, gap: 2 },
  title: { ...Typography.styles.secondary, fontWeight: "600", color: Colors.text.primary },
  note: { ...Typography.styles.caption, color: Colors.text.muted },
  action: { ...Typography.styles.secondary, color: Colors.brand.primaryLight },
});
