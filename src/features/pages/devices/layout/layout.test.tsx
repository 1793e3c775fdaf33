// @vitest-environment jsdom
import { act, cleanup, fireEvent, render, screen } from "@testing-library/react";
import { afterEach, beforeEach, describe, expect, it, vi } from "vitest";
import { getAdapterIds } from "@/features/nights/deviceCore/contract/families";
import { registerDevicePanels } from "@/features/nights/deviceKit/familyPanels";
import { adapterIdsOf } from "@/features/nights/devices/deviceKinds";
import { blankSnapshot } from "@/features/nights/devices/liveSensor";
import type { LiveSensorSnapshot } from "@/features/nights/devices/types";
import { upsertRingSleepRecord } from "@/features/nights/sleep/ringNightEntry";
import type { SleepNight } from "@/features/nights/sleep/types";
import { updatePrivacyConsent } from "@/features/user/consent/consentStore";
import type { ControlActions, ControlState } from "../control/types";
import { ConnectedLayout } from "./ConnectedLayout";
import { findHiddenTabs } from "./layoutRules";
import { resolveShownNight, titleOfNight } from "./shownNight";
import { bandTimes, buildStageBlocks, describeBand } from "./stageBlocks";

// The real hook throws without its provider above it; a fixed inset lets the layout be rendered
// alone.
vi.mock("react-native-safe-area-context", () => ({ useSafeAreaInsets: () => ({ bottom: 0 }) }));
/**
 * vi.mock is moved above the imports, so the spy has to be hoisted as well, or the factory below
 * would reach for it too early.
 */
const openPage = vi.hoisted(() => vi.fn());
// Only openPage is replaced; the rest of the module stays real, because the layout may draw with
// it.
vi.mock("@/ui/pages", async (original) => ({ ...(await original<object>()), openPage }));

const MAC = "A1:B2:C3:D4:E5:F6";
/**
 * Times are written by the clock of UTC+8, so each names the same instant on whatever machine the
 * tests run.
 */
const at = (time: string) => Date.parse(`${time}+08:00`);
// Only Date stands still. Real timers keep running, which the waiting in findByText needs. At this
// "now" a night that ended on 8 June is last night, and one of 7 June is an older one.
beforeEach(() => void vi.useFakeTimers({ now: at("2026-06-08T08:00"), toFake: ["Date"] }));
afterEach(() => void vi.useRealTimers());

const ring = { id: "crp-smart-ring", name: "戒指", connectionType: "ble" };
/**
 * A connected ring with a ready link, unless a test says otherwise. What a test passes replaces
 * whole fields: a new device or shownAdapter isn't merged with the one here. The cast allows
 * leaving out fields.
 */
const stateOf = (over: object = {}) =>
  ({
    connected: true,
    shownAdapter: ring,
    device: { id: ring.id, mac: MAC, battery: 80, firmwareVersion: "" },
    capabilities: ["sleep_monitor", "heart_rate", "spo2"],
    sensorData: blankSnapshot,
    isPrimarySleepDevice: null,
    linkReady: true,
    linkProblem: null,
    measuring: null,
    measureResult: null,
    activeTab: "overview",
    ...over,
  }) as unknown as ControlState;
/**
 * Only these two actions exist here; a press that calls another one fails, as there is no function
 * behind it.
 */
const actions = { set: vi.fn(), checkLinkAgain: vi.fn() } as Partial<ControlActions> as ControlActions;

/**
 * The async act lets effects and promises that settle at once finish, so the assertions see the
 * page after its first loading.
 */
const show = (over?: object) =>
  act(async () => void render(<ConnectedLayout state={stateOf(over)} actions={actions} />));
/**
 * getByRole throws for no match and for several, so a press also proves that there is exactly one
 * such button.
 */
const press = (name: string) => fireEvent.click(screen.getByRole("button", { name }));

