import { alert } from "@/platform/alert";
import type { ControlActions, ControlState } from "../control/types";

/** The menu behind the header's button, for every family: some pages have no settings of their own. */
export function showDeviceMenu({ shownAdapter }: ControlState, actions: ControlActions): void {
  alert(shownAdapter?.name ?? "设备", "断开只结束本次连接，设备仍留在「我的设备」；移除会把它从列表里删掉。", [
    { text: "断开连接", onPress: () => void actions.disconnectActiveDevice() },
    { text: "移除设备", style: "destructive", onPress: actions.removeActiveDevice },
    { text: "取消", style: "cancel" },
  ]);
}
