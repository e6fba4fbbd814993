import { vecDistance, vecDot, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { DistinctShapes, numberedShapes } from "#kernel/library/distinct-shapes.ts";
import { edgeLength, toVec3 } from "#kernel/library/geometry/edge-geometry.ts";
import type { Oc, TopoDS_Edge, TopoDS_Shape } from "#kernel/library/oc.ts";
import { compoundOf, edgesOf, explore, facesOf } from "#kernel/library/shapes.ts";
import type { OperationResult } from "#kernel/topology/operation-history.ts";

import { chainHistories } from "./chain-histories.ts";

/** In millimetres. */
const SAME_POINT = 1e-7;
/** In millimetres: corners at this distance are one as well if one of them reaches the other. */
const NEAR = 1e-6;
/** Few corners of a part lie in one plane square to this direction of length 1. */
const ASLANT: Vec3 = [0.48, 0.6, 0.64];

/**
 * The result with one corner wherever a face has two at one place, and without the edge of no length between them. The
 * library leaves such where a blend passes exactly through a corner, and later booleans lose the body over them.
 */
export function joinCorners(oc: Oc, result: OperationResult): OperationResult {
  const doubles = doubledCorners(oc, result.shape);
  return doubles.length === 0 ? result : withReplacements(oc, result, doubles);
}

/** The result with the first shape of each pair in place of the second, a part of it. */
export function withReplacements(oc: Oc, result: OperationResult, pairs: readonly Double[]): OperationResult {
  const joined = joiner(oc, pairs);
  const history = chainHistories(result.history, {
    modified: (part) => [joined(part) ?? []].flat(),
    generated: () => [],
    isDeleted: (part) => joined(part) === null,
    free() {},
  });
  return { shape: joined(result.shape) ?? result.shape, history };
}

/** Widens new corners until they cover the ends of all their edges. */
export function coverEnds(oc: Oc, shape: TopoDS_Shape, corners: readonly TopoDS_Shape[]): void {
  const known = numberedShapes(oc, corners);
  const isAtNew = (edge: TopoDS_Edge) => [...explore(oc, edge, "TopAbs_VERTEX")].some((raw) => known.indexOf(raw) >= 0);
  oc.BRepLib.UpdateTolerances(compoundOf(oc, edgesOf(oc, shape).filter(isAtNew)), false);
}

type Double = readonly [kept: TopoDS_Shape, other: TopoDS_Shape];

function doubledCorners(oc: Oc, shape: TopoDS_Shape): readonly Double[] {
  const corners = new DistinctShapes<TopoDS_Shape>(oc);
  for (const corner of explore(oc, shape, "TopAbs_VERTEX")) corners.add(corner, () => corner);
  const swept = corners.items
    .map((corner) => {
      const place = toVec3(oc.BRep_Tool.Pnt(oc.TopoDS.Vertex(corner)));
      return { corner, place, at: vecDot(place, ASLANT) };
    })
    .toSorted((a, b) => a.at - b.at);
  const doubles: Double[] = [];
  for (const [index, { corner, place, at }] of swept.entries()) {
    for (let next = index + 1; ; next++) {
      const other = swept[next];
      if (!other || other.at - at > NEAR) break;
      const apart = vecDistance(place, other.place);
      if (apart > NEAR) continue;
      // The one that is kept reaches the edges of both.
      const isWider = reachOf(oc, corner) >= reachOf(oc, other.corner);
      const [kept, lost] = isWider ? [corner, other.corner] : [other.corner, corner];
      if (apart < Math.max(SAME_POINT, reachOf(oc, kept))) doubles.push([kept.Oriented("TopAbs_FORWARD"), lost]);
    }
  }
  if (doubles.length === 0) return doubles;
  // Where a body touches itself in a point, no face has both.
  const cornersOfFaces = facesOf(oc, shape).map((face) => numberedShapes(oc, [...explore(oc, face, "TopAbs_VERTEX")]));
  return doubles.filter((double) => cornersOfFaces.some((own) => double.every((corner) => own.indexOf(corner) >= 0)));
}

const reachOf = (oc: Oc, corner: TopoDS_Shape): number => oc.BRep_Tool.MaxTolerance(corner, "TopAbs_VERTEX");

/** From whole shapes down to corners. */
const KINDS = [
  "TopAbs_COMPOUND",
  "TopAbs_SOLID",
  "TopAbs_SHELL",
  "TopAbs_FACE",
  "TopAbs_WIRE",
  "TopAbs_EDGE",
  "TopAbs_VERTEX",
] as const;

/** What the shape is put together from, without the parts of those. */
function membersOf(oc: Oc, shape: TopoDS_Shape): readonly TopoDS_Shape[] {
  const below = KINDS.slice(KINDS.findIndex((kind) => kind === shape.ShapeType()) + 1);
  return below.flatMap((kind, index) => Array.from(explore(oc, shape, kind, below[index - 1])));
}

/** Answers what becomes of each part of a shape when its corners are joined: null for an edge that has no length. */
function joiner(oc: Oc, doubles: readonly Double[]): (part: TopoDS_Shape) => TopoDS_Shape | null {
  const known = new DistinctShapes<TopoDS_Shape>(oc);
  const joined: (TopoDS_Shape | null)[] = [];
  for (const [kept, other] of doubles) joined[known.add(other, () => other)] ??= joined[known.indexOf(kept)] ?? kept;

  const builder = new oc.TopoDS_Builder();
  const rebuilt = (part: TopoDS_Shape): TopoDS_Shape | null => {
    const before = membersOf(oc, part);
    const after = before.map(join);
    if (after.every((member, index) => member && before[index]?.IsSame(member))) return part;
    const [start, end] = after;
    const isEmpty = part.ShapeType() === "TopAbs_EDGE" && start && end?.IsSame(start);
    if (isEmpty && edgeLength(oc, oc.TopoDS.Edge(part)) < NEAR) return null;
    const copy = part.EmptyCopied();
    for (const member of after) if (member) builder.Add(copy, member);
    copy.Closed(part.Closed());
    return copy;
  };
  const join = (part: TopoDS_Shape): TopoDS_Shape | null => {
    const index = known.add(part, () => part);
    if (joined[index] === undefined) joined[index] = rebuilt(part.Oriented("TopAbs_FORWARD"));
    return joined[index]?.Composed(part.Orientation()) ?? null;
  };
  return join;
}
