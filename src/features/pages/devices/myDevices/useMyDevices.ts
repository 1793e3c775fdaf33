import { useEffect, useState } from "react";
import { useStored } from "@/core/useStored";
import type { DeviceFamily } from "@/features/nights/deviceCore/contract/types";
import { loadDeviceDebugLock } from "@/features/nights/deviceCore/debugLock";
import { deviceManager } from "@/features/nights/deviceCore/deviceManager";
import { getLastConnectedDevice } from "@/features/nights/deviceCore/links/lastDevice";
import { connectLastDevice } from "@/features/nights/deviceCore/links/reconnect";
import { ensureActiveDeviceRegistered } from "@/features/nights/deviceCore/links/savedDevices";
import { pullLastData } from "@/features/nights/deviceCore/nights/pulls";
import { fetchOnlineStates } from "@/features/nights/deviceCore/registry";
import { isQelMqttAdapter } from "@/features/nights/devices/deviceIds";
import type { DeviceRef } from "@/features/nights/devices/types";
import { getUserDevices, hasNightDevice, userDevices } from "@/features/nights/devices/userDevices";
import { subscribeAppState } from "@/platform/appState";
import type { OnlineStates } from "./deviceLink";
import { useActiveDevice } from "./useActiveDevice";

const ignore = () => undefined;

/** Brings back the device that was linked last, and tells which one while that takes its time. */
async function bringBack(tellComing: (device: DeviceRef | null) => void): Promise<void> {
  const adapter = deviceManager.getActiveAdapter();
  if (!adapter) {
    tellComing(await getLastConnectedDevice().catch(() => null));
    await connectLastDevice().catch(ignore);
    tellComing(null);
  } else if (isQelMqttAdapter(adapter.id)) {
    // Whether the bed is heard shows in how old its last report is.
    await pullLastData().catch(ignore);
  }
  await ensureActiveDeviceRegistered().catch(ignore);
}

/** The user's devices as the list stands, at once; the links follow as they come. */
export function useMyDevices(visible: boolean) {
  const devices = useStored(userDevices);
  const bringsNights = useStored(userDevices, hasNightDevice);
  const active = useActiveDevice(visible);
  /** Undefined until the list can be shown. */
  const [lock, setLock] = useState<DeviceFamily | null>();
  const [coming, setComing] = useState<DeviceRef | null>(null);
  const [online, setOnline] = useState<OnlineStates>(null);

  useEffect(() => {
    if (!visible) return;
    void Promise.all([loadDeviceDebugLock(), getUserDevices()]).then(([loaded]) => setLock(loaded));
    void bringBack(setComing);
  }, [visible]);

  // The cloud is asked anew for a new bed, and when another device comes into use: the last answer is from before.
  const cloudBeds = devices.filter(({ adapterId }) => isQelMqttAdapter(adapterId)).length;
  const question = cloudBeds && `${cloudBeds} ${active?.deviceId}`;
  useEffect(() => {
    if (!visible || !question) return;
    const ask = () => void fetchOnlineStates().then(setOnline, () => setOnline(null));
    ask();
    // The tab may have stood open all night.
    return subscribeAppState((isActive) => isActive && ask());
  }, [visible, question]);

  return { devices, bringsNights, active, lock, coming, online };
}

export type MyDevices = ReturnType<typeof useMyDevices>;
