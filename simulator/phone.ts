import { createEmitter } from "@/core/emitter";
import type { Acceleration } from "@/platform/accelerometer.types";
import type { CameraPermission } from "@/platform/codeCamera.types";
import type { BluetoothPermission } from "@/platform/permissions.types";
import { createAlipay } from "./alipay";
import { createAudio } from "./audio";
import { createBluetooth } from "./bluetooth";
import { clipKeeper } from "./clips";
import { createCoolwearDevice } from "./coolwear";
import { createCoolwearSdk } from "./coolwearSdk";
import { createCrpRing } from "./crpRing";
import { createDisk } from "./files";
import { createHealthwearBand } from "./healthwearBand";
import { homeWifi } from "./homeWifi";
import { createKeyboard } from "./keyboard";
import { createLock } from "./lock";
import { createMicrophone } from "./microphone";
import { createNecklaceRadio } from "./necklaceRadio";
import { createPlayedNight } from "./night";
import { createNotifications } from "./notifications";
import { createQelBed } from "./qelBed";
import { createRadar } from "./radar";
import { createRadarRadio } from "./radarRadio";
import { createSnorePillow } from "./snorePillow";
import { keyValueStore, secureStore } from "./storage";
import { createThinMattress } from "./thinMattress";
import { createVoice } from "./voice";
import { createWindows } from "./windows";

const accelerations = createEmitter<[Acceleration]>();
const appStates = createEmitter<[boolean]>();
const backHandlers: (() => boolean)[] = [];
const record = { exits: 0 };
const disk = createDisk();
const lock = createLock((state) => phone.appState.set(state));
// A locked phone feels nothing for its apps.
const night = createPlayedNight((reading) => lock.isLocked() || accelerations.emit(reading));
const necklace = createCoolwearDevice("necklace", "C0:5E:A1:00:12:34", "HK06_1234");
const bracelet = createCoolwearDevice("bracelet", "E1:00:12:AB:34:56", "OM_P1A_AB3456");
const necklaceRadio = createNecklaceRadio(necklace);
const radar = createRadar();
const qelBed = createQelBed();
const thinMattress = createThinMattress();
let isActive = true;
let dimmed: number | null = null;
const screenHolders = new Set<string>();

/** An open window of the app, which takes the back button and the Escape key by itself. */
const openWindow = () => document.querySelector('[aria-modal="true"]');

/** The phone around the app, where there is none: people and tests steer it. */
export const phone = {
  appState: {
    subscribe: appStates.subscribe,
    isActive: () => isActive,
    set(state: "active" | "background") {
      isActive = state === "active";
      appStates.emit(isActive);
    },
  },
  lock,
  keyboard: createKeyboard(),
  subscribeBack(handler: () => boolean): () => void {
    backHandlers.push(handler);
    return () => {
      const index = backHandlers.lastIndexOf(handler);
      if (index >= 0) backHandlers.splice(index, 1);
    };
  },
  /** Presses the back button, as the Escape key does: an open window takes it first, then the app; else the app ends. */
  back() {
    if (openWindow()) {
      document.dispatchEvent(new KeyboardEvent("keyup", { key: "Escape" }));
      return;
    }
    if (![...backHandlers].reverse().some((handler) => handler())) phone.exit();
  },
  exit() {
    record.exits += 1;
  },
  exits: () => record.exits,
  windows: createWindows(),
  alipay: createAlipay((isAppInFront) => phone.appState.set(isAppInFront ? "active" : "background")),
  notifications: createNotifications(() => isActive),
  audio: createAudio(disk.address),
  voice: createVoice(disk),
  microphone: createMicrophone(clipKeeper(disk), night.room, {
    isActive: () => isActive,
    subscribe: appStates.subscribe,
  }),
  /** What the phone beside the pillow feels and hears. */
  night,
  disk,
  /** Each touch that was felt, in milliseconds. */
  pulses: [] as number[],
  /** Each address that was opened, numbers to dial included. */
  links: [] as string[],
  /** False for a phone that can neither dial nor browse. */
  opensLinks: true,
  /** A browser has no share sheet, until somebody puts one in. */
  hasShareSheet: false,
  /** Each file or link that was handed to the share sheet. */
  shares: [] as string[],
  clipboard: "",
  screen: {
    /** The app's own brightness; null while the phone decides. */
    brightness: () => dimmed,
    dim(level: number | null) {
      dimmed = level;
    },
    /** The app holds off the phone's own sleep. */
    isKeptOn: () => screenHolders.size > 0,
    keepOn(isWanted: boolean, holder: string) {
      if (isWanted) screenHolders.add(holder);
      else screenHolders.delete(holder);
    },
  },
  /** Which makers' device SDKs the build carries; all of them where it doesn't say. */
  deviceSdkStack: undefined as string | undefined,
  bluetoothPermission: "granted" as BluetoothPermission,
  /** `answer`: what the user says when he is asked. */
  camera: { permission: "granted" as CameraPermission, answer: "granted" as CameraPermission },
  bluetooth: createBluetooth([
    necklaceRadio.peripheral,
    createRadarRadio(radar),
    qelBed.peripheral,
    thinMattress.peripheral,
  ]),
  /** The necklace and the bracelet on the night table. */
  necklace,
  bracelet,
  /** How the necklace talks to the app itself, in builds without its maker's SDK; the bracelet only talks to that one. */
  necklaceRadio,
  coolwearSdk: createCoolwearSdk([necklace, bracelet]),
  /** The smart ring on the night table, and its maker's SDK. */
  ring: createCrpRing(),
  /** The band on the night table, and its maker's SDK. */
  band: createHealthwearBand(),
  /** The snore pillow in the bed, and its maker's SDK. */
  pillow: createSnorePillow(),
  /** The bio-radar on the night table, and the module that talks to it. */
  radar,
  /** The cloud bed in its box and the thin mattress: both wait for the home's Wi-Fi. */
  qelBed,
  thinMattress,
  homeWifi,
  wifi: {
    isAllowed: true,
    /** What the phone answers when asked for the networks around it. A browser can't look for any. */
    scan: null as (() => Promise<unknown>) | null,
  },
  accelerometer: {
    isAllowed: true,
    subscribe: accelerations.subscribe,
    move: (x: number, y: number, z: number) => accelerations.emit({ x, y, z }),
    shake() {
      for (const x of [2.6, 0, -2.6, 0, 2.6]) accelerations.emit({ x, y: 0, z: 1 });
    },
  },
  storage: keyValueStore,
  secure: secureStore,
};

export type Phone = typeof phone;

if (typeof window !== "undefined") {
  // Who opens a published page has no business with the phone's insides.
  if (__DEV__ || process.env.EXPO_PUBLIC_PHONE_CONTROLS === "1") Object.assign(window, { phone });
  const isTyping = ({ target }: Event) => target instanceof HTMLElement && target.matches("input, textarea");
  // The back button is asked before any window closes itself with the same key.
  const pressBack = (event: KeyboardEvent) => {
    if (event.key === "Escape" && !openWindow() && !isTyping(event)) phone.back();
  };
  window.addEventListener("keyup", pressBack, { capture: true });
}
