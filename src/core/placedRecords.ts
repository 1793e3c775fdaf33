/** A record that several features add to one ordered list. */
interface Placed {
  id: string;
  /** The id of the record that this one stands right in front of; without it, the record stands last. */
  before?: string;
}

function place<T extends Placed>(list: T[], record: T): void {
  const { id, before } = record;
  if (list.some((other) => other.id === id)) throw new Error(`There are two of "${id}".`);
  const index = before === undefined ? list.length : list.findIndex((other) => other.id === before);
  if (index < 0) throw new Error(`"${id}" is to stand before "${before}", which is not there.`);
  list.splice(index, 0, record);
}

/**
 * A list that begins with `first` and grows at the start of the app. It is put together when somebody reads it: what stands
 * in it costs the start nothing. Reading throws, and so do the tests, when a record could never be found.
 */
export function createPlacedList<T extends Placed>(first: () => readonly T[]) {
  const more: T[] = [];
  let list: readonly T[] | undefined;
  return {
    add(records: readonly T[]): void {
      more.push(...records);
      list = undefined;
    },
    read(): readonly T[] {
      if (list) return list;
      const placed = [...first()];
      for (const record of more) place(placed, record);
      list = placed;
      return list;
    },
  };
}
