/*
 * Plays a mattress that is brought into the Wi-Fi over Bluetooth. Writes are collected by
 * characteristic in `written`; the text "pair" then makes `join` check the name and password and
 * answer through `tell`, which is there only between `link` and `unlink`. The fields of `mattress`
 * are read at the moment of use, so setting one changes what a running link does next.
 */
import { wait } from "@/core/async";
import type { Peripheral } from "./bluetooth";
import { tellCloudTwin } from "./cloudTwin";
import { isHomeWifi } from "./homeWifi";
import { keepState } from "./keptState";

const WIFI = "91c59da2-fa4d-4cfa-9fd2-b174f76667a5";
const SSID = "669dc4dc-0434-433c-a7a3-fac7aa388703";
const PASSWORD = "90e61c79-6e04-48e2-9790-acb6e657c68a";
const COMMAND = "6c7bd268-00d1-443d-ab5a-84e6bd6650e6";
const INFO_SERVICE = "6e400001-b5a3-f393-e0a9-e50e24dcca9e";
const INFO = "6e400004-b5a3-f393-e0a9-e50e24dcca9e";

const bytesOf = (text: string) => new TextEncoder().encode(text);
const hears = { isWritable: true, answersWrites: true, notifies: false, indicates: false };

/** The thin radar mattress as it is heard over Bluetooth. People and tests set the fields at any time. */
export function createThinMattress() {
  const mattress = keepState("thinMattress", {
    address: "3C:71:BF:2E:99:9A",
    wifiMac: "3c:71:bf:2e:99:99",
    isInReach: false,
    /** Its address in the network can be read before it is there; otherwise it has to be asked for. */
    tellsInfo: true,
    isMute: false,
    joinMs: 2000,
  });
  let tell: ((characteristic: string, packets: Uint8Array[]) => void) | null = null;
  const written = new Map<string, string>();
  // The text ends with a zero byte, which is part of what is sent.
  const info = () => bytesOf(`mac:${mattress.wifiMac} v:2.1.0\0`);
  const say = (...packets: Uint8Array[]) => tell?.(COMMAND, packets);

  // Answers twice in packets of two bytes: 1, 0 at once, then after `joinMs` either 2, 0 for the
  // right network or 3, 0 for a wrong one. The name and password are looked up after the wait, so
  // a new link in between, which clears them, leads to a check without them.
  async function join(): Promise<void> {
    say(Uint8Array.of(1, 0));
    await wait(mattress.joinMs);
    const isRight = isHomeWifi(written.get(SSID), written.get(PASSWORD));
    // The cloud is told before the app hears of success, and a failure there doesn't change the
    // answer.
    if (isRight) await tellCloudTwin("radar", { mac: mattress.wifiMac, isSetUp: true }).catch(() => undefined);
    // Being mute holds back only this last packet; the first one and the answer to "get mac" still
    // come.
    if (!mattress.isMute) say(Uint8Array.of(isRight ? 2 : 3, 0));
  }

  const peripheral: Peripheral = {
    get address() {
      return mattress.address;
    },
    isInReach: () => mattress.isInReach,
    advertisement: () => ({
      name: "SMARTBED-9999",
      rssi: -58,
      serviceUuids: [WIFI],
      manufacturerData: Uint8Array.from([0, 1, 0x3c, 0x71, 0xbf, 0x2e, 0x99, 0x9a]),
    }),
    services: [
      {
        uuid: WIFI,
        characteristics: [
          { uuid: SSID, ...hears },
          { uuid: PASSWORD, ...hears },
          { uuid: COMMAND, ...hears, notifies: true },
        ],
      },
      {
        uuid: INFO_SERVICE,
        characteristics: [{ uuid: INFO, ...hears, isWritable: false, answersWrites: false }],
      },
    ],
    link(speak) {
      tell = speak;
      written.clear();
    },
    unlink() {
      tell = null;
    },
    read: () => (mattress.tellsInfo ? info() : new Uint8Array()),
    take(characteristic, bytes) {
      const text = new TextDecoder().decode(bytes);
      written.set(characteristic, text);
      if (characteristic !== COMMAND) return;
      // Not awaited, so the write is over at once and the result arrives later as a packet.
      if (text === "pair") void join();
      if (text === "get mac") say(info());
    },
  };
  return Object.assign(mattress, { peripheral });
}
