/*
 * Builds the piece of solid behind one face, to be cut out of a copy of the solid by the caller.
 * The record picks the way: a flat face is widened towards its inner edges and extruded, while
 * cylinders and cones are drawn as a section and turned about their axis. Where these decline, and
 * for other surfaces, the wall comes from torusWall or thickenFace, and null means that none can
 * be built. Beside its shape a wall names the inner edges it runs beyond, by which the caller
 * decides where a corner wall is still needed.
 */
import {
  vecAcross,
  vecAdd,
  vecDistance,
  vecDot,
  vecMix,
  vecNegate,
  vecNormalize,
  vecScale,
  vecSub,
  type Vec3,
} from "#foundation/basics/math/vec3.ts";
import { turnsInsideOut } from "#kernel/direct/slabs/room-to-move.ts";
import { thickenFace } from "#kernel/direct/slabs/thicken-face.ts";
import { chainEdges, edgeEnds } from "#kernel/library/geometry/chain-edges.ts";
import { toVec3 } from "#kernel/library/geometry/edge-geometry.ts";
import { faceNormalAt } from "#kernel/library/geometry/face-normals.ts";
import type { Oc, TopoDS_Edge, TopoDS_Face, TopoDS_Shape } from "#kernel/library/oc.ts";
import { edgesOf, explore } from "#kernel/library/shapes.ts";
import { borderDirection, convexityOfEdge } from "#kernel/measures/edge-convexity.ts";
import type { KernelContext, NamedShape } from "#kernel/model/kernel-context.ts";
import { polygonFace, prismOf, turnOf } from "#kernel/operations/solids/prisms-and-turns.ts";
import type { FaceIdentity } from "#kernel/topology/face-record.ts";

import type { InnerEdges } from "./inner-edges.ts";
import { levelEnds } from "./level-ends.ts";
import { torusWall } from "./torus-wall.ts";
import { upToAxis } from "./up-to-axis.ts";
import { widenOutline } from "./widen-outline.ts";

/** All of the solid that lies behind a face, up to the thickness; it may reach out beyond some of its inner edges. */
export interface FaceWall {
  readonly shape: TopoDS_Shape;
  /**
   * Positions of edges in the solid. The caller counts them per edge: one wall is enough where the
   * faces stand square, otherwise both must be listed, so an edge named without being reached
   * would leave a gap.
   */
  readonly reaches: readonly number[];
}

/** In millimetres. */
const SAME_PLACE = 1e-6;
/**
 * Relative, unlike SAME_PLACE: the part of the area by which two areas may differ.
 */
const SAME_SIZE = 1e-6;
/**
 * Angles from here on count as closed, and turnOf then gets no angle, so that rounding in the
 * parameters leaves no sliver open.
 */
const FULL_TURN = 2 * Math.PI - 1e-9;

/** Null behind a face that is bent too closely. */
export function faceWall(
  context: KernelContext,
  solid: NamedShape,
  index: number,
  thickness: number,
  innerEdges: InnerEdges,
  /** Whether walls of one thickness go on from it on all sides. */
  hidesSides = false,
): FaceWall | null {
  const [face, record] = [context.topologyOf(solid.shape).faces[index], solid.faces[index]];
  if (!face || !record) return null;
  const { id, normal, surface } = record;
  if (normal) return flatWall(context, solid, index, face, normal, thickness, innerEdges);
  // False for another kind of surface and null from a builder that declines both lead on to the
  // general ways below.
  const wall =
    (id.type === "cylinder" && roundWall(context, solid, index, face, id, thickness, innerEdges)) ||
    (surface === "cone" && coneWall(context, solid, index, face, thickness));
  if (wall) return wall;
  // Asked only now, since the turned walls above stop at their axis and can't turn inside out. The
  // thickness is negative because the wall grows against the outward normal.
  if (turnsInsideOut(context.oc, face, -thickness)) return null;
  const turned = surface === "torus" ? torusWall(context.oc, face, record.area, thickness, hidesSides) : null;
  if (turned) return { shape: turned, reaches: [] };
  const shape = thickenFace(context, face, -thickness);
  // Changes the surfaces of the new wall in place, so it has to come before the wall is handed on.
  if (surface === "torus") levelEnds(context.oc, shape, face);
  return { shape, reaches: [] };
}

/**
 * Moves the borders of the face outwards within its plane, then extrudes the wider face into the
 * solid. Whatever can't be widened falls back to the plain extrusion, which reaches no edge and
 * leaves the gaps to corner walls.
 */
