/*
 * Runs both set-ups, from scan to result, against a simulated phone, bed, mattress and router.
 * Time is faked: a helper starts the work, moves the clock far ahead and reports the outcome
 * together with the seconds it took. Tests change the simulated devices freely, because their
 * first state is copied on load and put back before each test. Console output is collected to
 * prove that no password gets into it.
 */
import { phone } from "@simulator/phone";
import { afterEach, beforeEach, describe, expect, it, vi } from "vitest";
import type { ScannedDevice } from "@/features/nights/deviceCore/contract/types";
import { brWifiSetup, qelWifiSetup } from "./setups";

const logged: string[] = [];
for (const level of ["warn", "info"] as const) {
  vi.spyOn(console, level).mockImplementation((...told) => void logged.push(JSON.stringify(told)));
}

const { bluetooth, qelBed, thinMattress, homeWifi } = phone;
/**
 * A copy, not a reference: the tests overwrite fields of the simulated bed itself.
 */
const AS_THEY_ARE = { ...qelBed };
const MATTRESS_AS_IT_IS = { ...thinMattress };
const HOME = { ssid: homeWifi.ssid, password: homeWifi.password };
const WRONG = { ...HOME, password: "bad-secret" };
const REFUSED = "配网失败（result=2），请检查 Wi‑Fi 名称和密码（仅支持 2.4GHz）";

beforeEach(() => {
  vi.useFakeTimers();
  logged.length = 0;
  Object.assign(qelBed, AS_THEY_ARE, { isInReach: true });
  Object.assign(thinMattress, MATTRESS_AS_IT_IS, { isInReach: true });
  Object.assign(bluetooth, { grantedMtu: 247, power: "PoweredOn" });
});
afterEach(() => vi.useRealTimers());

/** What came of it, and after how many seconds. */
async function watch<T>(work: Promise<T>): Promise<[T | string, number]> {
  const startedAt = Date.now();
  let end = 0;
  const result = work
    .catch((failure: Error) => failure.message)
    .finally(() => {
      end = Date.now();
    });
  await vi.advanceTimersByTimeAsync(200_000);
  return [await result, Math.round((end - startedAt) / 1000)];
}

async function find(setup: typeof qelWifiSetup | typeof brWifiSetup): Promise<ScannedDevice> {
  const onFound = vi.fn();
  const [found] = await watch(setup.scan(onFound));
  // One device in the answer and one call: repeated sightings of the same device must not be told
  // again.
  expect([found.length, onFound.mock.calls.length]).toEqual([1, 1]);
  return found[0] as ScannedDevice;
}

describe("a cloud bed", () => {
  it("is known by its name, and the scan ends when it is told to", async () => {
    expect(await find(qelWifiSetup)).toMatchObject({ adapterId: "qel-iswb", mac: "A1B2C3" });
    // Stops from within the callback for the first device, so the scan must not use up its 15
    // seconds.
    const stopping = qelWifiSetup.scan(() => void qelWifiSetup.stopScan());
    expect((await watch(stopping))[1]).toBeLessThan(2);
  });

  // Each row gives the bed's behaviour, the network offered, and the outcome with its seconds. The
  // mute bed takes 60, the full time allowed for a reply.
  it.each<[string, object, typeof HOME, [string, number]]>([
    ["that answers in two pieces", {}, HOME, ["A1B2C3", 1]],
    ["that repeats the command first", { echoes: true }, HOME, ["A1B2C3", 1]],
    ["that refuses the network", { echoes: true }, WRONG, [REFUSED, 1]],
    ["that never answers", { isMute: true }, HOME, ["等待设备回包超时。请确认 2.4GHz Wi‑Fi 名称和密码", 60]],
  ])("%s", async (_name, ways, wifi, expected) => {
    const bed = await find(qelWifiSetup);
    Object.assign(qelBed, ways);
    expect(await watch(qelWifiSetup.provision(bed, wifi))).toEqual(expected);
    // Holds for failures as well: the link is dropped, and the password stays out of the log even
    // when the bed repeats the command.
    expect([bluetooth.isLinked(qelBed.address), logged.join().includes(wifi.password)]).toEqual([false, false]);
  });

  it("that grants only small packets gets the command in pieces", async () => {
    const bed = await find(qelWifiSetup);
    const take = vi.spyOn(qelBed.peripheral, "take");
    // Of 23 bytes three go to the packet's head, which leaves 20 for each piece; only the last may
    // be shorter. The Chinese name takes three bytes a character, so the size must be counted in
    // bytes, not in characters.
    bluetooth.grantedMtu = 23;
    expect((await watch(qelWifiSetup.provision(bed, { ...HOME, ssid: "我家的网" })))[0]).toContain("result=2");
    const sizes = take.mock.calls.map(([, bytes]) => bytes.length);
    expect([sizes.slice(0, -1).every((size) => size === 20), sizes.length]).toEqual([true, 4]);
    take.mockRestore();
  });

  it("is not disturbed by a second set-up", async () => {
    const bed = await find(qelWifiSetup);
    // Both start at once, but links run one after the other. The refusal of the first must neither
    // block the second nor become its answer.
    const both = [WRONG, HOME].map((wifi) => qelWifiSetup.provision(bed, wifi).catch(({ message }) => message));
    expect((await watch(Promise.all(both)))[0]).toEqual([REFUSED, "A1B2C3"]);
  });

  it("can't be given anything while Bluetooth is off", async () => {
    const bed = await find(qelWifiSetup);
    bluetooth.power = "PoweredOff";
    // Power is looked at every 250 ms for 8 seconds before the attempt is given up, ahead of any
    // connecting.
    expect(await watch(qelWifiSetup.provision(bed, HOME))).toEqual(["蓝牙未开启，请在系统设置中打开蓝牙", 8]);
  });
});

describe("a thin mattress", () => {
  const states: string[] = [];
  const provision = async (wifi = HOME) => {
    const mattress = await find(brWifiSetup);
    // The list is shared by the tests of this group, so earlier states must go first.
    states.length = 0;
    return watch(brWifiSetup.provision(mattress, wifi, (text) => states.push(text)));
  };

  it.each<[string, object, typeof HOME, string | null]>([
    ["tells its address in the network", {}, HOME, "3C71BF2E9999"],
    ["tells it when asked", { tellsInfo: false }, HOME, "3C71BF2E9999"],
    ["refuses the network", {}, WRONG, "床垫连接 Wi‑Fi 失败，请检查 Wi‑Fi 名称和密码（仅支持 2.4GHz）"],
    ["falls silent", { isMute: true }, HOME, "等待床垫联网超时。请确认是 2.4GHz Wi‑Fi、密码正确，且路由器离床垫不远"],
  ])("%s", async (_name, ways, wifi, expected) => {
    Object.assign(thinMattress, ways);
    expect((await provision(wifi))[0]).toBe(expected);
    // These two follow the app's own writes, not the mattress's word, so they come even when it
    // refuses or stays mute.
    expect(states.slice(0, 2)).toEqual(["已写入 Wi‑Fi 信息", "床垫正在连接 Wi‑Fi…"]);
    expect([bluetooth.isLinked(thinMattress.address), logged.join().includes(wifi.password)]).toEqual([false, false]);
  });

  it("is set up all the same when it never tells its address", async () => {
    Object.assign(thinMattress, { tellsInfo: false, wifiMac: "" });
    // Null proves success here, as a failure would have come back as a text.
    expect((await provision())[0]).toBeNull();
  });
});
