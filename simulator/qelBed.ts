import { wait } from "@/core/async";
import { asRecord, parseJson } from "@/core/read";
import { joined, type Peripheral } from "./bluetooth";
import { tellCloudTwin } from "./cloudTwin";
import { isHomeWifi } from "./homeWifi";
import { keepState } from "./keptState";

const SERVICE = "0000ffe0-0000-1000-8000-00805f9b34fb";
const HEARS = "0000ffe2-0000-1000-8000-00805f9b34fb";
const TELLS = "0000ffe1-0000-1000-8000-00805f9b34fb";
const WRONG_NETWORK = 2;

const bytesOf = (text: string) => new TextEncoder().encode(text);

/** A cloud bed fresh from its box, as it is heard over Bluetooth. People and tests set the fields at any time. */
export function createQelBed() {
  const bed = keepState("qelBed", {
    address: "C4:D3:00:A1:B2:C3",
    sn: "A1B2C3",
    isInReach: false,
    /** It takes the network and says nothing. */
    isMute: false,
    /** It repeats the command before it answers. */
    echoes: false,
    /** It takes the network and never finds its way to the cloud. */
    staysOffline: false,
    answerMs: 500,
    joinMs: 3000,
  });
  let tell: ((characteristic: string, packets: Uint8Array[]) => void) | null = null;
  let heard: Uint8Array[] = [];

  async function takeCommand(text: string): Promise<void> {
    const { cmd, ssid, password } = asRecord(parseJson(text)) ?? {};
    if (cmd !== "set_wifi") return;
    const isRight = isHomeWifi(ssid, password);
    await wait(bed.answerMs);
    if (bed.echoes) tell?.(TELLS, [bytesOf(text)]);
    // In two pieces, as its chip does it.
    if (!bed.isMute) tell?.(TELLS, ['{"resu', `lt":${isRight ? 0 : WRONG_NETWORK}}\r\n`].map(bytesOf));
    await wait(bed.joinMs);
    const isOn = isRight && !bed.staysOffline;
    await tellCloudTwin("beds", { sn: bed.sn, productKey: "qel_iswb", isOn }).catch(() => undefined);
  }

  const peripheral: Peripheral = {
    get address() {
      return bed.address;
    },
    isInReach: () => bed.isInReach,
    advertisement: () => ({ name: `VQ-ISWB21200-${bed.sn}`, rssi: -52 }),
    services: [
      { uuid: "00001800-0000-1000-8000-00805f9b34fb", characteristics: [] },
      {
        uuid: SERVICE,
        characteristics: [
          { uuid: TELLS, isWritable: false, answersWrites: false, notifies: true, indicates: false },
          { uuid: HEARS, isWritable: true, answersWrites: true, notifies: false, indicates: false },
        ],
      },
    ],
    link(speak) {
      tell = speak;
      heard = [];
    },
    unlink() {
      tell = null;
    },
    take(_characteristic, bytes) {
      heard.push(bytes);
      const text = new TextDecoder().decode(joined(heard));
      if (!text.endsWith("\r\n")) return;
      heard = [];
      void takeCommand(text);
    },
  };
  return Object.assign(bed, { peripheral });
}
