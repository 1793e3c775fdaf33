import { createEmitter } from "@/core/emitter";
import { createAudio } from "./audio";
import { createDisk } from "./files";
import { createNotifications } from "./notifications";
import { keyValueStore, secureStore } from "./storage";

export interface KeyboardPlace {
  height: number;
  screenY: number;
}

export interface Acceleration {
  x: number;
  y: number;
  z: number;
}

const accelerations = createEmitter<[Acceleration]>();
const appStates = createEmitter<[boolean]>();
const keyboardPlaces = createEmitter<[KeyboardPlace | null]>();
const backHandlers: (() => boolean)[] = [];
const record = { exits: 0 };
let isActive = true;
let dimmed: number | null = null;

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
  keyboard: {
    subscribe: keyboardPlaces.subscribe,
    show: (height = 300) => keyboardPlaces.emit({ height, screenY: window.innerHeight - height }),
    hide: () => keyboardPlaces.emit(null),
  },
  subscribeBack(handler: () => boolean): () => void {
    backHandlers.push(handler);
    return () => {
      const index = backHandlers.lastIndexOf(handler);
      if (index >= 0) backHandlers.splice(index, 1);
    };
  },
  /** Presses the back button: an open window of the app takes it first, then the app; a press that nobody takes leaves. */
  back() {
    if (document.querySelector('[role="dialog"][aria-modal="true"]')) {
      document.dispatchEvent(new KeyboardEvent("keyup", { key: "Escape" }));
      return;
    }
    if (![...backHandlers].reverse().some((handler) => handler())) phone.exit();
  },
  exit() {
    record.exits += 1;
  },
  exits: () => record.exits,
  notifications: createNotifications(),
  audio: createAudio(),
  disk: createDisk(),
  /** Each touch that was felt, in milliseconds. */
  pulses: [] as number[],
  screen: {
    /** The app's own brightness; null while the phone decides. */
    brightness: () => dimmed,
    dim(level: number | null) {
      dimmed = level;
    },
  },
  accelerometer: {
    subscribe: accelerations.subscribe,
    move: (x: number, y: number, z: number) => accelerations.emit({ x, y, z }),
    shake() {
      for (const x of [2.6, -2.6, 2.6, -2.6, 2.6]) accelerations.emit({ x, y: 0, z: 1 });
    },
  },
  storage: keyValueStore,
  secure: secureStore,
};

export type Phone = typeof phone;

if (typeof window !== "undefined") Object.assign(window, { phone });
