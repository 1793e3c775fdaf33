// @vitest-environment jsdom

import { act, cleanup, fireEvent, render, screen, within } from "@testing-library/react";
import type { ComponentProps } from "react";
import { beforeEach, expect, it, vi } from "vitest";
import type { JsonRecord } from "@/core/read";
import { DAY_MS } from "@/core/time";
import { notifySleepDataUpdated } from "@/features/nights/sleep/sleepRecords";
import type { AlertButton } from "@/platform/alert.types";
import { fetchSleepSummary, invokeIotCommand } from "../qel/iotApi";
import { QelMqttControlPanel } from "./QelMqttControlPanel";
import { formatReportTime } from "./reportTime";

type Props = ComponentProps<typeof QelMqttControlPanel>;

/**
 * Calls of vi.mock are moved above the imports, so what their factories write to has to come from
 * vi.hoisted. `texts` gathers the toasts, `buttons` holds those of the last alert.
 */
const told = vi.hoisted(() => ({ texts: [] as string[], buttons: [] as AlertButton[] }));
vi.mock("@/ui/Toast", async (load) => ({ ...(await load()), showToast: (text: string) => told.texts.push(text) }));
vi.mock("@/platform/alert", () => ({
  alert: (_title: string, _text: string, buttons: AlertButton[]) => {
    told.buttons = buttons;
  },
}));
// No request leaves the tests: the two spies answer what a test tells them, the other two calls
// find nothing.
vi.mock("../qel/iotApi", async (load) => ({
  ...(await load()),
  invokeIotCommand: vi.fn(),
  fetchSleepSummary: vi.fn(),
  fetchSleepEpochs: async () => [],
  fetchMyIotDevices: async () => [],
}));
vi.spyOn(console, "warn").mockImplementation(() => {});

const send = vi.mocked(invokeIotCommand);
const onRefresh = vi.fn();
const SN = "SNDEMO0001";

beforeEach(() => {
  // The reset also drops single answers that a test queued but didn't use up. After it, a command
  // succeeds unless a test says otherwise.
  send.mockReset().mockResolvedValue({ ok: true, data: {} });
  onRefresh.mockReset();
  told.texts.length = 0;
});

/** A panel, and the way to hand it the bed's next report. */
function open(adapterId: string, params?: JsonRecord, change: Partial<Props> = {}) {
  // A call without a report repeats the first one. `change` is spread last in the element, so it
  // can replace any prop, even the serial number.
  const panel = (report = params, config?: JsonRecord) => (
    <QelMqttControlPanel
      adapterId={adapterId}
      sn={SN}
      cloudOnline
      provisionHint={null}
      onRefresh={onRefresh}
      sensorData={
        {
          updatedAt: "刚刚",
          updatedAtMs: Date.now(),
          extra: { raw: report && { params: report }, configRaw: config, lastUpdated: new Date().toISOString() },
        } as unknown as Props["sensorData"]
      }
      {...change}
    />
  );
  const { rerender, container } = render(panel());
  // Drawing again keeps the panel mounted, so its choices and the values taken earlier live on
  // from one report to the next.
  return { container, report: (next: JsonRecord, config?: JsonRecord) => rerender(panel(next, config)) };
}
const made = (characteristic: JsonRecord) => ({ params: { characteristic } });

const tab = (name: string) => fireEvent.click(screen.getByRole("tab", { name }));
const button = (name: string) => screen.getByRole<HTMLButtonElement>("button", { name });
/**
 * The awaited act lets the command's promises settle, so the toasts and the busy state are final
 * when the test looks.
 */
const press = (name: string) => act(async () => void fireEvent.click(button(name)));
const says = (text: string) => screen.queryAllByText(text).length > 0;
const isOn = (name: string) => screen.getByRole<HTMLInputElement>("switch", { name }).checked;
/**
 * Several steppers have buttons of the same names, so the search is kept within one group.
 */
const stepper = (name: string) => within(screen.getByRole("group", { name }));
const step = (name: string, way: "减少" | "增加") => fireEvent.click(stepper(name).getByRole("button", { name: way }));
/** What was sent since the last look, each as its service and the values. */
const sent = () =>
  send.mock.calls.splice(0).map(([sn, { productKey, service, params = {} }]) => {
    // Checked for each command that is read, so one meant for another bed or product fails the
    // test that looks.
    expect([sn, productKey]).toEqual([SN, expect.stringMatching(/^qel_/)]);
    // Only the values are kept, in the order in which the sender wrote its params; another order
    // of keys breaks the expectations.
    return [service, ...Object.values(params)];
  });
