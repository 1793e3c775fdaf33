/*
 * Draws the tabs of a device's page as a row that scrolls sideways. Hidden tabs are dropped first,
 * the rest become pills. Nothing is kept here: a press hands the key to the parent, and the
 * selection moves once the parent passes a new `active`.
 */
import { ScrollView, StyleSheet } from "react-native";
import { Spacing, useStackedLayout } from "@/ui";
import { Activity, ChartLine, Moon, Settings, Sparkles } from "@/ui/lineIcons";
import { PillTab } from "./PillTab";
import type { DeviceHubTab } from "./types";

/**
 * The order here is the order on screen. `as const` keeps the keys literal, so that each one fits
 * `onChange`.
 */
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
  /**
   * Hiding a tab doesn't choose another one: if `active` is hidden, no pill is selected.
   */
  hiddenTabs?: readonly DeviceHubTab[];
}

export function DeviceHubTabs({ active, onChange, hiddenTabs = [] }: Props) {
  // Large words fill the row by themselves.
  const isPlain = useStackedLayout();
  return (
    <ScrollView
      horizontal
      role="tablist"
      keyboardShouldPersistTaps="handled"
      showsHorizontalScrollIndicator={false}
      contentContainerStyle={styles.tabs}
      style={styles.bar}
    >
      {TABS.filter(({ key }) => !hiddenTabs.includes(key)).map(({ key, label, Icon }) => (
        <PillTab
          key={key}
          label={label}
          Icon={isPlain ? undefined : Icon}
          isSelected={key === active}
          onPress={() => onChange(key)}
        />
      ))}
    </ScrollView>
  );
}

const styles = StyleSheet.create({
  bar: { flexGrow: 0 },
  tabs: { flexGrow: 1, gap: Spacing.xs },
});
