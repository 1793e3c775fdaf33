export interface TextPiece {
  text: string;
  isShared: boolean;
}

function splitAt({ text, isShared }: TextPiece, word: string): TextPiece[] {
  if (isShared) return [{ text, isShared }];
  const between = text.split(word).map((plain) => ({ text: plain, isShared: false }));
  return between
    .flatMap((piece, index) => (index ? [{ text: word, isShared: true }, piece] : [piece]))
    .filter((piece) => piece.text);
}

/** The text in pieces, cut at each of the words; what an earlier word took is not cut again. */
export const splitHighlights = (text: string, words: readonly string[]): TextPiece[] =>
  words.reduce<TextPiece[]>(
    (pieces, word) => pieces.flatMap((piece) => splitAt(piece, word)),
    [{ text, isShared: false }],
  );
