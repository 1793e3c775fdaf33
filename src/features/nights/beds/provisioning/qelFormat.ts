import { asRecord, parseJson } from "@/core/read";
import type { GattCharacteristic, GattService } from "@/platform/bluetooth.types";
import type { QelWifiCreds, SetWifiVerdict, WriteNotifyChars } from "./types";

const QEL_SET_WIFI_CMD = "set_wifi";
const QEL_WIFI_SUCCESS_RESULT = 0;
/** Under one of these a bed tells how it went. */
const RESULT_KEYS = ["result", "Result", "errCode"];
const BASE_UUID = /^0000([\da-f]{4})00001000800000805f9b34fb$/;

export const buildSetWifiJson = ({ ssid, password }: QelWifiCreds): string =>
  JSON.stringify({ cmd: QEL_SET_WIFI_CMD, ssid, password });

const plainUuid = (uuid: string) => uuid.replaceAll("-", "").toLowerCase();

/** The four digits of a UUID that Bluetooth itself has given out. */
function shortUuid(uuid: string): string | undefined {
  const plain = plainUuid(uuid);
  return plain.length === 4 ? plain : BASE_UUID.exec(plain)?.[1];
}

/** What every device has, and no maker's own service. */
const isGenericGapService = (uuid: string): boolean => shortUuid(uuid)?.startsWith("18") ?? false;

const firstOf = (
  characteristics: readonly GattCharacteristic[],
  ...wishes: ((characteristic: GattCharacteristic) => boolean)[]
) => wishes.map((wish) => characteristics.find(wish)).find(Boolean);

/** Where to write and to listen: the maker's usual places where a bed has them, else the likeliest ones. */
export function pickWriteNotifyChars(services: readonly GattService[]): WriteNotifyChars | null {
  const usable = services.flatMap(({ uuid, characteristics }) => {
    if (isGenericGapService(uuid)) return [];
    const hears = firstOf(
      characteristics,
      (told) => told.isWritable && shortUuid(told.uuid) === "ffe2",
      (told) => told.answersWrites,
      (told) => told.isWritable,
    );
    const tells = firstOf(
      characteristics,
      (told) => (told.notifies || told.indicates) && shortUuid(told.uuid) === "ffe1",
      (told) => told.notifies,
      (told) => told.indicates,
    );
    return hears && tells ? [{ uuid, hears, tells }] : [];
  });
  const chosen =
    usable.find(({ uuid }) => shortUuid(uuid) === "ffe0") ??
    usable.find(({ uuid }) => plainUuid(uuid).length > 8) ??
    usable[0];
  if (!chosen) return null;
  const { uuid: serviceUuid, hears, tells } = chosen;
  return { serviceUuid, writeUuid: hears.uuid, notifyUuid: tells.uuid, writeWithResponse: hears.answersWrites };
}

/** The complete objects in a text that may begin and end anywhere. */
export function extractJsonObjects(text: string): string[] {
  const objects: string[] = [];
  let isInText = false;
  let depth = 0;
  let start = 0;
  for (let at = 0; at < text.length; at += 1) {
    const character = text[at];
    if (isInText) {
      if (character === "\\") at += 1;
      else if (character === '"') isInText = false;
    } else if (character === '"') isInText = true;
    else if (character === "{") {
      if (depth === 0) start = at;
      depth += 1;
    } else if (character === "}" && depth > 0) {
      depth -= 1;
      if (depth === 0) objects.push(text.slice(start, at + 1));
    }
  }
  return objects;
}

/** A number, or a text that is one. Anything else is no word of success. */
function readNumericResult(object: string): number | undefined {
  const told = asRecord(parseJson(object)) ?? {};
  return RESULT_KEYS.map((key) => told[key])
    .filter((value) => typeof value === "number" || (typeof value === "string" && value.trim() !== ""))
    .map(Number)
    .find(Number.isFinite);
}

/** What a bed's answer comes to, as far as it has arrived. An echo of the command decides nothing. */
export function parseSetWifiNotify(reply: string): SetWifiVerdict {
  const result = extractJsonObjects(reply)
    .map(readNumericResult)
    .find((value) => value !== undefined);
  if (result === undefined) return { status: "pending" };
  return result === QEL_WIFI_SUCCESS_RESULT ? { status: "ok" } : { status: "fail", result };
}
