import type { Deed, Owner, Seen } from "./lossUser";

type Value = string | undefined;

interface Thing {
  /** What each phone, or a lent one in the cloud, may have made of the thing and nothing newer has replaced. */
  last: Record<Owner | "start" | "cloud", Set<Value>>;
  /** All that a phone has ever made of the thing: the other one may have pulled any of that. */
  ever: Record<Owner, Set<Value>>;
}

const other = (owner: Owner): Owner => (owner === "first" ? "second" : "first");
const isOfOnePhone = (name: string) => name.includes("'s ");
/** A switch has the same few values all the time; nobody can tell whose it shows. */
const isUnique = (value: Value) => value !== undefined && /\d/.test(value);

/** What the user was told on either phone, and so may count on. */
export function createPromises(beginning: Seen, fail: (what: string) => never) {
  const things = new Map<string, Thing>();
  /** What each phone last called saved, and what was tried there since. */
  const own: Record<Owner, Map<string, Set<Value>>> = { first: new Map(), second: new Map() };
  const gone = new Set<string>();
  const onlyThere = new Set<string>();
  const waiting = new Set<string>();
  /** How the names begin of things that a phone may drop, as soon as it hears that nobody wants them any more. */
  const taken = new Set<string>();
  const switchOf = (memory: string) => memory.replace("memory", "switch");

  function thing(name: string): Thing {
    const known = things.get(name) ?? {
      last: { start: new Set([beginning[name]]), cloud: new Set(), first: new Set(), second: new Set() },
      ever: { first: new Set(), second: new Set() },
    };
    things.set(name, known);
    return known;
  }

  function check(seen: Seen, allowed: Iterable<[name: string, values: ReadonlySet<Value>]>, when: string) {
    const isTaken = (name: string) => seen[name] === undefined && [...taken].some((start) => name.startsWith(start));
    const wrong = [...allowed]
      .filter(([name, values]) => !values.has(seen[name]) && !isTaken(name))
      .map(([name, values]) => `${name}: ${seen[name]} instead of ${[...values].join(" or ")}`);
    if (wrong.length) fail(`${when}\n${wrong.join("\n")}`);
  }
  function checkEqual(first: Seen, second: Seen, names: Iterable<string>) {
    const differing = [...names].filter((name) => first[name] !== second[name]);
    const lines = differing.map((name) => `${name}: ${first[name]} and ${second[name]}`);
    if (lines.length) fail(`the phones differ\n${lines.join("\n")}`);
  }

  function touch(owner: Owner, name: string, value: Value) {
    const { last, ever } = thing(name);
    last[owner].add(value);
    ever[owner].add(value);
    own[owner].get(name)?.add(value);
  }

  return {
    tried(owner: Owner, { name, value, besides, removes, waits, takes }: Deed) {
      touch(owner, name, value);
      for (const thing of besides ?? []) touch(owner, thing.name, thing.value);
      if (waits) waiting.add(name);
      if (takes) taken.add(takes);
      // Half of a removal may have been done.
      if (removes === "here") onlyThere.add(name);
      if (removes === "everywhere") touch(owner, switchOf(name), undefined);
    },
    /** The new value takes the place of the one that was seen, whoever made that. */
    saved(owner: Owner, { name, value, removes }: Deed, seen: Seen) {
      const { last } = thing(name);
      const before = seen[name];
      last.start.clear();
      last[owner] = new Set([value]);
      if (before !== value && isUnique(before))
        for (const maker of [other(owner), "cloud"] as const) last[maker].delete(before);
      own[owner].set(name, new Set([value]));
      if (removes === "everywhere") gone.add(name).add(switchOf(name));
    },
    /** Somebody else has the phone: it will know only what lies there under her name, and what the cloud gives back. */
    forget(owner: Owner) {
      for (const name of own[owner].keys()) if (!waiting.has(name)) own[owner].delete(name);
      for (const { last } of things.values()) {
        for (const value of last[owner]) last.cloud.add(value);
        last[owner].clear();
      }
    },
    /** Whoever else has the phone sees nothing of hers. What bears a number somebody made; recipes are the phone's. */
    checkStranger(seen: Seen, own: string) {
      const strange = Object.entries(seen)
        .filter(([name, value]) => isUnique(`${name} ${value}`) && value !== beginning[name] && value !== own)
        .map(([name, value]) => `${name}: ${value}`);
      const hers = strange.filter((thing) => !thing.includes("recipe"));
      if (hers.length) fail(`a stranger sees\n${hers.join("\n")}`);
    },
    /** A phone without the network must show its own things, or newer ones of the other phone. */
    checkAlone(owner: Owner, seen: Seen, isIn: boolean) {
      const names = [...own[owner]].filter(([name]) => !gone.has(name) && (isIn || !waiting.has(name)));
      const allowed = names.map(([name, values]): [string, Set<Value>] => [
        name,
        new Set([...values, ...thing(name).last.cloud, ...thing(name).ever[other(owner)]]),
      ]);
      check(seen, allowed, `${owner} phone, started again`);
    },
    checkTogether(first: Seen, second: Seen) {
      const names = new Set([beginning, first, second].flatMap(Object.keys).concat(...things.keys()));
      const shared = [...names].filter((name) => !onlyThere.has(name) && !isOfOnePhone(name));
      const allowed = shared.map((name): [string, Set<Value>] => {
        const { last } = thing(name);
        const values = gone.has(name) ? [undefined] : Object.values(last).flatMap((made) => [...made]);
        return [name, new Set(values)];
      });
      check(first, allowed, "first phone, synced");
      check(second, allowed, "second phone, synced");
      checkEqual(first, second, shared);
    },
    checkEqual,
  };
}