function flatWall(
  { oc, topologyOf }: KernelContext,
  solid: NamedShape,
  index: number,
  face: TopoDS_Face,
  normal: Vec3,
  thickness: number,
  innerEdges: InnerEdges,
): FaceWall {
  const { faceEdges, edgeGeoms, edgeIndexOf } = topologyOf(solid.shape);
  const inwards = vecScale(normal, -thickness);
  const plain = { shape: prismOf(oc, face, inwards), reaches: [] };
  const edges = faceEdges[index] ?? [];
  const inner = edges.filter((edge) => innerEdges.has(edge));
  // A single curved border, even round a hole, rules out widening, as only corners between lines
  // are moved.
  if (inner.length === 0 || edges.some((edge) => edgeGeoms[edge]?.curve !== "line")) return plain;

  // With walls 2 and 3 thick at a square edge, the outline of the first moves by 3 and that of the
  // second by 2. Borders that aren't inner edges stay, as do those whose walls meet too far off or
  // follow a bend.
  const shiftOf = (edge: TopoDS_Edge) => innerEdges.get(edgeIndexOf(edge))?.reaches?.get(index) ?? 0;
  const outline = oc.BRepTools.OuterWire(face);
  const widen = (wire: TopoDS_Shape): readonly Vec3[] | null => {
    const corners = cornersOf(oc, wire, face);
    return widenOutline(
      corners.map(({ at, edge }) => ({ at, shift: shiftOf(edge) })),
      normal,
    );
  };
  const around = widen(outline);
  if (!around) return plain;
  const wider = new oc.BRepBuilderAPI_MakeFace(polygonFace(oc, around));
  const kept = new Set<number>();
  for (const wire of explore(oc, face, "TopAbs_WIRE")) {
    if (wire.IsSame(outline)) continue;
    const hole = widen(wire);
    if (hole) wider.Add(oc.TopoDS.Wire(oc.BRepTools.OuterWire(polygonFace(oc, hole)).Reversed()));
    else {
      // Only a part of it may close, as behind a rib that runs into a hollow block.
      wider.Add(oc.TopoDS.Wire(wire));
      for (const edge of edgesOf(oc, wire)) kept.add(edgeIndexOf(edge));
    }
  }
  // Edges of holes left as they were are dropped, and so are those for which this face has no
  // reach, since the wall stops at them.
  return {
    shape: prismOf(oc, wider.Face(), inwards),
    reaches: inner.filter((edge) => !kept.has(edge) && innerEdges.get(edge)?.reaches?.has(index)),
  };
}

/** The corners of a closed chain of lines and the edge after each, with the face on the left. */
function cornersOf(oc: Oc, wire: TopoDS_Shape, face: TopoDS_Face): readonly { at: Vec3; edge: TopoDS_Edge }[] {
  // The chain may run either way round, so its first edge is compared with the border's own
  // direction. Reversed, the chain AB, BC, CA gives A with CA, C with BC and B with AB: taking
  // ends instead of starts keeps each corner paired with the edge that follows it.
  const chain = chainEdges(oc, edgesOf(oc, wire));
  const [first] = chain;
  const ends = first && edgeEnds(oc, first);
  const isLeft = !first || !ends || vecDot(borderDirection(oc, first, face), vecSub(ends.end, ends.start)) > 0;
  return isLeft
    ? chain.map((edge) => ({ at: edgeEnds(oc, edge).start, edge }))
    : chain.toReversed().map((edge) => ({ at: edgeEnds(oc, edge).end, edge }));
}

/** Null where the solid goes on beyond the face between two angles and two heights of its cylinder. */
function roundWall(
  context: KernelContext,
  solid: NamedShape,
  index: number,
  face: TopoDS_Face,
  { convex, radius }: Extract<FaceIdentity, { type: "cylinder" }>,
  thickness: number,
  innerEdges: InnerEdges,
): FaceWall | null {
  const { oc, topologyOf } = context;
  const surface = new oc.BRepAdaptor_Surface(face, true);
  const [low, high] = [surface.FirstVParameter(), surface.LastVParameter()];
  const angle = surface.LastUParameter() - surface.FirstUParameter();
  const area = radius * angle * (high - low);
  const position = surface.Cylinder().Position();
  const [origin, axis] = [toVec3(position.Location()), toVec3(position.Direction())];
  // A face without cut-outs fills its whole range of angles and heights: with radius 5, half a
  // turn and height 10 that is 50π. One with less area gets the full wall only if the solid ends
  // at its borders, as the wall would otherwise take away material that belongs to the room.
  const isWhole = Math.abs((solid.faces[index]?.area ?? 0) - area) < SAME_SIZE * area;
  const centres = [low, high].map((height) => vecAdd(origin, vecScale(axis, height)));
  if (!isWhole && !endsInTheAir(context, solid, index, centres)) return null;
  const { faceEdges, edgeGeoms } = topologyOf(solid.shape);
  const ends = (faceEdges[index] ?? []).flatMap((edge) => {
    const [centre, reach] = [edgeGeoms[edge]?.center, innerEdges.get(edge)?.reaches?.get(index)];
    return centre && reach ? { edge, reach, height: vecDot(vecSub(centre, origin), axis) } : [];
  });
  // The edge at an end is found by its height along the axis; an end without one gets no extra
  // length.
  const reachAt = (height: number) => ends.find((end) => Math.abs(end.height - height) < SAME_PLACE)?.reach ?? 0;
  return {
    shape: ringWall(oc, face, convex, thickness, [reachAt(low), reachAt(high)]),
    reaches: ends.map(({ edge }) => edge),
  };
}