const toasts = () => told.texts.splice(0);

it("takes each value from the first report that holds it, and leaves it there", async () => {
  const { report } = open("qel-ip", { deviceStatus: { snoreStatus: 1 } });
  expect(isOn("夜间止鼾")).toBe(true);
  tab("加热");
  await press("保存加热");
  // The first report holds only the snoring switch. The heating controls still show their start
  // values, and those are not sent.
  expect([sent(), toasts()]).toEqual([[], ["还不知道设备现在的设置，请先调好再保存"]]);

  report({ deviceStatus: { snoreStatus: 0, heatingStatus: 1, heatingLevel: 2, heatingTemp: 31, pressureLeft: 1550 } });
  expect([isOn("枕面加热"), says("当前 31°C")]).toEqual([true, true]);
  // The heating was settled by the report before, as on at level 2, so this one's 0 must not
  // change what is saved.
  report({ deviceStatus: { heatingStatus: 0, pressureLeft: 3000, pressureRight: 2000 } });
  await press("保存加热");
  expect([sent(), toasts()]).toEqual([[["setHeating", 1, 2]], ["已保存加热"]]);
  tab("止鼾");
  expect(isOn("夜间止鼾")).toBe(true);

  tab("更多");
  // The first left pressure, 1550, stands and is shown as 1600; the later 3000 is not taken.
  expect(says("1600 Pa")).toBe(true);
  // Another side means another pressure: it is taken anew, from the last report, which holds 2000
  // for the right.
  await press("右侧");
  expect(says("2000 Pa")).toBe(true);
  await press("调节气压");
  expect(sent()).toEqual([["setPressure", 1, 2000]]);
});

it("keeps what the user chose before the first report came", () => {
  const { report } = open("qel-ip");
  expect(says("当前等待上报")).toBe(true);
  tab("加热");
  fireEvent.click(screen.getByRole("switch", { name: "枕面加热" }));
  report({ deviceStatus: { heatingStatus: 0 } });
  // The report's 0 is taken as told, but what was chosen by hand goes before it.
  expect(isOn("枕面加热")).toBe(true);
});

it("moves nobody by a height that it doesn't know", async () => {
  const { report } = open("qel-ib", { airbagsPressure: [2600] });
  expect(says("左头 --")).toBe(true);
  expect(stepper("左头").getByRole("button", { name: "增加" })).toMatchObject({ disabled: true });
  await press("保存高度");
  expect([sent(), toasts()]).toEqual([[], ["还不知道设备现在的设置，请先调好再保存"]]);

  report({ motorHeight: [1350, 1550] });
  step("腿部", "增加");
  // Meanwhile somebody raised the head by the remote control.
  report({ motorHeight: [2010, 1550] });
  expect(says("左头 1350")).toBe(true);
  // Only the leg was chosen: 1550 and one step of 50 make 1600. The head still shows 1350 but is
  // sent as 2010, where the remote control left it, so saving doesn't move it back. The third
  // motor was never reported and gets no command.
  await press("保存高度");
  expect([sent(), toasts()]).toEqual([
    [
      ["setMotor", 1, 2010],
      ["setMotor", 2, 1600],
    ],
    ["已保存高度"],
  ]);
});

it("stops at the motor that is refused, and claims nothing", async () => {
  open("qel-ib", { motorHeight: [0, 0, 0] });
  // Single answers are used up in order: motor 1 is accepted, motor 3 is refused, and the motor
  // after it is never sent.
  send.mockResolvedValueOnce({ ok: true, data: {} });
  send.mockResolvedValueOnce({ ok: false, status: 409, message: "设备正忙，请稍后再试" });
  await press("零压");
  expect([sent(), toasts(), onRefresh.mock.calls.length]).toEqual([
    [
      ["setMotor", 1, 1350],
      ["setMotor", 3, 1350],
    ],
    ["设备正忙，请稍后再试"],
    0,
  ]);
  expect(button("零压").getAttribute("aria-pressed")).toBe("false");
  // The queued answers are gone, so the default success applies. The posture starts from its first
  // motor again, which makes three commands, and only now is it marked and the page refreshed.
  await press("零压");
  expect([sent().length, toasts(), onRefresh.mock.calls.length]).toEqual([3, ["已下发「零压」"], 1]);
  expect(button("零压").getAttribute("aria-pressed")).toBe("true");
});

