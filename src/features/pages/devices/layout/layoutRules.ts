/*
 * Decides what the device page offers and says for a given control state: its tabs, quick actions,
 * the targets of its tiles and the sentences for missing data. Nothing is stored here; state
 * changes only when a returned callback runs one of the control actions. Two questions steer much
 * of it: whether the device is worn, and whether its family brings a Workout panel. As tabs, quick
 * actions and tiles ask the same second question, none of them leads to a tab that is hidden for
 * want of that panel.
 */
import { DeviceCapability } from "@/features/nights/deviceCore/contract/capabilities";
import type { DevicePanels } from "@/features/nights/deviceKit/familyPanels";
import { healthCaption } from "@/features/nights/deviceKit/MeasureActionSheet";
import type {
  DeviceHubTab,
  DeviceQuickAction,
  LinkStep,
  SensorCard,
  TrendChart,
} from "@/features/nights/deviceKit/types";
import { isOmeRadarAdapter, isWearableAdapter } from "@/features/nights/devices/deviceIds";
import { showToast } from "@/ui/Toast";
import { traitsOf } from "../control/traits";
import type { ControlActions, ControlProps, ControlState } from "../control/types";

const adapterIdOf = ({ shownAdapter }: ControlState): string => shownAdapter?.id ?? "";
const isCloud = ({ shownAdapter }: ControlState): boolean => shownAdapter?.connectionType === "cloud";

/** Rings, necklaces, bracelets and bands: what is worn can measure now and keeps nights. */
export const isWorn = (state: ControlState): boolean =>
  !isCloud(state) && (!state.shownAdapter || isWearableAdapter(state.shownAdapter.id));

/** The radar is heard by the phone itself. */
export const isRadarByBluetooth = (state: ControlState): boolean =>
  isOmeRadarAdapter(adapterIdOf(state)) && !isCloud(state);

export const isSyncing = ({ dataLoading, sleepSyncing, bandSyncing }: ControlState): boolean =>
  dataLoading || sleepSyncing || bandSyncing;

export const watchesSleep = ({ capabilities }: ControlState): boolean =>
  capabilities.includes(DeviceCapability.SLEEP_MONITOR);

const offersWorkout = ({ Workout }: DevicePanels): boolean => Workout !== undefined;

/**
 * Trends has no test of its own: it comes and goes with the Workout panel. With no adapter shown
 * the device counts as worn, so only the capability then decides about sleep.
 */
export function findHiddenTabs(state: ControlState, panels: DevicePanels): DeviceHubTab[] {
  const hidden: DeviceHubTab[] = [];
  if (!offersWorkout(panels)) hidden.push("trends", "workout");
  if (!isWorn(state) || !watchesSleep(state)) hidden.push("sleep");
  return hidden;
}

export function buildQuickActions({ state, actions }: ControlProps, panels: DevicePanels): DeviceQuickAction[] {
  const { linkReady, measuring } = state;
  const isBusy = isSyncing(state);
  // The third action leads to settings where the workout tab is hidden, so its place is never
  // empty and never points at a hidden tab.
  const further = offersWorkout(panels)
    ? { title: "运动", subtitle: "步行/跑步", icon: "activity", tab: "workout" as const }
    : { title: "设置", subtitle: "设备维护", icon: "settings", tab: "settings" as const };
  return [
    {
      key: "measure",
      title: "即时测量",
      subtitle: healthCaption(state.capabilities, "·"),
      icon: "health_snapshot",
      loading: measuring !== null,
      disabled: !linkReady,
      onPress: () => actions.set({ measureSheetVisible: true }),
    },
    {
      key: "sync",
      title: "同步数据",
      subtitle: isBusy ? "同步中…" : "体征+睡眠",
      icon: "refresh",
      loading: isBusy,
      disabled: !linkReady,
      // The promise is dropped here; progress comes back through the state, as isBusy.
      onPress: () => void actions.handleRefreshData(),
    },
    {
      key: "workout",
      ...further,
      disabled: !linkReady,
      onPress: () => actions.set({ activeTab: further.tab }),
    },
  ];
}

/**
 * A capability without an entry has no chart, and routeOfMetric gives null for it.
 */