describe("the night that is shown", () => {
  // The stages add up to the duration: 90 + 230 + 90 = 410. There is an end but no start, so a
  // start can only come from the device.
  const stored = {
    nightDate: "2026-06-07",
    durationMinutes: 410,
    deepMinutes: 90,
    lightMinutes: 230,
    remMinutes: 90,
    awakeMinutes: 0,
    sleepEndTimeMs: at("2026-06-07T07:00"),
  } as SleepNight;
  // Asleep are 90 + 200 + 60 = 350 minutes; the 20 awake don't count. As 350 differs from the
  // stored 410, the figure tells which source was taken. Without times the night has no date.
  const live = (start?: string, end?: string): LiveSensorSnapshot => ({
    ...blankSnapshot,
    sleepDeepMinutes: 90,
    sleepLightMinutes: 200,
    sleepRemMinutes: 60,
    sleepAwakeMinutes: 20,
    extra: { sleepStartTimeMs: start && at(start), sleepEndTimeMs: end && at(end) },
  });

  // Each row holds a name, the stored night, what the device tells, the expected minutes asleep
  // with the start, and the title. In the London row 06:30 at UTC+8 is 22:30 UTC, and 23:30 by
  // London's summer time.
  it.each([
    ["none", undefined, blankSnapshot, null, "睡眠结构"],
    ["the stored one", stored, live(), [410, undefined], "6月7日睡眠结构"],
    [
      "with the times of the very same night",
      stored,
      live("2026-06-06T23:10", "2026-06-07T07:00"),
      [410, "23:10"],
      "6月7日睡眠结构",
    ],
    [
      "not with those of an older one",
      stored,
      live("2026-06-05T23:10", "2026-06-06T07:00"),
      [410, undefined],
      "6月7日睡眠结构",
    ],
    [
      "a newer one that is only in the device",
      stored,
      live("2026-06-07T23:40", "2026-06-08T06:10"),
      [350, "23:40"],
      "昨夜睡眠结构",
    ],
    [
      "one by the clock of where it was slept",
      {
        ...stored,
        timezone: "Europe/London",
        sleepStartTimeMs: at("2026-06-07T06:30"),
        sleepEndTimeMs: at("2026-06-07T13:40"),
      },
      live(),
      [410, "23:30"],
      "6月7日睡眠结构",
    ],
    ["one without a date", undefined, live(), [350, undefined], "睡眠结构"],
    ["an empty one gives way", { ...stored, durationMinutes: 0 }, live(), [350, undefined], "睡眠结构"],
  ])("is %s", (_name, night, sensor, figures, title) => {
    // Without a night, shown is null and passes through the && as null, which is what the first
    // row expects.
    const shown = resolveShownNight(night, sensor);
    expect([shown && [shown.asleepMinutes, shown.start], titleOfNight(shown)]).toEqual([figures, title]);
  });

  it("has its stages in words, whatever unit their times have", () => {
    const start = at("2026-06-07T23:00");
    const entry = (minute: number, status: number) => ({ timestamp: start + minute * 60_000, status });
    const seconds = { timestamp: start / 1000 + 30 * 60, status: 2 };
    // Out of order on purpose, with one time in seconds and one (5) that is no usable time and is
    // dropped. Sorted, the minutes are 0 light, 30 deep, 90 awake and 91 REM; status 4 has no
    // stage of its own and counts as awake.
    const blocks = buildStageBlocks([entry(90, 4), seconds, entry(0, 1), entry(91, 3), { timestamp: 5, status: 1 }]);
    // The blocks last 30, 60 and 1 minutes, 91 together, so a width times 91 gives the minutes
    // back. The REM entry only ends the night and gets no block.
    expect(blocks.map(({ stage, width }) => [stage, Math.round(width * 91)])).toEqual([
      ["light", 30],
      ["deep", 60],
      ["wake", 1],
    ]);
    expect(describeBand(blocks)).toBe("23:00 – 00:31，深睡 1小时，浅睡 30分钟，清醒 1 次，共 1分钟");
    // 23:00 at UTC+8 is 15:00 UTC, which is 16:00 in London in June; 91 minutes later it is 17:31.
    expect(bandTimes(blocks, "Europe/London")).toBe("16:00 – 17:31");
    expect(buildStageBlocks([entry(0, 1)])).toEqual([]);
  });
});

it("has only the tabs that something stands behind", () => {
  // The capabilities stay the same for each id, sleep among them, so only the kind of device can
  // make the difference.
  const hasNights = (id: string) => !findHiddenTabs(stateOf({ shownAdapter: { ...ring, id } }), {}).includes("sleep");
  expect(getAdapterIds().filter(hasNights).sort()).toEqual(adapterIdsOf("worn").sort());
  expect(findHiddenTabs(stateOf(), {})).toEqual(["trends", "workout"]);
  // A Workout panel alone brings back both trends and workout, while the missing sleep capability
  // hides the sleep tab of a worn device too.
  expect(findHiddenTabs(stateOf({ capabilities: ["heart_rate"] }), { Workout: () => null })).toEqual(["sleep"]);
});

it("draws what its family brings, each in its place, and a whole page instead of all", async () => {
  const says = (text: string) => () => text as never;
  const panels = { Measures: says("心电"), Trends: says("曲线"), Workout: says("走走停停"), nextStep: "点一下" };
  // The loaders are registered by family, not by adapter id, and return promises, as lazily
  // imported panels would.
  registerDevicePanels({ crp: async () => panels, pillow: async () => ({ Page: says("整页") }) });
  for (const [activeTab, text] of [
    ["overview", /心电/],
    ["overview", "点一下"],
    ["trends", /曲线/],
    ["workout", /走走停停/],
  ] as const) {
    await show({ activeTab });
    expect(screen.getByText(text)).toBeTruthy();
    // Several pages are rendered within one test; without this the earlier one would stay in the
    // document and getByText could find a text twice.
    cleanup();
  }
  await show({ shownAdapter: { ...ring, id: "snore-pillow" } });
  // The text of the whole body is compared, so no tab or header may stand beside a family's own
  // page.
  expect(document.body.textContent).toBe("整页");
});

