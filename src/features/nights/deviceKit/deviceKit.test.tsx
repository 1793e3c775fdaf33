// @vitest-environment jsdom
import { fireEvent, render, screen } from "@testing-library/react";
import { expect, it, vi } from "vitest";
import { DeviceCapability } from "@/features/nights/deviceCore/contract/capabilities";
import { blankSnapshot } from "@/features/nights/devices/liveSensor";
import { buildLastMeasurePills } from "./DeviceLastMeasurePills";
import { DeviceMetricGrid } from "./DeviceMetricGrid";
import { MeasureActionSheet } from "./MeasureActionSheet";
import { macTail, maskedMac } from "./maskedMac";
import { buildMetricItems, isMeasuredValue } from "./sensorCards";
import { describeMoment } from "./valueAge";

// A fixed inset, as the tests render without a safe area provider.
vi.mock("react-native-safe-area-context", () => ({ useSafeAreaInsets: () => ({ bottom: 0 }) }));

const { HEART_RATE, SPO2, HRV, TEMPERATURE, STRESS, STEPS, ECG, SLEEP_MONITOR, BLOOD_PRESSURE } = DeviceCapability;

// Each row holds an address, then what `maskedMac` and `macTail` make of it. "ABCDE" is no longer
// than the five characters shown, so only `macTail` puts dots before it.
it.each([
  ["AA:BB:CC:DD:EE:FF", "···EE:FF", "···EE:FF"],
  ["ABCDE", "ABCDE", "···ABCDE"],
  ["A1B2", "A1B2", "···A1B2"],
  ["", "--", "···--"],
])("shows of the address %j only its end", (mac, masked, tail) => {
  expect([maskedMac(mac), macTail(mac)]).toEqual([masked, tail]);
});

// Against ten o'clock these are 40 seconds, two minutes, the evening before and nine days earlier.
it.each([
  ["2026-06-08T09:59:20", "刚刚"],
  ["2026-06-08T09:58:00", "09:58"],
  ["2026-06-07T21:05:00", "昨天 21:05"],
  ["2026-05-30T08:00:00", "5月30日 08:00"],
])("calls %s %s at ten", (at, words) => {
  // Both times carry the same offset, so the span between them doesn't depend on the machine's
  // time zone.
  const now = Date.parse("2026-06-08T10:00:00+08:00");
  expect(describeMoment(Date.parse(`${at}+08:00`), now)).toBe(words);
});

it("has a tile for each thing that a device measures, in a fixed order", () => {
  // Out of order on purpose, as the tiles must come in their own order. Six capabilities give five
  // tiles: SLEEP_MONITOR has none.
  const capabilities = [SLEEP_MONITOR, STRESS, STEPS, ECG, TEMPERATURE, HEART_RATE];
  const sensor = { ...blankSnapshot, heartRate: 0, bodyTemp: 36.54, anxietyLevel: "放松 (20)" };
  const items = buildMetricItems(capabilities, sensor);
  expect(items.map(({ config, value }) => [config.label, value])).toEqual([
    ["心率", 0],
    ["体温", "36.5"],
    ["步数", "--"],
    ["压力", "放松 (20)"],
    ["心电图", "可用"],
  ]);
  // The same capabilities without any reading: no item may count as measured.
  expect(buildMetricItems(capabilities, blankSnapshot).some(isMeasuredValue)).toBe(false);
});

// In turn: zeros give no pill and an index of 0 yields to the words; 无效 is dropped; an index of 32
// beats the worded 25; "--" alone leaves nothing.
it.each([
  [{ heartRate: 0, bodyTemp: 37, extra: { stress: 0 }, anxietyLevel: "正常 (45)" }, "体温 37.0°C, 压力 正常 (45)"],
  [{ heartRate: 61, spo2: 97, hrv: 48, anxietyLevel: "无效" }, "心率 61, 血氧 97%, HRV 48"],
  [{ extra: { stress: 32 }, anxietyLevel: "放松 (25)" }, "压力 32"],
  [{ anxietyLevel: "--" }, ""],
])("lists what %j measured last", (sensor, pills) => {
  // Laid over a blank snapshot, so a row names only the fields it is about.
  const shown = buildLastMeasurePills({ ...blankSnapshot, ...sensor });
  expect(shown.map(({ label, value }) => `${label} ${value}`).join(", ")).toBe(pills);
});

it("lets only those tiles be pressed that lead somewhere", () => {
  const onPressMetric = vi.fn();
  const items = buildMetricItems([HEART_RATE, SPO2], { ...blankSnapshot, heartRate: 72 });
  const leads = ({ capability }: { capability: string }) => capability === HEART_RATE;
  render(<DeviceMetricGrid items={items} canNavigateMetric={leads} onPressMetric={onPressMetric} />);
  // This tile is a plain view, so the click reaches no handler.
  fireEvent.click(screen.getByText("血氧"));
  expect(onPressMetric).not.toHaveBeenCalled();
  // `getByRole` throws if it finds more than one button, which also proves that a single tile can
  // be pressed.
  fireEvent.click(screen.getByRole("button"));
  expect(onPressMetric).toHaveBeenCalledWith(items[0]?.config);
});

it("offers the measurements that the device can make, one at a time", () => {
  const [onMeasure, onClose] = [vi.fn(), vi.fn()];
  const sheet = (measuring: string | null, capabilities: DeviceCapability[]) => (
    <MeasureActionSheet visible {...{ measuring, capabilities, onMeasure, onClose }} />
  );
  // The sheet's own 关闭 button is in this list too.
  const rows = () => screen.getAllByRole("button").map((row) => row.getAttribute("aria-label"));
  const { rerender } = render(sheet(null, [HEART_RATE]));
  expect(rows()).toEqual(["关闭", "健康快照", "综合单次测量", "血氧测量", "心率测量"]);
  rerender(sheet(null, [STRESS, BLOOD_PRESSURE, HRV, TEMPERATURE]));
  // All eight measurements and the close button.
  expect(rows()).toHaveLength(9);
  fireEvent.click(screen.getByText("血氧测量"));
  expect([onMeasure.mock.calls, onClose.mock.calls.length]).toEqual([[["spo2", "血氧测量"]], 1]);
  rerender(sheet("血氧测量", [HEART_RATE]));
  fireEvent.click(screen.getByText("血氧测量…"));
  // Rows without `onPress` are no buttons, so only 关闭 is left. The count of 1 comes from the
  // earlier click; this one added nothing.
  expect([rows(), onMeasure.mock.calls.length]).toEqual([["关闭"], 1]);
});
