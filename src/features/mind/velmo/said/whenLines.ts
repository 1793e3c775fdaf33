import { mostTelling } from "./when";

/** Every two characters that stand together in a text. */
const pairsOf = (text: string): string[] => Array.from(text.slice(1), (letter, at) => text[at] + letter);

/**
 * Thousands of lines with a `when` in one of their columns, of which a message is compared with those that it may mean. A line without tabs
 * is a topic: its words belong to all lines below it, up to an empty one.
 */
export interface WhenLines {
  /** All of them at once would hold a cheap phone up: opens a part, and tells whether there is more. */
  openSome: () => boolean;
  /** All that are open, by their place. */
  lines: readonly string[];
  /** The whole `when` of the line in this place. */
  whenAt: (at: number) => string;
  /** The places of those of which a telling word may stand in this text. */
  findNear: (text: string) => Iterable<number>;
}

/** `column`: where the `when` stands. */
export function openWhenLines(parts: readonly string[], column = 0): WhenLines {
  const lines: string[] = [];
  // A topic may be long: it is kept once, and not in each of its lines.
  const topics: string[] = [];
  const byPair = new Map<string, number[]>();
  /** Where single letters tell all that there is to tell. */
  const always: number[] = [];
  let opened = 0;
  const whenAt = (at: number) => {
    const when = lines[at]?.split("\t")[column] ?? "";
    return topics[at] ? `${topics[at]} ${when}` : when;
  };
  const openSome = () => {
    const part = parts[opened];
    if (part === undefined) return false;
    opened += 1;
    let topic = "";
    for (const line of part.split("\n")) {
      if (!line.includes("\t")) {
        topic = line;
        continue;
      }
      const at = lines.push(line) - 1;
      topics.push(topic);
      const telling = mostTelling(whenAt(at));
      if (!telling) always.push(at);
      for (const word of telling.split("|").filter(Boolean)) {
        const pair = word.slice(0, 2);
        const others = byPair.get(pair);
        if (others) others.push(at);
        else byPair.set(pair, [at]);
      }
    }
    return true;
  };
  return {
    openSome,
    lines,
    whenAt,
    findNear: (text) => new Set([...always, ...pairsOf(text).flatMap((pair) => byPair.get(pair) ?? [])]),
  };
}
