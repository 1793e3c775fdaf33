/*
 * Turns the state of a `CoolwearDevice` into the bytes it would send by Bluetooth. A write reaches
 * `take`, is checked by `commandOf`, and after a delay `answer` builds the payload from the table
 * and sends it in packets through `tell`. `tell` exists only between `link` and `unlink`, and also
 * serves to recognise whether the link is still the same one. Numbers go out with the lowest byte
 * first.
 */
import { wait } from "@/core/async";
import { joined, type Peripheral } from "./bluetooth";
import type { CoolwearDevice } from "./coolwear";
import { curveOf } from "./wearer";

/**
 * Advertised only; once linked, the device offers `SERVICE` instead.
 */
const FOUND_BY = "0000f618-0000-1000-8000-00805f9b34fb";
const SERVICE = "49535343-fe7d-4ae5-8fa9-9fafd205e455";
const HEARS = "49535343-8841-43f4-a8d4-ecbe34729bb3";
const TELLS = "49535343-1e4d-4bd9-ba61-23c647249616";
/** How much of an answer the necklace puts into one packet. */
const PACKET_BYTES = 200;
const STAGE_MS = 20 * 60_000;
const STAGES = [1, 1, 2, 2, 1, 3];
const HEARTBEAT_MS = 60_000;
const NOTHING = 0xff;

/**
 * An absent value becomes 0xffff. 310 is sent as 0x36, 0x01.
 */
const u16 = (value = 0xffff) => [value & 0xff, (value >> 8) & 0xff];
/**
 * The upper half is divided off rather than shifted, so values above 31 bits, such as late times
 * in seconds, don't turn negative.
 */
const u32 = (value: number) => [...u16(value), ...u16(Math.floor(value / 0x10000))];
/**
 * Keeps the low byte of the sum and flips its bits: 1 and 2 give 0xfc.
 */
const inverted = (bytes: readonly number[]) => ~bytes.reduce((sum, byte) => sum + byte, 0) & 0xff;

/** An answer as the device sends it: in numbered packets, each with its own checksum. */
function packetsOf(command: number, payload: readonly number[]): Uint8Array[] {
  // An empty payload still needs one packet to carry its command. 450 bytes make three packets, of
  // 200, 200 and 50.
  const count = Math.max(1, Math.ceil(payload.length / PACKET_BYTES));
  return Array.from({ length: count }, (_, index) => {
    const part = payload.slice(index * PACKET_BYTES, (index + 1) * PACKET_BYTES);
    // The length byte counts the command as well, so a full part gives 201. `PACKET_BYTES` can't
    // go above 254 without overflowing it.
    const body = [1, ...u32(count), ...u32(index), part.length + 1, command, ...part];
    return Uint8Array.from([0, ...body, inverted(body)]);
  });
}

