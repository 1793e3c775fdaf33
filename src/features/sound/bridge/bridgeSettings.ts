/*
 * Keeps the user's switches for the automatic sounds in phone storage. The epoch gate reads them
 * synchronously through the exported state, while others load or patch them through the two
 * functions below.
 */
import { asRecord } from "@/core/read";
import { createStoredState } from "@/core/storedState";
import { kv } from "@/platform/kv";
import type { SensorBridgeSettings } from "./types";

/** What the night's sounds do by themselves. */
export const bridgeSettings = createStoredState<SensorBridgeSettings>({
  key: "@sleep_sound_sensor_bridge_settings_v1",
  storage: kv,
  follows: "phone",
  showsEarly: true,
  empty: () => ({
    autoFadeOutOnSleep: true,
    rescueFadeInOnAwake: true,
    autoPlayOnBedPresence: false,
    adaptiveSnoreMasking: true,
  }),
  // Missing or odd values fall back to the defaults in `empty`: three switches are off only when
  // stored as false, autoplay is on only when stored as true. Keep both places in step.
  decode(stored) {
    const given = asRecord(stored);
    return (
      given && {
        autoFadeOutOnSleep: given.autoFadeOutOnSleep !== false,
        rescueFadeInOnAwake: given.rescueFadeInOnAwake !== false,
        autoPlayOnBedPresence: given.autoPlayOnBedPresence === true,
        adaptiveSnoreMasking: given.adaptiveSnoreMasking !== false,
      }
    );
  },
});

export const loadSensorBridgeSettings = (): Promise<SensorBridgeSettings> => bridgeSettings.load();

/** Answers whether the choice was stored; it holds until the app ends in any case. */
export const updateSensorBridgeSettings = (patch: Partial<SensorBridgeSettings>): Promise<boolean> =>
  bridgeSettings.change((settings) => ({ ...settings, ...patch }));
