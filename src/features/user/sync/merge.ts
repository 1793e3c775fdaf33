import { fnv1a32 } from "@/core/hash";

export function syncFingerprint(payload: unknown): string {
  const text = JSON.stringify(payload) ?? "";
  return `${text.length}:${fnv1a32(text)}`;
}

/** Names a copy as the server takes it: the same content may have been there before. */
export const nameCopy = (version: number, payload: unknown): string => `${version}:${syncFingerprint(payload)}`;

/** How a payload falls into pieces that can be told apart, and comes together again. */
export interface MergeShape<T> {
  split(payload: T): Map<string, unknown>;
  unite(pieces: Map<string, unknown>): T;
  /** The payload of somebody who never changed anything. */
  blank: T;
  /** Where stores hold only together: what is still true of a copy of which one was damaged. */
  afterLoss?(payload: T): T;
}

export const byField = <T extends object | null>(blank: T): MergeShape<T> => ({
  split: (record) => new Map(Object.entries(record ?? {})),
  unite: (pieces) => Object.fromEntries(pieces) as T,
  blank,
});

/** For lists: `arrange` brings the merged records into order and keeps to the list's limit. */
export const byId = <T>(idOf: (record: T) => string, arrange = (list: T[]) => list): MergeShape<T[]> => ({
  split: (list) => new Map(list.map((record) => [idOf(record), record])),
  unite: (pieces) => arrange([...pieces.values()] as T[]),
  blank: [],
});

type Counts = Readonly<Record<string, number>>;

export function countEach(names: Iterable<string>): Counts {
  const counts: Record<string, number> = {};
  for (const name of names) counts[name] = (counts[name] ?? 0) + 1;
  return counts;
}

/**
 * A number that grows with each record travels as what it says beyond the records themselves: as one number, those of two
 * phones would become one. `withHeld` puts it together again.
 */
export const beyondHeld = (counts: Counts, held: Counts): Counts =>
  Object.fromEntries(
    Object.keys({ ...held, ...counts })
      .map((name) => [name, (counts[name] ?? 0) - (held[name] ?? 0)] as const)
      .filter(([, rest]) => rest !== 0),
  );
export const withHeld = (rests: Counts, held: Counts): Record<string, number> =>
  Object.fromEntries(
    Object.keys({ ...held, ...rests })
      .map((name) => [name, (rests[name] ?? 0) + (held[name] ?? 0)] as const)
      .filter(([, count]) => count > 0),
  );

/** Records that are marked later on, each mark beside its record: of two that two phones set, one would be lost. */
export const splitMarked = <T extends { id: string }>(
  kind: string,
  records: readonly T[],
  marks: readonly (keyof T)[],
) =>
  records.flatMap((record): [string, unknown][] => {
    const entries = Object.entries(record) as [keyof T & string, unknown][];
    const set = entries.filter(([key, value]) => marks.includes(key) && value !== undefined);
    return [
      [`${kind}:${record.id}`, Object.fromEntries(entries.filter(([key]) => !marks.includes(key)))],
      ...set.map(([key, value]): [string, unknown] => [`${kind}.${key}:${record.id}`, value]),
    ];
  });
export const uniteMarked = <T extends { id: string }>(
  kind: string,
  pieces: ReadonlyMap<string, unknown>,
  marks: readonly (keyof T & string)[],
): T[] =>
  [...pieces]
    .filter(([name]) => name.startsWith(`${kind}:`))
    .map(([, piece]) => {
      const record = piece as T;
      const set = marks.map((key) => [key, pieces.get(`${kind}.${key}:${record.id}`)]);
      return { ...record, ...Object.fromEntries(set.filter(([, value]) => value !== undefined)) };
    });

/** The fingerprints of the pieces that phone and server last agreed on. */
export type Base = Readonly<Record<string, string>>;

export const baseOf = <T>({ split }: MergeShape<T>, payload: T): Base =>
  Object.fromEntries([...split(payload)].map(([id, piece]) => [id, syncFingerprint(piece)]));

export const isSameBase = (a: Base, b: Base): boolean => Object.keys({ ...a, ...b }).every((id) => a[id] === b[id]);

/** Where the server holds what this phone has sent, both agree on that, though its answer was never heard. */
export function withUnanswered(base: Base, sent: readonly Base[], remote: Base): Base {
  const ids = Object.keys(Object.assign({}, base, remote, ...sent));
  const agreed = ids.map((id) => [id, sent.some((copy) => copy[id] === remote[id]) ? remote[id] : base[id]]);
  return Object.fromEntries(agreed.filter(([, fingerprint]) => fingerprint !== undefined));
}

/**
 * Brings two copies together that were both changed since the last agreement. An edit wins over a removal, and the
 * phone's edit over the server's. Copies that never met (no base) keep all their pieces, the server's where both have one.
 */
export function mergeCopies<T>(shape: MergeShape<T>, base: Base | undefined, local: T, remote: T): T {
  const mine = shape.split(local);
  const theirs = shape.split(remote);
  const merged = new Map<string, unknown>();
  for (const [id, piece] of mine) {
    const isEdited = base !== undefined && base[id] !== syncFingerprint(piece);
    if (isEdited || (!base && !theirs.has(id))) merged.set(id, piece);
    else if (theirs.has(id)) merged.set(id, theirs.get(id));
  }
  for (const [id, piece] of theirs) {
    const isRemovedHere = base !== undefined && base[id] === syncFingerprint(piece);
    if (!mine.has(id) && !isRemovedHere) merged.set(id, piece);
  }
  return shape.unite(merged);
}
