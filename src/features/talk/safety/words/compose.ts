/** Vocabularies are written as alternatives, "疼|痛", and put together to patterns here. */
export const oneOf = (...words: string[]): string => `(?:${words.join("|")})`;

/** `first`, then `second` at most `reach` characters later in the same clause. */
export const followed = (first: string, second: string, reach = 8): string =>
  `(?:${first})[^,]{0,${reach}}?(?:${second})`;

/** Both in one clause, whichever comes first. */
export const near = (one: string, other: string, reach = 8): string =>
  `${followed(one, other, reach)}|${followed(other, one, reach)}`;

/** Any of the patterns, found wherever it stands. */
export const toPattern = (...sources: (string | RegExp)[]): RegExp =>
  new RegExp(sources.map((source) => (typeof source === "string" ? source : source.source)).join("|"), "gm");
