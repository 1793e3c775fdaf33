/*
 * Runs the service choice, the connection and the scanner against a simulated Bluetooth. The
 * tables at the top feed plain service lists to chooseService and compare what it picks or why it
 * refuses. The other tests go through openAir, which sets up one peripheral that records writes as
 * hex and may answer each with a notification. The state it hands back stays live, so a test can
 * move the device out of reach, change its signal or fill what it holds halfway. Time is faked, so
 * limits of many seconds pass at once.
 */
import { createBluetooth, type Peripheral } from "@simulator/bluetooth";
import { outcome, pass } from "@tests/kits/wearablePhone";
import { beforeEach, expect, it, vi } from "vitest";
import type { GattCharacteristic } from "@/platform/bluetooth.types";
import { CMD } from "../protocol/constants";
import type { RingAnswer } from "../protocol/parsers";
import { createCoolWearConnection } from "./connection";
import { requestDeviceInfo, setAutoMeasureSwitch, syncTime, syncUserInfo } from "./requests";
import { createCoolWearScanner } from "./scanner";
import { chooseService, type ServiceOptions } from "./services";

for (const method of ["warn", "info"] as const) vi.spyOn(console, method).mockImplementation(() => {});

const ADDRESS = "E1:00:12:AB:34:56";
const RING = "49535343-fe7d-4ae5-8fa9-9fafd205e455";
const [RING_WRITE, RING_NOTIFY] = ["49535343-8841-43f4-a8d4-ecbe34729bb3", "49535343-1e4d-4bd9-ba61-23c647249616"];
/**
 * Four digits are set into the Bluetooth base UUID, so "fff2" becomes
 * 0000fff2-0000-1000-8000-00805f9b34fb. Longer ids, such as the ring's own, pass through as they
 * are.
 */
const uuid = (short: string) => (short.length === 4 ? `0000${short}-0000-1000-8000-00805f9b34fb` : short);

/** "fff1:n fff2:w": what can be written to, notifies or indicates. */
const service = (id: string, characteristics: string) => ({
  uuid: uuid(id),
  characteristics: characteristics.split(" ").map((text): GattCharacteristic => {
    const [name = "", can = ""] = text.split(":");
    // The letters may stand together and in either order: "fff4:wn" gives true, true, false, a
    // characteristic that is both written to and heard.
    const [isWritable, notifies, indicates] = ["w", "n", "i"].map((letter) => can.includes(letter));
    return { uuid: uuid(name), isWritable, notifies, indicates } as GattCharacteristic;
  }),
});
const ring = service(RING, `${RING_WRITE}:w ${RING_NOTIFY}:n`);
const other = service("1800", "2a00:w 2a01:n");

it.each<[string, ReturnType<typeof service>[], ServiceOptions, string]>([
  ["the ring's own", [other, service("f618", "a001:w a002:n"), ring], {}, "wechat"],
  ["the older one", [other, service("f618", "a001:wn a002:n a003:w")], {}, "k6 a001 a002"],
  ["the alternative", [other, service("ff12", "a001:wi")], {}, "alt a001 a001"],
  ["a duplex bracelet", [service("fff0", "fff1:n fff2:w fff4:wn")], { braceletMode: true }, "fff4 fff4 fff1 fff4"],
  ["a bracelet of two", [service("fff0", "fff1:i fff2:w fff4:wi")], { braceletMode: true }, "fallback fff2 fff1 fff4"],
  ["whatever answers", [service("1801", "2a05:i"), other], {}, "fallback 2a00 2a01"],
])("talks to %s", (_name, services, options, expected) => {
  // Characters 4 to 8 are the short digits of an id on the base UUID, so the older service gives
  // "k6 a001 a002". Both of the ring's own characteristics give 5343 here, which is why the kind
  // alone tells that row apart. The expected text need only occur within the joined one.
  const { kind, write, notify } = chooseService(services, options);
  expect([kind, ...[write, ...notify].map((id) => id.slice(4, 8))].join(" ")).toMatch(expected);
});

// The options narrow what is accepted: with wechatOnly even a service that can be written to and
// heard is refused. The last two patterns also want the ids of the services that were found in the
// message.
it.each<[ReturnType<typeof service>[], ServiceOptions, RegExp]>([
  [[service(RING, `${RING_NOTIFY}:n`)], { requireCoolWearService: true }, /缺少 write\/notify 特征值/],
  [[service("f618", "a001:w a002:n")], { wechatOnly: true }, /未找到 49535343 戒指协议服务/],
  [[other], { requireCoolWearService: true }, /^未找到戒指协议服务.*已发现: 00001800-/],
  [[service("1801", "2a05:i")], {}, /^未找到可用的 write\+notify 服务。可用服务: 00001801-/],
])("says what is missing", (services, options, message) => {
  expect(() => chooseService(services, options)).toThrow(message);
});

