/** Pieces by number, in the order in which they first came: as texts those of all sentences wouldn't fit into a process's memory. */
export class Pieces {
  private readonly numbers = new Map<string, number>();

  /** A sentence's pieces, each once. */
  number(pieces: readonly string[]): Int32Array {
    const found = new Set<number>();
    for (const piece of pieces) {
      const known = this.numbers.get(piece);
      if (known === undefined) this.numbers.set(piece, this.numbers.size);
      found.add(known ?? this.numbers.size - 1);
    }
    return Int32Array.from(found);
  }

  get count(): number {
    return this.numbers.size;
  }

  get names(): string[] {
    return [...this.numbers.keys()];
  }
}

/** Numbers a text's pieces by their place among the chosen ones, and leaves out all others. */
export function choosing(chosen: readonly number[]): (text: Int32Array) => Int32Array {
  const places = new Map(chosen.map((piece, place) => [piece, place]));
  return (text) => Int32Array.from([...text].flatMap((piece) => places.get(piece) ?? []));
}
