/*
 * Ends the use of the open device, either by disconnecting it, which keeps it among the saved
 * ones, or by removing it for good after a question. Both send the work through steer, tell a
 * failure in an alert, and touch the page only if the view they started from is still current.
 */
import { readableFailure } from "@/features/nights/deviceCore/contract/failures";
import { disconnectDevice } from "@/features/nights/deviceCore/links/connect";
import { removeSavedDevice } from "@/features/nights/deviceCore/links/savedDevices";
import type { DeviceRef } from "@/features/nights/devices/types";
import { closePage } from "@/ui/pages";
import { isSameDevice } from "../../myDevices/deviceLink";
import { askToRemove } from "../../removalQuestion";
import { leaveDevice, steer } from "../open";
import { getSheet, heldState, holdView } from "../sheet";

export async function disconnectActiveDevice(): Promise<void> {
  const view = holdView();
  try {
    await steer(disconnectDevice);
  } catch (failure) {
    const reason = readableFailure(failure, "操作失败");
    view.alert("断开失败", reason);
    return view.say(reason);
  }
  if (view.isCurrent()) leaveDevice().say("设备已断开，仍保留在「我的设备」");
}

async function remove(target: DeviceRef): Promise<void> {
  const view = holdView();
  try {
    await steer(() => removeSavedDevice(target));
  } catch (failure) {
    return view.alert("移除失败", readableFailure(failure, "请稍后再试"));
  }
  // Read after the removal, because another device may be open by now; that one must keep its
  // page.
  const { target: open } = heldState();
  if (!view.isCurrent()) return;
  view.say("设备已移除");
  // Another device may have come into use while the question stood.
  if (!open || !isSameDevice(open, target)) return;
  leaveDevice();
  closePage("deviceControl");
}

/** Removes the open device, but asks first. */
export function removeActiveDevice(): void {
  const { target } = heldState();
  // The target is fixed when the question is put, so a yes removes the device it was about.
  if (target) askToRemove(target.adapterId, getSheet().shownAdapter?.name ?? "该设备", () => void remove(target));
  else holdView().say("未找到要移除的设备");
}
