/*
 * Draws the about page, with rows for the app and its version, the operator, the filing and the
 * phone number. The version row doubles as a hidden switch: each press is counted, and enough of
 * them open the developer options. Once these are open, the row's caption says so and it no longer
 * takes presses.
 */
import { useState } from "react";
import { View } from "react-native";
import {
  APP_DISPLAY_NAME,
  BEIAN_QUERY_URL,
  COMPANY_NAME,
  COMPANY_PHONE,
  COMPANY_WEBSITE,
  primaryFilingCaption,
  primaryFilingNumber,
} from "@/features/user/legal/legalConstants";
import { alert } from "@/platform/alert";
import { openOrTell } from "@/platform/openOrTell";
import { H5HubRow, H5SectionHeader, PageFrame, settingsStyles } from "@/ui";
import { BadgeCheck, Building2, Globe, HeartPulse, Info, Phone, Scale } from "@/ui/lineIcons";
import {
  getDevToolsUnlockTapTarget,
  INSTALLED_APP_VERSION_LABEL,
  registerDevToolsUnlockTap,
  shouldShowDeveloperOptions,
  unlockDevTools,
} from "./devTools";

export function AboutSettingsScreen({ onBack }: { onBack: () => void }) {
  // The function is passed without being called, so React runs it once for the initial state.
  // Later changes come through setUnlocked.
  const [isUnlocked, setUnlocked] = useState(shouldShowDeveloperOptions);

  async function onVersionPress() {
    // The order of the two checks matters: unlockDevTools runs only when the count has reached the
    // target. If it yields false, the page stays as it is and no message appears.
    if (registerDevToolsUnlockTap() < getDevToolsUnlockTapTarget() || !(await unlockDevTools())) return;
    setUnlocked(true);
    alert("开发者选项已开启", "返回设置页即可看到入口。");
  }

  return (
    <PageFrame eyebrow={APP_DISPLAY_NAME} title="关于" onBack={onBack}>
      <H5SectionHeader title="应用信息" />
      <View style={settingsStyles.stack}>
        <H5HubRow Icon={HeartPulse} title={APP_DISPLAY_NAME} caption="你的 AI 睡眠陪伴" />
        <H5HubRow
          Icon={Info}
          title="当前版本"
          caption={isUnlocked ? `${INSTALLED_APP_VERSION_LABEL} · 开发者选项已开启` : INSTALLED_APP_VERSION_LABEL}
          onPress={isUnlocked ? undefined : onVersionPress}
        />
        <H5HubRow Icon={Scale} title="健康提示" caption="内容仅供睡眠管理参考，不替代医疗诊断" />
      </View>
      <H5SectionHeader title="主办单位与备案" />
      <View style={settingsStyles.stack}>
        <H5HubRow Icon={Building2} title="主办单位" caption={COMPANY_NAME} />
        <H5HubRow Icon={Globe} title="官方网站" caption={COMPANY_WEBSITE} onPress={() => openOrTell(COMPANY_WEBSITE)} />
        <H5HubRow
          Icon={BadgeCheck}
          title={primaryFilingNumber()}
          caption={primaryFilingCaption()}
          onPress={() => openOrTell(BEIAN_QUERY_URL)}
        />
        <H5HubRow
          Icon={Phone}
          title="客服电话"
          caption={COMPANY_PHONE}
          onPress={() => openOrTell(`tel:${COMPANY_PHONE}`)}
        />
      </View>
    </PageFrame>
  );
}
