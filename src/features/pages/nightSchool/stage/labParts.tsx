/*
 * Holds what the homework exercises share: the props they are given, the card with its
 * introduction, the count of seconds and the button that ends the work. Nothing here keeps state;
 * progress comes in through props and presses go out through callbacks.
 */
import type { ReactNode } from "react";
import { StyleSheet } from "react-native";
import type { HomeInsightAction } from "@/features/mind/insights/pipeline/dailyBundle";
import type { Homework } from "@/features/play/nightSchool/classTypes";
import type { TrendDiagnosisCard } from "@/features/play/nightSchool/trendTypes";
import { AppText, Button, Colors, h5Styles, Typography } from "@/ui";
import { StageCard } from "./StageCard";

export interface LabProps {
  homework: Homework;
  /** The label of the action that belongs to the homework. */
  actionLabel: string;
  action: HomeInsightAction;
  /**
   * Running the action and completing the homework are separate calls, so neither one implies the
   * other.
   */
  onRunAction: (action: HomeInsightAction) => void;
  onComplete: () => void;
  /** The trend card as the user has shaped it in the lesson. */
  diagnosisDraft?: TrendDiagnosisCard | null;
}

interface CardProps {
  homework: Homework;
  hint?: string;
  children?: ReactNode;
  footer?: ReactNode;
}

/**
 * The first line is set as the lead and the rest as plain text, since only index 0 is falsy. Lines
 * serve as keys and have to differ; an empty hint isn't drawn.
 */
export const LabCard = ({ homework, hint, children, footer }: CardProps) => (
  <StageCard title="今晚练 · Velmo布置作业" footer={footer}>
    {homework.introLines.map((line, index) => (
      <AppText key={line} style={index ? styles.intro : h5Styles.longLead}>
        {line}
      </AppText>
    ))}
    {hint ? <AppText style={styles.hint}>{hint}</AppText> : null}
    {children}
  </StageCard>
);

/**
 * Draws the numbers as they are given, for instance 59 of 60, and does no limiting of its own.
 */
export const Count = ({ elapsed, length }: { elapsed: number; length: number }) => (
  <AppText style={styles.count}>{`${elapsed} 秒 / ${length} 秒`}</AppText>
);

export const DoneButton = ({ onPress }: { onPress: () => void }) => (
  <Button label="作业完成 · 进入熄灯典礼" onPress={onPress} fullWidth />
);

const styles = StyleSheet.create({
  intro: { ...Typography.styles.body, color: Colors.text.primary },
  hint: { ...Typography.styles.secondary, color: Colors.text.secondary },
  count: { ...Typography.styles.metric, color: Colors.text.secondary, textAlign: "center" },
});