/** The wall of a cylinder between two angles, longer than the face by so much at its lower and at its upper end. */
export function ringWall(
  oc: Oc,
  face: TopoDS_Face,
  isConvex: boolean,
  thickness: number,
  [below, above]: readonly [number, number],
): TopoDS_Shape {
  const surface = new oc.BRepAdaptor_Surface(face, true);
  const [low, high] = [surface.FirstVParameter(), surface.LastVParameter()];
  const angle = surface.LastUParameter() - surface.FirstUParameter();
  const cylinder = surface.Cylinder();
  const [position, radius] = [cylinder.Position(), cylinder.Radius()];
  const [origin, axis] = [toVec3(position.Location()), toVec3(position.Direction())];
  const foot = toVec3(surface.Value(surface.FirstUParameter(), low));
  const outwards = vecNormalize(vecAcross(vecSub(foot, origin), axis));
  // The solid lies inside a convex cylinder and outside a hollow one. Radius 3 with thickness 4
  // gives 0 to 3, so the section touches the axis but never crosses it.
  const [from, to] = isConvex ? [Math.max(0, radius - thickness), radius] : [radius, radius + thickness];
  const at = (distance: number, height: number): Vec3 =>
    vecAdd(origin, vecAdd(vecScale(outwards, distance), vecScale(axis, height)));
  const [bottom, top] = [low - below, high + above];
  const section = polygonFace(oc, [at(from, bottom), at(to, bottom), at(to, top), at(from, top)]);
  // In a left-handed position the angles run the other way, and without the flip a partial wall
  // would turn away from its face.
  const turn = position.Direct() ? axis : vecNegate(axis);
  return turnOf(oc, section, origin, turn, angle < FULL_TURN ? angle : undefined);
}

/** The library's own walls of cones have free-form sides, which take it long to cut. Null like those of cylinders. */
function coneWall(
  context: KernelContext,
  solid: NamedShape,
  index: number,
  face: TopoDS_Face,
  thickness: number,
): FaceWall | null {
  const { oc } = context;
  const surface = new oc.BRepAdaptor_Surface(face, true);
  const from = surface.FirstUParameter();
  const [start, end] = [surface.FirstVParameter(), surface.LastVParameter()].map((v) => toVec3(surface.Value(from, v)));
  // Along a straight line of a cone the normal stays the same, so the one at its middle serves
  // both ends.
  const normal = start && end && faceNormalAt(oc, face, vecMix(start, end, 0.5));
  if (!normal) return null;
  const cone = oc.BRep_Tool.Surface(face);
  if (!(cone instanceof oc.Geom_ConicalSurface)) return null;
  const position = cone.Position();
  const [origin, axis] = [toVec3(position.Location()), toVec3(position.Direction())];
  const onAxis = (place: Vec3) => vecSub(place, vecAcross(vecSub(place, origin), axis));
  if (!endsInTheAir(context, solid, index, [onAxis(start), onAxis(end)])) return null;
  const inwards = vecScale(normal, -thickness);
  const section = [start, end, vecAdd(end, inwards), vecAdd(start, inwards)];
  // Taken from the middle, because either end may be the tip, which lies on the axis and gives no
  // direction.
  const outwards = vecAcross(vecSub(vecMix(start, end, 0.5), origin), axis);
  const outline = upToAxis(section, origin, outwards);
  const angle = surface.LastUParameter() - from;
  const turn = position.Direct() ? axis : vecNegate(axis);
  return {
    shape: turnOf(oc, polygonFace(oc, outline), origin, turn, angle < FULL_TURN ? angle : undefined),
    reaches: [],
  };
}

/**
 * Whether the solid ends where the round face does, so that nothing but other walls lies behind what its surface goes on
 * to; at these two centres the face itself ends square to its axis.
 */
function endsInTheAir(context: KernelContext, solid: NamedShape, index: number, ends: readonly Vec3[]): boolean {
  const { faceEdges, edgeFaces, edgeGeoms } = context.topologyOf(solid.shape);
  // A border passes if it is centred on one of the given ends, lacks exactly two faces, or is
  // convex. Smooth and concave ones fail, as the solid goes on there.
  return (faceEdges[index] ?? []).every((edge) => {
    const centre = edgeGeoms[edge]?.center;
    const isSquare = !!centre && ends.some((end) => vecDistance(end, centre) < SAME_PLACE);
    return isSquare || edgeFaces[edge]?.length !== 2 || convexityOfEdge(context, solid, edge) === "convex";
  });
}
