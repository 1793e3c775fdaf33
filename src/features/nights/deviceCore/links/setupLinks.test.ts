/*
 * Plays a bed's Wi-Fi set-up against scripted devices on a simulated phone and checks which links
 * stand afterwards. The clock is faked, and a phone is opened before each test. The cases link a
 * device, run the set-up between noteLinks and restoreLinks, and then ask the scripted device
 * itself whether it is linked.
 */
import { scriptDevice } from "@tests/devices";
import { BED, PILLOW, RING, startPhone } from "@tests/kits/devicePhone";
import { afterEach, beforeEach, expect, it, vi } from "vitest";

for (const method of ["warn", "info"] as const) vi.spyOn(console, method).mockImplementation(() => {});

const RADAR = { adapterId: "radar-bio", deviceId: "246F28ABC61A" };

async function openPhone() {
  const phone = await startPhone();
  const radar = scriptDevice(RADAR.adapterId, { mac: RADAR.deviceId });
  const [links, ownership, { registerDeviceFamilies }, { connectDevice }] = await Promise.all([
    import("./setupLinks"),
    import("../scan/ownership"),
    import("../registry"),
    import("./connect"),
  ]);
  registerDeviceFamilies([radar.support]);
  const scripted = { [RING.adapterId]: phone.ring, [PILLOW.adapterId]: phone.pillow, [RADAR.adapterId]: radar };
  return { ...phone, ...links, ...ownership, connectDevice, of: (id: string) => scripted[id] as typeof radar };
}

let phone: Awaited<ReturnType<typeof openPhone>>;
/**
 * The work has already begun when it is handed in. A minute of fake time then passes, more than
 * the 30 seconds that restoreLinks grants one link; awaiting first would hang on timers that
 * nobody moves.
 */
const run = async (work: Promise<unknown>) => {
  await vi.advanceTimersByTimeAsync(60_000);
  await work;
};
beforeEach(async () => {
  vi.useFakeTimers();
  phone = await openPhone();
});
afterEach(() => vi.useRealTimers());

/** What a set-up does to the radio. */
async function setUp(): Promise<void> {
  await run(phone.noteLinks());
  await run(phone.prepareQelWifiScan());
  // At this second note a device that has let go is no longer found linked, so it must stay on the
  // list from the first one.
  await run(phone.noteLinks());
  await run(phone.prepareQelWifiConnect());
}

it.each([RING, PILLOW, RADAR])("links $adapterId again beside the new bed", async (device) => {
  const { isLinked } = phone.of(device.adapterId);
  await run(phone.connectDevice(device));
  await setUp();
  expect(isLinked()).toBe(false);
  await run(phone.connectDevice(BED));
  await run(phone.restoreLinks());
  expect([isLinked(), phone.manager.getActiveAdapter()?.id]).toEqual([true, BED.adapterId]);
});

it("links nothing that wasn't linked, was removed, or is out of reach", async () => {
  await run(phone.connectDevice(RING));
  await setUp();
  phone.ring.isInReach = false;
  await run(phone.restoreLinks());
  phone.ring.isInReach = true;
  // The failed try has emptied the list and ended the set-up, so being in reach again links
  // nothing.
  await run(phone.restoreLinks());
  expect([phone.ring.isLinked(), phone.pillow.isLinked()]).toEqual([false, false]);

  await run(phone.connectDevice(RING));
  await setUp();
  await run(phone.removeUserDevice(RING.adapterId, RING.deviceId));
  await run(phone.restoreLinks());
  expect(phone.ring.isLinked()).toBe(false);
});
