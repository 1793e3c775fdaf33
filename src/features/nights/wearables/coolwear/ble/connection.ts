/*
 * Holds at most one current link to a device and carries raw commands over it. A connect makes a
 * fresh Link, finds the services, picks the characteristics, settles the write size and starts
 * listening; from then on notifications run through the receiver to onData. The variable link
 * decides who is current: work that waits compares its own Link with it afterwards and gives up
 * when it was replaced or lost. In bracelet mode a probe should come before the first command, as
 * it sets the characteristic and format that sendRaw uses.
 */
import { TimeLimitError, wait, withTimeLimit } from "@/core/async";
import { createLog } from "@/core/log";
import type { Bluetooth } from "@/platform/bluetooth.types";
import { LinkLostError } from "../../bridge/linkCalls";
import { type BraceletFormat, encodeBraceletCmd } from "../protocol/bracelet";
import { BLE_MTU_SIZE, CONNECT_TIMEOUT_MS } from "../protocol/constants";
import { buildFrames } from "../protocol/frames";
import type { RingAnswer } from "../protocol/parsers";
import { createReceiver } from "../protocol/receiver";
import { probeBracelet } from "./braceletProbe";
import { type BoundService, chooseService, type ServiceOptions } from "./services";

const DISCOVERY_MS = 10_000;
const MTU_ANSWER_MS = 5000;
/** What Bluetooth itself takes of each write. */
const ATT_BYTES = 3;
/**
 * The default ATT MTU of 23 less the 3 bytes above, which a link can carry without having agreed
 * on more.
 */
const SMALLEST_WRITE = 20;
/** Between the frames of one command. */
const FRAME_PAUSE_MS = 2;

const log = createLog("CoolWearConnection");

interface ConnectionEvents {
  onConnectionChange?(state: "connecting" | "connected" | "disconnected"): void;
  /** Every answer once, also those that nobody asked for. */
  onData?(answer: RingAnswer): void;
}

interface Link {
  deviceId: string;
  /**
   * Goes from "linking" to "up", and from either to "lost". A lost link never comes back; a new
   * connect makes a new one.
   */
  state: "linking" | "up" | "lost";
  receiver: ReturnType<typeof createReceiver>;
  releases: (() => void)[];
  bound?: BoundService;
  /**
   * Bytes that a frame may fill, with the share of Bluetooth already taken off.
   */
  mtuSize: number;
  isProbing?: boolean;
  /** What a bracelet has answered. */
  format?: BraceletFormat;
  /** Gets the next notification instead of the receiver. */
  awaiting?: (bytes: Uint8Array) => void;
}

/**
 * Puts a readable text in place of the time limit's own error; other failures pass unchanged.
 */
async function within<T>(work: Promise<T>, limitMs: number, text: string): Promise<T> {
  try {
    return await withTimeLimit(work, limitMs);
  } catch (failure) {
    throw failure instanceof TimeLimitError ? new Error(`${text} (${limitMs}ms)`) : failure;
  }
}

/**
 * The app's own link to one device. Commands go out as they are given, and nothing matches them to their answers: whoever
 * asks waits for the command to come back.
 */
