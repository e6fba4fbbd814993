import { angleOf } from "#foundation/basics/math/direction.ts";
import { addToList } from "#foundation/basics/values/lists-by-key.ts";
import { curveAreaTerm } from "#foundation/geometry/curves/curve-measures.ts";
import { curveCurvature, curveTangent, FULL_TURN } from "#foundation/geometry/curves/curve.ts";
import { reverseCurve } from "#foundation/geometry/curves/sub-curve.ts";

import type { ProfileLoop, ProfilePiece } from "../sketch-profile.ts";

import type { CurvePiece } from "./split-curves.ts";
import type { Vertex } from "./vertices.ts";

/** A loop with the group of connected curves that it belongs to. */
export interface WalkedLoop extends ProfileLoop {
  readonly group: unknown;
}

/** Directions closer than this are one; the curvature then tells which curve lies further left. */
const SAME_DIRECTION = 1e-9;

/** A piece as seen from one of its ends. */
interface HalfEdge {
  readonly piece: CurvePiece;
  readonly forward: boolean;
  readonly from: Vertex;
  readonly to: Vertex;
  readonly angle: number;
  readonly curvature: number;
  /** The half-edge that goes on around the face to the left. */
  next: HalfEdge | undefined;
  visited: boolean;
}

/**
 * Walks around every face between the pieces: bounded faces come out counter-clockwise, the outside of each connected
 * group of pieces clockwise.
 */
export function walkFaces(pieces: readonly CurvePiece[], tolerance: number): WalkedLoop[] {
  const edges: HalfEdge[] = [];
  const leaving = new Map<Vertex, { readonly edge: HalfEdge; readonly twin: HalfEdge }[]>();
  const leave = (edge: HalfEdge, twin: HalfEdge): void => addToList(leaving, edge.from, { edge, twin });
  for (const piece of pieces) {
    const forward = halfEdge(piece, true, tolerance);
    const backward = halfEdge(piece, false, tolerance);
    edges.push(forward, backward);
    leave(forward, backward);
    leave(backward, forward);
  }
  for (const around of leaving.values()) {
    around.sort((a, b) => leftward(a.edge, b.edge));
    for (const [i, { twin }] of around.entries()) twin.next = around.at(i - 1)?.edge;
  }

  const groupOf = connectedGroups(pieces);
  return edges.flatMap((start) => (start.visited ? [] : [walkFrom(start, groupOf(start.from))]));
}

function halfEdge(piece: CurvePiece, forward: boolean, tolerance: number): HalfEdge {
  const end = forward ? 0 : 1;
  const sign = forward ? 1 : -1;
  const [x, y] = curveTangent(piece.curve, end);
  const curvature = sign * curveCurvature(piece.curve, end);
  return {
    piece,
    forward,
    from: forward ? piece.from : piece.to,
    to: forward ? piece.to : piece.from,
    angle: directionAfter(angleOf([sign * x, sign * y]), curvature, tolerance),
    curvature,
    next: undefined,
    visited: false,
  };
}

/**
 * The direction of the curve a little after its start, where rounding no longer decides which of two touching curves
 * lies further left; from -π, exclusive, to π.
 */
function directionAfter(angle: number, curvature: number, tolerance: number): number {
  const bent = angle + 5 * tolerance * curvature;
  if (bent > Math.PI + SAME_DIRECTION) return bent - FULL_TURN;
  return bent <= -Math.PI + SAME_DIRECTION ? bent + FULL_TURN : bent;
}

function leftward(a: HalfEdge, b: HalfEdge): number {
  const turn = a.angle - b.angle;
  return Math.abs(turn) <= SAME_DIRECTION ? a.curvature - b.curvature : turn;
}

function walkFrom(start: HalfEdge, group: unknown): WalkedLoop {
  const pieces: ProfilePiece[] = [];
  let area = 0;
  for (let edge: HalfEdge | undefined = start; edge && !edge.visited; edge = edge.next) {
    edge.visited = true;
    const { piece, forward, from, to } = edge;
    const curve = forward ? piece.curve : reverseCurve(piece.curve);
    pieces.push({ entityId: piece.id, curve, start: from.point, end: to.point });
    area += curveAreaTerm(curve);
  }
  return { pieces, area, group };
}

/** Euler's formula: too few faces come out when the curves around some vertex were put in an impossible order. */
export function isPlane(pieces: readonly CurvePiece[], loops: readonly WalkedLoop[]): boolean {
  const vertices = new Set(pieces.flatMap(({ from, to }) => [from, to]));
  const groups = new Set(loops.map(({ group }) => group));
  return vertices.size - pieces.length + loops.length === 2 * groups.size;
}

/** Tells the vertices that pieces connect from those they don't. */
function connectedGroups(pieces: readonly CurvePiece[]): (vertex: Vertex) => Vertex {
  const parents = new Map<Vertex, Vertex>();
  const groupOf = (vertex: Vertex): Vertex => {
    let root = vertex;
    for (let parent = parents.get(root); parent; parent = parents.get(root)) root = parent;
    for (let at = vertex; at !== root;) {
      const parent = parents.get(at) ?? root;
      parents.set(at, root);
      at = parent;
    }
    return root;
  };
  for (const { from, to } of pieces) {
    const [a, b] = [groupOf(from), groupOf(to)];
    if (a !== b) parents.set(a, b);
  }
  return groupOf;
}
