import { mostTelling } from "./when";

/** Every two characters that stand together in a text. */
const pairsOf = (text: string): string[] => Array.from(text.slice(1), (letter, at) => text[at] + letter);

/** Thousands of lines that begin with a `when` and a tab, of which a message is compared with those that it may mean. */
export interface WhenLines {
  /** All of them at once would hold a cheap phone up: opens a part, and tells whether there is more. */
  openSome: () => boolean;
  /** All that are open, by their place. */
  lines: readonly string[];
  /** The places of those of which a telling word may stand in this text. */
  findNear: (text: string) => Iterable<number>;
}

export function openWhenLines(parts: readonly (() => string)[]): WhenLines {
  const lines: string[] = [];
  const byPair = new Map<string, number[]>();
  let opened = 0;
  const openSome = () => {
    const part = parts[opened];
    if (part === undefined) return false;
    opened += 1;
    for (const line of part().split("\n").filter(Boolean)) {
      for (const word of mostTelling(line.slice(0, line.indexOf("\t"))).split("|")) {
        const pair = word.slice(0, 2);
        const others = byPair.get(pair);
        if (others) others.push(lines.length);
        else byPair.set(pair, [lines.length]);
      }
      lines.push(line);
    }
    return true;
  };
  return { openSome, lines, findNear: (text) => new Set(pairsOf(text).flatMap((pair) => byPair.get(pair) ?? [])) };
}
