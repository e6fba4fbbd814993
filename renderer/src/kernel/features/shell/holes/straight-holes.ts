/*
 * Finds holes of any outline that go straight down from a flat face to one depth. Each inner
 * outline of a flat face is followed down its walls to the edges where they end, and the kind of
 * those edges tells a hole that goes through from one with a floor. What is learnt is kept as a
 * shaft, from which the test for filling and the core are worked out later, each by sweeping the
 * outline along the face's normal. Walls already taken, by the caller's round holes or by an
 * earlier shaft, aren't used again.
 */
import { vecDot, vecScale, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import type { EdgeGeometry } from "#foundation/model/evaluation/edge-geometry.ts";
import { runsAlong } from "#kernel/direct/runs-along.ts";
import { nearestPlaces } from "#kernel/library/geometry/shape-distance.ts";
import type { TopoDS_Shape } from "#kernel/library/oc.ts";
import { drainList, edgesOf, explore } from "#kernel/library/shapes.ts";
import { locationOf } from "#kernel/library/transformation.ts";
import { convexityOfEdge } from "#kernel/measures/edge-convexity.ts";
import type { KernelContext, NamedShape } from "#kernel/model/kernel-context.ts";
import { OFFSET_TOLERANCE } from "#kernel/operations/offset-shape.ts";
import { keyNewShapeBy } from "#kernel/operations/pieces/key-new-shape.ts";
import { prismOf } from "#kernel/operations/solids/prisms-and-turns.ts";
import { faceBeyond } from "#kernel/topology/adjacent-faces.ts";
import type { FaceRecord } from "#kernel/topology/face-record.ts";

import { mayLeaveRoom } from "../checks/room-for-walls.ts";
import { wallKey } from "../wall-key.ts";

import type { Hole } from "./hole.ts";

/** In millimetres. */
const SAME_DEPTH = 1e-5;
/**
 * A limit for cosines. Near 0 it allows a lean of about 0.00006 degrees, but near 1, where the
 * cosine hardly changes, about 0.08 degrees.
 */
const SQUARE = 1e-6;

/** An outline in a flat face, from which flat and round walls go straight down to one depth. */
interface Shaft {
  readonly rim: TopoDS_Shape;
  /** Out of the solid. */
  readonly normal: Vec3;
  /**
   * Measured from the mouth against the normal, so it is positive for something that goes into the
   * solid.
   */
  readonly depth: number;
  /** The face beyond each edge of the rim. */
  readonly sides: readonly number[];
  /** Null when the shaft comes out of the solid. */
  readonly floor: number | null;
}

/** The holes of any outline but those with the faces already known. */
export function straightHolesIn(
  context: KernelContext,
  solid: NamedShape,
  featureId: string,
  known: Iterable<number>,
): readonly Hole[] {
  const { oc, topologyOf } = context;
  const seen = new Set(known);
  const found: Hole[] = [];
  for (const [mouth, face] of topologyOf(solid.shape).faces.entries()) {
    const normal = solid.faces[mouth]?.normal;
    if (!normal) continue;
    const outline = oc.BRepTools.OuterWire(face);
    for (const rim of explore(oc, face, "TopAbs_WIRE")) {
      const shaft = rim.IsSame(outline) ? null : shaftFrom(context, solid, mouth, normal, rim);
      // A hole that goes through has a rim at both ends; from the second one the same walls are
      // found and passed over here.
      if (!shaft || shaft.sides.some((side) => seen.has(side))) continue;
      for (const side of shaft.sides) seen.add(side);
      const coreWith = (thickness: number) => coreOf(context, solid, shaft, thickness, featureId);
      const fills = (thickness: number) => isFilled(context, shaft, thickness);
      const bottom = shaft.floor === null ? [] : [{ faces: [shaft.floor], coreOf: null, fills }];
      // A wall can border the rim with several edges. The part names it once, while the shaft
      // keeps one side for each edge, as coreOf pairs them by index.
      found.push([{ faces: [...new Set(shaft.sides)], coreOf: coreWith, fills }, ...bottom]);
    }
  }
  return found;
}

function shaftFrom(
  context: KernelContext,
  solid: NamedShape,
  mouth: number,
  normal: Vec3,
  rim: TopoDS_Shape,
): Shaft | null {
  const topology = context.topologyOf(solid.shape);
  const { edgeIndexOf, edgeFaces, faceEdges, edgeGeoms } = topology;
  const edges = edgesOf(context.oc, rim).map(edgeIndexOf);
  const sides = edges.map((edge) => faceBeyond(topology, edge, mouth));
  const isStraight = sides.every((side) => runsAlong(solid.faces[side], normal));
  const allAre = (kind: "convex" | "concave", borders: readonly number[]) =>
    borders.every((edge) => convexityOfEdge(context, solid, edge) === kind);
  // The rim of a hole is convex; the foot of something that stands on the face is concave and ends
  // the search here.
  if (!isStraight || !allAre("convex", edges)) return null;

  // The edges where the walls end: neither on the rim nor between two walls, nor the seam of a
  // round wall, which has that wall on both sides.
  const ends = [...new Set(sides)].flatMap((side) =>
    (faceEdges[side] ?? []).flatMap((edge) => {
      const isBetween = edges.includes(edge) || edgeFaces[edge]?.every((face) => sides.includes(face));
      return isBetween ? [] : [{ edge, beyond: faceBeyond(topology, edge, side) }];
    }),
  );
  const geometries = ends.flatMap(({ edge }) => edgeGeoms[edge] ?? []);
  // With the mouth at z = 20 and an edge whose middle is at z = 15, the depth is 5. Walls without
  // such edges get 0, which is turned down below.
  const [depth = 0, ...depths] = geometries.map(({ midpoint }) =>
    vecDot(vecSub(solid.faces[mouth]?.centroid ?? midpoint, midpoint), normal),
  );
  const isLevel = depths.every((other) => Math.abs(other - depth) < SAME_DEPTH);
  // Equal depths aren't enough, as they are taken at the middles of the edges: a slanting edge can
  // have its middle at the right depth.
  if (!(depth > SAME_DEPTH) || !isLevel || !geometries.every((edge) => liesAcross(edge, normal))) return null;
  const far = ends.map(({ edge }) => edge);
  const shaft = { rim, normal, depth, sides, floor: null };
  // Convex edges at the far end mean that the walls come out of the solid there.
  if (allAre("convex", far)) return shaft;
  const [floor = -1, second] = new Set(ends.map(({ beyond }) => beyond));
  // Holes may begin in the floor, but nothing may stand on it.
  const others = (faceEdges[floor] ?? []).filter((edge) => !far.includes(edge));
  // The walls must all end at one flat face and meet it in concave edges. A second face beyond
  // them means that there is no single floor.
  const isFloor = second === undefined && solid.faces[floor]?.normal && allAre("concave", far);
  return isFloor && allAre("convex", others) ? { ...shaft, floor } : null;
}

/** A circle on a wall that goes straight down can't lean. */
const liesAcross = ({ curve, direction }: EdgeGeometry, normal: Vec3): boolean =>
  curve === "circle" || (direction !== null && Math.abs(vecDot(direction, normal)) < SQUARE);

/**
 * Takes the hole itself as a solid and asks whether walls put inside it would leave room. In a
 * hole of 6 by 6 mm, 2 mm walls leave 2 by 2 mm, while walls of 4 mm overlap.
 */
function isFilled(context: KernelContext, { rim, normal, depth }: Shaft, thickness: number): boolean {
  const { oc } = context;
  const outline = new oc.BRepBuilderAPI_MakeFace(oc.TopoDS.Wire(rim), true).Face();
  const shape = prismOf(oc, outline, vecScale(normal, -depth));
  const solid = keyNewShapeBy(context, shape, () => "");
  const isEnd = ({ normal: way }: FaceRecord) => !!way && Math.abs(vecDot(way, normal)) > 1 - SQUARE;
  // The two ends of the prism count as open, so that no walls are reckoned across the hole's mouth
  // and floor.
  const openFaces = new Set([...solid.faces.keys()].filter((face) => solid.faces.slice(face, face + 1).some(isEnd)));
  return !mayLeaveRoom(context, { solid, openFaces, thicknesses: new Map() }, thickness);
}

/**
 * With the mouth at z = 20, a depth of 5 and a thickness of 2, the outline is lifted to z = 22 and
 * swept down by 9 to z = 13, which is 2 mm below the floor. Corners are widened to arcs, so that
 * the wall is equally thick round them.
 */
function coreOf(
  context: KernelContext,
  solid: NamedShape,
  { rim, normal, depth, sides }: Shaft,
  thickness: number,
  featureId: string,
): NamedShape {
  const { oc, topologyOf } = context;
  const above = locationOf(oc, { m: [1, 0, 0, 0, 1, 0, 0, 0, 1], t: vecScale(normal, thickness) });
  const outline = oc.TopoDS.Wire(rim.Moved(above, false));
  const offset = new oc.BRepOffsetAPI_MakeOffset(
    new oc.BRepBuilderAPI_MakeFace(outline, true).Face(),
    "GeomAbs_Arc",
    false,
  );
  offset.Perform(thickness, 0);
  const [around, second] = explore(oc, offset.Shape(), "TopAbs_WIRE");
  const distance = around && !second ? nearestPlaces(oc, outline, around)?.Value() : undefined;
  // Widening can give no outline, several, or one at another distance; a core made from those
  // would have wrong walls.
  if (!around || distance === undefined || Math.abs(distance - thickness) > OFFSET_TOLERANCE) {
    throw new Error("the outline of a hole can't be widened");
  }
  const base = new oc.BRepBuilderAPI_MakeFace(oc.TopoDS.Wire(around), true).Face();
  const down = new oc.gp_Vec(...vecScale(normal, -(depth + 2 * thickness)));
  const sweep = new oc.BRepPrimAPI_MakePrism(base, down, false, true);
  const shape = sweep.Shape();
  const { faceIndexOf } = topologyOf(shape);
  // Leads from each edge of the rim over its widened edge to the face swept from that, and so to
  // the wall that it stands for. This relies on the moved outline listing its edges in the same
  // order as the rim, from which the sides were taken.
  const origins = new Map(
    edgesOf(oc, outline).flatMap((edge, index) =>
      drainList(offset.Generated(edge))
        .flatMap((wider) => drainList(sweep.Generated(wider)))
        .map((face) => [faceIndexOf(face), sides[index] ?? -1]),
    ),
  );
  // Faces swept from the arcs at corners and the two ends come from no edge of the rim, so they
  // get the key for new faces.
  return keyNewShapeBy(context, shape, (_, position) => {
    const key = solid.faces[origins.get(position) ?? -1]?.key;
    return key === undefined ? `${featureId}:new` : wallKey(featureId, key);
  });
}
