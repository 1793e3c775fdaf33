import { keepState } from "./keptState";

/** The router of the home in which the phone and its devices are. */
export const homeWifi = keepState("homeWifi", { ssid: "Home", password: "good-night" });

export const isHomeWifi = (ssid: unknown, password: unknown): boolean =>
  ssid === homeWifi.ssid && password === homeWifi.password;
