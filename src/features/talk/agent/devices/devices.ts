/*
 * Answers what somebody says in the talk about his devices: how the one in use is doing, how to
 * link one, and linking with a measurement to follow. The status tool reads the live device view
 * and the last sensor values. Both linking tools can lead to `connect`, which tries the device
 * that is already there, then a saved one, then the last one, and at the end scans. A scan links
 * nothing by itself: its finds are handed to the device page, where the user picks. The device in
 * use can change during any await, so `getDevice()` is read anew instead of being kept.
 */
import { TimeLimitError, wait, withTimeLimit } from "@/core/async";
import { isWebPreview } from "@/core/buildSettings";
import { createLog } from "@/core/log";
import { toSimplified } from "@/core/simplified";
import type { DeviceRef, ScannedDevice } from "@/features/nights/deviceCore/contract/types";
import { connectLastDevice } from "@/features/nights/deviceCore/links/reconnect";
import { getActiveCapabilities, getDevice } from "@/features/nights/deviceCore/live/deviceView";
import { isSleepOrBandSyncInFlight } from "@/features/nights/deviceCore/nights/sleepPulls";
import { dedupeScannedDevices } from "@/features/nights/deviceCore/scan/results";
import { prepareBleScan, startBleScan, stopBleScan } from "@/features/nights/deviceCore/scan/scan";
import { measuredLabels } from "@/features/nights/deviceKit/sensorCards";
import { isWearableAdapter } from "@/features/nights/devices/deviceIds";
import { kindOf } from "@/features/nights/devices/deviceKinds";
import { getSensorData } from "@/features/nights/devices/liveSensor";
import { adviseOnOxygen } from "@/features/nights/devices/lowOxygen";
import { getUserDevices } from "@/features/nights/devices/userDevices";
import { isSleepTold } from "@/features/nights/sleep/deviceRingSleep";
import { getLastNightDate } from "@/features/nights/sleep/lastNight";
import { requestBluetoothPermission } from "@/platform/permissions";
import { openPage } from "@/ui/pages";
import type { AgentTool, AssertActive, MeasureMetric, ToolAnswer } from "../agentTypes";
import { problem } from "../nights/nightTables";
import { goesOnFromDevice, tellDeviceFact } from "./deviceFacts";
import { canMeasure, connectOnPage, isDeviceThere, METRIC_LABELS, measure } from "./deviceMeasure";
import { connectAndMeasureRequest, connectRequest, metricOf, statusRequest, wornKindsIn } from "./deviceRequests";

/**
 * Offered as chips only where `canMeasure()` holds, so that no tap asks for what the device in use
 * can't do.
 */
const MEASURES = ["测一下心率", "测一下血氧"];
/** How long each kind of wearable is looked for. */
const SCAN_MS = 8000;
/** How long others are looked for, once one was found. */
const MORE_MS = 2500;
/**
 * When this runs out the attempt isn't called off: `connect` hands over to the device page.
 */
const RECONNECT_MS = 15_000;
/**
 * The longest wait for a sync before measuring: with a look every 500 ms that is 60 looks.
 */
const SYNC_MS = 30_000;
const LOOK_MS = 500;

const log = createLog("device.connect");

/** Devices on which one lies, or before which. */
const BEDSIDE = /枕|床|垫|雷达/;
const WORN = /戒指|[指手]环|手[表链带箍]|箍|圈/;

/**
 * A text that names both sorts, such as "枕头和戒指", is for neither side here and in `isForOther`, so
 * it is answered for the device in use.
 */
const isForBedside = (text: string) => BEDSIDE.test(toSimplified(text)) && !WORN.test(toSimplified(text));
/** Whether a text asks after a device of another sort than the one in use. */
const isForOther = (text: string) =>
  isWearableAdapter(getDevice().id)
    ? isForBedside(text)
    : WORN.test(toSimplified(text)) && !BEDSIDE.test(toSimplified(text));

const showDevices = (summary: string): ToolAnswer => ({
  summary,
  payload: { kind: "action", action: "open_devices" },
  open: () => openPage("devices"),
});

