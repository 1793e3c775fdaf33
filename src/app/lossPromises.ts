/*
 * Keeps, for each named thing, the values that it may still show, and judges the phones by them. A
 * deed passes through tried, which adds its value to those permitted, and once confirmed through
 * saved, which leaves that value alone; an unconfirmed deed may thus have happened or not. The
 * checks compare what the phones show with these sets and hand mismatches to fail, which must
 * throw.
 */
import type { Deed, Owner, Seen } from "./lossUser";

/** What the user was told: for each thing the last value that was called saved, and those tried since. */
export function createPromises(fail: (what: string) => never) {
  const promised = new Map<string, Set<string | undefined>>();
  const madeOn: Record<Owner, Set<string>> = { first: new Set(), second: new Set() };
  const gone = new Set<string>();
  const onlyThere = new Set<string>();
  // A name without an entry may only be absent. The set is new each time because tried adds to it:
  // a first try of "memory first7" permits both nothing and "memory 7".
  const valuesOf = (name: string) => promised.get(name) ?? new Set([undefined]);
  const switchOf = (memory: string) => memory.replace("memory", "switch");

  function check(seen: Seen, names: Iterable<string>, when: string) {
    const wrong = [...names]
      .filter((name) => !valuesOf(name).has(seen[name]))
      .map((name) => `${name}: ${seen[name]} instead of ${[...valuesOf(name)].join(" or ")}`);
    if (wrong.length) fail(`${when}\n${wrong.join("\n")}`);
  }
  function checkEqual(first: Seen, second: Seen, names: Iterable<string>) {
    const differing = [...names].filter((name) => first[name] !== second[name]);
    const lines = differing.map((name) => `${name}: ${first[name]} and ${second[name]}`);
    if (lines.length) fail(`the phones differ\n${lines.join("\n")}`);
  }

  return {
    begin(seen: Seen) {
      for (const [name, value] of Object.entries(seen)) promised.set(name, new Set([value]));
    },
    tried(owner: Owner, { name, value, removes }: Deed) {
      promised.set(name, valuesOf(name).add(value));
      madeOn[owner].add(name);
      // Half of a removal may have been done.
      if (removes === "here") onlyThere.add(name);
      if (removes === "everywhere") promised.set(switchOf(name), valuesOf(switchOf(name)).add(undefined));
    },
    saved({ name, value, removes }: Deed) {
      promised.set(name, new Set([value]));
      // These names leave the lone check, since a phone without the network may not have heard of
      // the removal.
      if (removes === "everywhere") gone.add(name).add(switchOf(name));
    },
    /** A phone without the network must show its own things. */
    checkAlone: (owner: Owner, seen: Seen) =>
      check(
        seen,
        [...madeOn[owner]].filter((name) => !gone.has(name)),
        `${owner} phone, started again`,
      ),
    checkTogether(first: Seen, second: Seen) {
      // A confirmed removal beats later tries: a rewording on a phone that hadn't heard of it
      // widened the set, which shrinks back to nothing here.
      for (const name of gone) promised.set(name, new Set([undefined]));
      const names = [...new Set([...promised.keys(), ...Object.keys(first), ...Object.keys(second)])];
      const shared = names.filter((name) => !onlyThere.has(name));
      check(first, [...shared, ...madeOn.first], "first phone, synced");
      check(second, [...shared, ...madeOn.second], "second phone, synced");
      checkEqual(first, second, shared);
    },
    checkEqual,
  };
}
