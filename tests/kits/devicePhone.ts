/*
 * Loads the device, sleep and account modules together and replaces the hardware with scripted
 * devices. The devices' families are registered first, then the feeds start, and then the reset
 * steps are set, so that `changeAccount` runs those of the two device features. A test links a
 * device, lets it send readings, and awaits `settle` before it looks at the nights.
 */
import { RING_MAC, scriptDevice } from "@tests/devices";
import { vi } from "vitest";
import type { ResetPhase } from "@/core/feature";

export const RING = { adapterId: "crp-smart-ring", deviceId: RING_MAC };
export const NECKLACE = { adapterId: "coolwear-ring", deviceId: "C0:00:00:00:00:01" };
export const PILLOW = { adapterId: "snore-pillow", deviceId: "D0:00:00:00:00:01" };
export const BED = { adapterId: "qel-ib", deviceId: "SN-1" };

/**
 * Takes a full date without a zone: "2026-06-08T21:00" becomes 13:00 UTC.
 */
export const wake = (text: string) => vi.setSystemTime(Date.parse(`${text}+08:00`));

type Scripted = ReturnType<typeof scriptDevice>;

/** The device store on the real sleep data, started anew on a phone that has four devices within reach. */
export async function startPhone() {
  // The stores keep their state in their modules, so a new start needs new ones. All imports below
  // share this one fresh set.
  vi.resetModules();
  const [devices, sleep, user] = await Promise.all([
    Promise.all([
      import("@/features/nights/deviceCore/join"),
      import("@/features/nights/deviceCore/deviceManager"),
      import("@/features/nights/deviceCore/registry"),
      import("@/features/nights/deviceCore/live/applyReading"),
      import("@/features/nights/deviceCore/live/snapshot"),
      import("@/features/nights/deviceCore/nights/sleepPulls"),
      import("@/features/nights/deviceCore/nights/sleepFeeds"),
      import("@/features/nights/deviceCore/live/sleepView"),
      import("@/features/nights/deviceCore/live/measure"),
      import("@/features/nights/deviceCore/live/receivers"),
      import("@/features/nights/deviceCore/live/deviceView"),
      import("@/features/nights/deviceCore/nights/deviceNights"),
      import("@/features/nights/devices/join"),
      import("@/features/nights/devices/liveSensor"),
      import("@/features/nights/devices/userDevices"),
    ]),
    Promise.all([
      import("@/features/nights/sleep/nightStore"),
      import("@/features/nights/sleep/observationStore"),
      import("@/features/nights/sleep/consumptionState"),
    ]),
    Promise.all([
      import("@/features/user/consent/consentStore"),
      import("@/features/user/account/accountReset"),
      import("@/platform/kv"),
    ]),
  ]);
  // The first three modules are picked by what they export, the other twelve land in `stores` in
  // import order. The names on the next line must keep to that order.
  const [{ deviceCore }, { deviceManager: manager }, { registerDeviceFamilies }, ...stores] = devices;
  const [apply, snapshot, pulls, feeds, view, measure, receivers, deviceView, intake, list, live, userDevices] = stores;
  const [nights, observations, state] = sleep;
  const [consent, account, { kv }] = user;

  // `map` yields an array of unknown length; the cast restores the four places.
  const [ring, necklace, pillow, bed] = [RING, NECKLACE, PILLOW, BED].map(({ adapterId, deviceId }) =>
    scriptDevice(adapterId, { mac: deviceId }),
  ) as [Scripted, Scripted, Scripted, Scripted];
  registerDeviceFamilies([ring.support, necklace.support, pillow.support, bed.support]);
  feeds.startDeviceFeeds();
  // Turns each feature's `reset`, an object of functions by phase, into a flat list of steps. A
  // feature without `reset` adds none.
  const steps = [deviceCore, list.devices].flatMap(({ reset = {} }) =>
    Object.entries(reset).map(([phase, run]) => ({ name: "devices", phase: phase as ResetPhase, run })),
  );
  // The second argument runs a task straight away, with nothing around it.
  account.setResetSteps(steps, (task) => task());

  return {
    ...{ ring, necklace, pillow, bed, manager, kv },
    ...{ ...apply, ...snapshot, ...pulls, ...view, ...measure, ...receivers, ...deviceView, ...live, ...userDevices },
    ...{ ...nights, ...observations, ...state, ...consent },
    changeAccount: account.resetLocalAccountData,
    // The session is activated before the connection is made, so that it is there when the device
    // begins to report.
    async link(device: typeof RING) {
      snapshot.activateDeviceSessionForConnect(device);
      await manager.connect(device);
    },
    /** Waits until everything that readings have set off is done. */
    async settle() {
      // With fake timers this pause ends only when the test moves the clock by 5 ms, so `settle`
      // must not be awaited alone there.
      await new Promise((resolve) => setTimeout(resolve, 5));
      await intake.storeNightReadings(RING, []);
      await nights.drainSleepNightPersistence();
    },
    minutes: () =>
      Object.fromEntries(nights.getSleepNightsSync().map((night) => [night.nightDate, night.durationMinutes])),
  };
}
