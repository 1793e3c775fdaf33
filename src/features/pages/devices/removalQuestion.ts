/*
 * Shows a dialog whose text depends on the kind of adapter, and calls remove only when the
 * destructive button is pressed; cancelling calls nothing.
 */
import { isQelMqttAdapter } from "@/features/nights/devices/deviceIds";
import { alert } from "@/platform/alert";

/** Asks before a saved device goes. */
export function askToRemove(adapterId: string, name: string, remove: () => void): void {
  const consequence = isQelMqttAdapter(adapterId)
    ? "将解除与当前登录账号（手机号/微信）的绑定，其他账号才能绑定这台设备。"
    : "设备记录会保留，但将停止自动同步。";
  alert("移除设备", `确定要移除 ${name} 吗？${consequence}`, [
    { text: "取消", style: "cancel" },
    { text: "移除", style: "destructive", onPress: remove },
  ]);
}