/** Answers "has last night arrived?" */
function tellSync(text: string): string {
  // Empty when nobody asked about syncing, so that the result can be put in front of any summary.
  if (!/同步|数据|传/.test(toSimplified(text))) return "";
  return isSleepTold(getLastNightDate()) ? "昨晚的睡眠已经同步过来了。" : "昨晚的睡眠还没同步过来。";
}

export const deviceStatusTool: AgentTool = {
  id: "device.status",
  request: statusRequest,
  wording: "rewritten",
  goesOn: goesOnFromDevice,
  // Facts about devices go first and end the run. A question about a device of the other sort is
  // answered by the device page before any reading is told, since those readings would be of the
  // wrong device.
  async run({ text = "" }) {
    const fact = await tellDeviceFact(text);
    if (fact) return fact;
    const synced = tellSync(text);
    const isThere = await isDeviceThere();
    if (isThere && isForOther(text))
      return showDevices(`现在用的是 ${getDevice().name}。你问的那台，在「我的设备」里看。`);
    if (!isThere && isForBedside(text))
      return showDevices("现在没有设备连着。枕头、床垫和雷达的情况，在「我的设备」里看。");
    if (!isThere) {
      return {
        summary: `${synced}设备还没连上。要说「帮我连接设备」，我来帮你找戒指。`,
        payload: { kind: "text", markdown: "当前 **未连接** 设备。\n\n可以说「帮我连接戒指」开始扫描。" },
      };
    }
    const { id, name, battery, mac } = getDevice();
    const { spo2, heartRate, updatedAtMs } = getSensorData();
    // Only wearables have a battery: the others hang on a cable.
    const level = isWearableAdapter(id) && `${battery || "—"}%`;
    // Tells that a number is an old one, and how to get a new one, but only where the device can
    // measure.
    const cached = (label: string) => (canMeasure() ? `（缓存，要最新请说「测一下${label}」）` : "");
    // Lines that don't apply are false or empty and are filtered out below. Readings are compared
    // with null, so a 0 would still be shown, while a battery of 0 or unknown shows as "—%".
    const lines = [
      `**${name}** 已连接`,
      level && `电量：${level}`,
      `能力：${measuredLabels(getActiveCapabilities()).slice(0, 4).join("、") || "基础监测"}`,
      spo2 !== null && `最近血氧：${spo2}%${cached("血氧")}`,
      adviseOnOxygen(spo2, updatedAtMs),
      heartRate !== null && `最近心率：${heartRate} bpm${cached("心率")}`,
    ];
    return {
      summary: synced + (level ? `已连接 ${name}，电量约 ${level}。` : `已连接 ${name}。`),
      payload: { kind: "text", markdown: lines.filter(Boolean).join("\n"), source: `设备 · ${mac || id}` },
      followUpChips: canMeasure() ? MEASURES : [],
    };
  },
};

/**
 * `next` is empty for a device that can't measure, and the filter then drops it together with its
 * blank line.
 */
function tellLinked(summary: string, found: string, source: string, more: string[] = []): ToolAnswer {
  const next = canMeasure() ? "可以说「测一下心率」或「测一下血氧」。" : "";
  return {
    summary,
    payload: { kind: "text", markdown: [found, next].filter(Boolean).join("\n\n"), source },
    followUpChips: [...(canMeasure() ? MEASURES : []), ...more],
  };
}

/**
 * Looks for devices until something has turned up: as long as this takes, the user can't talk to Velmo. Null when he
 * has begun to look or to link by himself; a text when the phone can't look.
 */
async function lookFor(adapterIds: readonly string[]): Promise<ScannedDevice[] | string | null> {
  const found: ScannedDevice[] = [];
  // Tells our own early stop from a stop by somebody else, as the scan may come back without a
  // list in both cases.
  let isEnough = false;
  let end: ReturnType<typeof setTimeout> | undefined;
  const stop = () => {
    isEnough = true;
    void stopBleScan().catch(() => undefined);
  };
  // The first find starts the timer and `??=` keeps later ones from starting it again. With a ring
  // found after 1 s the scan is stopped at 3.5 s, however many others turn up in between.
  const add = (device: ScannedDevice) => {
    found.push(device);
    end ??= setTimeout(stop, MORE_MS);
  };
  try {
    const all = await startBleScan(add, SCAN_MS, { adapterIds });
    // Stopped by our timer, the scan has no list of its own, so the finds gathered here are used;
    // a device may have been reported more than once, hence the deduping. Without our stop, null
    // says that somebody else took over.
    return all ?? (isEnough ? dedupeScannedDevices(found) : null);
  } catch (failure) {
    log.warn("scan:", failure);
    return "没能开始扫描，请确认手机蓝牙已打开。";
  } finally {
    // A timer left running would later stop a scan that isn't ours, such as one begun on the
    // device page.
    clearTimeout(end);
  }
}

