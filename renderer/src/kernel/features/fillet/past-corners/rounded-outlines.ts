import { vecAdd, vecCross, vecDistance, vecDot, vecScale, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { areParallel } from "#kernel/direct/axis-line.ts";
import { circleOfEdge, type CircleInSpace } from "#kernel/library/geometry/circle-of-edge.ts";
import { curveEnds } from "#kernel/library/geometry/edge-geometry.ts";
import { borderDirection } from "#kernel/measures/edge-convexity.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";

import type { SelectedEdges } from "../select-edges.ts";

import { closedLoops, mitredLoop, type MitredLoop } from "./mitred-loop.ts";

const SQUARE = 1e-6;

interface Piece {
  readonly edge: number;
  readonly start: Vec3;
  readonly end: Vec3;
  /** In the middle. */
  readonly along: Vec3;
  /** Of an arc. */
  readonly circle: CircleInSpace | null;
}

export interface RoundCorner {
  readonly edge: number;
  readonly circle: CircleInSpace;
  readonly start: Vec3;
  /** In radians. */
  readonly turn: number;
  /** Of an inside corner, where there is more material beside the arc than beyond it. */
  readonly isInside: boolean;
}

/** The outline of a flat face between upright walls, some of whose corners are rounded. */
export interface RoundedOutline {
  /** As if its corners were sharp. */
  readonly loop: MitredLoop;
  readonly corners: readonly RoundCorner[];
  readonly edges: readonly number[];
}

/** The outlines that the step blends all round: with a chosen edge come those into which it passes smoothly. */
export function roundedOutlines(context: KernelContext, selected: SelectedEdges): readonly RoundedOutline[] {
  const { body, topology, edges } = selected;
  const caps = new Set(edges.flatMap((edge) => topology.edgeFaces[edge] ?? []));
  return [...caps].flatMap((cap) => {
    const up = body.faces[cap]?.normal;
    if (!up) return [];
    const pieces = (topology.faceEdges[cap] ?? []).flatMap((edge) => pieceOf(context, selected, cap, up, edge) ?? []);
    return closedLoops(pieces).flatMap((loop) => {
      const first = loop.findIndex(({ circle }, index) => !circle && !loop.at(index - 1)?.circle);
      const outline = first < 0 ? loop : [...loop.slice(first), ...loop.slice(0, first)];
      return isChosen(outline, new Set(edges)) ? (outlineOf(up, outline) ?? []) : [];
    });
  });
}

/** Null for an edge that is no straight one beside an upright wall, and no round of two such walls. */
function pieceOf(
  { oc }: KernelContext,
  { body, topology }: SelectedEdges,
  cap: number,
  up: Vec3,
  edge: number,
): Piece | null {
  const [raw, face] = [topology.edges[edge], topology.faces[cap]];
  const wall = body.faces[topology.edgeFaces[edge]?.find((other) => other !== cap) ?? -1];
  if (!raw || !face || !wall) return null;
  const along = borderDirection(oc, raw, face);
  const outward = vecCross(along, up);
  const circle = circleOfEdge(oc, raw);
  const isWall = wall.normal
    ? !circle && vecDot(wall.normal, outward) > 1 - SQUARE
    : circle !== null && wall.id.type === "cylinder" && areParallel(wall.id.axis, up, SQUARE);
  if (!isWall) return null;
  const ends = curveEnds(oc, raw);
  const [start, end] = vecDot(vecSub(ends[1], ends[0]), along) > 0 ? ends : [ends[1], ends[0]];
  return { edge, start, end, along, circle };
}

/** Of an outline that starts at a sharp corner, if it has any. */
function isChosen(outline: readonly Piece[], chosen: ReadonlySet<number>): boolean {
  const chains: Piece[][] = [];
  for (const [index, piece] of outline.entries()) {
    const isSmooth = piece.circle ?? outline[index - 1]?.circle;
    if (isSmooth && chains.length > 0) chains.at(-1)?.push(piece);
    else chains.push([piece]);
  }
  return chains.every((chain) => chain.some(({ edge }) => chosen.has(edge)));
}

function outlineOf(up: Vec3, outline: readonly Piece[]): RoundedOutline | null {
  const corners: RoundCorner[] = [];
  const starts = new Map<Piece, Vec3>();
  for (const [index, piece] of outline.entries()) {
    const [before, after] = [outline.at(index - 1), outline[(index + 1) % outline.length]];
    const { edge, start, circle } = piece;
    if (!circle) {
      if (!starts.has(piece)) starts.set(piece, start);
      continue;
    }
    if (!before || !after || before.circle || after.circle) return null;
    const side = vecDot(vecCross(before.along, after.along), up);
    const turn = Math.atan2(Math.abs(side), vecDot(before.along, after.along));
    const isTangent = Math.abs(vecDot(vecSub(start, circle.centre), before.along)) < SQUARE * circle.radius;
    if (!isTangent || turn <= 0) return null;
    corners.push({ edge, circle, start, turn, isInside: side < 0 });
    starts.set(after, vecAdd(start, vecScale(before.along, circle.radius * Math.tan(turn / 2))));
  }
  const lines = outline.filter(({ circle }) => !circle);
  const sides = lines.map((line, index) => {
    const next = lines[(index + 1) % lines.length] ?? line;
    const [start, end] = [starts.get(line) ?? line.start, starts.get(next) ?? next.start];
    return { edge: line.edge, start, end };
  });
  if (corners.length === 0 || sides.some(({ start, end }) => vecDistance(start, end) <= SQUARE)) return null;
  return { loop: mitredLoop(up, sides), corners, edges: outline.map(({ edge }) => edge) };
}
