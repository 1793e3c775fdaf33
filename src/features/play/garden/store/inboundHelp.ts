/*
 * Keeps one stored record of who drove pests out of the garden on one day, filled by a local roll
 * or by the server's list. Either source replaces the whole record, so yesterday's helpers go once
 * today's are written. The roll stops at a day that is locked, while the server's list is written
 * whatever the lock says.
 */
import { gardenDay } from "@/core/days";
import { asListOf, asNumber, asRecord, asText } from "@/core/read";
import { createStoredState } from "@/core/storedState";
import { kv } from "@/platform/kv";
import { applyInboundHelp } from "../rules/help";
import type { GardenPest, InboundHelper, RosterPeer } from "../rules/types";

interface HelpRecord {
  /** The garden day; empty before the first one. */
  day: string;
  helpers: readonly InboundHelper[];
  /** That day is settled. */
  locked: boolean;
}

const readHelpers = (list: unknown): InboundHelper[] | undefined =>
  asListOf(list, (entry) => {
    const record = asRecord(entry);
    // A missing count is read as 0, so such an entry is turned down like one without a peerId or
    // alias.
    const [peerId, alias, count] = [asText(record?.peerId), asText(record?.alias), asNumber(record?.count) ?? 0];
    return peerId !== undefined && alias !== undefined && count > 0 ? { peerId, alias, count } : undefined;
  });

/** Who drove pests out of the user's garden today. For screens, through `useStored`. */
export const inboundHelp = createStoredState<HelpRecord>({
  key: "@velmo_garden_inbound_help_v1",
  storage: kv,
  follows: "account",
  empty: () => ({ day: "", helpers: [], locked: false }),
  decode(stored) {
    const record = asRecord(stored);
    const [day, helpers] = [asText(record?.day), readHelpers(record?.helpers)];
    // Helpers alone prove the day settled: a record with one helper and no locked flag comes back
    // locked.
    return day === undefined || !helpers
      ? undefined
      : { day, helpers, locked: record?.locked === true || helpers.length > 0 };
  },
});

export async function getInboundHelpers(day = gardenDay()): Promise<readonly InboundHelper[]> {
  const record = await inboundHelp.load();
  return record.day === day ? record.helpers : [];
}

interface HelpRoll {
  pests: readonly GardenPest[];
  helpers: readonly InboundHelper[];
  rolled: boolean;
}

/** Once a day; a garden without pests may still be helped later. */
export async function rollInboundHelpForDay(
  pests: readonly GardenPest[],
  roster: readonly RosterPeer[],
  day = gardenDay(),
): Promise<HelpRoll> {
  await inboundHelp.load();
  const record = inboundHelp.get();
  // The pests go back untouched, so a second call on the day drives none away.
  if (record.day === day && record.locked) return { pests, helpers: record.helpers, rolled: false };
  const roll = applyInboundHelp(pests, roster, day);
  void inboundHelp.change((known) =>
    known.day === day && !pests.length ? known : { day, helpers: roll.helpers, locked: pests.length > 0 },
  );
  return { ...roll, rolled: pests.length > 0 };
}

export async function syncInboundHelpersFromServer(
  list: unknown,
  day = gardenDay(),
): Promise<readonly InboundHelper[]> {
  const helpers = readHelpers(list) ?? [];
  // An empty or unreadable list leaves the day unlocked, and a later roll may still fill it.
  await inboundHelp.change(() => ({ day, helpers, locked: helpers.length > 0 }));
  return helpers;
}