export function createCoolWearConnection(bluetooth: Bluetooth, { onConnectionChange, onData }: ConnectionEvents) {
  let link: Link | null = null;

  // Expects that link no longer points to the old one. Listeners go first, so that nothing is
  // heard from a link being taken down. A failing Bluetooth disconnect is swallowed, which lets
  // disconnect promise never to fail.
  async function close(old: Link): Promise<void> {
    for (const release of old.releases) release();
    old.receiver.clear();
    // The latest connect may be to the same device.
    if (link?.deviceId !== old.deviceId) await bluetooth.disconnect(old.deviceId).catch(() => undefined);
  }

  async function disconnect(): Promise<void> {
    const old = link;
    // Cleared before the first wait, so commands fail at once and a late break of the old link is
    // ignored by lose.
    link = null;
    if (!old) return;
    await close(old);
    if (old.state !== "lost") onConnectionChange?.("disconnected");
  }

  function lose(mine: Link, reason = "graceful"): void {
    // A break may be reported for a link that was replaced, or a second time; neither may reach
    // the app.
    if (link !== mine || mine.state === "lost") return;
    log.info("disconnected:", reason);
    mine.state = "lost";
    onConnectionChange?.("disconnected");
  }

  async function negotiateMtu(deviceId: string): Promise<number> {
    try {
      // Asks for room for the 3 bytes on top and takes them off what is granted: 185 gives 182. A
      // grant below 23 still gives 20. Failing or being slow costs only speed, not the connect.
      const granted = await withTimeLimit(bluetooth.requestMtu(deviceId, BLE_MTU_SIZE + ATT_BYTES), MTU_ANSWER_MS);
      return Math.max(SMALLEST_WRITE, granted - ATT_BYTES);
    } catch (failure) {
      log.warn("MTU negotiation failed, using", SMALLEST_WRITE, failure);
      return SMALLEST_WRITE;
    }
  }

  function listen(mine: Link, { service, notify }: BoundService): void {
    // The list may name a characteristic twice; monitoring it twice would deliver each
    // notification twice.
    for (const characteristic of new Set(notify)) {
      const release = bluetooth.monitor(
        { deviceId: mine.deviceId, service, characteristic },
        (bytes) => {
          if (!bytes.length) return;
          // Looked up for each notification, so a probe can step in and out without listening
          // anew.
          if (mine.awaiting) mine.awaiting(bytes);
          else mine.receiver.receive(bytes);
        },
        (failure) => log.info("notify error:", characteristic, failure),
      );
      mine.releases.push(release);
    }
  }

  /** Ready for commands once it has ended. The latest connect has its way. */
  async function connect(deviceId: string, options: ServiceOptions = {}): Promise<void> {
    await disconnect();
    const receiver = createReceiver({
      isLenient: options.braceletMode ?? false,
      onAnswer: (answer) => onData?.(answer),
    });
    const mine: Link = { deviceId, state: "linking", receiver, releases: [], mtuSize: SMALLEST_WRITE };
    link = mine;
    onConnectionChange?.("connecting");
    // Wraps each wait of the connect. Without the check, a connect that was overtaken or cut off
    // would go on and report itself as connected.
    const step = async <T>(work: Promise<T>): Promise<T> => {
      const result = await work;
      if (link !== mine || mine.state === "lost") throw new LinkLostError();
      return result;
    };
    try {
      await step(bluetooth.connect(deviceId, CONNECT_TIMEOUT_MS));
      // Set before discovery, so that a break during the later steps marks the link as lost and
      // step notices it.
      mine.releases.push(bluetooth.onDisconnect(deviceId, (reason) => lose(mine, reason)));
      const services = await step(within(bluetooth.discover(deviceId), DISCOVERY_MS, "发现服务超时"));
      mine.bound = chooseService(services, options);
      mine.mtuSize = await step(negotiateMtu(deviceId));
      listen(mine, mine.bound);
      mine.state = "up";
      log.info("using", mine.bound.kind, mine.mtuSize);
      onConnectionChange?.("connected");
    } catch (failure) {
      log.warn("connect failed:", failure);
      // A link that is of no use would hide the device from the next scan.
      await (link === mine ? disconnect() : close(mine));
      throw failure;
    }
  }

  function upLink(): Link & { bound: BoundService } {
    if (link?.state !== "up" || !link.bound) throw new LinkLostError();
    // A copy: changes to it don't reach the link, which is why probe writes to its own Link
    // instead.
    return { ...link, bound: link.bound };
  }

  // Looks up the link anew for each write, so a command of several frames stops when the link
  // breaks between them. The write without response is tried after a failure of the first; if it
  // fails too, the caller gets that error.
  async function write(characteristic: string, bytes: Uint8Array): Promise<void> {
    const { deviceId, bound } = upLink();
    const place = { deviceId, service: bound.service, characteristic };
    await bluetooth
      .write(place, bytes, { withResponse: true })
      .catch(() => bluetooth.write(place, bytes, { withResponse: false }));
  }

  async function sendRaw(cmd: number, payload: ArrayLike<number>): Promise<void> {
    const { bound, mtuSize, format = "full" } = upLink();
    // The list of writable characteristics is what marks bracelet mode here. Such a command goes
    // out as one piece, in the format found or as "full", whatever the write size.
    if (bound.writable) return write(bound.write, encodeBraceletCmd(cmd, payload, format));
    const frames = buildFrames(cmd, Uint8Array.from(payload), mtuSize);
    for (const frame of frames) {
      await write(bound.write, frame);
      if (frames.length > 1) await wait(FRAME_PAUSE_MS);
    }
  }

  // To be called before the write, or a quick answer would go to the receiver. There is one slot,
  // so one wait at a time; running out of time and cancelling both resolve to undefined and free
  // it.
  function nextNotification(mine: Link, limitMs: number) {
    let cancel = () => {};
    const answer = new Promise<Uint8Array | undefined>((resolve) => {
      const end = (bytes?: Uint8Array) => {
        clearTimeout(timer);
        mine.awaiting = undefined;
        resolve(bytes);
      };
      const timer = setTimeout(() => end(), limitMs);
      mine.awaiting = end;
      cancel = end;
    });
    return { answer, cancel };
  }

  async function readAny({ deviceId, bound }: Link): Promise<Uint8Array | undefined> {
    for (const characteristic of bound?.notify ?? []) {
      const place = { deviceId, service: bound?.service ?? "", characteristic };
      // A characteristic that can't be read counts as empty, and the next one is tried.
      const bytes = await bluetooth.read(place).catch(() => null);
      if (bytes?.length) return bytes;
    }
    return undefined;
  }

  async function probe(mine: Link, bound: BoundService): Promise<boolean> {
    const hit = await probeBracelet({
      writable: bound.writable ?? [],
      write,
      nextNotification: (limitMs) => nextNotification(mine, limitMs),
      read: () => readAny(mine),
    });
    // An answer found by the closing read alone doesn't say which write caused it, so the
    // characteristic and the format stay as they were.
    if (hit?.write) Object.assign(mine, { format: hit.format, bound: { ...bound, write: hit.write } });
    if (hit) mine.receiver.receive(hit.answer);
    return hit !== null;
  }

  return {
    connect,
    /** At any time; never fails. */
    disconnect,
    isConnected: (): boolean => link?.state === "up",
    sendRaw,
    /** For a link in bracelet mode, before its first command: whether the bracelet answers. */
    async probeBraceletProtocol(): Promise<boolean> {
      const mine = link;
      if (mine?.state !== "up" || !mine.bound?.writable) return false;
      // A known format answers true without writing again. While another probe is still running
      // the answer is false, as two of them would take each other's notifications.
      if (mine.format || mine.isProbing) return mine.format !== undefined;
      mine.isProbing = true;
      return probe(mine, mine.bound).finally(() => {
        mine.isProbing = false;
      });
    },
  };
}

export type CoolWearConnection = ReturnType<typeof createCoolWearConnection>;