it("sends one command at a time, and is free again after a failure", async () => {
  open("qel-ib", { motorHeight: [0, 0, 0] });
  let fail = (_failure: Error) => {};
  // The rejection is kept in hand, so the command stays on its way until the test lets it fail.
  send.mockReturnValueOnce(new Promise((_, reject) => (fail = reject)));
  // Both clicks share one act, so the second comes before the redraw that would disable its
  // button. Only the runner's own lock can stop it.
  act(() => {
    fireEvent.click(button("阅读"));
    fireEvent.click(button("放松"));
  });
  expect([sent(), button("保存高度").disabled]).toEqual([[["setMotor", 1, 3150]], true]);
  await act(async () => fail(new Error("broken")));
  expect([toasts(), button("保存高度").disabled]).toEqual([["下发失败"], false]);
  expect(button("阅读").getAttribute("aria-pressed")).toBe("false");
});

it("knows a bed with two motors", async () => {
  const { report } = open("qel-ib", {}, {});
  // The report still lists three heights; it is the configuration's motorNum that takes the right
  // head away. The wake-up time reads as seven days, all 0, then 6:05 and enabled.
  report({ motorHeight: [0, 0, 0], LeftRegularTime: [0, 0, 0, 0, 0, 0, 0, 6, 5, 1] }, made({ motorNum: 2 }));
  await press("零压");
  tab("更多");
  expect([says("右头 0"), screen.queryByRole("button", { name: "右侧" })]).toEqual([false, null]);
  // With no day chosen the panel asks for one and sends nothing, so this press leaves a toast but
  // no command below.
  await press("保存早安唤醒");
  expect(toasts()).toEqual(["已下发「零压」", "请先选择重复日期"]);
  await press("周六");
  await press("保存早安唤醒");
  expect([sent(), toasts()]).toEqual([
    [
      ["setMotor", 1, 1350],
      ["setMotor", 2, 1550],
      ["setRegularTime", [0, 0, 0, 0, 0, 0, 1, 6, 5], 1, 0],
    ],
    ["已保存早安唤醒"],
  ]);
});

it("names sides and airbags as each service counts them", async () => {
  open("qel-iswb", { pressureLeft: 2000, pressureRight: 2600, heatData: [1, 30, 2, 0, 24, 1], airbagsMode: [5, 0] });
  expect(says("开始抽气")).toBe(true);
  tab("加热");
  await press("右侧");
  await press("保存加热");
  tab("助眠");
  await press("开始抽气");
  tab("气压");
  expect(says("2600 Pa")).toBe(true);
  await press("调节气压");
  tab("更多");
  await press("恢复");
  // The right side is 1 for setHeat and setAirbagsMode, but 2 for setPressure.
  expect(sent()).toEqual([
    ["setHeat", 1, 0, 1],
    ["setAirbagsMode", 1, 5, 20],
    ["setPressure", 2, 2600],
    ["setMemoryPressure", 1, 1],
  ]);
  // The first panel has to go, or the searches below would find the tabs and buttons of both.
  cleanup();

  // Mode 5 is beyond the 4 that readIb accepts, so it is dropped and the start value 2 is sent at
  // the end. The sixth airbag's 3300 goes out as 3400.
  open("qel-ib", { airbagsPressure: [1, 2, 3, 4, 5, 3300, 7, 8], snoreStatus: [6, 5], airbagsMode: [5, 0] });
  tab("气压");
  await press("右腰");
  await press("调节气压");
  tab("止鼾");
  await press("右侧");
  // Whether it stops snoring the mattress never tells: who only changes how, must not switch it off.
  await press("保存止鼾");
  expect(toasts().at(-1)).toContain("请先拨好「夜间止鼾」");
  fireEvent.click(screen.getByRole("switch", { name: "夜间止鼾" }));
  await press("保存止鼾");
  tab("助眠");
  await press("开始助眠");
  expect(sent()).toEqual([
    ["setPressure", 6, 3400],
    ["setSnoreStatus", 1, 6, 1, 1350],
    ["setAirbagsMode", 0, 2, 20],
  ]);
});

it("shows another bed nothing of the first one's choices", () => {
  const props = { cloudOnline: true, provisionHint: null, onRefresh, adapterId: "qel-ib" };
  const readingOf = (sn: string, head: number) =>
    ({
      updatedAt: "",
      updatedAtMs: null,
      extra: { sn, raw: { motorHeight: [head, 0, 0] } },
    }) as unknown as Props["sensorData"];
  const { rerender } = render(<QelMqttControlPanel {...props} sn={SN} sensorData={readingOf(SN, 900)} />);
  // The reading names the first bed in extra.sn while the panel already shows the second, so its
  // 900 must not appear.
  rerender(<QelMqttControlPanel {...props} sn="SNDEMO0002" sensorData={readingOf(SN, 900)} />);
  expect(says("左头 --")).toBe(true);
  rerender(<QelMqttControlPanel {...props} sn="SNDEMO0002" sensorData={readingOf("SNDEMO0002", 100)} />);
  expect([says("左头 100"), says("当前已离线")]).toEqual([true, true]);
});

