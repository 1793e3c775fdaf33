/*
 * Draws the page for exporting, clearing and restoring data. The rows do no work themselves: each
 * passes its action to run from useDataActions, and the work that comes back shows which row is
 * busy and with what text. Counts in the captions come from the dream diary and the health
 * records. The restore row appears only while cloud sync of the sleep history is paused.
 */
import { useEffect } from "react";
import { ActivityIndicator, StyleSheet, View } from "react-native";
import { useStored } from "@/core/useStored";
import { dreamDiary } from "@/features/mind/dreams/diary/diaryStore";
import { loadSleepHistoryBoundary, sleepHistoryCloudPaused } from "@/features/nights/sleep/historyBoundary";
import { Colors, H5HubRow, H5SectionHeader, PageFrame, settingsStyles, useLive } from "@/ui";
import type { KitIcon } from "@/ui/h5";
import { AudioLines, Download, FileHeart, HeartPulse, MoonStar, Trash2 } from "@/ui/lineIcons";
import type { DataAction } from "./dataActions";
import { useDataActions } from "./useDataActions";

interface RowProps {
  Icon: KitIcon;
  title: string;
  caption: string;
  /**
   * Serves as the row's React key, as the argument to run and as the match against the current
   * work, so two rows must not share one.
   */
  action: DataAction;
  destructive?: boolean;
}

export function DataManagementScreen({ onBack }: { onBack: () => void }) {
  const { work, records, run } = useDataActions();
  // Only the number of dreams is shown, so only the length is selected.
  const dreams = useStored(dreamDiary, ({ length }) => length);
  const isPaused = useLive(sleepHistoryCloudPaused);
  // The void makes the effect return undefined; React would take a returned value for a cleanup
  // function. A failed load is ignored, and the page is still drawn.
  useEffect(() => void loadSleepHistoryBoundary().catch(() => undefined), []);

  // A plain function called while rendering, not a component, so it can read work and run directly
  // and must not use hooks.
  const row = ({ action, caption, ...look }: RowProps) => {
    // At most one row is busy, since work names a single action. Its text replaces the caption and
    // is also the label read out for the spinner, while the row itself stays pressable.
    const working = work?.action === action ? work.text : undefined;
    return (
      <H5HubRow
        key={action}
        {...look}
        caption={working ?? caption}
        onPress={() => run(action)}
        right={
          working ? (
            <View accessible role="status" aria-live="polite" aria-label={working} style={styles.wait}>
              <ActivityIndicator size="small" color={Colors.brand.primaryLight} />
            </View>
          ) : undefined
        }
      />
    );
  };
  return (
    <PageFrame eyebrow="Velmo与数据" title="数据管理" onBack={onBack}>
      <H5SectionHeader title="导出测量与心电图" subtitle="另存一份，手机里的记录不变" />
      <View style={settingsStyles.stack}>
        {row({
          action: "summary",
          Icon: Download,
          title: "健康摘要",
          caption: "测量标量与心电图结论，不含波形",
        })}
        {row({
          action: "package",
          Icon: FileHeart,
          title: "测量与心电图数据包",
          caption: "包含 ECG 波形，不含睡眠历史或录音",
        })}
      </View>
      <H5SectionHeader title="清理本机数据" subtitle="动手之前，会先说清删什么、留什么" />
      <View style={settingsStyles.stack}>
        {row({ action: "dreams", Icon: MoonStar, title: "梦境日记", caption: `${dreams} 条记录`, destructive: true })}
        {row({
          action: "history",
          Icon: Trash2,
          title: "睡眠历史",
          caption: "清空本机睡眠档案及相关观测",
          destructive: true,
        })}
        {isPaused
          ? row({ action: "restore", Icon: Download, title: "恢复睡眠档案同步", caption: "从云端恢复睡眠档案" })
          : null}
        {row({
          action: "health",
          Icon: HeartPulse,
          title: "健康档案",
          caption: `测量 ${records.measurements} · 心电图 ${records.ecgs}`,
          destructive: true,
        })}
        {row({
          action: "voice",
          Icon: AudioLines,
          title: "语音与录音",
          caption: "朗读缓存、睡眠声音片段与临时录音",
          destructive: true,
        })}
      </View>
    </PageFrame>
  );
}

/**
 * Keeps a box of at least 44 by 44 around the small spinner and centres it there.
 */
const styles = StyleSheet.create({
  wait: { minWidth: 44, minHeight: 44, alignItems: "center", justifyContent: "center" },
});