/** A device that takes what is written to it, and answers what the test says. */
function openAir(answer: (written: string) => number[] | null, services = [ring]) {
  const written: string[] = [];
  // Does nothing until the simulator links and hands over its own way to speak; from then on
  // answers reach the phone through it.
  let tell: Parameters<Peripheral["link"]>[0] = () => {};
  // The peripheral below reads these fields through getters and functions, so a change made by a
  // test counts from the next look on.
  const air = {
    isInReach: true,
    advertisement: { localName: "HK06", rssi: -70, serviceUuids: [uuid("f618")] } as ReturnType<
      Peripheral["advertisement"]
    >,
    address: ADDRESS,
    held: new Uint8Array(),
  };
  const bluetooth = createBluetooth([
    {
      services,
      get address() {
        return air.address;
      },
      isInReach: () => air.isInReach,
      advertisement: () => air.advertisement,
      link: (speak) => {
        tell = speak;
      },
      unlink() {},
      read: () => air.held,
      take(characteristic, bytes) {
        // Two digits for each byte, also for small ones, so that the tests can cut the text by
        // position.
        const text = Array.from(bytes, (byte) => byte.toString(16).padStart(2, "0")).join("");
        written.push(`${characteristic.slice(4, 8)} ${text}`);
        const told = answer(text);
        // Answers come over the first characteristic of the first service that notifies. An answer
        // of null leaves the device silent.
        const heardOn = services[0]?.characteristics.find(({ notifies }) => notifies)?.uuid ?? "";
        if (told) tell(heardOn, [Uint8Array.from(told)]);
      },
    },
  ]);
  const log: string[] = [];
  const heard: RingAnswer[] = [];
  const connection = createCoolWearConnection(bluetooth, {
    onConnectionChange: (state) => log.push(state),
    onData: (told) => heard.push(told),
  });
  return { air, bluetooth, connection, written, log, heard, scanner: createCoolWearScanner(bluetooth) };
}

// The fixed start makes the time that syncTime sends the same on each run.
beforeEach(() => void vi.useFakeTimers({ now: new Date("2026-06-08T08:00:00+08:00") }));

it("links, writes its requests, and tells the end once", async () => {
  const { bluetooth, connection, written, log } = openAir(() => null);
  expect(await outcome(requestDeviceInfo(connection))).toBe("设备未连接");
  expect(await outcome(connection.connect(ADDRESS))).toBe("done");
  const requests = [
    requestDeviceInfo(connection),
    setAutoMeasureSwitch(connection, { heartRate: true, spo2: false }),
    syncUserInfo(connection, { height: 300, weight: 60, age: 30, gender: 1 }),
    syncTime(connection),
  ];
  // The four requests run side by side. Each fits into one frame, so the writes stand in the order
  // of the calls.
  await outcome(Promise.all(requests));
  // Cuts off 27 characters, which are four digits, a space and eleven bytes of hex, and the last
  // byte, to compare what lies between. The height of 300 doesn't fit into a byte and shows up as
  // 2c, its low byte (300 - 256 = 44); the weight of 60 is 3c and the age of 30 is 1e.
  expect(written.map((text) => text.slice(27, -2))).toEqual(["01", "210100", "022c3c1e0100", "023c06266a08"]);
  // The break is told at once and marks the link as lost, so the disconnect that follows has
  // nothing more to tell.
  bluetooth.dropLinks();
  await connection.disconnect();
  expect(log).toEqual(["connecting", "connected", "disconnected"]);
});

it("leaves no link behind when a connect fails", async () => {
  // The device links, but its one characteristic only indicates, so the connect fails after the
  // link is up and has to take it down again.
  const { air, bluetooth, connection, log } = openAir(() => null, [service("1801", "2a05:i")]);
  expect(await outcome(connection.connect(ADDRESS))).toMatch(/未找到可用/);
  expect([bluetooth.isLinked(ADDRESS), connection.isConnected(), log]).toEqual([
    false,
    false,
    ["connecting", "disconnected"],
  ]);
  // A discovery that never settles: only the time limit can end this connect, and its text names
  // the step and the limit.
  bluetooth.discover = () => new Promise(() => {});
  expect(await outcome(connection.connect(ADDRESS))).toBe("发现服务超时 (10000ms)");
  air.isInReach = false;
  expect(await outcome(connection.connect(ADDRESS))).toMatch(/timed out/);
  expect(bluetooth.isLinked(ADDRESS)).toBe(false);
});

