import { withTimeLimit } from "@/core/async";
import { isWebPreview } from "@/core/buildSettings";
import { createLog } from "@/core/log";
import { clockText } from "@/core/time";
import { readableFailure } from "@/features/nights/deviceCore/contract/failures";
import type { DeviceRef, MeasurementSnapshot } from "@/features/nights/deviceCore/contract/types";
import { deviceManager } from "@/features/nights/deviceCore/deviceManager";
import { ensureDeviceLinkReady } from "@/features/nights/deviceCore/links/linkReady";
import { getActiveCapabilities, getDevice, isActiveDeviceCharging } from "@/features/nights/deviceCore/live/deviceView";
import { BUSY_TEXT, isBusyFailure, runDeviceMeasure } from "@/features/nights/deviceCore/live/measure";
import { pullLastData } from "@/features/nights/deviceCore/nights/pulls";
import { isSleepOrBandSyncInFlight } from "@/features/nights/deviceCore/nights/sleepPulls";
import { adviseOnOxygen } from "@/features/nights/devices/lowOxygen";
import { openPage } from "@/ui/pages";
import type { AgentTool, AssertActive, MeasureMetric, ToolAnswer } from "../agentTypes";
import { problem } from "../nights/nightTables";
import { measureTypeForMetric } from "../requests/numbers";
import { goesOnFromDevice } from "./deviceFacts";
import { measureRequest } from "./deviceRequests";

export const METRIC_LABELS: Record<MeasureMetric, string> = { spo2: "血氧", heart: "心率", health: "健康快照" };
const REPORT_MS = 8000;
/** No device measures faster than that. */
const FASTEST_MS = 8000;

const log = createLog("device.measure");

/** Beds, radars and pillows watch all the time instead. */
export const canMeasure = (): boolean => deviceManager.getActiveAdapter()?.requestMeasurement !== undefined;

/** Whether the device answers now. A bed in the cloud is known by its last report, and only its open page asks for more. */
export async function isDeviceThere(): Promise<boolean> {
  if (await ensureDeviceLinkReady()) return true;
  if (deviceManager.getActiveAdapter()?.connectionType !== "cloud") return false;
  await withTimeLimit(pullLastData(), REPORT_MS).catch(() => undefined);
  return ensureDeviceLinkReady();
}

/** Why the linked device can't measure this now. */
function refusal(metric: MeasureMetric): ToolAnswer | null {
  if (isSleepOrBandSyncInFlight()) {
    const later = "等同步结束后再说「测一下心率」";
    return problem("设备正在同步睡眠或体征，请稍后再测。", "同步进行中，暂不能测量", later);
  }
  const can = getActiveCapabilities();
  const hasPulse = can.includes("heart_rate");
  const hasSpo2 = can.includes("spo2");
  if (!canMeasure() || (metric === "health" && !hasPulse && !hasSpo2)) {
    const others = "床垫/雷达/枕头是持续监测，请改连戒指或手环";
    return problem("当前设备不支持即时健康快照。", "设备不支持点测", others);
  }
  if (metric === "spo2" && !hasSpo2) {
    const others = "换支持 SpO2 的戒指，或说「测心率」";
    return problem("当前设备不支持血氧，可以测心率。", "设备不支持血氧测量", others);
  }
  if (metric === "heart" && !hasPulse) {
    return problem("当前设备不支持心率点测。", "设备不支持心率测量", "连接戒指或手环后再试");
  }
  return null;
}

function formatMeasureLines({ spo2, heartRate, hrv, bodyTemp }: MeasurementSnapshot, metric: MeasureMetric): string[] {
  const isAll = metric === "health";
  const lines = [
    (isAll || metric === "spo2") && spo2 !== null && `血氧：**${spo2}%**`,
    (isAll || metric === "heart") && heartRate !== null && `心率：**${heartRate} bpm**`,
    isAll && hrv !== null && `HRV：**${hrv} ms**`,
    isAll && bodyTemp !== null && `体温：**${bodyTemp.toFixed(1)}°C**`,
  ];
  return lines.filter((line) => line !== false);
}

async function measureNow(metric: MeasureMetric): Promise<ToolAnswer> {
  const isCharging = isActiveDeviceCharging();
  const startedAt = Date.now();
  const measured = await runDeviceMeasure(measureTypeForMetric(metric));
  const elapsed = Date.now() - startedAt;
  if (elapsed < FASTEST_MS) log.warn("suspiciously fast elapsed=", elapsed);
  // It comes first, and names the figure itself: whoever listens may not hear the end.
  const advice = adviseOnOxygen(measured.spo2);
  const lines = formatMeasureLines(advice ? { ...measured, spo2: null } : measured, metric);
  if (!lines.length && !advice) lines.push("测量完成，但未收到有效读数。请确保戒指已佩戴、不在充电座上后再试。");
  if (isCharging) lines.push("戒指在充电座上，部分指标可能测不全，请取下佩戴后再测。");
  const label = METRIC_LABELS[metric];
  const told = lines.length ? `${lines.join("，")}。` : "";
  return {
    summary: `${advice ?? ""}${told}（本次${label}，用时约 ${Math.round(elapsed / 1000)} 秒）`,
    payload: {
      kind: "text",
      // The card stays in the conversation: "just now" would soon be untrue.
      markdown: `${[advice, ...lines].filter(Boolean).join("\n")}\n\n测量时间：${clockText(startedAt + elapsed)}`,
      source: `${getDevice().name} · 本次${label}`,
    },
  };
}

/**
 * The page shows how this device, or the last one, is brought back, and the ways to others; meanwhile the user can talk on.
 */
export const connectOnPage = (device?: DeviceRef): ToolAnswer => ({
  summary: `${device ? "" : "还没连设备。"}我先帮你尝试连接…`,
  payload: { kind: "action", action: "open_devices", message: "请先连接设备" },
  followUpChips: ["帮我连接设备"],
  open: () =>
    openPage("deviceControl", {
      intent: device ? { mode: "device", requestId: Date.now(), ...device } : { mode: "auto" },
    }),
});

export async function measure(metric: MeasureMetric, assertActive?: AssertActive): Promise<ToolAnswer> {
  if (isWebPreview) {
    const advice = "在真机 App 中连接戒指后再试";
    return problem("心率/血氧测量需要真机 + 蓝牙戒指或手环。", "Web 预览不支持测量", advice);
  }
  if (!(await isDeviceThere())) return connectOnPage();
  const refused = refusal(metric);
  if (refused) return refused;
  assertActive?.();
  try {
    return await measureNow(metric);
  } catch (failure) {
    log.warn("failed", failure);
    if (isBusyFailure(failure)) return problem(BUSY_TEXT, "设备正忙", "等同步结束后再说一次");
    const message = readableFailure(failure, "测量失败");
    const advice = isActiveDeviceCharging() ? "戒指在充电座上，请取下佩戴后再测" : "确认戒指已佩戴并重新连接";
    return problem(message, message, advice);
  }
}

export const deviceMeasureTool: AgentTool = {
  id: "device.measure",
  request: measureRequest,
  wording: "exact",
  goesOn: goesOnFromDevice,
  run: ({ metric = "health" }, assertActive) => measure(metric, assertActive),
};
