import { isFiniteNumber, isRecord } from "#foundation/basics/values/value-tests.ts";

import { isStringList } from "../../field-checks.ts";

/** Where a piece of a split body lies, whatever its size. */
export interface PieceMarks {
  /** What cuts it off, and on which side of that it lies: "0.line+" for a curve of the first element. */
  readonly sides: readonly string[];
  /** Keys of the faces that no other piece with the same sides has; none unless there is such a piece. */
  readonly faces: readonly string[];
}

export interface KnownPiece extends PieceMarks {
  readonly rank: number;
}

/** By the id of the split body, in the order of their ranks. */
export type KnownPieces = Readonly<Record<string, readonly KnownPiece[]>>;

/** For a step that knows them otherwise. */
export interface RankedPieces {
  readonly knownPieces: KnownPieces;
}

/**
 * The pieces with their ranks, given the largest first. One that is known keeps its rank; the others take those that are
 * free. Where one has to be the body itself and its rank is free, the largest takes that, unless its owner may come back.
 */
export function rankPieces(
  known: readonly KnownPiece[],
  pieces: readonly PieceMarks[],
  isBodyKept: boolean,
): readonly KnownPiece[] {
  const pairs = known
    .flatMap(({ rank, sides, faces }) =>
      pieces.map((piece, place) => ({
        rank,
        place,
        sides: countCommon(sides, piece.sides),
        faces: countCommon(faces, piece.faces),
      })),
    )
    .filter((pair) => pair.sides + pair.faces > 0)
    .toSorted((a, b) => b.sides - a.sides || b.faces - a.faces);
  const rankOf = new Map<number, number>();
  const taken = new Set<number>();
  const give = (place: number, rank: number): void => {
    rankOf.set(place, rank);
    taken.add(rank);
  };
  for (const { place, rank } of pairs) if (!rankOf.has(place) && !taken.has(rank)) give(place, rank);
  for (const place of pieces.keys()) {
    if (rankOf.has(place)) continue;
    let rank = 0;
    while (taken.has(rank)) rank += 1;
    give(place, rank);
  }
  const isAwaited = known.some(({ rank, sides }) => rank === 0 && sides.length > 0);
  if (isBodyKept && !taken.has(0) && !isAwaited) rankOf.set(0, 0);
  return pieces.map(({ sides, faces }, place) => ({ rank: rankOf.get(place) ?? place, sides, faces }));
}

const countCommon = (a: readonly string[], b: readonly string[]): number => a.filter((name) => b.includes(name)).length;

/** Those that are gone for now stay known, for when they are back. */
export function withPiecesOfNow(known: readonly KnownPiece[], now: readonly KnownPiece[]): readonly KnownPiece[] {
  const present = new Set(now.map(({ rank }) => rank));
  return [...known.filter(({ rank }) => !present.has(rank)), ...now].toSorted((a, b) => a.rank - b.rank);
}

export const isKnownPieces = (value: unknown): boolean =>
  value === undefined ||
  (isRecord(value) &&
    Object.values(value).every(
      (pieces) =>
        Array.isArray(pieces) &&
        pieces.every(
          (piece) =>
            isRecord(piece) &&
            isFiniteNumber(piece["rank"]) &&
            isStringList(piece["sides"]) &&
            isStringList(piece["faces"]),
        ),
    ));
