/** Cuts a text so that encoding it never keeps other work waiting; no character is cut in two. */
export function* textPieces(text: string, pieceLength = 2 ** 20): Generator<string, void, undefined> {
  for (let start = 0; start < text.length;) {
    // A character outside the first 65,536 takes two places.
    const isBetweenCharacters = (text.codePointAt(start + pieceLength - 1) ?? 0) < 0x1_00_00;
    const end = start + pieceLength + (isBetweenCharacters ? 0 : 1);
    yield text.slice(start, end);
    start = end;
  }
}
