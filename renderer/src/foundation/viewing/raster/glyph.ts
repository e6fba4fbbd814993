/** Rows of cells, "#" for those that are filled. */
export type Glyph = readonly string[];

/** Answers the top left corner of every filled cell. */
export const glyphCells = (glyph: Glyph, x: number, y: number, cell: number): readonly (readonly [number, number])[] =>
  glyph.flatMap((row, down) =>
    [...row].flatMap((mark, across) => (mark === "#" ? [[x + across * cell, y + down * cell] as const] : [])),
  );
