/*
 * Makes up the help that classmates gave overnight and words it for the screen. applyInboundHelp
 * draws helpers from a roster and takes one pest off the front of the list for each;
 * formatInboundHelpHint turns those helpers into a sentence.
 */
import { hash32, seededBy, shuffled } from "./pests";
import type { GardenPest, InboundHelper, RosterPeer } from "./types";

const CLASSMATES: readonly RosterPeer[] = [
  { id: "local_peer_moon", alias: "月下行者", avatar: "🌙" },
  { id: "local_peer_cloud", alias: "云朵来信", avatar: "☁️" },
  { id: "local_peer_star", alias: "星尘候补", avatar: "✨" },
  { id: "local_peer_pilot", alias: "夜航员", avatar: "🛸" },
];

/** The classmates who are there when nobody else is. */
export const localClassmateRoster = (): RosterPeer[] => CLASSMATES.map((peer) => ({ ...peer }));

/** Which classmates drove away pests that day: the same ones however often one asks. */
export function applyInboundHelp(
  pests: readonly GardenPest[],
  roster: readonly Pick<RosterPeer, "id" | "alias">[],
  day: string,
): { pests: readonly GardenPest[]; helpers: InboundHelper[] } {
  if (!pests.length || !roster.length) return { pests, helpers: [] };
  // The shuffle and the draw below use the same series, so swapping them would change a day's
  // helpers.
  const rand = seededBy(`inbound:${day}`);
  const peers = shuffled(roster, rand);
  const kept = pests.length > 1 ? 1 : 0;
  const wanted = pests.length > 1 ? (rand() < 0.4 ? 2 : 1) : Number(rand() < 0.45);
  // One of several pests stays: with 2 pests, a draw of 2 helpers is cut to 1. A lone pest may go,
  // at a chance of 0.45.
  const target = Math.min(wanted, pests.length - kept);
  const helpers = new Map<string, InboundHelper>();
  let gone = 0;
  for (const { id, alias } of peers) {
    if (helpers.size >= target || pests.length - gone <= kept) break;
    // A peer whose hash divides by 5 sits out that day, so a short roster can yield fewer helpers
    // than the target, even none.
    if (hash32(`inbound:${day}:${id}`) % 5 === 0) continue;
    gone += 1;
    helpers.set(id, { peerId: id, alias, count: (helpers.get(id)?.count ?? 0) + 1 });
  }
  return { pests: pests.slice(gone), helpers: [...helpers.values()] };
}

export function formatInboundHelpHint(helpers: readonly InboundHelper[]): string | undefined {
  const [first, second] = helpers;
  if (!first) return undefined;
  if (!second) return `${first.alias}帮你驱赶了 ${first.count} 次`;
  const total = helpers.reduce((sum, { count }) => sum + count, 0);
  if (helpers.length > 3) return `${first.alias}、${second.alias} 等 ${helpers.length} 人帮你驱赶了 ${total} 次`;
  return `${helpers.map(({ alias, count }) => `${alias} ${count} 次`).join(" · ")}，一共帮你驱赶了 ${total} 次`;
}
