/*
 * Turns the list of GATT services that a device offers into one binding: the service, the
 * characteristic to write to and those to listen on. `chooseService` goes from the best known
 * service down to whatever is usable and hands each candidate to a binder, which picks
 * characteristics by UUID or by what they can do. The binders end in `bind`, whose null sends the
 * search on to the next candidate unless the options forbid that. Nothing is kept between calls.
 */
import type { GattCharacteristic, GattService } from "@/platform/bluetooth.types";
import {
  UUID_CHAR_BRACELET_DATA,
  UUID_CHAR_BRACELET_NOTIFY,
  UUID_CHAR_BRACELET_WRITE,
  UUID_CHAR_NOTIFY,
  UUID_CHAR_WRITE,
  UUID_SERVICE_ALT,
  UUID_SERVICE_BRACELET,
  UUID_SERVICE_K6,
  UUID_SERVICE_TARGET,
} from "../protocol/constants";

export interface ServiceOptions {
  /** Only services that these devices are known to have. */
  requireCoolWearService?: boolean;
  /** Only the service that is tried first. */
  wechatOnly?: boolean;
  /**
   * Tries the bracelet service before K6 and alt. Without it that service can still be reached as
   * a plain fallback, which then has no `writable` list.
   */
  braceletMode?: boolean;
}

export type ServiceKind = "wechat" | "fff4" | "fallback" | "k6" | "alt";

/** Where a device is written to, and on what it answers. */
export interface BoundService {
  kind: ServiceKind;
  service: string;
  write: string;
  notify: string[];
  /** Of a bracelet, whose protocol has to be found out: everything that can be written to. */
  writable?: string[];
}

/**
 * Makes UUIDs comparable however they are spelt: `AB-12` and `ab12` are the same.
 */
const plain = (uuid: string) => uuid.toLowerCase().replaceAll("-", "");
const isUuid =
  (wanted: string) =>
  ({ uuid }: { uuid: string }): boolean =>
    plain(uuid) === plain(wanted);

const answers = ({ notifies, indicates }: GattCharacteristic) => notifies || indicates;
const isWritable = (told: GattCharacteristic) => told.isWritable;
const listOf = (services: readonly GattService[]) => services.map(({ uuid }) => uuid).join(", ");

/**
 * Characteristics that weren't found come in as undefined and drop out of `notify`. Null unless a
 * write side and at least one notify side remain; what they can do is for the caller to check.
 */
function bind(
  kind: ServiceKind,
  { uuid }: GattService,
  write: GattCharacteristic | undefined,
  ...notify: (GattCharacteristic | undefined)[]
): BoundService | null {
  const heard = notify.flatMap((told) => told?.uuid ?? []);
  return write && heard.length ? { kind, service: uuid, write: write.uuid, notify: heard } : null;
}

function bindBracelet(found: GattService): BoundService | null {
  const { characteristics: all } = found;
  const [data, first, second] = [UUID_CHAR_BRACELET_DATA, UUID_CHAR_BRACELET_NOTIFY, UUID_CHAR_BRACELET_WRITE].map(
    (uuid) => all.find(isUuid(uuid)),
  );
  const heard = all.filter(answers);
  const isDuplex = data?.isWritable && data.notifies;
  // Serves only to keep the write side apart from it: the binding listens on everything in
  // `heard`.
  const notify = first && answers(first) ? first : heard[0];
  const write = second?.isWritable ? second : all.find((told) => told.isWritable && told !== notify);
  const bound = isDuplex ? bind("fff4", found, data, ...heard) : bind("fallback", found, write, ...heard);
  return bound && { ...bound, writable: all.filter(isWritable).map(({ uuid }) => uuid) };
}

function bindK6(found: GattService): BoundService | null {
  const { characteristics: all } = found;
  // One that only notifies is preferred, so that one which does both stays free for writing. A
  // single characteristic for both gives no binding.
  const notify = all.find((told) => told.notifies && !told.isWritable) ?? all.find(answers);
  const write = all.find((told) => told.isWritable && told !== notify);
  return bind("k6", found, write, notify);
}

/**
 * Here one characteristic may serve both sides.
 */
const bindAny = (kind: ServiceKind, found: GattService): BoundService | null =>
  bind(kind, found, found.characteristics.find(isWritable), found.characteristics.find(answers));

/** The best known service that a device offers. Fails when none can be talked to. */
export function chooseService(services: readonly GattService[], options: ServiceOptions = {}): BoundService {
  const named = (uuid: string) => services.find(isUuid(uuid));

  const target = named(UUID_SERVICE_TARGET);
  if (target) {
    const [write, notify] = [UUID_CHAR_WRITE, UUID_CHAR_NOTIFY].map((uuid) =>
      target.characteristics.find(isUuid(uuid)),
    );
    const bound = bind("wechat", target, write, notify);
    if (bound) return bound;
    // Only the strict mode ends here; otherwise the other services get their turn, unless
    // `wechatOnly` is set.
    if (options.requireCoolWearService) throw new Error("49535343 服务已发现但缺少 write/notify 特征值");
  }
  if (options.wechatOnly) throw new Error("未找到 49535343 戒指协议服务");

  const [bracelet, k6, alt] = [UUID_SERVICE_BRACELET, UUID_SERVICE_K6, UUID_SERVICE_ALT].map(named);
  const known =
    (options.braceletMode && bracelet && bindBracelet(bracelet)) || (k6 && bindK6(k6)) || (alt && bindAny("alt", alt));
  if (known) return known;
  if (options.requireCoolWearService) {
    throw new Error(`未找到戒指协议服务（49535343 或 ${UUID_SERVICE_K6}）。已发现: ${listOf(services)}`);
  }
  // The last resort goes by the order in which the device lists its services.
  for (const service of services) {
    const bound = bindAny("fallback", service);
    if (bound) return bound;
  }
  throw new Error(`未找到可用的 write+notify 服务。可用服务: ${listOf(services)}`);
}
