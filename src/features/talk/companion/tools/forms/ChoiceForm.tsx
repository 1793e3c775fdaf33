/*
 * Shows a tool that asks for one choice out of four and submits the key of that choice. The tool's
 * id selects the options and the button's label from a table, and the choice is held in the
 * component until the button is pressed. The sleep game differs from the others in showing the
 * hero's values in place of a description.
 */
import { useState } from "react";
import { StyleSheet, View } from "react-native";
import { defaultProfile } from "@/features/user/profile/profileStore";
import { AppText, Button, Colors, Spacing, Typography } from "@/ui";
import type { ToolFormProps } from "../toolTypes";
import { type Option, OptionGrid } from "./OptionGrid";
import { ToolFrame } from "./ToolFrame";

/**
 * The key is the payload, the label only what is read. The keys also find the fallback texts in
 * generateToolOutput, so a renamed key would silently get the text of that tool's standard choice.
 */
const FORMS: Readonly<Record<string, { submit: string; options: readonly Option[] }>> = {
  sleep_rpg: {
    submit: "出发冒险",
    options: [
      { key: "explore", label: "探索", caption: "探索遗忘梦境废墟" },
      { key: "battle", label: "Boss 战", caption: "挑战失眠大魔王" },
      { key: "gather", label: "收集", caption: "前往能量碎片矿脉" },
      { key: "heal", label: "恢复", caption: "在深睡温泉休整" },
    ],
  },
  sleep_prophet: {
    submit: "开始预测",
    options: [
      { key: "health", label: "健康" },
      { key: "mood", label: "情绪" },
      { key: "dream", label: "梦境" },
      { key: "energy", label: "精力" },
    ],
  },
  bedtime_ritual: {
    submit: "设计我的仪式",
    options: [
      { key: "calm", label: "平静放松" },
      { key: "anxious", label: "有点焦虑" },
      { key: "excited", label: "兴奋难眠" },
      { key: "tired", label: "累但睡不着" },
    ],
  },
  sleep_doppelganger: {
    submit: "派出分身",
    options: [
      { key: "read", label: "读书" },
      { key: "write", label: "写信" },
      { key: "explore", label: "探索潜意识" },
      { key: "create", label: "创作灵感" },
    ],
  },
};

/**
 * Read once when the module loads, so a later change of the score wouldn't show here.
 */
const HEALTH = defaultProfile.sleepScore;
/**
 * A tenth above the health, rounded: 87 gives 95.7 and so 96. From 92 on the result would pass
 * 100, and the cap holds it to the scale shown.
 */
const STAMINA = Math.min(100, Math.round(HEALTH * 1.1));

const HeroStatus = () => (
  <View style={styles.status}>
    {[
      ["HP", HEALTH],
      ["精力", STAMINA],
    ].map(([label, value]) => (
      <AppText key={label} style={styles.label}>
        {label} <AppText style={styles.value}>{value}</AppText>/100
      </AppText>
    ))}
  </View>
);

export function ChoiceForm({ tool, onSubmit }: ToolFormProps) {
  // Null means that nothing is chosen yet, and the button stays disabled. The hook stands before
  // the early return to keep the order of hooks.
  const [choice, setChoice] = useState<string | null>(null);
  const form = FORMS[tool.id];
  if (!form) return null;
  const isGame = tool.id === "sleep_rpg";
  // The check of choice inside onPress also narrows its type, so onSubmit never gets null.
  return (
    <ToolFrame tool={tool} desc={isGame ? undefined : tool.desc}>
      {isGame ? <HeroStatus /> : null}
      <OptionGrid label={tool.name} options={form.options} value={choice} onChange={setChoice} />
      <Button label={form.submit} disabled={!choice} onPress={() => choice && onSubmit(choice)} fullWidth />
    </ToolFrame>
  );
}

const styles = StyleSheet.create({
  status: { flexDirection: "row", flexWrap: "wrap", gap: Spacing.xl },
  label: { ...Typography.styles.secondary, color: Colors.text.muted },
  value: { ...Typography.styles.metric, color: Colors.text.primary },
});
