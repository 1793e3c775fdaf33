/*
 * Keeps one radar linked over Bluetooth and turns its packets into vitals, waves and link events.
 * connect names the wanted radar and runs linkUp, whose notifications go to takePacket; a lost
 * link goes through scheduleReconnect back to linkUp. They share the state held in the closure,
 * and work that was begun goes on only while `wanted` is still the very record it began with.
 */
import { TimeLimitError, withTimeLimit } from "@/core/async";
import { createEmitter } from "@/core/emitter";
import { createLog } from "@/core/log";
import { bluetooth } from "@/platform/bluetooth";
import { waitPoweredOn } from "@/platform/bluetoothPower";
import { formatIosBleUuid, normalizeRadarHexId } from "../radarIds";
import type { RadarLinkEvent, RadarScanHit, RadarVitals, RadarWaveform } from "../types";
import { mergeVitals } from "./codes";
import { liveMovement } from "./movement";
import { parseRadarBlePacket, RADAR_HANDSHAKE, RADAR_NUS_NOTIFY, RADAR_NUS_SERVICE, RADAR_NUS_WRITE } from "./packets";

const CONNECT_MS = 45_000;
const EMIT_MS = 500;
const MOST_SAMPLES = 120;
const FIRST_PAUSE_MS = 2000;
/**
 * Pauses double from 2 to 4, 8 and 16 seconds; the next would be 32 and is cut to this.
 */
const LONGEST_PAUSE_MS = 30_000;

const log = createLog("RadarIosBle");

/** How long to wait after so many vain tries. */
const reconnectDelay = (tries: number): number => Math.min(LONGEST_PAUSE_MS, FIRST_PAUSE_MS * 2 ** Math.min(tries, 4));

/** Lets one reading through in half a second, however fast the radar sends. */
function createPacer() {
  // Lets the very first call through.
  let last = Number.NEGATIVE_INFINITY;
  return (): boolean => {
    const now = Date.now();
    // After a pass at 1000, 1499 is refused and 1500 passes. A clock that was set back passes too,
    // or nothing would be told until it caught up.
    if (now >= last && now - last < EMIT_MS) return false;
    last = now;
    return true;
  };
}

