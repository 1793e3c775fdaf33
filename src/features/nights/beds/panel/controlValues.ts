type Entry = [string, unknown];

const pick = <V extends object>(values: Partial<V>, isWanted: (entry: Entry) => boolean): Partial<V> =>
  Object.fromEntries(Object.entries(values).filter(isWanted)) as Partial<V>;

const isHeld = ([, value]: Entry): boolean => value !== undefined;

/** Where a control's value comes from: the user's hand goes before the bed's word. */
export interface Settled<V> {
  chosen: Partial<V>;
  told: Partial<V>;
}

/** A control takes the first report that holds its value; later ones move nothing. The same object without news. */
export function takeFirst<V extends object>(told: Partial<V>, report: Partial<V>): Partial<V> {
  const news = pick(report, (entry) => isHeld(entry) && told[entry[0] as keyof V] === undefined);
  return Object.keys(news).length ? { ...told, ...news } : told;
}

/** What is given as undefined is forgotten, so that the next report fills it anew. */
export function choose<V extends object>({ chosen, told }: Settled<V>, change: Partial<V>): Settled<V> {
  return { chosen: { ...chosen, ...change }, told: { ...told, ...pick(change, (entry) => !isHeld(entry)) } };
}

export const valuesOf = <V extends object>(initial: V, { chosen, told }: Settled<V>): V => ({
  ...initial,
  ...pick(told, isHeld),
  ...pick(chosen, isHeld),
});
