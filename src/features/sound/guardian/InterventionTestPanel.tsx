/*
 * A panel that switches the guardian on or off and fires its events by hand. A button press asks
 * the engine for a word, shows it as the last one and hands it to onTrigger, so that the parent
 * can present it. The switch writes to the engine's config as well as to local state, which is
 * what the panel draws from.
 */
import { useState } from "react";
import { StyleSheet, View } from "react-native";
import { AppSwitch, AppText, Button, Colors, H5Surface, Spacing, Typography } from "@/ui";
import { aiGuardianWord, getConfig, simulateEvent, updateConfig } from "./engine";

/** For developers: what Velmo would say to a restless moment. */
export function InterventionTestPanel({ onTrigger }: { onTrigger?: (word: string) => void }) {
  // Read once on mount: a later change of the config from elsewhere doesn't move the switch.
  const [isOn, setOn] = useState(() => getConfig().enabled);
  const [last, setLast] = useState("");
  function turn(enabled: boolean) {
    updateConfig({ enabled });
    setOn(enabled);
  }
  async function trigger(type: string, silence: string) {
    // The first word that isn't empty wins. simulateEvent runs only when aiGuardianWord gave none,
    // and silence is the last resort, so a button's own text appears when both are empty.
    const word = (await aiGuardianWord(type, 0)) || simulateEvent(type).word || silence;
    setLast(word);
    onTrigger?.(word);
  }
  function sigh() {
    // The setting is turned on before the event is fired and stays on afterwards.
    updateConfig({ allowMicrophone: true });
    return trigger("sigh_detected", "嗯。");
  }
  return (
    <H5Surface style={styles.panel}>
      <AppText style={styles.text}>🌙 半梦微介入 · 测试面板</AppText>
      <View style={styles.row}>
        <AppText style={styles.text}>守护者模式</AppText>
        <AppSwitch label="守护者模式" value={isOn} onChange={turn} />
      </View>
      <AppText style={styles.note}>{isOn ? "🟢 守护中…如果半夜你翻身，我会悄悄说一句话" : "⚪ 已关闭"}</AppText>
      {isOn ? (
        <>
          <Button label="模拟翻身触发" variant="secondary" onPress={() => trigger("toss_turn", "我在。")} />
          <Button label="模拟叹气触发" variant="secondary" onPress={sigh} />
        </>
      ) : null}
      {last ? <AppText style={styles.text}>{`上次介入语录：「${last}」`}</AppText> : null}
      <AppText style={styles.note}>⚠️ 此为阶段A模拟框架。阶段B将接入 HealthKit，在真实锁屏上绘制极低亮度文字。</AppText>
    </H5Surface>
  );
}

const styles = StyleSheet.create({
  panel: { gap: Spacing.md },
  row: { flexDirection: "row", alignItems: "center", justifyContent: "space-between" },
  text: { ...Typography.styles.body, color: Colors.text.primary },
  note: { ...Typography.styles.secondary, color: Colors.text.muted },
});
