/*
 * Frames the page found under the tab's name. `isActive` steers both the frame and, as `visible`,
 * the page inside it, while closing goes to `leaveTab`.
 */
import { ScrollView, StyleSheet } from "react-native";
import { EmptyState, LoadedPage, Spacing } from "@/ui";
import { AnimatedScreen } from "./AnimatedScreen";
import { leaveTab, type TabName } from "./tabs";

interface Props {
  tab: TabName;
  told: object | undefined;
  isActive: boolean;
  onDrawn: () => void;
}

const BrokenTab = () => (
  <ScrollView contentContainerStyle={styles.content}>
    <EmptyState title="这一页没有打开" subtitle="先去别的页看看，回来时会再试一次。" />
  </ScrollView>
);

/** The page that a feature offers under the tab's name. */
export const TabScreen = ({ tab, told, isActive, onDrawn }: Props) => (
  <AnimatedScreen isActive={isActive}>
    <LoadedPage
      name={tab}
      told={told}
      visible={isActive}
      onClose={leaveTab}
      fallback={<BrokenTab />}
      onDrawn={onDrawn}
    />
  </AnimatedScreen>
);

/**
 * `BrokenTab` above may use this constant although it stands later: it reads it only when drawn,
 * after the module has run.
 */
const styles = StyleSheet.create({ content: { padding: Spacing.lg, gap: Spacing.md } });
