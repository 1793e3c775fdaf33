/*
 * Draws three tiles that lead to tools and, when the parent has a daily bundle, one sentence for
 * the day beneath them. The stored persona decides how the questionnaire tile is worded, while the
 * bundle supplies the sentence, its button text and the action that a tap follows.
 */
import { StyleSheet, View } from "react-native";
import { useStored } from "@/core/useStored";
import type { HomeDailyBundle } from "@/features/mind/insights/pipeline/dailyBundle";
import { wayOf } from "@/features/talk/intents/wayOf";
import { hasCompletedQuestionnaire, sleepPersona } from "@/features/user/profile/personaStore";
import {
  AppText,
  Colors,
  GradientCard,
  getIcon,
  H5Surface,
  openPage,
  Pressable,
  SectionHeader,
  Spacing,
  Typography,
} from "@/ui";
import { toPage } from "../ways";

/**
 * While a new bundle loads, the present sentence stays and its heading gains an ellipsis.
 */
function DailyLine({ bundle, isLoading }: { bundle: HomeDailyBundle; isLoading: boolean }) {
  // An action that leads nowhere leaves this empty; the card is then disabled and its button text
  // hidden, so that nothing promises a tap.
  const open = wayOf(bundle.action);
  const Icon = getIcon("sleep_prophet");
  return (
    <Pressable role="button" aria-label={bundle.line} disabled={!open} onPress={open}>
      <GradientCard variant="moonlight" style={styles.gap}>
        <AppText style={styles.note}>{`今日一句${isLoading ? " …" : ""}`}</AppText>
        <View style={styles.row}>
          <Icon size={24} color={Colors.brand.primaryLight} active />
          <AppText numberOfLines={2} style={[styles.title, styles.grow]}>
            {bundle.line}
          </AppText>
          {open ? <AppText style={styles.cta}>{bundle.ctaLabel}</AppText> : null}
        </View>
      </GradientCard>
    </Pressable>
  );
}

/** Ways into a quiet night, and one sentence for the day. */
export function AssistCard({ bundle, isLoading }: { bundle: HomeDailyBundle | null; isLoading: boolean }) {
  const persona = useStored(sleepPersona);
  // The last member must be a handler. toPage gives one back, whereas openPage acts at once and so
  // stands inside an arrow function.
  const tiles: [icon: string, title: string, caption: string, open: () => void][] = [
    ["sleep_monitor", "睡眠监测", "今晚记录", toPage("sleepMonitor")],
    ["sleep_melody", "助眠音律", "放松入睡", toPage("soundPlayer")],
    [
      "sleep_questionnaire",
      hasCompletedQuestionnaire(persona) ? "更新问卷" : "睡眠问卷",
      "更新画像",
      () => openPage("questionnaire"),
    ],
  ];
  return (
    <H5Surface style={styles.gap}>
      <SectionHeader title="AI助眠" subtitle="监测追踪 · 放松入睡 · 个性化建议" />
      <View style={styles.row}>
        {tiles.map(([icon, title, caption, open]) => {
          // The capital matters: JSX takes a lower-case name for a built-in element. The icon's
          // name is also the key below, so two tiles must not share one.
          const Icon = getIcon(icon);
          return (
            <Pressable key={icon} role="button" aria-label={title} onPress={open} style={styles.tile}>
              <Icon size={26} color={Colors.brand.primaryLight} active />
              <AppText style={styles.title}>{title}</AppText>
              <AppText style={styles.note}>{caption}</AppText>
            </Pressable>
          );
        })}
      </View>
      {bundle ? <DailyLine bundle={bundle} isLoading={isLoading} /> : null}
    </H5Surface>
  );
}

/**
 * With flex 1 the tiles share the row evenly, and in the daily line grow gives the sentence the
 * width that the icon and button text leave.
 */
const styles = StyleSheet.create({
  gap: { gap: Spacing.md },
  row: { flexDirection: "row", alignItems: "center", gap: Spacing.md },
  grow: { flex: 1 },
  tile: { flex: 1, minHeight: 88, alignItems: "center", justifyContent: "center", gap: Spacing.xs },
  title: { ...Typography.styles.secondaryAction, color: Colors.text.primary },
  note: { ...Typography.styles.caption, color: Colors.text.secondary },
  cta: { ...Typography.styles.caption, color: Colors.brand.primaryLight },
});
