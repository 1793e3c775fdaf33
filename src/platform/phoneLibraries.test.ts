/*
 * Runs the phone's own files for brightness, permissions, audio mode and players against small
 * mocks that share the record `system`. `vi.importActual` with the `.ts` path picks the phone's
 * file. Modules are loaded anew for each test, but `system` is not reset, so a test first sets the
 * fields that it depends on.
 */
import { afterEach, beforeEach, expect, it, vi } from "vitest";

/** Stand-ins that refuse and forget as the libraries' own code does on phones. */
const system = vi.hoisted(() => ({
  OS: "android",
  /** What the app does with the screen: null while the phone decides. */
  brightness: null as number | null,
  interruption: "",
  controls: null as object | null,
}));

vi.mock("react-native", () => ({ Platform: system }));
vi.mock("expo-brightness", () => ({
  async getBrightnessAsync() {
    // The Android row passes only if a failed read doesn't stop the dimming.
    if (system.OS === "android") throw new Error("screen_auto_brightness_adj");
    // An iPhone tells a level even while it adapts by itself, which is why the "ios" row expects
    // 0.7 back and not null.
    return system.brightness ?? 0.7;
  },
  async setBrightnessAsync(level: number) {
    system.brightness = level;
  },
  async restoreSystemBrightnessAsync() {
    system.brightness = null;
  },
}));
vi.mock("expo-asset", () => ({}));
vi.mock("expo-audio", () => ({
  async setAudioModeAsync({ interruptionMode }: { interruptionMode: string }) {
    system.interruption = interruptionMode;
  },
  createAudioPlayer: () => ({
    setActiveForLockScreen(isActive: boolean) {
      // `this` is the player, so `controls` tells who holds them. Passing false empties them
      // whoever that is, while `clearLockScreenControls` lets go only of its own.
      system.controls = isActive ? this : null;
    },
    clearLockScreenControls() {
      if (system.controls === this) system.controls = null;
    },
  }),
}));

let phone: typeof import("@simulator/phone")["phone"];
beforeEach(async () => {
  // The simulated phone has to be imported after the reset: an instance from before it would not
  // be the one that the freshly loaded files use.
  vi.resetModules();
  ({ phone } = await import("@simulator/phone"));
});
afterEach(() => void vi.useRealTimers());

it.each([
  ["android", null],
  ["ios", 0.7],
])("dims the screen of an %s phone that adapts by itself, and gives it back", async (os, before) => {
  Object.assign(system, { OS: os, brightness: null });
  const { dimScreen, restoreScreen } = await vi.importActual<typeof import("./brightness")>("./brightness.ts");
  await dimScreen(0.06);
  // The second dimming finds 0.06 on an iPhone and must not take that for the level to give back.
  await dimScreen(0.02);
  expect(system.brightness).toBe(0.02);
  await restoreScreen();
  expect(system.brightness).toBe(before);
});

it.each([
  ["PoweredOn", "granted"],
  ["PoweredOff", "granted"],
  ["Unauthorized", "noBluetooth"],
])("waits with the first search while an iPhone asks its user; then it says %s", async (power, answer) => {
  vi.useFakeTimers();
  const { requestBluetoothPermission } = await vi.importActual<typeof import("./permissions")>("./permissions.ts");
  phone.bluetooth.power = "Unknown";
  // Looks in the background don't count. At one look every 250 ms, 20 counted ones would be used
  // up after 5 seconds, and the minute below would end with an answer.
  phone.appState.set("background");
  const told = vi.fn();
  // Not awaited, since it can't settle before the test changes the power and moves the clock.
  void requestBluetoothPermission().then(told);
  await vi.advanceTimersByTimeAsync(60_000);
  expect(told).not.toHaveBeenCalled();
  phone.bluetooth.power = power;
  await vi.advanceTimersByTimeAsync(1000);
  expect(told).toHaveBeenCalledExactlyOnceWith(answer);
});

it("mixes the night's sounds with others' on an iPhone only in the dark, where no other may begin", async () => {
  const { applyAudioMode } = await vi.importActual<typeof import("./audioMode")>("./audioMode.ts");
  const begin = async (os: string, state: "active" | "background") => {
    system.OS = os;
    phone.appState.set(state);
    await applyAudioMode({ allowsRecording: false, interruption: "mixWithOthers", playsInBackground: true });
    return system.interruption;
  };
  // The three awaits run one after the other, which they must, as they share `system` and the
  // app's state.
  expect([await begin("ios", "active"), await begin("ios", "background"), await begin("android", "active")]).toEqual([
    "doNotMix",
    "mixWithOthers",
    "mixWithOthers",
  ]);
});

it("takes the lock screen's controls from nobody when another player leaves", async () => {
  const { createAudioPlayer } = await vi.importActual<typeof import("./audioPlayer")>("./audioPlayer.ts");
  const [speech, rain] = [createAudioPlayer("a.mp3"), createAudioPlayer("b.mp3")];
  rain.showOnLockScreen({ title: "雨", artist: "Velmo" });
  // The speech never held the controls, so its leaving must not touch those of the rain.
  speech.leaveLockScreen();
  expect(system.controls).not.toBeNull();
  rain.leaveLockScreen();
  expect(system.controls).toBeNull();
});
