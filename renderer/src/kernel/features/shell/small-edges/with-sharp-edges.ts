/*
 * Drops the given round faces of a solid and draws the outlines of the flat faces beside them
 * anew, as polygons. For an edge of such an outline, one step finds the plane that bounds the face
 * there, looking across a rounding to the flat face behind it; the next intersects neighbouring
 * planes with that of the face to get the corners. New and untouched faces are then sewn into one
 * solid. A null from any of these steps ends the whole attempt.
 */
import { vecAdd, vecCross, vecDot, vecLength, vecScale, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { chainEdges } from "#kernel/library/geometry/chain-edges.ts";
import type { TopoDS_Face, TopoDS_Shape } from "#kernel/library/oc.ts";
import { edgesOf, explore } from "#kernel/library/shapes.ts";
import { convexityOfEdge } from "#kernel/measures/edge-convexity.ts";
import type { KernelContext, NamedShape } from "#kernel/model/kernel-context.ts";
import { polygonWire } from "#kernel/operations/solids/prisms-and-turns.ts";
import { closeSolid, sewShell, type JoinedFaces } from "#kernel/operations/solids/sew-faces.ts";
import { faceBeyond } from "#kernel/topology/adjacent-faces.ts";
import type { FaceRecord } from "#kernel/topology/face-record.ts";

/** In millimetres, and of sines. */
const SAME = 1e-6;
/**
 * Wider than SAME, as redrawn outlines have computed corners, which match the edges of untouched
 * neighbours only nearly.
 */
const SEWING_TOLERANCE = 1e-5;

const NOT_CLOSED = "The flat faces enclose no solid";

interface Plane {
  readonly normal: Vec3;
  readonly centroid: Vec3;
}

/**
 * The solid without the round faces between flat ones, whose outlines run on to sharp corners. Where the solid has a
 * step, the library would fill that to be rid of them. Null where other faces reach into these outlines.
 */
export function withSharpEdges(
  context: KernelContext,
  solid: NamedShape,
  rounds: ReadonlySet<number>,
): JoinedFaces | null {
  const { oc, topologyOf } = context;
  const topology = topologyOf(solid.shape);
  const kept = [...solid.faces.keys()].filter((index) => !rounds.has(index));
  // Runs parallel to kept: each pass adds one face or leaves the function, and the origins
  // returned at the end rely on that.
  const faces: TopoDS_Face[] = [];
  for (const index of kept) {
    const [raw, record] = [topology.faces[index], solid.faces[index]];
    if (!raw || !record) return null;
    const isRound = (edge: number) => rounds.has(faceBeyond(topology, edge, index));
    // Only a face beside a removed one has to be flat; curved faces elsewhere go in as they are.
    if (!(topology.faceEdges[index] ?? []).some(isRound)) {
      faces.push(raw);
      continue;
    }
    const { normal, centroid } = record;
    if (!normal) return null;
    const outlineOf = (wire: TopoDS_Shape): TopoDS_Shape | null => {
      // Corners come from sides that follow each other, so the edges must be in order round the
      // wire.
      const edges = chainEdges(oc, edgesOf(oc, wire)).map((edge) => topology.edgeIndexOf(edge));
      if (!edges.some(isRound)) return wire;
      const sides = edges.flatMap((edge) => planeBeyond(context, solid, rounds, index, edge));
      // An edge without a side simply drops out of this list, while a single null gives up the
      // outline.
      const corners = sides.includes(null) ? null : cornersBetween({ normal, centroid }, sides);
      return corners && polygonWire(oc, corners);
    };
    const outer = oc.BRepTools.OuterWire(raw);
    // The outer wire goes first, as the face is made from it and the others are added as holes.
    const outlines = [outer, ...[...explore(oc, raw, "TopAbs_WIRE")].filter((wire) => !wire.IsSame(outer))].map(
      outlineOf,
    );
    const plane = new oc.gp_Pln(new oc.gp_Pnt(...centroid), new oc.gp_Dir(...normal));
    const [first, ...holes] = outlines;
    if (!first || holes.includes(null)) return null;
    const maker = new oc.BRepBuilderAPI_MakeFace(plane, oc.TopoDS.Wire(first), true);
    for (const hole of holes) if (hole) maker.Add(oc.TopoDS.Wire(hole));
    // The new polygons run whichever way their edges were chained, so the wires have to be turned
    // to suit the face and its holes.
    const fix = new oc.ShapeFix_Face(maker.Face());
    fix.FixOrientation();
    faces.push(fix.Face());
  }
  const { shape, origins } = sewShell(oc, faces, SEWING_TOLERANCE, NOT_CLOSED);
  return { shape: closeSolid(oc, [shape], NOT_CLOSED), origins: origins.map((origin) => kept[origin] ?? -1) };
}

const planeOf = (face: FaceRecord | undefined): Plane | null =>
  face?.normal ? { normal: face.normal, centroid: face.centroid } : null;

/**
 * The plane that the outline of a flat face runs on to beyond the edge; none at the end of a rounding, null beside a face
 * that isn't flat.
 */
function planeBeyond(
  context: KernelContext,
  solid: NamedShape,
  rounds: ReadonlySet<number>,
  index: number,
  edge: number,
): readonly (Plane | null)[] {
  const topology = context.topologyOf(solid.shape);
  const beyond = faceBeyond(topology, edge, index);
  if (!rounds.has(beyond)) return [planeOf(solid.faces[beyond])];
  const isSmooth = (border: number) => convexityOfEdge(context, solid, border) === "smooth";
  // Where an upright rounding meets the top of a box, the arc isn't smooth. It adds no side, so
  // the sides before and after it follow each other and meet in a sharp corner.
  if (solid.faces[beyond]?.surface !== "cylinder" || !isSmooth(edge)) return [];
  // One smooth border of the rounding leads back to this face; the one on its far side gives the
  // plane.
  const others = (topology.faceEdges[beyond] ?? [])
    .filter(isSmooth)
    .map((border) => faceBeyond(topology, border, beyond))
    .filter((other) => other !== index && !rounds.has(other));
  return others.slice(0, 1).map((other) => planeOf(solid.faces[other]));
}

/** Where the sides of an outline in a plane follow each other; null where two of them don't meet. */
function cornersBetween(ground: Plane, sides: readonly (Plane | null)[]): readonly Vec3[] | null {
  const planes = sides.flatMap((side) => side ?? []);
  // The first plane is compared with the last, as the outline is closed. Edges in a row on one
  // plane count once, because a plane has no corner with itself.
  const turning = planes.filter((plane, at) => !areSame(plane, planes.at(at - 1) ?? plane) || planes.length === 1);
  const corners = turning.map((plane, at) => meetingOf(ground, turning.at(at - 1) ?? plane, plane));
  const found = corners.filter((corner) => corner !== null);
  return found.length === corners.length && found.length > 2 ? found : null;
}

/**
 * Centroids may lie far apart within one plane, so only their distance along the normal counts.
 * Planes that face opposite ways differ.
 */
const areSame = (a: Plane, b: Plane): boolean =>
  vecDot(a.normal, b.normal) > 1 - SAME && Math.abs(vecDot(vecSub(a.centroid, b.centroid), a.normal)) < SAME;

/**
 * Solves for the point at the given height along each of the three normals. With the top of a box
 * at z = 20 and sides at x = 40 and y = 30, the volume is 1 and the parts are (0, 0, 20), (40, 0,
 * 0) and (0, 30, 0), which add up to (40, 30, 20).
 */
function meetingOf(a: Plane, b: Plane, c: Plane): Vec3 | null {
  const across = vecCross(b.normal, c.normal);
  const volume = vecDot(a.normal, across);
  // Parallel sides have no line in common, and a line parallel to the ground never reaches it;
  // dividing by such a volume would throw the corner far away.
  if (vecLength(across) < SAME || Math.abs(volume) < SAME) return null;
  const heightOf = ({ normal, centroid }: Plane) => vecDot(normal, centroid);
  const parts: readonly Vec3[] = [
    vecScale(across, heightOf(a)),
    vecScale(vecCross(c.normal, a.normal), heightOf(b)),
    vecScale(vecCross(a.normal, b.normal), heightOf(c)),
  ];
  return vecScale(parts.reduce(vecAdd), 1 / volume);
}
