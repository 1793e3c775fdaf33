/*
 * Shows one switch for each entry of a table, and each switch reads and writes a single key of the
 * sensor bridge settings. A flip sends a patch with that key alone, and the switch keeps showing
 * what the bridge hook reports, since no copy is held here.
 */
import { View } from "react-native";
import { type SensorBridgeSettings, updateSensorBridgeSettings, useSensorBridge } from "@/features/sound/bridge";
import { h5Styles, type KitIcon, SwitchRow, showToast, useScreenShown } from "@/ui";
import { CloudRain, Heart, Moon, Radio } from "@/ui/lineIcons";

interface Guard {
  /**
   * The key that the row reads and patches. It is also the React key, so each setting may appear
   * once.
   */
  setting: keyof SensorBridgeSettings;
  Icon: KitIcon;
  title: string;
  caption: string;
}

const GUARDS: readonly Guard[] = [
  { setting: "autoPlayOnBedPresence", Icon: Moon, title: "入睡感应", caption: "上床后自动开混音" },
  { setting: "rescueFadeInOnAwake", Icon: Heart, title: "夜醒救援", caption: "醒来时柔升起底噪" },
  { setting: "autoFadeOutOnSleep", Icon: CloudRain, title: "入睡渐弱", caption: "平稳入睡后约 5 分钟收声" },
  { setting: "adaptiveSnoreMasking", Icon: Radio, title: "打鼾掩蔽", caption: "感知鼾声自适应提高白噪掩蔽" },
];

async function choose(patch: Partial<SensorBridgeSettings>): Promise<void> {
  // Failure comes back as a falsy result. Nothing is rolled back here, because the card never
  // changed a value itself.
  if (!(await updateSensorBridgeSettings(patch))) showToast("没有保存成功，请再试一次");
}

/** What the sound does by itself once somebody lies in bed. */
export function GuardCard() {
  const { settings } = useSensorBridge(useScreenShown());
  return (
    <View>
      {GUARDS.map(({ setting, ...texts }) => (
        <SwitchRow
          key={setting}
          {...texts}
          value={settings[setting]}
          onChange={(isOn) => void choose({ [setting]: isOn })}
          style={h5Styles.rowInCard}
        />
      ))}
    </View>
  );
}
