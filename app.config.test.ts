import { execFileSync } from "node:child_process";
import { expect, it } from "vitest";

/** Both native projects as the libraries' plugins leave them: each may add to the app's settings, or take away. */
const written = execFileSync(
  process.execPath,
  ["node_modules/expo/bin/cli", "config", "--type", "introspect", "--json"],
  { encoding: "utf8", env: { ...process.env, EXPO_OFFLINE: "1", EXPO_NO_TELEMETRY: "1" } },
);
const { ios, _internal } = JSON.parse(written);

it("asks an Android phone for what the app uses, and for nothing else", () => {
  const { manifest } = _internal.modResults.android.manifest;
  const permissions = manifest["uses-permission"].map(({ $ }: { $: Record<string, string> }) => [
    $["android:name"]?.replace("android.permission.", ""),
    $["tools:node"] ?? $["android:usesPermissionFlags"] ?? "asked",
  ]);
  expect(Object.fromEntries(permissions)).toEqual({
    ACCESS_FINE_LOCATION: "asked",
    ACCESS_WIFI_STATE: "asked",
    ACTIVITY_RECOGNITION: "remove",
    BLUETOOTH: "asked",
    BLUETOOTH_ADMIN: "asked",
    BLUETOOTH_CONNECT: "asked",
    BLUETOOTH_SCAN: "neverForLocation",
    CAMERA: "asked",
    CHANGE_WIFI_STATE: "asked",
    FOREGROUND_SERVICE: "asked",
    FOREGROUND_SERVICE_MEDIA_PLAYBACK: "asked",
    INTERNET: "asked",
    MODIFY_AUDIO_SETTINGS: "asked",
    NEARBY_WIFI_DEVICES: "asked",
    POST_NOTIFICATIONS: "asked",
    READ_EXTERNAL_STORAGE: "asked",
    READ_PHONE_STATE: "remove",
    RECORD_AUDIO: "asked",
    SCHEDULE_EXACT_ALARM: "asked",
    SYSTEM_ALERT_WINDOW: "remove",
    VIBRATE: "asked",
    WRITE_EXTERNAL_STORAGE: "asked",
    WRITE_SETTINGS: "remove",
  });
});

it("tells an iPhone's user in Chinese why it asks", () => {
  const reasons = Object.entries(ios.infoPlist).filter(([key]) => key.endsWith("UsageDescription"));
  expect(reasons.map(([key]) => key.replace(/^NS|UsageDescription$/g, "")).sort()).toEqual([
    "BluetoothAlways",
    "BluetoothPeripheral",
    "Camera",
    "Microphone",
    "PhotoLibrary",
    "PhotoLibraryAdd",
  ]);
  expect(reasons.filter(([, reason]) => !/\p{Script=Han}/u.test(String(reason)))).toEqual([]);
  expect(ios.infoPlist.UIBackgroundModes).toEqual(["audio", "bluetooth-central"]);
});
