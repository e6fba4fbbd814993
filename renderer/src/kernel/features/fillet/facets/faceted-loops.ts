import {
  footOnPlane,
  vecAdd,
  vecCross,
  vecDistance,
  vecDot,
  vecLength,
  vecNegate,
  vecNormalize,
  vecScale,
  vecSub,
  type Vec3,
} from "#foundation/basics/math/vec3.ts";
import { curveEnds } from "#kernel/library/geometry/edge-geometry.ts";
import { borderDirection } from "#kernel/measures/edge-convexity.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";
import { endsOfEdges } from "#kernel/topology/raw-edges.ts";

import type { SelectedEdges } from "../select-edges.ts";

/** In millimetres. */
const SAME_POINT = 1e-5;
/** Below this turn, in radians, the library takes straight edges for one smooth curve. */
const TAKEN_FOR_SMOOTH = 0.1;
/** And below this one they are. */
const SMOOTH = 0.002;
/** By how much the sides may lean differently, in radians: mesh files round their coordinates. */
const SAME_SLOPE = 1e-3;

/** One side of the outline of a flat face. */
interface LoopSide {
  readonly edge: number;
  readonly start: Vec3;
  readonly along: Vec3;
}

interface Side extends LoopSide {
  readonly end: Vec3;
  /** Of the material between the two faces, or of the air where that is the smaller angle. */
  readonly angle: number;
  readonly isConcave: boolean;
}

/** The closed outline of a flat face, of straight edges at which all other faces lean alike. */
export interface FacetedLoop {
  readonly cap: number;
  readonly sides: readonly LoopSide[];
  readonly angle: number;
  readonly isConcave: boolean;
  /** Square to the cap, away from the material that a blend takes off, or from the air that it fills. */
  readonly up: Vec3;
  /** For the corner where each side starts: how far it moves when all sides move inwards by 1. */
  readonly mitres: readonly Vec3[];
}

/**
 * The outlines among the edges, if one turns so little at some corners that the library takes it for smooth there, and
 * leaves gaps. Those at which other edges of the step end are left out, as their corners are not mitred.
 */
export function facetedLoops(context: KernelContext, { body, topology, edges }: SelectedEdges): readonly FacetedLoop[] {
  const { oc } = context;
  const chosen = new Set(edges);
  const caps = new Set(edges.flatMap((edge) => topology.edgeFaces[edge] ?? []));
  const loops = [...caps].flatMap((cap) => {
    const up = body.faces[cap]?.normal;
    const border = topology.faceEdges[cap] ?? [];
    if (!up || !mayTurnFinely(border.map((edge) => topology.edgeGeoms[edge]?.direction ?? null))) return [];
    const sides = border.flatMap((edge) => sideOf(context, { body, topology }, cap, edge) ?? []);
    return closedLoops(sides)
      .filter((loop) => isChosen(loop, chosen))
      .flatMap((loop) => describeLoop(cap, up, loop) ?? []);
  });
  if (!loops.some(({ sides }) => sides.some(turnsFinely))) return [];
  const blended = new Set([...edges, ...loops.flatMap(({ sides }) => sides.map(({ edge }) => edge))]);
  const ends = endsOfEdges(oc, topology, [...blended]);
  const isJoint = ({ start }: LoopSide): boolean =>
    ends.filter((end) => vecDistance(start, end) < SAME_POINT).length === 2;
  return loops.filter(({ sides }) => sides.every(isJoint));
}

/** Tells at little cost that there is no such corner between edges, from their directions. */
export function mayTurnFinely(directions: readonly (Vec3 | null)[]): boolean {
  const lines = directions.filter((direction) => direction !== null);
  // Parallel edges count once.
  const distinct: Vec3[] = [];
  for (const line of lines) {
    const sines = distinct.map((other) => vecLength(vecCross(other, line)));
    if (sines.some((sine) => sine > SMOOTH && sine < TAKEN_FOR_SMOOTH)) return true;
    if (!sines.some((sine) => sine <= SMOOTH)) distinct.push(line);
  }
  return false;
}

