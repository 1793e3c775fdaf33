/*
 * Invites the user to lie in: a possible bonus is announced above a clock at zero, and the button
 * submits without answers.
 */
import { useState } from "react";
import { StyleSheet } from "react-native";
import { getLazyBedThresholdMinutes, mayLyingInBringMore } from "@/features/mind/dreams/proxy/ownDreams";
import { AppText, Button, Colors, Typography } from "@/ui";
import { ToolFrame } from "../forms/ToolFrame";
import type { ToolFormProps } from "../toolTypes";
import { LyingClock } from "./LyingClock";

export function Form({ tool, onSubmit }: ToolFormProps) {
  // The function itself is passed, so React calls it on mounting only; the notice can't appear or
  // vanish while the form is open.
  const [hasBonus] = useState(mayLyingInBringMore);
  return (
    <ToolFrame tool={tool} desc={tool.desc}>
      {hasBonus ? (
        <AppText style={styles.label}>
          {`赖床满 ${getLazyBedThresholdMinutes()} 分钟，Velmo可能替你在梦里多铺一集`}
        </AppText>
      ) : null}
      <LyingClock seconds={0} />
      <Button label="开始赖床" onPress={() => onSubmit({})} fullWidth />
    </ToolFrame>
  );
}

const styles = StyleSheet.create({ label: { ...Typography.styles.secondary, color: Colors.text.muted } });
