import { StyleSheet, View } from "react-native";
import { AppSwitch, AppText, Button, Colors, Pressable, Radius, Spacing, TagColors, Typography, useLive } from "@/ui";
import { Trash2 } from "@/ui/lineIcons";
import { formatMemoryTime, KIND_LABELS, SOURCE_LABELS } from "./memoryLabels";
import type { ShownMemory } from "./useMemoryPage";

interface Props extends ShownMemory {
  onEdit: () => void;
  onDelete: () => void;
  onSwitch: (isOn: boolean) => void;
}

function Badge({ label, tone }: { label: string; tone: keyof typeof TagColors }) {
  const { backgroundColor, color } = TagColors[tone];
  return (
    <View style={[styles.badge, { backgroundColor }]}>
      <AppText style={[styles.small, { color }]}>{label}</AppText>
    </View>
  );
}

export function MemoryCard({ memory, isUsedByAi, canBeUsedByAi, onEdit, onDelete, onSwitch }: Props) {
  const { kind, source, text, createdAt, pending } = memory;
  const madeAt = useLive(() => formatMemoryTime(createdAt));
  return (
    <View style={styles.card}>
      <View style={styles.top}>
        <View style={styles.badges}>
          <Badge label={KIND_LABELS[kind]} tone="primary" />
          {pending ? (
            <Badge label="待交付" tone="warning" />
          ) : (
            <AppText style={styles.small}>{isUsedByAi ? "可供 AI 参考" : "未用于 AI"}</AppText>
          )}
        </View>
        <Pressable role="button" aria-label="删除这条记忆" hitSlop={8} onPress={onDelete} style={styles.delete}>
          <Trash2 size={18} color={Colors.semantic.error} />
        </Pressable>
      </View>
      <AppText style={styles.text}>{text}</AppText>
      <AppText style={styles.small}>{`${SOURCE_LABELS[source]} · ${madeAt}`}</AppText>
      {pending ? null : (
        <View style={styles.controls}>
          <Button label="编辑内容" variant="ghost" size="sm" onPress={onEdit} />
          <AppSwitch label="允许这条记忆用于 AI" value={isUsedByAi} disabled={!canBeUsedByAi} onChange={onSwitch} />
        </View>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  card: { gap: Spacing.sm, marginBottom: Spacing["2xl"] },
  top: { flexDirection: "row", alignItems: "flex-start", gap: Spacing.sm },
  badges: { flex: 1, flexDirection: "row", flexWrap: "wrap", alignItems: "center", gap: Spacing.sm },
  badge: { paddingHorizontal: Spacing.sm, paddingVertical: 3, borderRadius: Radius.tag },
  delete: { width: 28, height: 28, alignItems: "center", justifyContent: "center" },
  text: { ...Typography.styles.body, fontFamily: Typography.fontFamily.body, color: Colors.text.primary },
  small: { ...Typography.styles.caption, fontFamily: Typography.fontFamily.body, color: Colors.text.muted },
  controls: { flexDirection: "row", flexWrap: "wrap", alignItems: "center", justifyContent: "space-between", gap: 8 },
});
