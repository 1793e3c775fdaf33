/*
 * Plays a phone's Bluetooth in memory for the peripherals it is given. A timer reports those in
 * reach, connecting makes a link after a delay, and reads and writes then go straight to the
 * peripheral. What a peripheral tells comes back in packets cut to the link's size and reaches the
 * monitors. The map of links alone decides who is connected; calls that need a link fail without
 * one. Settings and methods sit on one object, so a changed field counts from its next use.
 */
import { wait } from "@/core/async";
import { createEmitter } from "@/core/emitter";
import type { Bluetooth, BluetoothSighting, GattPlace, GattService } from "@/platform/bluetooth.types";

const SIGHTING_MS = 400;
/** What Bluetooth itself takes of a packet. */
const HEAD_BYTES = 3;
/**
 * Leaves 20 bytes of data in a packet, 23 - 3.
 */
const SMALLEST_MTU = 23;

/** A device in the air that any app can talk to. */
export interface Peripheral {
  readonly address: string;
  isInReach(): boolean;
  /**
   * Asked anew at each sighting, so it may change during a scan.
   */
  advertisement(): Omit<BluetoothSighting, "id">;
  services: GattService[];
  /** What it wants to say goes through `tell`: one answer, which may be several packets. */
  link(tell: (characteristic: string, packets: Uint8Array[]) => void): void;
  unlink(): void;
  take(characteristic: string, bytes: Uint8Array): void;
  read?(characteristic: string): Uint8Array;
}

export const joined = (parts: readonly ArrayLike<number>[]): Uint8Array =>
  Uint8Array.from(parts.flatMap((part) => Array.from(part)));

function cut(bytes: Uint8Array, size: number): Uint8Array[] {
  // 45 bytes at size 20 give pieces of 20, 20 and 5; no bytes give no piece.
  const count = Math.ceil(bytes.length / size);
  return Array.from({ length: count }, (_, index) => bytes.slice(index * size, (index + 1) * size));
}