const CHARTS: Partial<Record<DeviceCapability, TrendChart>> = {
  heart_rate: "heartRate",
  spo2: "spo2",
  hrv: "hrv",
  stress: "stress",
  temperature: "temperature",
  blood_pressure: "bloodPressure",
};

/** Where a tile leads: to its chart, the workouts or the ECG. Null for one that leads nowhere. */
export function routeOfMetric(
  { capability }: SensorCard,
  panels: DevicePanels,
): ((actions: ControlActions) => void) | null {
  // This comes first because trends and workout are both hidden without a Workout panel. It rules
  // out the ECG route as well.
  if (!offersWorkout(panels)) return null;
  if (capability === DeviceCapability.STEPS) return (actions) => actions.set({ activeTab: "workout" });
  // Without a Measures panel there is nothing to focus on the overview, so an ECG tile falls
  // through to the chart lookup.
  if (capability === DeviceCapability.ECG && panels.Measures) {
    return (actions) => {
      actions.set({ activeTab: "overview", ecgFocused: true });
      showToast("请在下方 ECG 面板开始测量");
    };
  }
  const initialExpandedChart = CHARTS[capability];
  return initialExpandedChart ? (actions) => actions.set({ initialExpandedChart, activeTab: "trends" }) : null;
}

interface RadarLink {
  label: string;
  steps: LinkStep[];
}

export function describeRadarLink({ linkProblem, linkReady, radarStreaming }: ControlState): RadarLink {
  // The number is both the current step and the count of finished ones. At 2 the first two steps
  // are done and the third is active; at 3 the three are done and none is active. A problem is
  // asked first, so it sets the link back to 0 whatever the other flags say.
  const state = linkProblem ? 0 : !linkReady ? 1 : !radarStreaming ? 2 : 3;
  return {
    label: ["蓝牙未连接", "蓝牙握手中", "已连接，等待数据", "实时监测中"][state] ?? "",
    steps: ["蓝牙", "订阅", "数据"].map((label, step) => ({
      key: label,
      label,
      done: state > step,
      active: state === step,
    })),
  };
}

/** What the page says while the link isn't ready. */
export function describeWait(state: ControlState): string {
  if (isRadarByBluetooth(state)) return "蓝牙连接中，正在订阅雷达波形…";
  return state.dataLoading || state.sleepSyncing ? "已连接，后台同步睡眠与体征…" : "设备连接中，请稍候…";
}

/** The line below the newest values. */
export function describeNextStep(state: ControlState, panels: DevicePanels): string | null {
  // Until the link is ready describeWait has the word. Afterwards a running sync comes before the
  // family's own hint, and the band's before that of sleep if both run.
  if (!state.linkReady) return null;
  if (state.bandSyncing) return "体征后台同步中，完成后即可测量";
  if (state.sleepSyncing) return `${traitsOf(adapterIdOf(state)).noun}全量同步中（步数/睡眠/心率/血氧…）`;
  return panels.nextStep ?? null;
}

/** Why there are no values, and what brings some. */
export function describeNoValues(state: ControlState): string {
  const { noun } = traitsOf(adapterIdOf(state));
  if (!state.linkReady) return `还没有测量值。${noun}连接后会显示最新的数值。`;
  if (isWorn(state)) return `还没有测量值。戴好${noun}，约 10–60 秒出结果。`;
  return isCloud(state) ? `现在没有收到${noun}的数值，请确认它已通电联网。` : `还没有收到${noun}的数值。`;
}

/** Why the page shows no night, and what brings one. */
export function describeMissingNight(
  { sleepSyncing, shownAdapter }: ControlState,
  { isRead, isKept }: { isRead: boolean; isKept: boolean },
): string {
  // The order matters: a running sync may still bring a night, and before the stored nights are
  // read nobody can say that one is missing. Only then do the switch and, last, the advice for
  // tonight count.
  if (sleepSyncing) return `正在从${traitsOf(shownAdapter?.id ?? "").noun}读取昨夜睡眠…`;
  if (!isRead) return "正在读取已保存的睡眠…";
  if (!isKept) return "「设备健康数据」已关闭，睡眠不会保存到本机。";
  return "今晚佩戴入睡；明早 5:00–14:00 打开 App 或点「同步数据」即可拉取昨夜睡眠";
}