/**
 * Takes all three outcomes of `lookFor`. Null opens no page, since the user is already busy with
 * linking. A text and an empty list both open it with no finds and differ only in the reason told.
 */
function tellFound(found: ScannedDevice[] | string | null, next: string): ToolAnswer {
  const action = { kind: "action", action: "open_devices" } as const;
  if (!found) return { summary: "扫描停下了，你可以在设备页继续连接。", payload: action };
  const devices = typeof found === "string" ? [] : found;
  const nothing = typeof found === "string" ? found : "这次没扫到设备，靠近戒指或手环后再试。";
  const lead = devices.length ? `扫到 ${devices.length} 台，请在设备页点选连接。` : nothing;
  return {
    summary: `${lead}聊天里不会自动点选，以免连错设备。`,
    payload: { ...action, message: lead + next },
    open: () => openPage("deviceControl", { intent: { mode: "scan", found: devices } }),
  };
}

/** A ring that was just linked tells its nights first. */
async function untilSynced(assertActive?: AssertActive): Promise<void> {
  // Gives up silently when the time is over, even if the sync still runs. What `assertActive`
  // returns is ignored, so only a throw from it ends the wait early.
  for (let left = SYNC_MS; left > 0 && isSleepOrBandSyncInFlight(); left -= LOOK_MS) {
    await wait(LOOK_MS);
    assertActive?.();
  }
}

/** Why linking has no result yet: null while the attempt goes on, false when it failed. */
const isStillComing = (failure: unknown): false | null => (failure instanceof TimeLimitError ? null : false);

/** Brings back the last device, else shows which ones are near. With a `metric` it goes on to measure. */
async function connect(text: string, assertActive?: AssertActive, metric?: MeasureMetric): Promise<ToolAnswer> {
  if (isWebPreview) {
    const advice = "使用 iOS/Android 真机，并打开蓝牙权限";
    return problem("Web 预览不支持蓝牙。请在真机 App 里说这句话。", "Web 预览无法连接蓝牙设备", advice);
  }
  // Who asks for his ring isn't helped by his bed.
  const isMeant = () => isWearableAdapter(getDevice().id) || !(metric || /戒指|手环/.test(text));
  const isLinked = await isDeviceThere();
  // `isMeant` is a function because it is asked again after reconnecting. With a bed linked,
  // "连接戒指" isn't met by it and goes on below, while "连接设备" is answered here.
  if (isLinked && isMeant()) {
    const { name } = getDevice();
    return metric
      ? measure(metric, assertActive)
      : tellLinked(`${name} 已经连上了。`, `**${name}** 已连接。`, "设备状态");
  }
  // A request that fails counts as a refusal. It comes after the check above, so nobody with a
  // linked device is asked.
  if ((await requestBluetoothPermission().catch(() => null)) !== "granted") {
    return problem("手机还没有允许使用蓝牙，我没法帮你找设备。", "没有蓝牙权限", "在系统设置中授予后再试");
  }
  const kinds = wornKindsIn(text);
  const saved = (await getUserDevices()).find(({ adapterId }) => kinds.includes(adapterId));
  // Another device is in use than the one asked for, say a bed when he wants his ring.
  // `connectLastDevice` can't be told which one to bring back, so the saved one is linked by name
  // on its page.
  if (saved && getDevice().id && !isMeant())
    return connectOnPage({ adapterId: saved.adapterId, deviceId: saved.deviceId });
  await prepareBleScan();
  assertActive?.();
  // False when the attempt failed, or when a device that isn't meant is linked and none is made.
  // Null when 15 s were not enough: the attempt may still succeed, so the page takes over and no
  // scan is started beside it.
  const isBack = !isLinked && (await withTimeLimit(connectLastDevice(), RECONNECT_MS).catch(isStillComing));
  if (isBack === null) return connectOnPage();
  // The last device may be gone again by now, or be a bed when a ring was meant; both fall through
  // to the scan.
  if (isBack && (await isDeviceThere()) && isMeant()) {
    const { name } = getDevice();
    if (metric) {
      await untilSynced(assertActive);
      return measure(metric, assertActive);
    }
    return tellLinked(`已连上 ${name}。`, `已恢复连接 **${name}**。`, "自动重连", ["昨晚怎么样"]);
  }
  // Reconnecting may have taken many seconds, so this is checked again before a scan starts.
  assertActive?.();
  return tellFound(
    await lookFor(kinds),
    metric ? `连上后再说「测一下${METRIC_LABELS[metric]}」。` : "打开设备页完成连接。",
  );
}

