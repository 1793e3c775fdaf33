// @vitest-environment jsdom
import { phone } from "@simulator/phone";
import { act, fireEvent, render, screen } from "@testing-library/react";
import { nightsUntil } from "@tests/kits/nights";
import type { ReactNode } from "react";
import { SafeAreaProvider } from "react-native-safe-area-context";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { buildHomeAdviceDetail } from "@/features/mind/insights/advice/adviceDetail";
import type { HomeAdvice } from "@/features/mind/insights/advice/types";
import { startExperimentFromHomeAdvice } from "@/features/mind/insights/experiments/experimentStore";
import { ingestPillowSnoreReport } from "@/features/nights/sleep/ingest/bedReports";
import { SLEEP_NIGHTS_KEY } from "@/features/nights/sleep/nightStore";
import ExpertConsultationSheet from "@/features/pages/experts/ExpertConsultationSheet";
import NotificationScreen from "@/features/pages/notices/NotificationScreen";
import HomeAdviceScreen from "@/features/pages/report/advice/HomeAdviceScreen";
import ReportScreen from "@/features/pages/report/ReportScreen";
import { closeSleepInsightScope, openSleepInsightScope } from "@/features/user/account/insightScope";
import { hasUnreadInbox, inboxItemFromNotification, ingestInboxItem } from "@/features/user/notifications/inbox";
import { setPlanModeForTests } from "@/features/user/planMode/planMode";
import { PLAN_MODE_OFF } from "@/features/user/planMode/planPolicy";
import { kv } from "@/platform/kv";

// Vitest lifts this call above the imports, so the stores imported here load with the test kit's
// database.
vi.mock("@/platform/database", () => import("@tests/kits/database"));

const page = { visible: true, onClose: () => {} };
/**
 * SafeAreaProvider draws its children only once it knows the insets, and jsdom measures none, so
 * they are given from the start.
 */
const NO_INSETS = { frame: { x: 0, y: 0, width: 390, height: 844 }, insets: { top: 0, left: 0, right: 0, bottom: 0 } };

const within = (children: ReactNode) => <SafeAreaProvider initialMetrics={NO_INSETS}>{children}</SafeAreaProvider>;
const open = (children: ReactNode) => render(within(children));

/** The phone lay there with the page open. */
const takeUp = (day: number) =>
  act(async () => {
    // The clock moves while the phone is in the background, so the return to active is a real
    // change of state and already finds the new date.
    phone.appState.set("background");
    // The day goes in unpadded and needs two digits: 10 makes 2026-06-10T08:30+08:00, while 9
    // would make no ISO date.
    vi.setSystemTime(new Date(`2026-06-${day}T08:30+08:00`));
    phone.appState.set("active");
  });

const tells = (text: string) => document.body.textContent?.includes(text);

beforeEach(async () => {
  // Only Date is faked. The real timers keep running, since `findByText` needs them to look again.
  vi.useFakeTimers({ now: new Date("2026-06-09T08:30+08:00"), toFake: ["Date"] });
  await kv.setItem(SLEEP_NIGHTS_KEY, JSON.stringify(nightsUntil(9, [{}, {}, {}, {}])));
  openSleepInsightScope("guest:a", closeSleepInsightScope());
});
afterEach(() => {
  // The plan mode outlives a test unless it is cleared, and would change the page of the next one.
  setPlanModeForTests(null);
  vi.useRealTimers();
});

it("calls no older night's report today's, and keeps the hours that a plan withholds", async () => {
  open(<ReportScreen {...page} />);
  await screen.findByText("查看Velmo建议");
  expect(tells("总睡眠平均 7.0 小时")).toBe(true);
  setPlanModeForTests({ ...PLAN_MODE_OFF, level: "on", status: "active" });
  await takeUp(10);
  expect([tells("查看这晚的建议依据"), tells("总睡眠平均"), tells("睡眠评分估计")]).toEqual([true, false, true]);
  setPlanModeForTests(null);
  // The date is still the 10th, so it is the ended plan and not a new day that changes the page
  // here.
  await takeUp(10);
  expect(tells("睡眠评分估计")).toBe(false);
});

it("doesn't call a night missing while its report fades behind another tab", async () => {
  const { rerender } = open(<ReportScreen {...page} />);
  await screen.findByText("计算依据与参考资料");
  // The same wrapper around the same component keeps the report mounted, so that only `visible`
  // changes. A second `open` would mount another report and show nothing of the fade.
  rerender(within(<ReportScreen {...page} visible={false} />));
  expect([tells("计算依据与参考资料"), tells("暂无完整睡眠记录")]).toEqual([true, false]);
});

it("tells all that the snore pillow has told since the first look of the morning", async () => {
  const tell = async (clock: string, snoreTimes: number) => {
    const extra = { snoreTimes, stopTimes: 3, reports: [{ endTime: Date.parse(`2026-06-09T${clock}+08:00`) }] };
    await ingestPillowSnoreReport({ adapterId: "snore-pillow", deviceId: "D1", timestamp: Date.now(), extra });
  };
  await tell("06:00", 12);
  open(<ReportScreen {...page} />);
  await screen.findByText("12 次");
  await act(() => tell("08:00", 40));
  // The match is on the whole text, so the later count must replace the earlier one: 12 and 40
  // added up would read 52.
  await screen.findByText("40 次");
});

it("opens the advice of yesterday as yesterday's", async () => {
  open(<HomeAdviceScreen {...page} nightDate="2026-06-09" />);
  expect(tells("历史依据")).toBe(false);
  await takeUp(10);
  expect(tells("6月9日起床归属 · 历史依据")).toBe(true);
});

it("asks each morning about that day of a trial, without an answer chosen", async () => {
  const advice = { id: "reduce-evening-screen", title: "", reason: "", action: "companion_plan" } as HomeAdvice;
  const detail = buildHomeAdviceDetail({ advice, lastNight: null, nights: nightsUntil(9, [{}]), insight: null });
  // The trial begins on the 9th, so the 10th is the first morning with a day behind it to ask
  // about.
  await startExperimentFromHomeAdvice(detail, []);
  open(<HomeAdviceScreen {...page} />);
  await takeUp(10);
  expect(tells("6月9日的行动")).toBe(true);
  // `getByRole` throws when nothing fits, so finding the button unpressed is a check as well as a
  // way to click it.
  fireEvent.click(screen.getByRole("button", { name: "做到了", pressed: false }));
  expect(screen.getByRole("button", { name: "做到了", pressed: true })).toBeTruthy();
  await takeUp(11);
  expect(tells("6月10日的行动")).toBe(true);
  // The answer given for the 9th must not carry over to the question about the 10th.
  expect(screen.getByRole("button", { name: "做到了", pressed: false })).toBeTruthy();
});

it("says that an expert will see the plan, also of one that began while the form was open", async () => {
  open(<ExpertConsultationSheet {...page} />);
  expect(tells("专家也会看到计划进度")).toBe(false);
  // The form isn't opened again after this, so it has to take up the plan while it stands there.
  setPlanModeForTests({ ...PLAN_MODE_OFF, level: "on", status: "active" });
  await takeUp(10);
  expect(tells("专家也会看到计划进度")).toBe(true);
});

it("takes for read what arrives before the user's eyes", async () => {
  open(<NotificationScreen {...page} />);
  await act(() => ingestInboxItem(inboxItemFromNotification({ title: "晨间打卡" })));
  expect([tells("晨间打卡"), hasUnreadInbox()]).toEqual([true, false]);
});
