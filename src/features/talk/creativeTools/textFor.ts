/** The app's own text for a choice; the first for one that it doesn't know. */
export function textFor(choice: string, texts: Readonly<Record<string, string>>): string {
  return (Object.hasOwn(texts, choice) ? texts[choice] : Object.values(texts)[0]) ?? "";
}
