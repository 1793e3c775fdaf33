import { StyleSheet, View } from "react-native";
import { type SensorBridgeSettings, updateSensorBridgeSettings, useSensorBridge } from "@/features/sound/bridge";
import { AppSwitch, AppText, Borders, Colors, H5Surface, type KitIcon, Typography, useScreenShown } from "@/ui";
import { CloudRain, Heart, Moon, Radio } from "@/ui/lineIcons";

interface Guard {
  setting: keyof SensorBridgeSettings;
  Icon: KitIcon;
  title: string;
  subtitle: string;
}

const GUARDS: readonly Guard[] = [
  { setting: "autoPlayOnBedPresence", Icon: Moon, title: "入睡感应", subtitle: "上床后自动开混音" },
  { setting: "rescueFadeInOnAwake", Icon: Heart, title: "夜醒救援", subtitle: "醒来时柔升起底噪" },
  { setting: "autoFadeOutOnSleep", Icon: CloudRain, title: "入睡渐弱", subtitle: "平稳入睡后约 5 分钟收声" },
  { setting: "adaptiveSnoreMasking", Icon: Radio, title: "打鼾掩蔽", subtitle: "感知鼾声自适应提高白噪掩蔽" },
];

/** What the sound does by itself once somebody lies in bed. */
export function GuardCard() {
  const { settings } = useSensorBridge(useScreenShown());
  return (
    <H5Surface style={styles.card}>
      {GUARDS.map(({ setting, Icon, title, subtitle }, index) => (
        <View key={setting} style={[styles.row, index > 0 && styles.divided]}>
          <Icon size={20} strokeWidth={1.7} color={Colors.brand.primaryLight} />
          <View style={styles.texts}>
            <AppText style={styles.title}>{title}</AppText>
            <AppText style={styles.subtitle}>{subtitle}</AppText>
          </View>
          <AppSwitch
            label={title}
            value={settings[setting]}
            onChange={(isOn) => void updateSensorBridgeSettings({ [setting]: isOn })}
          />
        </View>
      ))}
    </H5Surface>
  );
}

const { body, bodyMedium } = Typography.fontFamily;
const styles = StyleSheet.create({
  card: { paddingVertical: 4 },
  row: { flexDirection: "row", alignItems: "center", gap: 14, paddingVertical: 10 },
  divided: Borders.dividerTop,
  texts: { flex: 1, gap: 2 },
  title: { ...Typography.styles.rowTitle, fontFamily: bodyMedium, color: Colors.text.primary },
  subtitle: { ...Typography.styles.secondary, fontFamily: body, color: Colors.text.muted },
});