/** The phone's Bluetooth and what is in the air around it. People and tests set the fields at any time. */
export function createBluetooth(peripherals: Peripheral[]) {
  const places = {
    power: "PoweredOn",
    /** False for an iPhone, which knows devices by names of its own. */
    knowsAddresses: true,
    refusesFilter: false,
    /** The packet size that devices grant; some grant no more than the smallest one. */
    grantedMtu: 247,
    /** Packets are joined into one stream and cut every so many bytes; 0 keeps them apart, as far as they fit. */
    chunkBytes: 0,
    connectMs: 200,
  };
  interface Link {
    peripheral: Peripheral;
    mtu: number;
    values: ReturnType<typeof createEmitter<[string, Uint8Array]>>;
    ends: ReturnType<typeof createEmitter<[string | undefined]>>;
  }
  const links = new Map<string, Link>();
  let scan: ReturnType<typeof setInterval> | undefined;
  let connects = 0;

  // Without addresses, AA:BB:CC:DD:EE:FF becomes an id that ends in AABBCCDDEEFF.
  const idOf = ({ address }: Peripheral) =>
    places.knowsAddresses ? address : `6E400001-B5A3-F393-E0A9-${address.replaceAll(":", "")}`;
  const named = (deviceId: string) => peripherals.find((peripheral) => idOf(peripheral) === deviceId);

  function linkOf(deviceId: string): Link {
    const link = links.get(deviceId);
    if (!link) throw new Error(`Device ${deviceId} is not connected`);
    return link;
  }

  function end(deviceId: string, reason?: string): void {
    const link = links.get(deviceId);
    if (!link) return;
    // The link goes first, so that the peripheral and the listeners already find the device
    // disconnected. Ending it a second time does nothing.
    links.delete(deviceId);
    link.peripheral.unlink();
    link.ends.emit(reason);
  }

  async function send(link: Link, characteristic: string, packets: Uint8Array[]): Promise<void> {
    const size = link.mtu - HEAD_BYTES;
    // Two packets of 15 bytes with chunkBytes 20 arrive as 20 and 10, their border lost; with 0
    // they arrive as 15 and 15. Neither way is a piece larger than the link allows.
    const pieces = places.chunkBytes
      ? cut(joined(packets), Math.min(places.chunkBytes, size))
      : packets.flatMap((packet) => cut(packet, size));
    for (const piece of pieces) {
      await wait(1);
      // Asked before each piece, because the link may end during the wait. The link itself is
      // compared, not its id, so a new connection to the same device doesn't revive an old answer.
      if ([...links.values()].includes(link)) link.values.emit(characteristic, piece);
    }
  }

  // UUIDs may be written in either case.
  const same = (a: string, b: string) => a.toLowerCase() === b.toLowerCase();
  function abilities({ deviceId, service, characteristic }: GattPlace) {
    const { peripheral } = linkOf(deviceId);
    const found = peripheral.services
      .find(({ uuid }) => same(uuid, service))
      ?.characteristics.find(({ uuid }) => same(uuid, characteristic));
    if (!found) throw new Error(`Characteristic ${characteristic} not found`);
    return { peripheral, ...found };
  }

  const central: Omit<Bluetooth, "knowsAddresses"> = {
    state: async () => places.power,
    async startScan(serviceUuids, onSighting) {
      if (serviceUuids && places.refusesFilter) throw new Error("Cannot start scanning operation");
      // A new scan replaces the running one, so there is one timer at most.
      clearInterval(scan);
      scan = setInterval(() => {
        for (const peripheral of peripherals) {
          const sighting = peripheral.advertisement();
          const told = sighting.serviceUuids ?? [];
          const isWanted = !serviceUuids || serviceUuids.some((wanted) => told.some((uuid) => same(uuid, wanted)));
          // A linked device is not sighted until its link ends.
          const isHeard = isWanted && peripheral.isInReach() && !links.has(idOf(peripheral));
          if (isHeard) onSighting({ id: idOf(peripheral), ...sighting });
        }
      }, SIGHTING_MS);
    },
    async stopScan() {
      clearInterval(scan);
    },

    async connect(deviceId, timeoutMs) {
      connects += 1;
      // Each connect draws a number, and any later connect or disconnect raises the count. If A
      // draws 1 and B draws 2 while A still waits, A wakes to find 1 is not 2 and is cancelled,
      // even when B is another device.
      const mine = connects;
      const peripheral = named(deviceId);
      await wait(places.connectMs);
      if (mine !== connects) throw new Error("Operation was cancelled");
      // Reach is checked after the wait, so a device that comes near meanwhile still connects. An
      // unknown id is treated like one out of reach: it fails only when the rest of the timeout
      // has passed.
      if (!peripheral?.isInReach()) {
        await wait(timeoutMs - places.connectMs);
        throw new Error(`Device ${deviceId} connection timed out`);
      }
      if (links.has(deviceId)) throw new Error(`Device ${deviceId} is already connected`);
      // Every link starts with the smallest packets until requestMtu raises the size.
      const link: Link = { peripheral, mtu: SMALLEST_MTU, values: createEmitter(), ends: createEmitter() };
      links.set(deviceId, link);
      peripheral.link((characteristic, packets) => void send(link, characteristic, packets));
    },
    async disconnect(deviceId) {
      // Raised before the check for a link, so a connect still waiting is cancelled even though
      // this call then throws.
      connects += 1;
      linkOf(deviceId);
      end(deviceId);
    },
    onDisconnect: (deviceId, listener) => linkOf(deviceId).ends.subscribe(listener),
    discover: async (deviceId) => linkOf(deviceId).peripheral.services,
    async requestMtu(deviceId, mtu) {
      const link = linkOf(deviceId);
      if (places.grantedMtu <= SMALLEST_MTU) throw new Error(`Device ${deviceId} MTU exchange failed`);
      // The lesser of the two wins: 512 asked and 247 granted give 247, or 244 bytes of data.
      link.mtu = Math.min(mtu, places.grantedMtu);
      return link.mtu;
    },
    monitor(place, onValue) {
      const { notifies, indicates } = abilities(place);
      if (!notifies && !indicates) throw new Error(`Characteristic ${place.characteristic} can't be monitored`);
      // Values of all characteristics pass through the link's one emitter, so each monitor picks
      // out its own.
      return linkOf(place.deviceId).values.subscribe((characteristic, bytes) => {
        if (same(characteristic, place.characteristic)) onValue(bytes);
      });
    },
    // A peripheral that has no read gives empty bytes, not an error.
    read: async (place) => abilities(place).peripheral.read?.(place.characteristic) ?? new Uint8Array(),
    async write(place, bytes) {
      const { peripheral, isWritable } = abilities(place);
      if (!isWritable) throw new Error(`Characteristic ${place.characteristic} write failed`);
      peripheral.take(place.characteristic, bytes);
    },
  };
  return Object.assign(places, central, {
    /** Ends all links, as when devices go out of reach or are switched off. */
    dropLinks() {
      // The reason tells listeners of a lost link; disconnect gives none.
      for (const deviceId of [...links.keys()]) end(deviceId, "Device was disconnected");
    },
    // Takes the address, not the id, so it also works while addresses are hidden.
    isLinked: (address: string) => [...links.values()].some(({ peripheral }) => peripheral.address === address),
  });
}