it("turns faster reports on only when the bed agreed, and asks before it cuts the Wi-Fi", async () => {
  const onReprovision = vi.fn();
  open("qel-iswb", { pressureLeft: 2000 }, { onReprovision });
  tab("更多");
  const turn = () => act(async () => void fireEvent.click(screen.getByRole("switch", { name: "更快刷新" })));
  send.mockResolvedValueOnce({ ok: false, status: 0, message: "网络异常，请稍后重试" });
  await turn();
  expect([isOn("更快刷新"), toasts()]).toEqual([false, ["网络异常，请稍后重试"]]);
  await turn();
  // Both commands ask for 1: the refused one left the switch off, so the second press turns it on
  // again rather than off.
  expect([isOn("更快刷新"), toasts(), sent()]).toEqual([
    true,
    ["已下发"],
    [
      ["socketStatus", 1],
      ["socketStatus", 1],
    ],
  ]);
  await press("重新写入 Wi-Fi");
  expect(onReprovision).not.toHaveBeenCalled();
  // The press before only opened the question. The callback runs from the button that confirms it.
  told.buttons.find(({ text }) => text === "继续配网")?.onPress?.();
  expect(onReprovision).toHaveBeenCalledOnce();
});

it("tells a night that nobody could read from none, and keeps what was read", async () => {
  const answer = vi.mocked(fetchSleepSummary).mockRejectedValueOnce(new Error("offline"));
  open("qel-ib", undefined, { isReached: false });
  expect(says("暂时连不上云端，请检查手机的网络。连上后会自动刷新。")).toBe(true);
  await act(async () => tab("昨夜"));
  const isUnread = () => screen.queryByText(/昨夜睡眠没有读到/) !== null;
  // A failed read must not pass for a night without data, so the text for an empty night has to be
  // absent.
  expect([isUnread(), says("今晚入睡后自动生成")]).toEqual([true, false]);
  // 452 minutes are 7 hours and 32 minutes.
  answer.mockResolvedValueOnce({ nightDate: "2026-06-08", durationMinutes: 452 });
  await press("刷新");
  expect([isUnread(), says("7小时32分")]).toEqual([false, true]);
  // After a success, a failed read keeps the old night on screen and says that it was read
  // earlier.
  answer.mockRejectedValueOnce(new Error("offline"));
  await press("刷新");
  expect([screen.queryByText(/这是刚才读到的/) !== null, says("7小时32分")]).toEqual([true, true]);
  // Null is an answer, not a failure: there is no night, so the one shown before goes away.
  answer.mockResolvedValueOnce(null);
  await press("刷新");
  expect(says("今晚入睡后自动生成")).toBe(true);
  // The page lies open until the next morning.
  answer.mockResolvedValueOnce({ nightDate: "2026-06-09", durationMinutes: 401 });
  // Without fake timers this moves only the date, so promises and timeouts run on as usual. The
  // new day lets the panel take the night of 2026-06-09.
  vi.setSystemTime(Date.now() + DAY_MS);
  await act(async () => notifySleepDataUpdated());
  expect(says("6小时41分")).toBe(true);
  vi.useRealTimers();
});

it("sends nothing without a bed, and draws nothing for a stranger", async () => {
  open("qel-ip", undefined, { sn: "" });
  // Nothing is known of the snoring either, yet the missing bed is what the user hears about.
  await press("保存止鼾");
  expect([toasts(), send.mock.calls]).toEqual([["设备未绑定"], []]);
  cleanup();
  expect(open("radar-bio").container.innerHTML).toBe("");
});

// A number is not read as a time, even where it could be a timestamp, so the fallback is shown. A
// blank fallback counts as none and gives the fixed text.
it.each([
  ["2026-03-05T22:07:00+08:00", "刚刚", "03-05 22:07"],
  [1_772_719_620_000, "刚刚", "刚刚"],
  [" ", " ", "已更新"],
])("words the time of the last report: %s", (time, fallback, text) => {
  expect(formatReportTime(time, fallback)).toBe(text);
});
