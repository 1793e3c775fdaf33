/*
 * Starts the app against a running test server and adds the sleep programme's stores to what
 * `startApp` returns. The order matters: the programme's start hook runs first, then somebody logs
 * in, and then the plan is fetched for that login. The methods below drive the stores directly and
 * move the system clock with `wake`.
 */
import type { RunningServer } from "@server/app";
import { type Disk, startApp } from "@tests/phones";
import { vi } from "vitest";
import type { CbtiDiaryInput } from "@/features/mind/cbti/types";

export const ANNA = "13800138000";
export const BEN = "13900139000";

/** "06-08T07:30", by a clock in Shanghai. */
export const wake = (text: string) => vi.setSystemTime(new Date(`2026-${text}:00+08:00`));

/** The app without its screens, with somebody logged in. */
export async function openPhone(server: RunningServer, number = ANNA, disk?: Disk) {
  const app = await startApp(server, disk);
  const modules = await Promise.all([
    import("@/features/mind/cbti/store/planStore"),
    import("@/features/mind/cbti/store/outbox"),
    import("@/features/mind/cbti/store/diaryNights"),
    import("@/features/mind/cbti/store/worries"),
    import("@/features/user/planMode/planMode"),
  ]);
  const [plan, outbox, diaryNights, worries, mode] = modules;
  const { cbti } = await import("@/features/mind/cbti/join");
  // `start` may be one function, a list or absent; the first function is run, and with none
  // nothing happens.
  await [cbti.start].flat()[0]?.();
  // A disk from an earlier phone may still hold a login; then `number` is not used.
  if (!(await app.getApiToken())) await app.logIn(number);
  await plan.refreshCbti();
  return {
    ...{ ...app, ...plan, ...outbox, ...diaryNights, ...worries, ...mode },
    /** When he went to bed, by night. */
    diary: () =>
      Object.fromEntries(plan.getCbtiStateSync().diary.map((entry) => [entry.nightDate.slice(5), entry.bedTime])),
    window: () => {
      const { status, prescribedTibMin, earliestBedTime } = plan.getCbtiPlanSync() ?? {};
      return [status, prescribedTibMin, earliestBedTime];
    },
    async answerBoth() {
      await plan.submitCbtiAnswers("isi", "baseline", [3, 3, 3, 3, 2, 2, 2]);
      return plan.submitCbtiAnswers("ess", "baseline", [1, 1, 1, 1, 1, 0, 0, 0]);
    },
    /** The mornings from one June day to another, each with its diary. */
    async live(from: number, to: number, input: CbtiDiaryInput) {
      // Both ends count: 8 to 10 wakes on 06-08, 06-09 and 06-10 and saves three diaries.
      for (let day = from; day <= to; day += 1) {
        const date = `06-${String(day).padStart(2, "0")}`;
        wake(`${date}T07:30`);
        await plan.refreshCbti();
        await outbox.saveCbtiDiary(`2026-${date}`, input);
      }
    },
  };
}
export type Phone = Awaited<ReturnType<typeof openPhone>>;
