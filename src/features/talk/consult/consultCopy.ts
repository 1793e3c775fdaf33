export const CONSULT_DISCLAIMER_TEXT =
  "以上为健康与睡眠咨询参考，不构成医疗诊断或心理治疗处方；持续或加重请至医疗机构评估。";

/** The names of steps 1 to 4. */
export const CONSULT_PROGRESS_LABELS = ["了解", "追问", "分析", "建议"] as const;
