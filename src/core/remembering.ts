/** Work whose result depends on texts alone, and that several ask for: what was done lately needn't be done once more. */
export function remembering<Texts extends readonly (string | readonly string[])[], Result>(
  most: number,
  work: (...texts: Texts) => Result,
): (...texts: Texts) => Result {
  const lately = new Map<string, Result>();
  return (...texts) => {
    const key = texts.map((text) => (typeof text === "string" ? text : text.join("\t"))).join("\n");
    const known = lately.get(key);
    if (known !== undefined) return known;
    if (lately.size >= most) lately.clear();
    const result = work(...texts);
    lately.set(key, result);
    return result;
  };
}
