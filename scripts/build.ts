import { spawnSync } from "node:child_process";

/**
 * Builds what a phone or a browser loads, into dist/<platform>.
 * A browser build without a server on the internet is for this machine alone: `window.phone` steers its phone.
 */
const platform = process.argv[2] ?? "web";
const LOCAL_SERVER = "http://127.0.0.1:4390";
const TRIAL = {
  EXPO_PUBLIC_API_BASE_URL: LOCAL_SERVER,
  EXPO_PUBLIC_SOUND_LIBRARY_URL: LOCAL_SERVER,
  EXPO_PUBLIC_ALLOW_LOOPBACK_API: "1",
  EXPO_PUBLIC_PHONE_CONTROLS: "1",
};
const { EXPO_PUBLIC_API_BASE_URL: server = LOCAL_SERVER } = process.env;
const isTrial = platform === "web" && server.startsWith("http:");
const settings = isTrial ? TRIAL : { EXPO_PUBLIC_API_BASE_URL: "https://api.velmo.example" };

const { status } = spawnSync("expo", ["export", "-p", platform, "--output-dir", `dist/${platform}`], {
  stdio: "inherit",
  env: { ...settings, ...process.env, EXPO_OFFLINE: "1", EXPO_NO_TYPESCRIPT_SETUP: "1", EXPO_NO_TELEMETRY: "1" },
});
process.exit(status ?? 1);
