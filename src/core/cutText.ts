/** The first `length` code units, one less where the cut would fall into the middle of a character. */
export function cutText(text: string, length: number): string {
  const cut = text.slice(0, length);
  return text.length > length && /[\uD800-\uDBFF]$/.test(cut) ? cut.slice(0, -1) : cut;
}

/** A cut text that stands alone, such as a caption: it ends on no comma. */
export const cutCaption = (text: string, length: number): string =>
  cutText(text, length).replace(/[，、；：,;:（「“—\s]+$/, "");
