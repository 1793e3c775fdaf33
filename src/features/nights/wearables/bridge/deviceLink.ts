import { TimeLimitError, withTimeLimit } from "@/core/async";
import { createEmitter } from "@/core/emitter";
import type { LinkEvent } from "@/features/nights/deviceCore/contract/link";
import { normalizeBleMac } from "@/features/nights/devices/deviceIds";
import type { DeviceModule, ModuleLinkEvent } from "@/platform/deviceModule.types";
import { createLinkCalls } from "./linkCalls";

const LEAVE_MS = 5000;
const NOT_HERE = "当前版本不支持这款设备";

interface LinkEvents {
  onConnectionStateChange: ModuleLinkEvent;
}

interface Limit {
  timeoutMs: number;
  /** What the failure says when the time is over. */
  timeoutText: string;
}

/** Undefined where the module lacks the operation: `(ring) => ring.queryBattery?.()`. */
type Call<Module, T> = (module: Module) => Promise<T> | undefined;

interface ConnectSteps<Module> extends Limit {
  /** What comes first: the module's start, the end of a scan. */
  prepare?: () => Promise<unknown>;
  /** Lets go of the device that the module holds or is linking. */
  leave?: Call<Module, unknown>;
  start: Call<Module, unknown>;
}

/**
 * The link to one maker's devices through their SDK: what all native bridges have in common. Without the module nothing
 * happens, nothing is told, and every call answers undefined. One for each module, for the life of the app.
 */
export function createDeviceLink<Module extends DeviceModule<Events>, Events extends LinkEvents>(
  getModule: () => Module | null,
) {
  const calls = createLinkCalls();
  const links = createEmitter<[LinkEvent]>();
  let isUp = false;
  /** The address of the device that is linked, was linked last or is being linked; normalised. */
  let mac = "";
  /** Grows with all that is heard of the link, so that an older answer can be told. */
  let changes = 0;
  /** Ends the connect under way. */
  let abandon: (() => void) | null = null;

  /** Straight to the module, link or no link: scans, connects, a firmware upgrade, which outlives the link. */
  async function tell<T>(call: Call<Module, T>): Promise<T | undefined> {
    const module = getModule();
    return module ? call(module) : undefined;
  }

  const on =
    <Name extends keyof Events & string>(name: Name) =>
    (listener: (event: Events[Name]) => void): (() => void) => {
      const subscription = getModule()?.addListener(name, listener);
      return () => subscription?.remove();
    };

  function follow<Name extends keyof Events & string, Told>(
    name: Name,
    take: (event: Events[Name]) => Told | undefined,
  ) {
    const told = createEmitter<[Told]>();
    on(name)((event) => {
      const news = take(event);
      if (news !== undefined) told.emit(news);
    });
    return told.subscribe;
  }

  const isOther = (address: string | undefined): boolean => Boolean(mac && address) && normalizeBleMac(address) !== mac;

  function note(connected: boolean): void {
    changes += 1;
    isUp = connected;
    if (!connected) calls.end();
  }

  on("onConnectionStateChange")((event: ModuleLinkEvent) => {
    // The end of the last device's link may be told after the new one has begun.
    if (isOther(event.mac)) return;
    const connected = event.connected === true;
    if (connected) mac = normalizeBleMac(event.mac) || mac;
    note(connected);
    links.emit({ ...event, connected });
  });

  /** Listens before it starts: a module may tell of the link before it answers. */
  async function change(wanted: boolean, start: Call<Module, unknown>, { timeoutMs, timeoutText }: Limit) {
    let release = () => {};
    const told = new Promise<void>((resolve, reject) => {
      release = links.subscribe(({ connected, error }) => {
        if (connected === wanted) resolve();
        else if (error) reject(new Error(error));
      });
    });
    try {
      await withTimeLimit(Promise.all([told, tell(start)]), timeoutMs);
    } catch (failure) {
      throw failure instanceof TimeLimitError ? new Error(timeoutText) : failure;
    } finally {
      release();
    }
  }

  async function checkUp(): Promise<boolean> {
    const asked = changes;
    const answer = await tell((module) => module.isConnected?.());
    if (answer === undefined || asked !== changes) return isUp;
    const wasUp = isUp;
    note(answer === true);
    if (wasUp && !isUp) links.emit({ connected: false, mac });
    return isUp;
  }

  return {
    isAvailable: (): boolean => typeof getModule()?.init === "function",
    tell,
    /** Asks the linked device; fails with a `LinkLostError` when the link ends first. */
    ask: <T>(call: Call<Module, T>): Promise<T | undefined> => calls.ask(() => tell(call)),
    /** The same for calls that must not overlap: one after another. `isBusy`: refusals that are worth another try. */
    queue: <T>(call: Call<Module, T>, isBusy?: (failure: unknown) => boolean): Promise<T | undefined> =>
      calls.queue(() => tell(call), isBusy),

    /** `on("onScanResult")(listener)` answers the release. */
    on,
    /**
     * For events that change what the bridge holds: `take` is called once for each, before all listeners. They get its
     * answer; undefined is told to nobody.
     */
    follow,
    /** The link's state is noted before any listener hears of it. */
    onConnectionStateChange: links.subscribe,
    onSilence: calls.onSilence,

    isUp: (): boolean => isUp,
    getMac: (): string => mac,
    /** Whether a push names another device than the linked one. */
    isOther,
    /** Asks the module, which may have kept the link since before the app's start. A loss that it never told is told now. */
    checkUp,

    /** Links a device, until the module tells that the link stands. The latest call ends an earlier one. */
    async connect(address: string, { prepare, leave, start, ...limit }: ConnectSteps<Module>): Promise<void> {
      if (!getModule()) throw new Error(NOT_HERE);
      const isLinking = abandon !== null;
      abandon?.();
      let end = () => {};
      const over = new Promise<never>((_, reject) => {
        end = () => reject(new Error("连接已取消"));
      });
      abandon = end;
      const link = async () => {
        await prepare?.();
        if (abandon !== end) return;
        if (leave && (isLinking || (await checkUp().catch(() => false)))) {
          // The old device may be out of reach, and its link can't be closed then.
          await withTimeLimit(tell(leave), LEAVE_MS).catch(() => undefined);
        }
        if (abandon !== end) return;
        note(false);
        mac = normalizeBleMac(address);
        const begin = (module: Module) => start(module) ?? Promise.reject(new Error(NOT_HERE));
        await change(true, begin, limit);
      };
      try {
        await Promise.race([over, link()]);
      } finally {
        if (abandon === end) abandon = null;
      }
    },
    /** Ends the link. With a limit it also waits until the module tells that the link is gone. */
    async disconnect(leave: Call<Module, unknown>, limit?: Limit): Promise<void> {
      abandon?.();
      await (limit ? change(false, leave, limit) : tell(leave));
      note(false);
    },
    /** For a link that stands since before the app's start: an address that the module told goes first. */
    adopt(address: string | undefined): void {
      mac ||= normalizeBleMac(address);
    },
    /** Nothing is known of a linked device any more. Calls under way go on: the link itself may still stand. */
    forget(): void {
      isUp = false;
      mac = "";
    },
  };
}
