// @vitest-environment jsdom
import { renderHook, waitFor } from "@testing-library/react";
import { nightsUntil } from "@tests/kits/nights";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { buildHomeAdviceDetail } from "@/features/mind/insights/advice/adviceDetail";
import type { HomeAdvice } from "@/features/mind/insights/advice/types";
import {
  startExperimentFromHomeAdvice,
  subscribeCompletedExperiments,
} from "@/features/mind/insights/experiments/experimentStore";
import { SLEEP_NIGHTS_KEY } from "@/features/nights/sleep/nightStore";
import { closeSleepInsightScope, openSleepInsightScope } from "@/features/user/account/insightScope";
import { kv } from "@/platform/kv";
import { useHomeAdvice } from "./useHomeAdvice";

vi.mock("@/platform/database", () => import("@tests/kits/database"));
// Only Date is faked. Real timers keep running, which waitFor needs for its polling.
beforeEach(() => void vi.useFakeTimers({ now: new Date("2026-06-10T09:00+08:00"), toFake: ["Date"] }));
afterEach(() => void vi.useRealTimers());

it("ends a trial by the nights that are stored, also when the app starts long after them", async () => {
  openSleepInsightScope("guest:a", closeSleepInsightScope());
  const advice = { id: "collect-three-nights", title: "", reason: "", action: "companion_plan" } as HomeAdvice;
  const detail = buildHomeAdviceDetail({ advice, lastNight: null, nights: [], insight: null });
  // The trial starts with an empty list of nights, so whatever it counts later must come from
  // storage.
  await startExperimentFromHomeAdvice(detail, []);
  // Written straight to the key, after the trial has begun and before the hook first renders. The
  // hook has to read these nights itself.
  await kv.setItem(SLEEP_NIGHTS_KEY, JSON.stringify(nightsUntil(13, [{}, {}, {}])));

  // The clock jumps from 10 to 17 June with nothing mounted, as if the app had stayed closed for
  // that week.
  vi.setSystemTime(new Date("2026-06-17T09:00+08:00"));
  const heard: (string | undefined)[] = [];
  // Listening starts before the hook renders, so an ending during the first effects is heard too.
  // Comparing the whole list also proves that the trial ended once, and with 3 of 3 nights counted
  // instead of none.
  subscribeCompletedExperiments(({ resultSummary }) => heard.push(resultSummary));
  renderHook(() => useHomeAdvice(true));
  await waitFor(() => expect(heard).toEqual(["本轮新增 3/3 晚有效记录。已达到本轮记录目标。"]));
});
