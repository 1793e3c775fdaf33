import { ScrollView, StyleSheet } from "react-native";
import { EmptyState, H5TabHeader, LoadedPage, Spacing } from "@/ui";
import { pageLoader } from "@/ui/pages";
import { leaveTab, type TabName } from "./tabs";

/** What a tab says while its feature is still to come. */
const EMPTY: { [T in TabName]?: { title: string; icon: string; subtitle: string } } = {
  discover: { title: "发现", icon: "discover", subtitle: "大家的睡眠故事会出现在这里。" },
};

// TODO(discover): its screen takes the place of this one
function EmptyTab({ tab }: { tab: TabName }) {
  const { title = "", icon = "", subtitle } = EMPTY[tab] ?? {};
  return (
    <ScrollView contentContainerStyle={styles.content}>
      <H5TabHeader title={title} />
      <EmptyState icon={icon} title="还没有内容" subtitle={subtitle} />
    </ScrollView>
  );
}

interface Props {
  tab: TabName;
  told: object | undefined;
  isActive: boolean;
}

const BrokenTab = () => (
  <ScrollView contentContainerStyle={styles.content}>
    <EmptyState title="这一页没有打开" subtitle="先去别的页看看，回来时会再试一次。" />
  </ScrollView>
);

/** The page that a feature offers under the tab's name. */
export const TabScreen = ({ tab, told, isActive }: Props) =>
  pageLoader(tab) ? (
    <LoadedPage name={tab} told={told} visible={isActive} onClose={leaveTab} fallback={<BrokenTab />} />
  ) : (
    <EmptyTab tab={tab} />
  );

const styles = StyleSheet.create({ content: { padding: Spacing.lg, gap: Spacing.md } });
