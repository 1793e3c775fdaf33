/*
 * Turns the codes of devices, capabilities and wake schedules into the Chinese lines that the
 * sheet and its hook show. Schedule statuses and errors are looked up by plain string, so a code
 * without an entry gets a general line instead of an empty one. The same statuses decide, through
 * isWakeUnderWay, whether the hook goes on polling.
 */
import type { CbtiWakeCandidate, CbtiWakeSchedule } from "@/features/mind/cbti/api/wakeClient";
import type { CbtiDeviceCandidate } from "@/features/mind/cbti/deviceCandidates";
import type { CbtiCapability, CbtiCapabilityKey } from "@/features/mind/cbti/deviceIdentity";

export const CAPABILITY_LABELS: Readonly<Record<CbtiCapabilityKey, string>> = {
  settlementSummary: "整晚睡眠记录",
  realTimePresence: "实时在床",
  awakeEvidence: "清醒判断",
  personSideAttribution: "人员与床侧归属",
  airCue: "气囊提醒",
  pillowAudio: "枕头音响",
  recurringWake: "每天定时晨唤",
  wakeReadback: "晨唤配置确认",
  wakeRevoke: "晨唤撤销",
};

export const STATE_LABELS: Readonly<Record<CbtiCapability["state"], string>> = {
  verified: "已验证",
  pending_verification: "待验证",
  unavailable: "不可用",
};

const STATUS_LINES: Partial<Record<string, string>> = {
  pending_publish: "正在等待下发起床时间。",
  awaiting_readback: "已发送起床时间，正在等待设备确认。",
  confirmed: "设备已确认起床时间。",
  failed: "起床时间暂未写入设备。",
  unknown: "暂未收到设备确认，请检查设备定时。",
  pending_revoke: "正在等待设备确认关闭。",
  revoked: "设备已确认恢复原有定时。",
  manual_change: "设备定时已在别处修改，请检查设备定时。",
};

/**
 * "unknown" belongs here because a confirmation may still come. The other statuses, such as
 * "confirmed" or "failed", end the polling.
 */
const UNDER_WAY = ["pending_publish", "awaiting_readback", "pending_revoke", "unknown"];
/** The change still travels to the device. */
export const isWakeUnderWay = (schedule: CbtiWakeSchedule | null): boolean =>
  schedule !== null && UNDER_WAY.includes(schedule.status);

export function wakeStatusLine({ status, needsManualCheck }: CbtiWakeSchedule): string {
  // Comes before the table, whose line for this status only asks the user to wait.
  if (status === "pending_revoke" && needsManualCheck) return "关闭尚未得到设备确认，请检查设备定时。";
  return STATUS_LINES[status] ?? "请重新确认设备定时。";
}

export function onlineLine({ online }: Pick<CbtiDeviceCandidate, "online">): string {
  // Undefined is not offline: the connection has simply not been told.
  if (online === undefined) return "连接状态待确认";
  return online ? "当前在线" : "当前离线，已绑定身份仍保留";
}

export function wakeTargetLine({ target, firmwareVersion }: CbtiWakeCandidate): string {
  const { productKey, deviceId, side } = target;
  // The last four characters are enough to tell devices apart on screen: "AB12CD34" becomes
  // "CD34", and a shorter id is shown whole.
  const end = deviceId.slice(-4);
  // The pillow is named without a side. For other products 0 is left and any other value reads as
  // right.
  const place = productKey === "qel_ip" ? `智能枕 · ${end}` : `${end} · ${side === 0 ? "左侧" : "右侧"}`;
  return `${place} · 固件 ${firmwareVersion || "未知"}`;
}

const ERRORS: Partial<Record<string, string>> = {
  revision_conflict: "计划或晨唤设置已更新，请重新确认后再试。",
  hardware_wake_not_enabled: "当前计划暂不能启用硬件晨唤。",
  plan_scope_changed: "当前计划已变更，请重新确认后再试。",
  wake_takeover_confirmation_required: "设备定时已变更，请重新确认后再试。",
  fresh_configuration_required: "暂时读不到设备定时，请确认设备联网后重试。",
  network: "暂时无法连接服务，请检查网络后重试。",
};
/**
 * A code missing from the table still tells which direction failed, enabling or turning off.
 */
export const wakeErrorText = (error: string, isEnabling: boolean): string =>
  ERRORS[error] ?? (isEnabling ? "暂时无法设置设备定时，请重新确认。" : "暂时无法关闭硬件晨唤，请重新确认。");
