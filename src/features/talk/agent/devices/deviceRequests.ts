import { toSimplified } from "@/core/simplified";
import { adapterIdsOf, kindOf } from "@/features/nights/devices/deviceKinds";
import type { MeasureMetric, ToolRequest } from "../agentTypes";
import { both, LOOK, said, whole } from "../requests/phrases";

/** Words for oxygen and pulse, also as dictation mishears them, "学养" and "新率", and as old people call them: "搭个脉". */
const OXYGEN = /氧|spo2|[血学][样养]/i;
const PULSE = /[心新]率|心[^，,。\s]{0,2}[律脏跳蹦]|脉|bpm|分钟.{0,6}(?:跳|几|多少)|跳(?:几|多少)/i;

export function metricOf(text: string): MeasureMetric {
  const words = toSimplified(text.normalize("NFKC"));
  const [wantsOxygen, wantsPulse] = [OXYGEN.test(words), PULSE.test(words)];
  // Who names both oxygen and pulse, or neither, gets all that the device measures at once.
  if (wantsOxygen === wantsPulse) return "health";
  return wantsOxygen ? "spo2" : "heart";
}

/** The wearables that are meant: to look for each takes its time. */
export function wornKindsIn(text: string): readonly string[] {
  const worn = adapterIdsOf("worn");
  const named = worn.find((adapterId) => text.includes(kindOf(adapterId)?.noun ?? ""));
  return named ? [named] : worn;
}

const measuresAfterwards = said(
  "连接 … 设备|戒指 … 测|量 … 血氧|心率",
  "连接|连上 … 手环 … 测",
  "连 … 戒指 … 测",
  "连接 … 并 … 测",
);
/** "Connect my necklace": whatever is worn goes by its own name, a new kind, too. */
const inGeneral = (text: string): string =>
  adapterIdsOf("worn").reduce((words, adapterId) => words.replace(kindOf(adapterId)?.noun ?? "设备", "设备"), text);
const CONNECTS = said("连接|连上(?!了吗)|连一下|连(?=设备)|配对|绑定");
const CONNECTS_PLAINLY = whole("(?:连接|连上|连一下|连(?=设备)|配对|绑定).*设备\\s*[吗吧]?");
const namesMeasurement = said(
  "健康快照|\\bspo2\\b",
  "快照|血氧|心率 … 测",
  "测 … 快照|血氧|心率|心跳",
  "血氧|心率 … 多少|怎么样|如何|怎样",
  "心跳 … 多少|怎么样",
  "现在 … 血氧|心率",
);
const measures = both(said("测量|测一下|帮我测|测个|开始测"), said("血氧|心率|健康|快照|体征|戒指|手环"));

export const connectAndMeasureRequest: ToolRequest = {
  finds: measuresAfterwards,
  plainly: whole("(?:连接|连上|连).*(?:戒指|手环|设备).*测.*(?:血氧|心率)\\s*[吗吧]?"),
};

export const connectRequest: ToolRequest = {
  labels: ["device_connect", "device_how"],
  finds: (text) => both(CONNECTS, said("设备"))(inGeneral(text)),
  plainly: { test: (text) => CONNECTS_PLAINLY.test(inGeneral(text)) },
};

export const measureRequest: ToolRequest = {
  labels: ["measure"],
  finds: (text) => namesMeasurement(text) || measures(text),
  plainly: whole(
    "(?:开始|现在|马上|重新|再)?\\s*(?:测量|测(?:一下|一测|个)?|做(?:一下|个)?).*(?:血氧|心率|心跳|快照|体征|\\bspo2)\\s*[吗吧]?",
    "(?:现在)?(?:测血氧|测心率|健康快照)",
    "我?现在的?(?:血氧|心率|心跳)是?多少",
  ),
  read: (text) => ({ metric: metricOf(text) }),
};

export const statusRequest: ToolRequest = {
  labels: ["device_status"],
  finds: said("设备 … 状态", "连上 … 吗", "戒指 … 连"),
  plainly: whole(`${LOOK}?(?:我的)?(?:设备状态|(?:设备|戒指|手环)连上了吗)`),
};