it("says why it has nothing to show, and what to do", async () => {
  await show();
  expect(screen.queryByText("--")).toBeNull();
  expect(screen.getByText(/^今晚佩戴入睡/)).toBeTruthy();
  press("开始测量");
  expect(actions.set).toHaveBeenCalledWith({ measureSheetVisible: true });
  cleanup();
  await show({ linkReady: false, linkProblem: "戒指连接未完成，请靠近设备后重试" });
  // An empty object matches an element that was found, but not null: the label has to be there and
  // the measure button must not.
  expect([screen.queryByText("未连接"), screen.queryByRole("button", { name: "开始测量" })]).toMatchObject([{}, null]);
  press("重试");
  expect(actions.checkLinkAgain).toHaveBeenCalled();
});

// The instant wins over the words that came with it: the second row still says "刚刚", but its time
// is yesterday at 21:00. Without an instant the words are shown as they are.
it.each([
  ["更新于 刚刚", { updatedAt: "刚刚", updatedAtMs: at("2026-06-08T07:59:30") }],
  ["更新于 昨天 21:00", { updatedAt: "刚刚", updatedAtMs: at("2026-06-07T21:00") }],
  ["历史测量", { updatedAt: "历史测量", updatedAtMs: null }],
])("says of its values: %s", async (words, told) => {
  await show({ sensorData: { ...blankSnapshot, heartRate: 61, ...told } });
  // queryByText throws on several matches, so exactly one "--" may be left, beside the heart rate
  // that has a value.
  expect([screen.queryAllByText(words)[0], screen.queryByText("--")]).toMatchObject([{}, {}]);
});

it("shows what is stored of the device's nights, and the way to the switch that keeps them", async () => {
  for (const day of ["05", "06"]) {
    const sleep = { totalMinutes: 420, deepMinutes: 90, lightMinutes: 240, remMinutes: 90, awakeMinutes: 15 };
    // From 00:00 to 07:15 are 435 minutes: 420 asleep and 15 awake. The page below has to say
    // seven hours, not seven and a quarter.
    const extra = { sleepStartTimeMs: at(`2026-06-${day}T00:00`), sleepEndTimeMs: at(`2026-06-${day}T07:15`) };
    await upsertRingSleepRecord({ adapterId: ring.id, deviceId: MAC, timestamp: Date.now(), sleep, extra });
  }
  await show({ activeTab: "sleep" });
  expect(screen.getByText("6月6日睡眠结构")).toBeTruthy();
  // The night is as long as the home page and the report tell it.
  expect(screen.getByText("7小时")).toBeTruthy();
  // The newest stored night ended two days before the fixed "now", so it must not be called last
  // night.
  expect(screen.queryByText(/昨夜/)).toBeNull();
  expect(screen.getByText("近 7 晚评分、总时长与各阶段走势")).toBeTruthy();
  // The consent changes outside of React's own events; act lets the page redraw before the button
  // is looked for.
  await act(async () => {
    await updatePrivacyConsent({ deviceHealthData: true });
    await updatePrivacyConsent({ deviceHealthData: false });
  });
  press("去开启");
  expect(openPage).toHaveBeenCalledWith("deviceConsent");
});

// Each row gives what the cloud reported and the texts that must follow. With undefined there is
// no report at all, which must read differently from a radar reported as offline.
it.each([
  ["on", { online: 1, isBed: 1, dataSource: "radar_cloud" }, ["已就绪", "在床"]],
  ["off", { online: 0, dataSource: "radar_cloud" }, ["未收到上报", "设备离线", /^现在没有收到它的数据/]],
  ["unknown there", undefined, ["未收到上报", "还没有数据", /^请核对上面的 MAC/]],
])("tells a radar that its cloud knows as %s", async (_name, extra, texts) => {
  registerDevicePanels({ radar: () => import("@/features/nights/radar/panels") });
  const radar = { id: "radar-bio", name: "雷达", connectionType: "cloud" };
  const device = { id: radar.id, mac: "246F28ABC618" };
  await show({ shownAdapter: radar, device, isReached: true, sensorData: { ...blankSnapshot, extra } });
  // The panels come through a dynamic import, so findByText has to wait for them.
  for (const text of texts) expect(await screen.findByText(text)).toBeTruthy();
});
