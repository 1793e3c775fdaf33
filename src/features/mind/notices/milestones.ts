import { createSerialQueue } from "@/core/async";
import { willKeepQuiet } from "@/core/quiet";
import { asListOf, asNumber, asRecord, asText } from "@/core/read";
import { createStoredState } from "@/core/storedState";
import { getLastNightDate } from "@/features/nights/sleep/lastNight";
import { loadSleepNights } from "@/features/nights/sleep/nightStore";
import { isSleepInsightScopeCurrent, type SleepInsightScope } from "@/features/user/account/insightScope";
import { kv } from "@/platform/kv";
import { notifyExperimentCompleted, notifyPortraitUnlocked } from "./onceNotices";
import { countChapters } from "./ownDate";

interface Told {
  /** The larger of the week's milestones that was reached: 5 nights, or all 7. */
  portraitChapter: number;
  experiments: string[];
}

const told = createStoredState<Told>({
  key: "@velmo_report_milestone_notified",
  storage: kv,
  follows: "account",
  empty: () => ({ portraitChapter: 0, experiments: [] }),
  decode(stored) {
    const { portraitChapter, experiments } = asRecord(stored) ?? {};
    return { portraitChapter: asNumber(portraitChapter) ?? 0, experiments: asListOf(experiments, asText) ?? [] };
  },
});
const checks = createSerialQueue();

/** Each milestone is offered once, whether or not the user wants to hear of it. */
export const checkPortraitMilestoneNotifications = (): Promise<void> =>
  checks.run(async () => {
    await loadSleepNights();
    const nights = countChapters(getLastNightDate());
    if (nights < 5 || (await willKeepQuiet())) return;
    const reached = nights >= 7 ? 7 : 5;
    if ((await told.load()).portraitChapter >= reached) return;
    await notifyPortraitUnlocked(reached);
    await told.change((before) => ({ ...before, portraitChapter: reached }));
  });

/** Tells of a finished trial, which is noted only when the notice was really sent, to who had made the trial. */
export const notifyExperimentCompletedIfNew = (experimentId: string, scope: SleepInsightScope): Promise<void> =>
  checks.run(async () => {
    const isCurrent = () => isSleepInsightScopeCurrent(scope);
    if ((await told.load()).experiments.includes(experimentId)) return;
    if (!(await notifyExperimentCompleted(experimentId, isCurrent)) || !isCurrent()) return;
    await told.change((before) => ({ ...before, experiments: [...before.experiments, experimentId] }));
  });
