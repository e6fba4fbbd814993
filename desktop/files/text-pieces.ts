const PIECE_LENGTH = 2 ** 20;

/** Cuts a text so that encoding it never keeps other work waiting; no character is cut in two. */
export function* textPieces(text: string): Generator<string, void, undefined> {
  for (let start = 0; start < text.length;) {
    // A character outside the first 65,536 takes two places.
    const isBetweenCharacters = (text.codePointAt(start + PIECE_LENGTH - 1) ?? 0) < 0x1_00_00;
    const end = start + PIECE_LENGTH + (isBetweenCharacters ? 0 : 1);
    yield text.slice(start, end);
    start = end;
  }
}
