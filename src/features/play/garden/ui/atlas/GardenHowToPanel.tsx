/*
 * Shows the garden's rules as a sheet of short sections, each with a kicker, a title and a body.
 * The texts sit in one constant and the component merely lays them out, while the caller decides
 * when the sheet is open.
 */
import { StyleSheet, View } from "react-native";
import { AppSheet, AppText, Colors, h5Styles, Spacing, Typography } from "@/ui";
import {
  CHAPTER7_TAGLINE,
  GARDEN_DAILY_HARVEST_CAP,
  GARDEN_DEW_VISIT_DAILY_MAX,
  GARDEN_PEST_SMASH_SE,
  GARDEN_PLOT_MAX,
} from "../../rules/constants";

/**
 * The limits and rewards are filled in from the rule constants when the module loads, so changing
 * a constant changes the text too. Rules told in words, such as one harvest per plant and day,
 * must be kept in step by hand.
 */
const GARDEN_HOW_TO = {
  title: "玩法说明",
  subtitle: CHAPTER7_TAGLINE,
  sections: [
    {
      kicker: "得种",
      title: "先结种，再下田",
      body: `入夜仪式、封存瓶、夜邮会结出种子。派Velmo入梦拆信时，有时也会从梦里带回一粒，放进种袋。打开右侧「我的种子」，点一颗种进空坑。园里一共 ${GARDEN_PLOT_MAX} 个坑。`,
    },
    {
      kicker: "养护",
      title: "睡着也在浇园",
      body: "昨夜睡得好，植株会抽高、半开或可采露；睡得碎会发黄。压力漏进园里时苗会发蔫，当天没赶走，隔夜会多枯一点。枯到尽头会从园里收走——不是你输了，再去结一种就好。",
    },
    {
      kicker: "采露",
      title: "点亮的那株",
      body: `点可采露的植株收月光露珠换能量。半开较少、盛开较多。每株每天一次，全园今日最多 ${GARDEN_DAILY_HARVEST_CAP} SE。有压力怪压着的株要先点击驱赶才能采。`,
    },
    {
      kicker: "访园",
      title: "去同学园里赶压力",
      body: `每天最多帮 ${GARDEN_DEW_VISIT_DAILY_MAX} 次，一次赶走一只漏进同学园的压力怪（+${GARDEN_PEST_SMASH_SE} SE）。园主自己赶只救苗，不占这 ${GARDEN_DEW_VISIT_DAILY_MAX} 次。进自己的园能看见谁来帮过、帮了几次。`,
    },
    {
      kicker: "图鉴",
      title: "形态会留下来",
      body: "种过、照料过的样子会收进「深睡图鉴」。想回忆一株植物，去右侧图鉴翻。",
    },
  ],
};

/**
 * Kickers serve as the keys of the sections, so a new section needs one of its own.
 */
export function GardenHowToPanel({ visible, onClose }: { visible: boolean; onClose: () => void }) {
  const { title, subtitle, sections } = GARDEN_HOW_TO;
  return (
    <AppSheet
      visible={visible}
      onClose={onClose}
      title={title}
      subtitle={subtitle}
      maxHeight="78%"
      contentStyle={{ gap: Spacing["2xl"] }}
    >
      {sections.map(({ kicker, title, body }) => (
        <View key={kicker}>
          <AppText style={h5Styles.kicker}>{kicker}</AppText>
          <AppText role="heading" style={styles.title}>
            {title}
          </AppText>
          <AppText style={styles.body}>{body}</AppText>
        </View>
      ))}
    </AppSheet>
  );
}

/**
 * The line height comes after the spread typography so that it wins over a value from there.
 */
const styles = StyleSheet.create({
  title: { ...Typography.styles.cardTitle, marginTop: 2, color: Colors.text.primary },
  body: { ...Typography.styles.secondary, lineHeight: 22, marginTop: 6, color: Colors.text.secondary },
});
