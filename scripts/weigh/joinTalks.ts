/** The lines of a list by the talk that they belong to, in their order. */
export function joinTalks<Line extends { talk: string }>(rows: readonly Line[]): Line[][] {
  const talks = new Map<string, Line[]>();
  for (const row of rows) {
    const known = talks.get(row.talk);
    if (known) known.push(row);
    else talks.set(row.talk, [row]);
  }
  return [...talks.values()];
}