/** Over the air: what the necklace understands and says, byte for byte. */
export function createNecklaceRadio(necklace: CoolwearDevice) {
  let tell: ((characteristic: string, packets: Uint8Array[]) => void) | null = null;
  let heartbeat: ReturnType<typeof setInterval> | undefined;

  const seconds = (at: number) => u32(Math.floor((at + necklace.clockShiftMs) / 1000));
  // The top bit tells of charging, the other seven hold the charge: 80 while charging is 0xd0.
  const power = () => necklace.battery | (necklace.isCharging ? 0x80 : 0);
  const address = () => necklace.mac.split(":").map((pair) => Number.parseInt(pair, 16));
  // 36.6 becomes 366, sent as 0x6e, 0x01. A missing temperature is 0 here, not 0xffff.
  const tenths = (degrees = 0) => u16(Math.round(degrees * 10));

  function vitals() {
    const { at, body } = necklace.held();
    const { heartRate = NOTHING, spo2 = NOTHING, temperature, stress } = body;
    // A missing stress stays undefined and so becomes 0xffff, while a real 0 stays 0.
    return { at, pulse: [heartRate, spo2], temperature: tenths(temperature), stress: u16(stress && stress * 20) };
  }
  function summary(): number[] {
    const { pulse, temperature, stress } = vitals();
    const { awakeMinutes, deepMinutes, lightMinutes, remMinutes } = necklace.nights[0] ?? {};
    const night = [awakeMinutes, deepMinutes, lightMinutes, remMinutes].flatMap((minutes = 0) => u16(minutes));
    const worn = [power(), Number(necklace.isWorn), ...u32(necklace.stepsNow())];
    return [...worn, ...pulse, ...temperature, ...night, ...u16(310), ...stress];
  }
  /** The nights one after another, oldest first. */
  function stages(): number[] {
    const records = necklace.nights
      .slice(0, 2)
      .reverse()
      .flatMap(({ startTimeMs = 0, endTimeMs = 0 }) => {
        // A started stage counts as a whole one: 70 minutes make four records, and the closing one
        // with stage 0 makes five.
        const count = Math.ceil((endTimeMs - startTimeMs) / STAGE_MS);
        const asleep = Array.from({ length: count }, (_, place) => [
          STAGES[place % STAGES.length] ?? 1,
          ...seconds(startTimeMs + place * STAGE_MS),
        ]);
        return [...asleep, [0, ...seconds(endTimeMs)]];
      });
    // The count is a single byte, so the list must stay below 256 records. The same holds for
    // `curve`.
    return [records.length, ...records.flat()];
  }
  function curve(field: Parameters<typeof curveOf>[0], bytesOf = (value: number) => [value]): number[] {
    const { startTimeMs, intervalMinutes, values } = curveOf(field);
    // Empty slots are left out, but each time is reckoned from the slot's own place, so gaps don't
    // move later values.
    const records = values.flatMap((value, slot) =>
      value ? [[...seconds(startTimeMs + slot * intervalMinutes * 60_000), ...bytesOf(value)]] : [],
    );
    return [records.length, ...records.flat()];
  }
  function snapshot(): number[] {
    const { at, pulse, temperature } = vitals();
    // Without a reading the zeros fill the same eight bytes: four of time, two of pulse, two of
    // temperature.
    return at ? [...seconds(at), ...pulse, ...temperature] : [0, 0, 0, 0, 0, 0, 0, 0];
  }
  function measured(): number[] {
    const { pulse, stress } = vitals();
    return necklace.isWorn ? [...pulse, ...u16(310), ...stress] : [NOTHING, NOTHING, ...u16(), ...u16()];
  }

  const answers: Readonly<Record<number, () => number[]>> = {
    1: () => [power(), 1, 2, 3, 0, 1, 12, ...address()],
    5: measured,
    7: () => [1, ...seconds(Date.now()), ...u16(necklace.stepsNow()), 0, 0],
    16: () => curve("heartRate"),
    17: () => curve("hrv"),
    18: () => curve("spo2"),
    20: () => curve("temperature", tenths),
    21: stages,
    65: snapshot,
    112: summary,
  };

  /** Only a whole packet with the right checksum is understood. */
  function commandOf(bytes: Uint8Array): number | null {
    // The checksum covers neither the leading zero nor itself.
    const body = [...bytes.subarray(1, -1)];
    // Twelve bytes surround what the length byte counts, so a bare command is 13 bytes long.
    const isWhole = bytes[0] === 0 && bytes.length === 12 + (bytes[10] ?? 0);
    return isWhole && inverted(body) === bytes.at(-1) ? (bytes[11] ?? null) : null;
  }
  async function answer(command: number): Promise<void> {
    // Remembers the link that asked. If it was closed or replaced during the wait, the answer is
    // dropped.
    const mine = tell;
    const make = answers[command];
    const measures = command === 0x05 || command === 0x41;
    await wait(measures ? necklace.measureMs : necklace.answerMs);
    // The payload is made only now, so it shows the necklace as it is after the wait. Unknown
    // commands get no answer.
    if (make && mine === tell && !necklace.isMute) tell?.(TELLS, packetsOf(command, make()));
  }

  const peripheral: Peripheral = {
    get address() {
      return necklace.mac;
    },
    isInReach: () => necklace.isInReach,
    advertisement: () => ({
      localName: necklace.name,
      rssi: -61,
      serviceUuids: [FOUND_BY],
      manufacturerData: Uint8Array.from([2, 1, power(), ...address()]),
    }),
    services: [
      { uuid: "0000180a-0000-1000-8000-00805f9b34fb", characteristics: [] },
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
      // Only one heartbeat is remembered, so `unlink` must come before another `link`, or the
      // earlier one could no longer be stopped.
      heartbeat = setInterval(() => speak(TELLS, packetsOf(0x69, [power()])), HEARTBEAT_MS);
    },
    unlink() {
      tell = null;
      clearInterval(heartbeat);
    },
    take(_characteristic, bytes) {
      const command = commandOf(bytes);
      if (command !== null) void answer(command);
    },
  };
  // `say` sends its bytes as they are, without packet header or checksum, and even while the
  // necklace is mute.
  return {
    peripheral,
    /** Says something without being asked. */
    say: (bytes: ArrayLike<number>) => tell?.(TELLS, [joined([bytes])]),
  };
}
