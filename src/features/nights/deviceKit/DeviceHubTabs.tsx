import { Pressable, ScrollView, StyleSheet } from "react-native";
import { AppText, Colors, h5Styles, Radius, Spacing, Typography } from "@/ui";
import { Activity, ChartLine, Moon, Settings, Sparkles } from "@/ui/lineIcons";
import type { DeviceHubTab } from "./types";

const TABS = [
  { key: "overview", label: "概览", Icon: Sparkles },
  { key: "trends", label: "趋势", Icon: ChartLine },
  { key: "sleep", label: "睡眠", Icon: Moon },
  { key: "workout", label: "运动", Icon: Activity },
  { key: "settings", label: "设置", Icon: Settings },
] as const;

interface Props {
  active: DeviceHubTab;
  onChange: (tab: DeviceHubTab) => void;
  hiddenTabs?: readonly DeviceHubTab[];
}

export function DeviceHubTabs({ active, onChange, hiddenTabs = [] }: Props) {
  return (
    <ScrollView
      horizontal
      role="tablist"
      showsHorizontalScrollIndicator={false}
      contentContainerStyle={styles.tabs}
      style={styles.bar}
    >
      {TABS.filter(({ key }) => !hiddenTabs.includes(key)).map(({ key, label, Icon }) => {
        const isActive = key === active;
        const color = isActive ? Colors.brand.primaryLight : Colors.text.muted;
        return (
          <Pressable
            key={key}
            role="tab"
            aria-selected={isActive}
            onPress={() => onChange(key)}
            style={({ pressed }) => [styles.tab, isActive && styles.active, pressed && h5Styles.pressed]}
          >
            <Icon size={14} strokeWidth={1.7} color={color} />
            <AppText style={[styles.label, isActive && styles.activeLabel]}>{label}</AppText>
          </Pressable>
        );
      })}
    </ScrollView>
  );
}

const styles = StyleSheet.create({
  bar: { flexGrow: 0 },
  tabs: { flexGrow: 1, gap: Spacing.xs },
  tab: {
    flexGrow: 1,
    flexDirection: "row",
    alignItems: "center",
    justifyContent: "center",
    gap: Spacing.xs,
    minHeight: 44,
    paddingHorizontal: 6,
    borderRadius: Radius.pill,
    borderWidth: 1,
    borderColor: "transparent",
  },
  active: { borderColor: Colors.brand.primary, backgroundColor: Colors.brand.primaryGlow },
  label: { ...Typography.styles.secondary, color: Colors.text.muted },
  activeLabel: { fontWeight: "600", color: Colors.brand.primaryLight },
});
