import { Pressable, ScrollView, StyleSheet } from "react-native";
import { useStored } from "@/core/useStored";
import { userProfile } from "@/features/user/profile/profileStore";
import { Button, Colors, EmptyState, H5TabHeader, LoadedPage, openPage, Spacing, UserAvatar } from "@/ui";
import { Settings } from "@/ui/lineIcons";
import { pageLoader } from "@/ui/pages";
import { leaveTab, type TabName } from "./tabs";

/** What each tab says while its feature is still to come. */
const EMPTY: { [T in TabName]?: { title: string; icon: string; subtitle: string } } = {
  home: { title: "首页", icon: "moon", subtitle: "现在就可以记录昨晚，数据会先替你存好。" },
  discover: { title: "发现", icon: "discover", subtitle: "大家的睡眠故事会出现在这里。" },
  shop: { title: "推荐", icon: "shop", subtitle: "助眠好物会出现在这里。" },
};

// TODO(home, discover, shop): their screens take the place of this one
function EmptyTab({ tab }: { tab: TabName }) {
  const { nickname, avatar, avatarUri, gender } = useStored(userProfile);
  const { title = "", icon = "", subtitle } = EMPTY[tab] ?? {};
  const isHome = tab === "home";
  const tools = (
    <>
      <UserAvatar avatar={avatar} avatarUri={avatarUri} gender={gender} />
      <Pressable role="button" aria-label="设置" onPress={() => openPage("settings")} style={styles.tool}>
        <Settings size={20} color={Colors.text.secondary} />
      </Pressable>
    </>
  );
  return (
    <ScrollView contentContainerStyle={styles.content}>
      <H5TabHeader eyebrow={isHome ? nickname : undefined} title={title} trailing={isHome ? tools : undefined} />
      <EmptyState
        icon={icon}
        title={isHome ? "概览还在准备中" : "还没有内容"}
        subtitle={subtitle}
        actionLabel={isHome ? "录入睡眠" : undefined}
        onAction={() => openPage("sleepEntry")}
      />
      {isHome ? (
        <>
          <Button label="晨间打卡" variant="secondary" onPress={() => openPage("checkIn")} />
          <Button label="睡眠报告" variant="secondary" onPress={() => openPage("report")} />
          <Button label="Velmo建议" variant="secondary" onPress={() => openPage("homeAdvice")} />
        </>
      ) : null}
    </ScrollView>
  );
}

interface Props {
  tab: TabName;
  told: object | undefined;
  isActive: boolean;
}

/** The page that a feature offers under the tab's name. */
export const TabScreen = ({ tab, told, isActive }: Props) =>
  pageLoader(tab) ? (
    <LoadedPage name={tab} told={told} visible={isActive} onClose={leaveTab} />
  ) : (
    <EmptyTab tab={tab} />
  );

const styles = StyleSheet.create({
  content: { padding: Spacing.lg, gap: Spacing.md },
  tool: { width: 44, height: 44, alignItems: "center", justifyContent: "center" },
});
