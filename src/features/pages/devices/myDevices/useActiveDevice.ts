import { useEffect, useState } from "react";
import { deviceManager } from "@/features/nights/deviceCore/deviceManager";
import { getBleAdapters, getNativeLinkOf } from "@/features/nights/deviceCore/registry";
import { getSensorData, subscribeLiveSensor } from "@/features/nights/devices/liveSensor";
import type { ActiveDevice } from "./deviceLink";

function readActiveDevice(): ActiveDevice | null {
  const adapter = deviceManager.getActiveAdapter();
  const { extra } = getSensorData();
  return (
    adapter && {
      adapterId: adapter.id,
      deviceId: adapter.getMac() || adapter.id,
      // The cloud also answers for a radar that is off.
      isLinked: adapter.isConnected() && extra?.online !== 0 && adapter.wasReached?.() !== false,
      isLive: adapter.isSensorLive?.(extra) ?? false,
    }
  );
}

const isEqual = (a: ActiveDevice | null, b: ActiveDevice | null) => JSON.stringify(a) === JSON.stringify(b);

/** Follows the device in use and its link while the screen is shown. */
export function useActiveDevice(visible: boolean): ActiveDevice | null {
  const [active, setActive] = useState(readActiveDevice);
  useEffect(() => {
    if (!visible) return;
    const look = () => {
      const next = readActiveDevice();
      setActive((known) => (isEqual(known, next) ? known : next));
    };
    // The adapter hears of its link from the same event, perhaps after this screen.
    const lookAfter = () => queueMicrotask(look);
    const links = new Set(getBleAdapters().map(({ id }) => getNativeLinkOf(id)));
    const releases = [
      deviceManager.on("connectionChange", lookAfter),
      subscribeLiveSensor(lookAfter),
      ...[...links].map((link) => link?.onConnectionStateChange(lookAfter)),
    ];
    look();
    // Asking the module also corrects what its adapter believes.
    const adapter = deviceManager.getActiveAdapter();
    if (adapter) void deviceManager.isNativeLinkReady(adapter.id).then(look);
    return () => {
      for (const release of releases) release?.();
    };
  }, [visible]);
  return active;
}
