/*
 * Offers deeds around bottles, words for the sea, drafts, a peek and an invitation, and reads the
 * same things back from the app. A plan returns the name and value that its deed should leave
 * behind and a run that does it, or undefined once a limit is reached. lookAtDiscover must spell
 * names exactly as the plans do, since lossPromises compares by name. Names with an owner belong
 * to one phone, while plain bottle names are compared across both.
 */
import type { LivingApp } from "./lossPhone";
import { isStored } from "./lossSleeper";
import type { Plan } from "./lossUser";

const WORDS = "@velmo_bottle_words";
const DRAFTS = "@velmo_discover_drafts";
const SPOKEN = "@velmo_pet_invite_speak_v1";
/** Two phones together keep no more than twice as many bottles. */
const MOST_BOTTLES = 10;

const INVITE = { id: "garden_harvest", text: "", action: "garden" } as const;
/** The invitation is of one evening by any clock, so that a later day takes nothing away. */
const INVITED_AT = Date.parse("2026-06-08T18:00:00+08:00");

const count = (names: object, start: string) => Object.keys(names).filter((name) => name.startsWith(start)).length;

/** What she would tell strangers, and what the pet remembers to have said and done. */
export const DISCOVER_THEME: readonly Plan[] = [
  (number, _random, seen) => {
    const mood = `mood ${number}`;
    const run = (app: LivingApp) => app.throwBottle({ text: "一片海", tags: [], mood });
    // With nine bottles seen a tenth is thrown; with ten there is no deed.
    return count(seen, "bottle ") < MOST_BOTTLES ? { name: `bottle ${mood}`, value: "there", run } : undefined;
  },
  (number, _random, seen, owner) => {
    // The id itself must begin with "thrown ", as lookAtDiscover puts only the owner before it:
    // "thrown 4" shows as "first's thrown 4", which the limit below counts by its prefix.
    const id = `thrown ${number}`;
    return count(seen, `${owner}'s thrown `) < MOST_BOTTLES
      ? { name: `${owner}'s ${id}`, value: "there", run: (app) => app.registerThrownBottle(id, "一片海", "平静") }
      : undefined;
  },
  (number, _random, _seen, owner) => {
    const text = `words ${number}`;
    return {
      name: `${owner}'s dream for the sea`,
      value: text,
      async run(app) {
        app.write({ text });
        return isStored(app, WORDS);
      },
    };
  },
  (number, _random, _seen, owner) => {
    const publishText = `draft ${number}`;
    return {
      name: `${owner}'s ${publishText}`,
      value: "there",
      async run(app) {
        app.startDraft({ publishText, isKept: true });
        return isStored(app, DRAFTS);
      },
    };
  },
  (_number, _random, _seen, owner) => ({
    name: `${owner}'s peek`,
    value: "there",
    run: (app) => app.recordPeekEvent("left"),
  }),
  (_number, _random, _seen, owner) => ({
    name: `${owner}'s invitation`,
    value: "there",
    run: async (app) => (await app.trySpeakPetInvite(INVITE, INVITED_AT)) && isStored(app, SPOKEN),
  }),
];

/** How this phone shows bottles, drafts and what the pet remembers. */
export async function lookAtDiscover(app: LivingApp, owner: string): Promise<[name: string, value: unknown][]> {
  // The peek record's result is dropped, yet it is awaited here so that hasEverPeeked is asked
  // only after that load.
  const [bottles, { thrown }, { text }, { open, aside }, { spokenIds }] = await Promise.all([
    app.dreamBottles.load(),
    app.bottleEchoes.load(),
    app.dreamWords.load(),
    app.drafts.load(),
    app.loadPetInviteSpeakRecord(INVITED_AT),
    app.loadPeekDailyRecord(),
  ]);
  const there = (names: string[]) => names.map((name): [string, string] => [name, "there"]);
  // An undefined value is left out by toSeen, so empty words count as absent; a bottle stored
  // twice would show "there and there".
  return [
    [`${owner}'s dream for the sea`, text || undefined],
    ...there([
      ...bottles.map(({ mood }) => `bottle ${mood}`),
      ...thrown.map(({ id }) => `${owner}'s ${id}`),
      ...[open, ...aside].flatMap(({ publishText }) => (publishText ? `${owner}'s ${publishText}` : [])),
      ...(app.hasEverPeeked() ? [`${owner}'s peek`] : []),
      ...(spokenIds.includes(INVITE.id) ? [`${owner}'s invitation`] : []),
    ]),
  ];
}
