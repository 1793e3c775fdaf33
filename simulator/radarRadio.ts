/*
 * Offers the simulated radar as a Bluetooth peripheral. Linking only keeps the way to speak; the
 * greeting starts a timer, which sends fresh readings and waves from the radar until the link
 * ends.
 */
import type { Peripheral } from "./bluetooth";
import type { createRadar } from "./radar";

const SERVICE = "6e400001-b5a3-f393-e0a9-e50e24dcca9e";
const HEARS = "6e400002-b5a3-f393-e0a9-e50e24dcca9e";
const TELLS = "6e400003-b5a3-f393-e0a9-e50e24dcca9e";
const HELLO = "55aaab000d0a";
const PACKET_MS = 900;
/**
 * The radar's wave samples lie 100 ms apart, so 9 of them fill the 900 ms between packets and
 * successive slices join up.
 */
const SLICE = 9;

const hexOf = (bytes: Uint8Array) => [...bytes].map((byte) => byte.toString(16).padStart(2, "0")).join("");

/** The radar over the air: once greeted it sends its readings, and its waves slice by slice. */
export function createRadarRadio(radar: ReturnType<typeof createRadar>): Peripheral {
  let tell: ((characteristic: string, packets: Uint8Array[]) => void) | null = null;
  let ticker: ReturnType<typeof setInterval> | undefined;

  function send(): void {
    const { inBed = 0, breathRate = 0, heartRate = 0, movement = 0, signal = 0, alarmType = 0 } = radar.vitalsNow();
    const { breathWave, heartWave } = radar.wavesNow();
    // Movement takes two bytes, the high one first: 300 goes out as 1, 44.
    const head = [0x55, 0xaa, 0xa1, inBed, breathRate, heartRate, movement >> 8, movement & 0xff, signal, alarmType];
    const wave = [1, ...breathWave.slice(-SLICE), 1, ...heartWave.slice(-SLICE)];
    // Both packets have 20 bytes: 10 of head and 10 zeros, then twice a 1 with 9 samples.
    tell?.(TELLS, [Uint8Array.from([...head, ...Array.from({ length: 10 }, () => 0)]), Uint8Array.from(wave)]);
  }

  return {
    get address() {
      return radar.mac;
    },
    // Out of reach here while the radar's module holds the link.
    isInReach: () => radar.isInReach && !radar.isLinked(),
    advertisement: () => ({ localName: radar.name, rssi: -52 }),
    services: [
      {
        uuid: SERVICE,
        characteristics: [
          { uuid: HEARS, isWritable: true, answersWrites: true, notifies: false, indicates: false },
          { uuid: TELLS, isWritable: false, answersWrites: false, notifies: true, indicates: false },
        ],
      },
    ],
    link(speak) {
      tell = speak;
    },
    unlink() {
      tell = null;
      clearInterval(ticker);
    },
    take(_characteristic, bytes) {
      if (hexOf(bytes) !== HELLO) return;
      // A repeated greeting restarts the timer; without this, two would send side by side.
      clearInterval(ticker);
      ticker = setInterval(send, PACKET_MS);
    },
  };
}
