export const pickOne = <T>(list: readonly T[]): T => list[Math.floor(Math.random() * list.length)] as T;

/** A text that does not stand in `last`: whoever says the same twice running sounds like a machine. */
export const pickOther = (texts: readonly string[], last = ""): string => {
  const others = texts.filter((text) => !last.includes(text));
  return pickOne(others.length ? others : texts);
};
