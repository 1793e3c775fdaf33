import { asArray, asFlag, asNumber, asText } from "@/core/read";
import { shanghaiClock } from "@/core/time";
import { normalizeRadarMac } from "@/features/nights/devices/deviceIds";
import { mapRadarWifiMacToBle } from "@/features/nights/radar/kinds";
import type { RadarReport } from "@/features/nights/radar/types";
import { serverNow } from "../clock";
import { userOf } from "../energy";
import { type Answer, type Call, refuse, route, textOf } from "../http";
import { bodyAt } from "../iot/night";
import type { Store } from "../store";
import { findUser, type User } from "../users";
import { reportsUntil, timeText } from "./nights";

/** A radar or thin mattress in somebody's home, as its maker's cloud knows it. */
interface Radar {
  mac: string;
  alias: string;
  /** The user to whose account it belongs. */
  owner?: string;
  radarNumber: number;
  isOn: boolean;
  /** 0 nobody, 1 somebody, 11 analysing, 21 a fault. */
  presence: number;
  alarmType: number;
  /** How far its clock is from the server's. */
  clockMs: number;
  /** When it was switched off, by its own clock. */
  offAt: number;
  /** How many nights it has reported. */
  nights: number;
  /** The date of its last one, when that isn't today. */
  lastNight?: string;
  /** What the radar reports instead of made-up nights, the newest first. */
  reports?: RadarReport[];
}

const timeOf = (store: Store, { clockMs }: Radar): number => serverNow(store) + clockMs;

/** The radar with this Wi-Fi or Bluetooth address; an unknown one is made up, with a sleeper before it. */
function findRadar(store: Store, address: string): Radar {
  const typed = normalizeRadarMac(address);
  const mac = mapRadarWifiMacToBle(typed) ?? typed;
  const unknown = { mac, alias: "", radarNumber: 1, isOn: true, presence: 1, alarmType: 0, clockMs: 0, offAt: 0 };
  return store.get<Radar>("radar", mac) ?? { ...unknown, nights: 30 };
}

function reportsOf(store: Store, radar: Radar, count: number): RadarReport[] {
  const now = timeOf(store, radar);
  const newest = radar.lastNight ?? shanghaiClock(now).date;
  return radar.reports?.slice(0, count) ?? reportsUntil(newest, Math.min(count, radar.nights), now);
}

/** For calls about one radar: one that isn't bound to the user's account doesn't exist, whoever knows its address. */
const ofRadar =
  (handle: (radar: Radar, call: Call) => Answer) =>
  (call: Call): Answer => {
    const radar = findRadar(call.store, call.query.get("mac") ?? "");
    if (!radar.mac) return refuse(400, "invalid_mac");
    return radar.owner === userOf(call) ? handle(radar, call) : refuse(404, "not_bound");
  };

function latest(radar: Radar, { store }: Call): Answer {
  const { isOn, presence, alarmType, radarNumber, mac } = radar;
  const at = isOn ? timeOf(store, radar) : radar.offAt;
  const isThere = isOn && presence === 1;
  const { heart, breath } = bodyAt(at);
  return {
    json: {
      ...{ heartRate: isThere ? heart : 0, respiratoryRate: isThere ? breath : 0, isbed: presence, alarmType },
      ...{ signal: isOn ? 48 : 0, online: Number(isOn), timeStamp: timeText(at), radarNumber, sn: mac },
    },
  };
}

function report(radar: Radar, { query, store }: Call): Answer {
  const date = query.get("date");
  const found = reportsOf(store, radar, 30).find(({ edate }) => !date || edate?.startsWith(date));
  return found ? { json: found } : refuse(404, "no_report");
}

function list(call: Call): Answer {
  const mine = call.store.list<Radar>("radar").filter(({ value }) => value.owner === userOf(call));
  const devices = mine.map(({ value: { mac, alias, isOn, radarNumber } }) => ({
    mac,
    alias,
    online: isOn,
    radarNumber,
  }));
  return { json: { devices } };
}

/** The user of that phone number; of a radar that was just set up, whoever opened the newest account. */
function ownerIn({ store, body }: Call): User | undefined {
  if (!body.isSetUp) return findUser(store, "phone", textOf(body.phone));
  const users = store.list<User>("user").map(({ value }) => value);
  return users.sort((a, b) => (a.createdAt < b.createdAt ? 1 : -1))[0];
}

/** What happens in the bedroom, and to whose account the radar is bound: its maker says so, never who asks for it first. */
function steer(call: Call): Answer {
  const { store, body } = call;
  const radar = findRadar(store, textOf(body.mac));
  if (!radar.mac) return refuse(400, "invalid_mac");
  const time = Date.parse(textOf(body.time));
  const next: Radar = {
    ...radar,
    alias: asText(body.alias) ?? radar.alias,
    owner: ownerIn(call)?.id ?? radar.owner,
    radarNumber: asNumber(body.radarNumber) ?? radar.radarNumber,
    isOn: asFlag(body.isOn) ?? radar.isOn,
    presence: asNumber(body.presence) ?? radar.presence,
    alarmType: asNumber(body.alarmType) ?? radar.alarmType,
    clockMs: Number.isNaN(time) ? radar.clockMs : time - serverNow(store),
    nights: asNumber(body.nights) ?? radar.nights,
    lastNight: asText(body.lastNight) ?? radar.lastNight,
    reports: (asArray(body.reports) as RadarReport[] | undefined) ?? radar.reports,
  };
  if (radar.isOn && !next.isOn) next.offAt = timeOf(store, next);
  store.set("radar", next.mac, next);
  return { json: { ok: true } };
}

export const radarRoutes = [
  route("GET", "/api/radar/latest", "user", ofRadar(latest)),
  route("GET", "/api/radar/report", "user", ofRadar(report)),
  route(
    "GET",
    "/api/radar/reports",
    "user",
    ofRadar((radar, { query, store }) => ({
      json: { reports: reportsOf(store, radar, Number(query.get("days")) || 7) },
    })),
  ),
  route("GET", "/api/radar/my-devices", "user", list),
  route("POST", "/_control/radar", "none", steer),
];
