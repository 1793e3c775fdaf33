import { spawnSync } from "node:child_process";

/**
 * Builds what a phone or a browser loads, into dist/<platform>.
 * The browser build takes a server on this machine, so that it can be tried and tested here.
 */
const platform = process.argv[2] ?? "web";
const LOCAL_SERVER = "http://127.0.0.1:4390";
const settings =
  platform === "web"
    ? {
        EXPO_PUBLIC_API_BASE_URL: LOCAL_SERVER,
        EXPO_PUBLIC_SOUND_LIBRARY_URL: LOCAL_SERVER,
        EXPO_PUBLIC_ALLOW_LOOPBACK_API: "1",
      }
    : { EXPO_PUBLIC_API_BASE_URL: "https://api.velmo.example" };

const { status } = spawnSync("expo", ["export", "-p", platform, "--output-dir", `dist/${platform}`], {
  stdio: "inherit",
  env: { ...settings, ...process.env, EXPO_OFFLINE: "1", EXPO_NO_TYPESCRIPT_SETUP: "1", EXPO_NO_TELEMETRY: "1" },
});
process.exit(status ?? 1);
