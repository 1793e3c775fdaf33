/** A kind of sign that is harmless alone: its points, and the words that show it. */
export type Warning = readonly [points: number, ...words: (string | RegExp)[]];