/** Beds, pillows and radars are no matter of Bluetooth alone: their page knows each one's way. */
async function connectBedside(text: string): Promise<ToolAnswer> {
  // "床垫" gives both "床" and "垫", and a saved device whose kind has either in its name will do; the
  // first in the list is taken.
  const named = ["枕", "床", "垫", "雷达"].filter((word) => toSimplified(text).includes(word));
  const isNamed = ({ adapterId }: DeviceRef) => named.some((word) => kindOf(adapterId)?.name.includes(word));
  const saved = (await getUserDevices()).find(isNamed);
  if (saved) return connectOnPage({ adapterId: saved.adapterId, deviceId: saved.deviceId });
  return {
    summary: "枕头、床垫和雷达在设备页里添加，打开了。选好是哪一种，照着做就行。",
    payload: { kind: "action", action: "open_devices" },
    open: () => openPage("deviceControl", { intent: { mode: "scan" } }),
  };
}

/**
 * The order counts, as the first word found wins: "床垫" holds both 垫 and 床, and with 床 in front it
 * would be called a bed.
 */
const BEDSIDE_NOUNS = { 枕: "枕头", 垫: "床垫", 床: "床", 雷达: "雷达" };

/** Who asks how it is done may not have the device yet, and needs no search. */
function tellHowToConnect(text: string): ToolAnswer {
  // Looks the words up as they stand, so the text has to come in simplified characters already.
  const [, bedside] = (isForBedside(text) && Object.entries(BEDSIDE_NOUNS).find(([word]) => text.includes(word))) || [];
  const [worn = "", ...others] = wornKindsIn(text);
  // With several worn kinds possible it says just "设备". The same sentence is told in the summary
  // and offered as the chip, so a tap says what was advised.
  const request = `帮我连接${bedside ?? (others.length ? "设备" : kindOf(worn)?.noun)}`;
  return {
    summary: bedside
      ? `先通上电。再说「${request}」，我打开添加设备的那一页，照着做就行。`
      : `充好电，戴上，手机开着蓝牙。再说「${request}」，我就去找。`,
    payload: { kind: "action", action: "device_fact" },
    followUpChips: [request],
  };
}

export const deviceConnectTool: AgentTool = {
  id: "device.connect",
  request: connectRequest,
  wording: "rewritten",
  goesOn: goesOnFromDevice,
  // `connectBedside` simplifies the text itself; the other two compare it as it comes, and so get
  // it simplified.
  async run({ text = "", heardAs }, assertActive) {
    const fact = await tellDeviceFact(text);
    if (fact) return fact;
    if (heardAs === "device_how") return tellHowToConnect(toSimplified(text));
    return isForBedside(text) ? connectBedside(text) : connect(toSimplified(text), assertActive);
  },
};

/**
 * Goes through `connect` like plain linking, but with a metric: it measures at once, or after
 * reconnecting and syncing. If a scan is needed, the answer says what to ask for once linked.
 */
export const connectAndMeasureTool: AgentTool = {
  id: "chain.connect_measure",
  request: connectAndMeasureRequest,
  wording: "rewritten",
  run: ({ text = "" }, assertActive) => connect(text, assertActive, metricOf(text)),
};
