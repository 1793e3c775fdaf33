/** Work whose result depends on texts alone, and that several ask for: what was done lately needn't be done once more. */
export function remembering<Texts extends readonly (string | readonly string[])[], Result>(
  most: number,
  work: (...texts: Texts) => Result,
): (...texts: Texts) => Result {
  const lately = new Map<string, Result>();
  return (...texts) => {
    const key = texts.map((text) => (typeof text === "string" ? text : text.join("\t"))).join("\n");
    const result = lately.get(key) ?? work(...texts);
    // What was asked for last stands last: the first is what nobody has asked for the longest.
    lately.delete(key);
    lately.set(key, result);
    const oldest = lately.keys().next();
    if (lately.size > most && !oldest.done) lately.delete(oldest.value);
    return result;
  };
}
