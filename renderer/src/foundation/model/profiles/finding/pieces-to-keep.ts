/*
 * Thins out curve pieces to those that can bound regions, first by dropping copies and then loose
 * ends. Both steps rely on pieces sharing their vertices, and both keep the order of the list.
 * Copies have to go first: two copies of a loose piece would meet at its free end, and neither
 * would look loose.
 */
import { dist2 } from "#foundation/basics/math/vec2.ts";
import { curvePoint } from "#foundation/geometry/curves/curve.ts";

import type { CurvePiece } from "./split-curves.ts";
import type { Vertex } from "./vertices.ts";

/** Of pieces that lie on one another only the first stays: a curve drawn twice bounds a region once. */
export function withoutDuplicates(pieces: readonly CurvePiece[], reach: number): CurvePiece[] {
  const kept = new Map<number, CurvePiece[]>();
  return pieces.filter((piece) => {
    // Sorted, so that copies drawn in opposite directions get the same key.
    const [low, high] = [piece.from.order, piece.to.order].toSorted((a, b) => a - b);
    // Distinct for each pair while the orders are whole numbers below 2 ** 26.
    const key = (low ?? 0) * 2 ** 26 + (high ?? 0);
    const between = kept.get(key);
    if (!between) {
      kept.set(key, [piece]);
      return true;
    }
    if (between.some((other) => coincide(other, piece, reach))) return false;
    between.push(piece);
    return true;
  });
}

/**
 * Two arcs of one circle can join the same vertices, but their middles lie apart.
 */
const coincide = (one: CurvePiece, other: CurvePiece, reach: number): boolean =>
  one.curve.kind === other.curve.kind && dist2(curvePoint(one.curve, 0.5), curvePoint(other.curve, 0.5)) < reach;

/** Leaves out pieces that lead nowhere, and then those that only led to them. */
export function withoutDanglingEnds(pieces: readonly CurvePiece[]): CurvePiece[] {
  const meeting = new Map<Vertex, Set<CurvePiece>>();
  const join = (vertex: Vertex, piece: CurvePiece): void => {
    const there = meeting.get(vertex);
    if (there) there.add(piece);
    else meeting.set(vertex, new Set([piece]));
  };
  for (const piece of pieces) {
    join(piece.from, piece);
    join(piece.to, piece);
  }
  const dropped = new Set<CurvePiece>();
  for (const start of meeting.keys()) {
    let end = start;
    for (;;) {
      const [piece, ...others] = meeting.get(end) ?? [];
      // A piece that returns to its own vertex is alone there, yet it encloses something and
      // stays.
      if (!piece || others.length > 0 || piece.from === piece.to) break;
      dropped.add(piece);
      meeting.delete(end);
      end = piece.from === end ? piece.to : piece.from;
      // Without this the next vertex would never become a loose end, and the chain would stop
      // after one piece.
      meeting.get(end)?.delete(piece);
    }
  }
  return pieces.filter((piece) => !dropped.has(piece));
}
