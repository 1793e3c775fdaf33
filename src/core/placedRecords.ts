/** A record that several features add to one ordered list. */
interface Placed {
  id: string;
  /** The one that it stands right in front of; without it, the record stands last. */
  before?: string;
}

/** Throws at the start of the app, and so in its tests, when the record could never be found. */
export function addPlaced<T extends Placed>(list: T[], record: T): void {
  const { id, before } = record;
  if (list.some((other) => other.id === id)) throw new Error(`There are two of "${id}".`);
  const place = before === undefined ? list.length : list.findIndex((other) => other.id === before);
  if (place < 0) throw new Error(`"${id}" is to stand before "${before}", which is not there.`);
  list.splice(place, 0, record);
}