it("has its way with the latest connect, also when the link breaks in the middle", async () => {
  const { bluetooth, connection } = openAir(() => null);
  // Both calls start before either has set its link. The second then replaces the first one's,
  // which fails at its next step and, as both are for the same device, leaves the Bluetooth link
  // alone.
  const [first, second] = [connection.connect(ADDRESS), connection.connect(ADDRESS)].map((work) => outcome(work, 3000));
  expect(await first).not.toBe("done");
  expect([await second, connection.isConnected()]).toEqual(["done", true]);
  // A failed MTU request by itself would do no harm, as the connection falls back to the smallest
  // size. Here it is the link, lost in the meantime, that must make the connect fail.
  bluetooth.requestMtu = async () => {
    bluetooth.dropLinks();
    throw new Error("disconnected");
  };
  expect([await outcome(connection.connect(ADDRESS)), connection.isConnected()]).toEqual(["设备未连接", false]);
});

const HEARTBEAT = [0x02, 0x69, 0xe4, 0, 0, 0, 0, 0];
/**
 * The characteristics stand in another order than the probe tries them: fff5 comes first here and
 * last there.
 */
const BRACELET = [service("fff0", "fff5:w fff2:w fff4:w fff1:n")];

it("finds out in which format a bracelet is written to", async () => {
  const { connection, written, heard } = openAir(
    (text) => (text.startsWith("0101") && text.length > 6 ? HEARTBEAT : null),
    BRACELET,
  );
  // Without a link there is nothing to probe, and nothing is written: the list below holds just
  // the two writes of the second call.
  expect(await connection.probeBraceletProtocol()).toBe(false);
  await outcome(connection.connect(ADDRESS, { braceletMode: true }));
  expect(await outcome(connection.probeBraceletProtocol())).toBe(true);
  expect(written).toEqual(["fff2 000101000000000000000101fb", "fff2 0101000000000000000101fb"]);
  // The probe takes the notification away from the receiver and hands it on afterwards, so it is
  // heard once and not lost.
  expect(heard).toMatchObject([{ cmd: CMD.SYNC_HEARTBEAT }]);
  await outcome(connection.sendRaw(CMD.SYNC_ASSIST_SWITCH, [1]));
  // Commands keep to the characteristic and the format that brought the answer.
  expect(written.at(-1)).toBe("fff2 010100000000000000022001da");
});

it("tries every way with a bracelet that is silent, and reads what it holds", async () => {
  const { air, connection, written } = openAir(() => null, BRACELET);
  await outcome(connection.connect(ADDRESS, { braceletMode: true }));
  // Thirty tries of 900 ms waiting and 80 ms pause take 29,400 ms, which fits into the limit given
  // here.
  expect(await outcome(connection.probeBraceletProtocol(), 31_000)).toBe(false);
  expect([...new Set(written.map((text) => text.slice(0, 4)))]).toEqual(["fff2", "fff4", "fff5"]);
  // Three characteristics that can be written to, times ten formats.
  expect(written).toHaveLength(30);
  // The bracelet still doesn't notify, but now a read finds bytes. The first try therefore ends in
  // a hit after its 900 ms, with one more write.
  air.held = Uint8Array.from(HEARTBEAT);
  expect(await outcome(connection.probeBraceletProtocol(), 1000)).toBe(true);
  expect(written).toHaveLength(31);
});

it("tells a device again only when it is heard better", async () => {
  const { air, scanner } = openAir(() => null);
  const told: number[] = [];
  const scan = scanner.scan(({ rssi }) => told.push(rssi), 500);
  // -68 is weaker than the -66 told before it and is left out; -60 beats both and is told.
  for (const rssi of [-70, -66, -68, -60]) {
    air.advertisement = { ...air.advertisement, rssi };
    await pass(400);
  }
  expect(told).toEqual([-70, -66, -60]);
  expect(await outcome(scan, 700)).toMatchObject([{ name: "HK06", rssi: -60, advertis: { mac: ADDRESS } }]);

  // With neither a name nor a hardware address to go by, the device isn't listed, although it
  // advertises the same service.
  Object.assign(air, { address: "phone-1", advertisement: { rssi: -70, serviceUuids: [uuid("f618")] } });
  expect(await outcome(scanner.scan((record) => told.push(record.rssi)))).toEqual([]);
});

it("scans without a filter where the phone refuses one, and says why it can't", async () => {
  const { bluetooth, scanner } = openAir(() => null);
  bluetooth.refusesFilter = true;
  // A power state of "Unknown" doesn't keep the scan from starting; "PoweredOff" further down
  // does.
  bluetooth.power = "Unknown";
  expect(await outcome(scanner.scan(() => {}))).toHaveLength(1);
  bluetooth.startScan = () => Promise.reject(new Error("no permission"));
  expect(await outcome(scanner.scan(() => {}))).toBe("SCAN_START_FAIL:no permission");
  // Starting a scan would still be refused, yet the power is what gets reported, so it is looked
  // at first.
  bluetooth.power = "PoweredOff";
  expect(await outcome(scanner.scan(() => {}))).toBe("BLE_NOT_ON:PoweredOff");
});