/** The radar without the app's native module, as an iPhone reaches it: packet by packet. Offers what `radarNative` does. */
export function createRadarIosBleBridge() {
  const scans = createEmitter<[RadarScanHit]>();
  const links = createEmitter<[RadarLinkEvent]>();
  const vitalsTold = createEmitter<[RadarVitals]>();
  const wavesTold = createEmitter<[RadarWaveform]>();
  // One pacer each, so that a wave doesn't use up the turn of a reading.
  const mayTellVitals = createPacer();
  const mayTellWave = createPacer();

  /** The radar that is wanted; a drop or a second connect makes another record of it. */
  let wanted: { mac: string; uuid: string } | null = null;
  // The normalized id, not the uuid; empty while nothing is linked.
  let connectedId = "";
  let releases: (() => void)[] = [];
  let timer: ReturnType<typeof setTimeout> | undefined;
  let tries = 0;
  let vitals: RadarVitals = {};
  // The movement the radar itself told last. It is kept apart from vitals.movement, which may hold
  // the wave's score: fed back in, a high score could never fall again.
  let packetMovement = 0;
  let breathWave: number[] = [];
  let heartWave: number[] = [];

  // Ends the subscriptions and forgets the link, but doesn't hang up the radio.
  function clearLink(): void {
    for (const release of releases) release();
    releases = [];
    connectedId = "";
  }

  function emitVitals(): void {
    // A refused reading isn't lost: it is merged into vitals already, and goes out with the next
    // one that passes.
    if (!mayTellVitals()) return;
    vitals = { ...vitals, timestamp: Date.now() };
    vitalsTold.emit(vitals);
  }

  // Drops the oldest samples first: 117 held and 9 new make 126, of which the first six go.
  const join = (wave: number[], more: number[]) => [...wave, ...more].slice(-MOST_SAMPLES);

  function takePacket(mac: string, bytes: Uint8Array): void {
    const packet = parseRadarBlePacket(bytes);
    if (packet.kind === "ignore") return;
    if (packet.kind === "vitals") {
      packetMovement = packet.vitals.movement;
      const movement = liveMovement(packetMovement, breathWave, heartWave);
      vitals = mergeVitals(vitals, { ...packet.vitals, mac, movement, timestamp: Date.now() });
      emitVitals();
      return;
    }
    breathWave = join(breathWave, packet.breath);
    heartWave = join(heartWave, packet.heart);
    const movement = liveMovement(packetMovement, breathWave, heartWave);
    // Wave packets come without vitals, so they cause a reading only when they change the
    // movement.
    if (movement !== (vitals.movement ?? 0)) {
      vitals = { ...vitals, mac, movement, timestamp: Date.now() };
      emitVitals();
    }
    if (mayTellWave()) {
      // Listeners get copies, so altering them leaves the held waves alone.
      wavesTold.emit({ mac, breathWave: [...breathWave], heartWave: [...heartWave], timestamp: Date.now() });
    }
  }

  function scheduleReconnect(): void {
    clearTimeout(timer);
    const mine = wanted;
    if (!mine) return;
    timer = setTimeout(() => {
      // Compares the record, not the id: a new connect to the same radar also ends this round.
      if (wanted !== mine) return;
      linkUp(mine).catch((failure: unknown) => {
        log.info("not linked again:", failure);
        if (wanted === mine) scheduleReconnect();
      });
    }, reconnectDelay(tries));
    // Raised after the delay was worked out, so the first pause is the shortest.
    tries += 1;
  }

  async function linkUp(mine: { mac: string; uuid: string }): Promise<void> {
    const { mac, uuid } = mine;
    /** A step of the link; it fails when another radar is wanted by now, or none. */
    const step = async <T>(work: Promise<T>): Promise<T> => {
      // Work under way isn't broken off; its answer is thrown away once it comes.
      const answer = await work;
      if (wanted !== mine) throw new Error("连接已取消");
      return answer;
    };
    await step(bluetooth.stopScan().catch(() => undefined));
    await step(waitPoweredOn(bluetooth));
    clearLink();
    // Starts afresh, so that no reading from before this link is shown as current.
    vitals = { mac };
    links.emit({ connected: false, mac });
    try {
      // The limit is given to the platform and set around its call as well; only the outer one
      // gets the timeout message.
      await step(
        withTimeLimit(bluetooth.connect(uuid, CONNECT_MS), CONNECT_MS).catch((failure: unknown) => {
          throw failure instanceof TimeLimitError ? new Error("Radar BLE connection timeout") : failure;
        }),
      );
      // Services must be discovered before their characteristics can be written or monitored.
      await step(bluetooth.discover(uuid));
      const place = { deviceId: uuid, service: RADAR_NUS_SERVICE };
      const hello = Uint8Array.from(RADAR_HANDSHAKE);
      await step(bluetooth.write({ ...place, characteristic: RADAR_NUS_WRITE }, hello, { withResponse: true }));
      releases = [
        bluetooth.monitor(
          { ...place, characteristic: RADAR_NUS_NOTIFY },
          (bytes) => takePacket(mac, bytes),
          (failure) => log.info("notification:", failure),
        ),
        bluetooth.onDisconnect(uuid, () => {
          // Cleared before the event, so a listener that asks isConnectedSync hears false.
          clearLink();
          links.emit({ connected: false, mac, error: "Disconnected" });
          if (wanted === mine) scheduleReconnect();
        }),
      ];
    } catch (failure) {
      // A link that was made half would be in the way of the next try.
      await bluetooth.disconnect(uuid).catch(() => undefined);
      // Reaches the caller of connect on a first try, and scheduleReconnect on a later one.
      throw failure;
    }
    connectedId = mac;
    // The next loss starts again with the shortest pause.
    tries = 0;
    links.emit({ connected: true, mac });
  }

  return {
    isConnectedSync: () => connectedId !== "",
    isConnected: async () => connectedId !== "",
    getVitals: (): RadarVitals => ({ ...vitals }),
    refreshVitals: async (): Promise<RadarVitals> => ({ ...vitals }),
    onScanResult: scans.subscribe,
    onConnectionStateChange: links.subscribe,
    onVitalsUpdate: vitalsTold.subscribe,
    onWaveformUpdate: wavesTold.subscribe,

    /** The device core looks for radars. */
    async startScan(): Promise<void> {},
    stopScan: (): Promise<void> => bluetooth.stopScan().catch(() => undefined),

    /** Links the radar by the id under which the iPhone has found it. From then on a lost link is made again. */
    async connect(id: string): Promise<void> {
      const mac = normalizeRadarHexId(id);
      const mine = { mac, uuid: formatIosBleUuid(mac) };
      clearTimeout(timer);
      wanted = mine;
      tries = 0;
      try {
        await linkUp(mine);
      } catch (failure) {
        // A first try that fails isn't repeated. A newer connect has put its own record here,
        // which must stay.
        if (wanted === mine) wanted = null;
        throw failure;
      }
    },
    async disconnect(): Promise<void> {
      // Taken before clearLink empties it.
      const mac = connectedId;
      wanted = null;
      clearTimeout(timer);
      // Ends the onDisconnect subscription before hanging up, so this isn't told as a loss.
      clearLink();
      vitals = {};
      packetMovement = 0;
      breathWave = [];
      heartWave = [];
      // Without a link there is nothing to hang up or tell; a try under way fails at its next
      // step, since wanted is null.
      if (!mac) return;
      await bluetooth.disconnect(formatIosBleUuid(mac)).catch(() => undefined);
      links.emit({ connected: false, mac });
    },
  };
}
