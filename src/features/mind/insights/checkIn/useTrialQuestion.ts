import { useEffect, useState } from "react";
import { getSleepNightsSync } from "@/features/nights/sleep/nightStore";
import type { NightDate } from "@/features/nights/sleep/types";
import { useLive } from "@/ui";
import {
  getExperimentCheckInSync,
  loadSleepExperiment,
  recordExperimentResponse,
} from "../experiments/experimentStore";
import type { ExperimentCheckIn, ExperimentResponse } from "../experiments/types";

/** The question of a running trial, and the answer that is being given. */
export function useTrialQuestion(nightDate: NightDate, isShown: boolean) {
  const [asked, setAsked] = useState<ExperimentCheckIn | null>(null);
  const [answer, setAnswer] = useState<ExperimentResponse | "">("");
  const [saved, setSaved] = useState<ExperimentResponse | "">("");
  const [isSaving, setSaving] = useState(false);
  /** The question may become due while the page is open. */
  const isDue = useLive(() => getExperimentCheckInSync(nightDate) !== null);

  // biome-ignore lint/correctness/useExhaustiveDependencies: looks again once it is due
  useEffect(() => {
    if (!isShown) return;
    let isWanted = true;
    void loadSleepExperiment().then(() => {
      const question = isWanted ? getExperimentCheckInSync(nightDate) : null;
      if (!question) return;
      setAsked(question);
      setAnswer(question.opportunity.response ?? "");
      setSaved(question.opportunity.response ?? "");
    });
    return () => {
      isWanted = false;
    };
  }, [isShown, nightDate, isDue]);

  /** True when there is nothing left to save. */
  async function save(): Promise<boolean> {
    if (!asked || !answer || answer === saved) return true;
    setSaving(true);
    const { experiment, opportunity } = asked;
    const stored = await recordExperimentResponse(
      experiment.id,
      opportunity.outcomeNightDate,
      answer,
      getSleepNightsSync(),
    ).catch(() => null);
    setSaving(false);
    if (stored) setSaved(answer);
    return stored !== null;
  }
  return { asked, answer, setAnswer, isSaved: answer !== "" && answer === saved, isSaving, save };
}
export type TrialAnswer = ReturnType<typeof useTrialQuestion>;
