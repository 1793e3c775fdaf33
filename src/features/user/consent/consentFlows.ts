/*
 * Holds the texts and rules of the consent sheets: which switches a flow shows, which one it
 * demands and which rest on another. A sheet locks its rows by isRowDisabled, applies each turn by
 * flip, opens its button by canConfirm and builds what it saves by patchOf. These functions leave
 * the choice they are given unchanged.
 */
import type { ConsentPatch, ConsentSwitch } from "./types";

export type PrivacyConsentFlow =
  "sleep_start" | "device_bind" | "cloud_login" | "voice_stt" | "voice_stt_realtime" | "voice_tts" | "settings";

export type ConsentChoice = Record<ConsentSwitch, boolean>;

interface Flow {
  title: string;
  subtitle: string;
  /**
   * Decides both which rows appear and which switches patchOf sends.
   */
  shown: readonly ConsentSwitch[];
  /** Must be on before the user can go on. */
  required?: ConsentSwitch;
}

/**
 * The sheet filters this list, so its order is the order on screen, whatever order a flow names.
 * It must stand above CONSENT_FLOWS, whose settings entry maps it on loading; a row added here
 * therefore appears in settings too.
 */
export const CONSENT_ROWS: readonly { key: ConsentSwitch; label: string; desc: string }[] = [
  { key: "sleepMonitoring", label: "睡眠分期监测", desc: "使用加速度计分析深睡、浅睡等阶段，数据保存在本机。" },
  {
    key: "microphoneSnore",
    label: "本机睡眠声音监测",
    desc: "你主动开始睡眠监测后在本机录音，并记录有效覆盖。音频文件保存在本机。",
  },
  {
    key: "deviceHealthData",
    label: "设备健康数据（本机）",
    desc: "允许戒指/手环/雷达的睡眠、体征测量与心电图结论写入本机档案。原始 ECG 波形仅存本机，默认不上云。可随时关闭。",
  },
  {
    key: "cloudHealthSync",
    label: "健康数据、对话与记忆云端同步",
    desc: "登录后可同步睡眠摘要、体征结论、设备列表、对话、记忆及咨询小结。关闭会停止同步，已上传的副本保留在账号内。",
  },
  {
    key: "audioClipMetadataSync",
    label: "录音片段元数据同步",
    desc: "仅同步类型、时长、时间等索引，不含录音文件本身。",
  },
  {
    key: "cloudVoiceStt",
    label: "云端语音识别",
    desc: "仅在你按住说话时处理该段录音：原生 App 经 HTTPS 上传至我方后端并交由硅基流动转写；浏览器版由浏览器提供的语音识别能力处理。完成后删除本机临时录音，不用于声纹识别。",
  },
  {
    key: "cloudRealtimeStt",
    label: "阿里云实时语音识别",
    desc: "仅在你按住说话期间，经Velmo的加密连接将音频交给阿里云百炼转写。实时连接不可用时，可用已开启的整段识别完成转写。",
  },
  {
    key: "cloudNeuralTts",
    label: "云端神经朗读",
    desc: "待朗读文本经 HTTPS 上传到Velmo，由当前启用的硅基流动或小米 MiMo 合成。音频在本机临时缓存，可随时清除。关闭后使用系统朗读。",
  },
];

export const CONSENT_FLOWS: Record<PrivacyConsentFlow, Flow> = {
  sleep_start: {
    title: "开始睡眠监测",
    subtitle: "请选择允许Velmo收集的数据。可随时在设置中修改。",
    shown: ["sleepMonitoring", "microphoneSnore"],
    required: "sleepMonitoring",
  },
  device_bind: {
    title: "连接健康设备",
    subtitle: "设备同步的睡眠与体征数据将写入本机；上云需另行开启。",
    shown: ["deviceHealthData"],
    required: "deviceHealthData",
  },
  cloud_login: {
    title: "云端同步",
    subtitle: "登录后可跨设备恢复数据。健康类数据默认不上传，需你明确同意。",
    shown: ["cloudHealthSync", "audioClipMetadataSync"],
    required: "cloudHealthSync",
  },
  voice_stt: {
    title: "云端语音识别",
    subtitle: "按住说话前，请确认是否允许将本次录音加密上传用于转写。",
    shown: ["cloudVoiceStt"],
    required: "cloudVoiceStt",
  },
  voice_stt_realtime: {
    title: "实时语音识别",
    subtitle: "开启后，按住说话时就能看到转写文字。可随时在「隐私与安全」关闭。",
    shown: ["cloudRealtimeStt"],
    required: "cloudRealtimeStt",
  },
  voice_tts: {
    title: "云端神经朗读",
    subtitle: "允许将朗读文本加密上传，由当前启用的硅基流动或小米 MiMo 合成为音频。",
    shown: ["cloudNeuralTts"],
    required: "cloudNeuralTts",
  },
  settings: {
    title: "数据与隐私",
    subtitle: "管理本地采集与云端同步范围。",
    shown: CONSENT_ROWS.map(({ key }) => key),
  },
};

/** A switch that rests on another one can't be on without it. */
const RESTS_ON: Partial<Record<ConsentSwitch, ConsentSwitch>> = {
  microphoneSnore: "sleepMonitoring",
  audioClipMetadataSync: "cloudHealthSync",
  cloudRealtimeStt: "cloudVoiceStt",
};

export function isRowDisabled(flow: PrivacyConsentFlow, key: ConsentSwitch, choice: ConsentChoice): boolean {
  const base = RESTS_ON[key];
  if (!base || choice[base]) return false;
  // The microphone row is locked in the sleep_start sheet alone; the other dependents are locked
  // in every flow.
  return key !== "microphoneSnore" || flow === "sleep_start";
}

/**
 * Takes a full choice as well as the sheet's partial one, and returns a copy, without which React
 * would see no change.
 */
export function flip<T extends Partial<ConsentChoice>>(choice: T, key: ConsentSwitch, value: boolean): T {
  const next = { ...choice, [key]: value };
  for (const [dependent, base] of Object.entries(RESTS_ON)) {
    // Only "off" spreads: turning cloudHealthSync off also writes audioClipMetadataSync as false,
    // while turning it on leaves that switch alone. One pass is enough, because no base rests on
    // another switch.
    if (base === key && !value) next[dependent as ConsentSwitch] = false;
  }
  return next;
}

export function canConfirm(flow: PrivacyConsentFlow, choice: ConsentChoice): boolean {
  const { required } = CONSENT_FLOWS[flow];
  // The settings flow demands nothing, so it can be saved with every switch off.
  if (!required) return true;
  const base = RESTS_ON[required];
  // The voice_stt_realtime sheet does not show cloudVoiceStt, so while that is off, turning the
  // realtime switch on can't open the button.
  return choice[required] && (!base || choice[base]);
}

/** Only the switches that the flow shows are sent; the others keep their value and the time of their decision. */
export function patchOf(flow: PrivacyConsentFlow, choice: ConsentChoice): ConsentPatch {
  const patch: ConsentPatch = {};
  for (const key of CONSENT_FLOWS[flow].shown) {
    // The microphone switch goes out as chosen; decide clears it when sleepMonitoring is off.
    const base = key === "microphoneSnore" ? undefined : RESTS_ON[key];
    // A leftover true does not pass: audioClipMetadataSync true with cloudHealthSync false is sent
    // as false.
    patch[key] = choice[key] && (!base || choice[base]);
  }
  return patch;
}
