import { Pressable, ScrollView, StyleSheet } from "react-native";
import type { UserProfile } from "@/features/user/profile/types";
import { Button, Colors, EmptyState, H5TabHeader, Spacing, UserAvatar } from "@/ui";
import { Settings } from "@/ui/lineIcons";
import type { ShellTab } from "./shellTypes";

/** What each tab says while its feature is still to come. */
const EMPTY: Record<Exclude<ShellTab, "Velmo">, { icon: string; subtitle: string }> = {
  首页: { icon: "moon", subtitle: "现在就可以记录昨晚，数据会先替你存好。" },
  设备: { icon: "device_ring", subtitle: "戒指、床垫和雷达会在这里连接。" },
  发现: { icon: "discover", subtitle: "大家的睡眠故事会出现在这里。" },
  推荐: { icon: "shop", subtitle: "助眠好物会出现在这里。" },
  报告: { icon: "report", subtitle: "现在就可以记录昨晚，数据会先替你存好。" },
};

interface Props {
  tab: Exclude<ShellTab, "Velmo">;
  profile: UserProfile;
  onOpenSettings: () => void;
  onOpenSleepEntry: () => void;
  onOpenCheckIn: () => void;
}

// TODO(home, devices, discover, shop, report): their screens take the place of this one
export function TabScreen({ tab, profile, onOpenSettings, onOpenSleepEntry, onOpenCheckIn }: Props) {
  const { icon, subtitle } = EMPTY[tab];
  const isAboutNights = tab === "首页" || tab === "报告";
  const settings = (
    <>
      <UserAvatar avatar={profile.avatar} avatarUri={profile.avatarUri} gender={profile.gender} />
      <Pressable role="button" aria-label="设置" onPress={onOpenSettings} style={styles.tool}>
        <Settings size={20} color={Colors.text.secondary} />
      </Pressable>
    </>
  );
  return (
    <ScrollView contentContainerStyle={styles.content}>
      <H5TabHeader
        eyebrow={tab === "首页" ? profile.nickname : undefined}
        title={tab}
        trailing={tab === "首页" ? settings : undefined}
      />
      <EmptyState
        icon={icon}
        title={isAboutNights ? "概览还在准备中" : "还没有内容"}
        subtitle={subtitle}
        actionLabel={isAboutNights ? "录入睡眠" : undefined}
        onAction={onOpenSleepEntry}
      />
      {isAboutNights ? <Button label="晨间打卡" variant="secondary" onPress={onOpenCheckIn} /> : null}
    </ScrollView>
  );
}

const styles = StyleSheet.create({
  content: { padding: Spacing.lg, gap: Spacing.md },
  tool: { width: 44, height: 44, alignItems: "center", justifyContent: "center" },
});
