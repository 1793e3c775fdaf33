/** Since when each value is known: with its newest one a device's reading brings others that are hours old. */
export type VitalTimes = Readonly<Record<string, number>>;

export const withTimes = (known: VitalTimes | undefined, news: object, now = Date.now()): VitalTimes => ({
  ...known,
  ...Object.fromEntries(Object.keys(news).map((name) => [name, now])),
});
