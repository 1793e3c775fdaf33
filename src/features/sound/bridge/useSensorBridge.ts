import { useCallback, useEffect, useSyncExternalStore } from "react";
import { watchPillow } from "./pillowBridge";
import { getSensorBridgeSnapshot, subscribeSensorBridge } from "./sensorBridge";
import type { SensorBridgeSnapshot } from "./types";

/** What the bed tells, for a page: one that is hidden neither asks the bed nor redraws. */
export function useSensorBridge(isShown: boolean): SensorBridgeSnapshot {
  useEffect(() => (isShown ? watchPillow() : undefined), [isShown]);
  const subscribe = useCallback(
    (listener: () => void) => (isShown ? subscribeSensorBridge(listener) : () => undefined),
    [isShown],
  );
  return useSyncExternalStore(subscribe, getSensorBridgeSnapshot, getSensorBridgeSnapshot);
}
