import type { BodyEdit } from "../body-edit.ts";
import { piecesOfRoundFace } from "../round/round-wall.ts";

/** One face as people see it, which may be several halves of a hole. */
export type Pieces = readonly number[];

export function wholeFaces(edit: BodyEdit, keys: readonly string[]): readonly Pieces[] {
  const faces: Pieces[] = [];
  for (const { index } of keys.map((key) => edit.find(key))) {
    if (!faces.some((pieces) => pieces.includes(index))) faces.push(piecesOfRoundFace(edit, index));
  }
  return faces;
}

/** What lies beside the pieces, but for themselves. */
export const beside = (pieces: Pieces, of: (index: number) => readonly number[]) =>
  pieces.flatMap(of).filter((other) => !pieces.includes(other));
