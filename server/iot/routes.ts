/*
 * Lets users bind beds, read their messages and nights, and send them commands, while a control
 * call plays what happens in the bedroom. Calls about one bed pass through `ofBed`, which finds
 * the bed by the SN in the path and hands it on if it belongs to the caller. Changes go through
 * `changeBed`, so that a bed that is on also reports them. Times are the bed's own, which may
 * differ from the server's.
 */
import { asArray, asFlag, asNumber } from "@/core/read";
import { shanghaiClock } from "@/core/time";
import { adapterIdForQelModel, isValidIotSn, normalizeIotSn, QEL_DEVICE_LIST } from "@/features/nights/beds/qelCatalog";
import { serverNow } from "../clock";
import { userOf } from "../energy";
import { type Answer, type Call, refuse, route, textOf } from "../http";
import { type Bed, changeBed, findBed, timeOf } from "./bed";
import { obey } from "./commands";
import { latestOf } from "./messages";
import { epochsOf, summaryOf } from "./night";

/** The kind that a request names, by its key or its model. */
function kindIn({ productKey, model }: Call["body"]) {
  const adapterId = adapterIdForQelModel(textOf(model));
  // Undefined when neither fits; `findBed` then takes qel_ip.
  return QEL_DEVICE_LIST.find((spec) => spec.productKey === productKey || spec.adapterId === adapterId)?.productKey;
}

/** Any bed can be bound: from then on it stands in its user's home. */
function bind(call: Call): Answer {
  const { store, body } = call;
  const sn = normalizeIotSn(textOf(body.sn));
  if (!isValidIotSn(sn)) return refuse(400, "invalid_sn", "设备 SN 无效");
  // The kind matters only for a bed that isn't stored yet; a known one keeps its own.
  const bed = findBed(store, sn, kindIn(body));
  const owner = userOf(call);
  // The owner may bind again, for example to change the alias.
  if (bed.owner && bed.owner !== owner) return refuse(409, "bound_elsewhere");
  // Whoever had the bed last gets his old date back, and with it the nights since then. For
  // anybody else the time starts now, and `nightIn` hides what came before.
  const boundAt = bed.lastOwner === owner ? bed.boundAt : new Date(timeOf(store, bed)).toISOString();
  changeBed(store, bed, { owner, lastOwner: owner, boundAt, alias: textOf(body.alias) || bed.alias });
  return { json: { ok: true } };
}

function list(call: Call): Answer {
  const beds = call.store.list<Bed>("bed").filter(({ value }) => value.owner === userOf(call));
  const devices = beds.map(({ value: { sn, productKey, alias, isOn, boundAt } }) => {
    const model = QEL_DEVICE_LIST.find((spec) => spec.productKey === productKey)?.model;
    return { sn, model, productKey, alias, online: isOn, boundAt };
  });
  return { json: { devices } };
}

/** For calls about one bed: those of other users don't exist. */
const ofBed =
  (handle: (bed: Bed, call: Call) => Answer) =>
  (call: Call): Answer => {
    // An SN that the store doesn't know still yields a bed, but one without an owner, so it ends
    // in the same 404.
    const bed = findBed(call.store, call.params[0] ?? "");
    return bed.owner === userOf(call) ? handle(bed, call) : refuse(404, "not_bound");
  };

/** Which night is asked for, up to when, and from when on: who lay there before the bed was bound was somebody else. */
function nightIn(bed: Bed, { query, store }: Call): [nightDate: string, now: number, since: number] {
  const now = timeOf(store, bed);
  // A night is named after the day it ends on. Without a date it is today's, so at 23:30 that is
  // still the night that ended this morning. A bed without a readable `boundAt` hides nothing.
  return [query.get("nightDate") ?? shanghaiClock(now).date, now, Date.parse(bed.boundAt ?? "") || 0];
}

function command(bed: Bed, { store, body }: Call): Answer {
  if (!bed.isOn) return refuse(504, "device_offline", "设备不在线，请通电联网后再试");
  const change = obey(bed, textOf(body.service), (body.params ?? {}) as Call["body"]);
  if (!change) return refuse(400, "invalid_command", "设备不支持这个操作");
  // Comes after `obey`, so a command the bed doesn't know is refused as such even when the bed is
  // busy.
  if (bed.obeys === 0) return refuse(409, "device_busy", "设备正忙，请稍后再试");
  // With 2 left, 1 remains; at 0 the line above refuses. Without a number `&&` passes undefined
  // on, and the bed goes on obeying.
  changeBed(store, bed, { ...change, obeys: bed.obeys && bed.obeys - 1 });
  return { json: { ok: true } };
}

/** What happens in the bedroom. A bed that nobody has bound yet can be steered too. */
function steer({ store, body }: Call): Answer {
  const sn = textOf(body.sn);
  if (!isValidIotSn(sn)) return refuse(400, "invalid_sn");
  const bed = findBed(store, sn, kindIn(body));
  // The time that the bed's clock shall show. It is kept as a distance from the server's, so the
  // clock runs on from there; an unreadable time leaves it alone.
  const time = Date.parse(textOf(body.time));
  // What the request leaves out stays as it was.
  const changed = changeBed(store, bed, {
    isOn: asFlag(body.isOn) ?? bed.isOn,
    people: (asArray(body.people) as Bed["people"] | undefined) ?? bed.people,
    isSnoring: asFlag(body.isSnoring) ?? bed.isSnoring,
    sleeps: asFlag(body.sleeps) ?? bed.sleeps,
    obeys: "obeys" in body ? asNumber(body.obeys) : bed.obeys,
    clockMs: Number.isNaN(time) ? bed.clockMs : time - serverNow(store),
  });
  // Written past `changeBed`, which would stamp a bed that is on with the present moment. An
  // unreadable time becomes 0, as if the bed had never told anything, and `latest` then answers
  // 404.
  if ("heardAt" in body) store.set("bed", changed.sn, { ...changed, toldAt: Date.parse(textOf(body.heardAt)) || 0 });
  return { json: { ok: true } };
}

export const iotRoutes = [
  route("POST", "/iot/devices/bind", "user", bind),
  route("GET", "/iot/devices", "user", list),
  route(
    "DELETE",
    "/iot/devices/([\\w-]+)",
    "user",
    ofBed((bed, { store }) => {
      // Only the owner goes. `lastOwner` and `boundAt` have to stay, since `bind` recognises a
      // returning user by them.
      changeBed(store, bed, { owner: undefined });
      return { json: { ok: true } };
    }),
  ),
  route(
    "GET",
    "/iot/devices/([\\w-]+)/latest",
    "user",
    ofBed((bed, { store }) => (bed.toldAt ? { json: latestOf(store, bed) } : refuse(404, "no_message"))),
  ),
  route(
    "GET",
    "/iot/devices/([\\w-]+)/sleep-epochs",
    "user",
    ofBed((bed, call) => ({
      json: { epochs: bed.sleeps ? epochsOf(...nightIn(bed, call)) : [] },
    })),
  ),
  route(
    "GET",
    "/iot/devices/([\\w-]+)/sleep-summary",
    "user",
    ofBed((bed, call) => ({
      json: { summary: bed.sleeps ? summaryOf(...nightIn(bed, call)) : null },
    })),
  ),
  route("POST", "/iot/devices/([\\w-]+)/command", "user", ofBed(command)),
  route("POST", "/_control/beds", "none", steer),
];