function turnsFinely({ along }: LoopSide, index: number, sides: readonly LoopSide[]): boolean {
  const turn = vecDistance(along, sides.at(index - 1)?.along ?? along);
  return turn > SMOOTH && turn < TAKEN_FOR_SMOOTH;
}

/** Whether the step blends the whole loop: with a chosen edge come those into which it passes smoothly. */
function isChosen(loop: readonly Side[], chosen: ReadonlySet<number>): boolean {
  const isSmooth = (a: Side, b: Side): boolean => vecDistance(a.along, b.along) < TAKEN_FOR_SMOOTH;
  const reached = new Set(loop.filter(({ edge }) => chosen.has(edge)));
  for (const way of [loop, loop.toReversed()]) {
    let last = way.at(-1);
    // Twice round, as the first of the chosen edges may be the last of the loop.
    for (const side of [...way, ...way]) {
      if (last && reached.has(last) && isSmooth(last, side)) reached.add(side);
      last = side;
    }
  }
  return reached.size === loop.length;
}

function sideOf(
  { oc }: KernelContext,
  { body, topology }: Pick<SelectedEdges, "body" | "topology">,
  cap: number,
  edge: number,
): Side | null {
  const { edgeGeoms, edgeFaces, edges, faces } = topology;
  const [raw, face] = [edges[edge], faces[cap]];
  const up = body.faces[cap]?.normal;
  const normal = body.faces[edgeFaces[edge]?.find((other) => other !== cap) ?? -1]?.normal;
  if (!raw || !face || !up || !normal || edgeGeoms[edge]?.curve !== "line") return null;
  const along = borderDirection(oc, raw, face);
  const ends = curveEnds(oc, raw);
  const [start, end] = vecDot(vecSub(ends[1], ends[0]), along) > 0 ? ends : [ends[1], ends[0]];
  const inward = vecCross(up, along);
  const isConcave = vecDot(normal, inward) > 0;
  const angle = Math.atan2(Math.abs(vecDot(normal, inward)), -vecDot(normal, up));
  return { edge, start, end, along, angle, isConcave };
}

/** The sides in the order in which they follow one another, for each way that comes back to its start. */
export function closedLoops<Part extends Pick<Side, "start" | "end">>(
  sides: readonly Part[],
): readonly (readonly Part[])[] {
  const left = new Set(sides);
  const loops: (readonly Part[])[] = [];
  for (const first of sides) {
    if (!left.delete(first)) continue;
    const loop = [first];
    let last = first;
    for (;;) {
      const next = [...left].find(({ start }) => vecDistance(start, last.end) < SAME_POINT);
      if (!next) break;
      left.delete(next);
      loop.push(next);
      last = next;
    }
    if (loop.length > 2 && vecDistance(last.end, first.start) < SAME_POINT) loops.push(loop);
  }
  return loops;
}

export function describeLoop(cap: number, normal: Vec3, sides: readonly Side[]): FacetedLoop | null {
  const [first] = sides;
  if (!first) return null;
  const { angle, isConcave, start: origin } = first;
  if (!sides.every((side) => side.isConcave === isConcave && Math.abs(side.angle - angle) < SAME_SLOPE)) return null;
  // The corners of a mesh lie only almost in one plane, and all that is built on them must fit together exactly.
  const corners = sides.map(({ start }) => footOnPlane(start, origin, normal));
  const flat = sides.map(({ edge }, index) => {
    const start = corners[index] ?? origin;
    const along = vecNormalize(vecSub(corners[(index + 1) % corners.length] ?? origin, start));
    return { edge, start, along };
  });
  const mitres = flat.map(({ along }, index) => {
    const before = flat.at(index - 1)?.along ?? along;
    return vecScale(vecCross(normal, vecAdd(before, along)), 1 / (1 + vecDot(before, along)));
  });
  return { cap, sides: flat, angle, isConcave, up: isConcave ? vecNegate(normal) : normal, mitres };
}
