/*
 * Sorts a packet from the radar into vitals, a pair of waves or nothing, and holds the UUIDs and
 * opening bytes for the link.
 */
import type { RadarBlePacket } from "../types";

/** The Nordic UART Service. */
export const RADAR_NUS_SERVICE = "6e400001-b5a3-f393-e0a9-e50e24dcca9e";
export const RADAR_NUS_WRITE = "6e400002-b5a3-f393-e0a9-e50e24dcca9e";
export const RADAR_NUS_NOTIFY = "6e400003-b5a3-f393-e0a9-e50e24dcca9e";
/** Has it begin to tell. */
export const RADAR_HANDSHAKE: readonly number[] = [0x55, 0xaa, 0xab, 0x00, 0x0d, 0x0a];

const PACKET_BYTES = 20;
const VITALS_HEAD = [0x55, 0xaa, 0xa1];

export function parseRadarBlePacket(packet: ArrayLike<number>): RadarBlePacket {
  const bytes = Array.from(packet);
  if (bytes.length !== PACKET_BYTES) return { kind: "ignore" };
  const isVitals = VITALS_HEAD.every((byte, place) => bytes[place] === byte) && bytes[19] === 0;
  // Bytes 1 to 9 are breath and 11 to 19 heart; bytes 0 and 10 belong to neither.
  if (!isVitals) return { kind: "wave", breath: bytes.slice(1, 10), heart: bytes.slice(11) };
  const [inBed = 0, breathRate, heartRate, high = 0, low = 0, signal = 0, alarmType = 0] = bytes.slice(3);
  // A rate of 0 gets no key at all, so it can't pass for a reading.
  const rates = { ...(breathRate && { breathRate }), ...(heartRate && { heartRate }) };
  // High byte first: 1 and 44 make 300.
  return { kind: "vitals", vitals: { inBed, ...rates, movement: high * 256 + low, signal, alarmType } };
}
