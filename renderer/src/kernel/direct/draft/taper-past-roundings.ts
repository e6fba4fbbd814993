/*
 * Builds a tapered solid in which some round walls run out into a tip before the end. The outline
 * first gets sharp corners and is raised into a new prism, which the caller's function leans. For
 * each rounding a column over its corner, less the cone that the rounding becomes, is then cut
 * from the leaning solid or fused to it, depending on the sign of the taper. Faces take their
 * names from the given prism throughout, so its face order has to match the topology of its shape.
 */
import { toRadians } from "#foundation/basics/math/angles.ts";
import {
  vecAdd,
  vecAngle,
  vecCross,
  vecDot,
  vecLength,
  vecNormalize,
  vecScale,
  vecSub,
  type Vec3,
} from "#foundation/basics/math/vec3.ts";
import { faceMidNormal } from "#kernel/library/geometry/face-geometry.ts";
import type { Oc, TopoDS_Edge, TopoDS_Face } from "#kernel/library/oc.ts";
import { drainList, facesOf, straightEdge } from "#kernel/library/shapes.ts";
import type { FeatureOrder } from "#kernel/model/evaluation-state.ts";
import type { KernelContext, NamedShape } from "#kernel/model/kernel-context.ts";
import { sameFaceIdentity } from "#kernel/naming/face-identity.ts";
import { booleanWithHistory } from "#kernel/operations/boolean.ts";
import { nameNewShapeBy } from "#kernel/operations/pieces/key-new-shape.ts";
import { nameMarkedFaces } from "#kernel/operations/pieces/name-marked-faces.ts";
import { polygonFace, prismOf, turnOf } from "#kernel/operations/solids/prisms-and-turns.ts";
import { faceBeyond } from "#kernel/topology/adjacent-faces.ts";

import type { Rounding, RoundingSide } from "./rounding.ts";
import type { Taper } from "./taper.ts";

export interface TaperStep {
  readonly featureId: string;
  readonly featureOrder: FeatureOrder;
}

/**
 * Leans the walls of a prism some of whose roundings shrink to nothing on the way. Such a wall becomes a cone up to its
 * tip, from where on its neighbours meet in an edge: so they lean as if they met all the way, and what lies outside the
 * cones is taken off again.
 */
export function taperPastRoundings(
  context: KernelContext,
  { featureId, featureOrder }: TaperStep,
  prism: NamedShape,
  roundings: readonly Rounding[],
  taper: Taper,
  lean: (prism: NamedShape) => NamedShape,
): NamedShape {
  // The sharp prism has to be made before it leans, as the walls can only meet in an edge all the
  // way up if the roundings are gone from the outline.
  const { oc, nameResult } = context;
  const { pull, degrees } = taper;
  const leaning = lean(withCorners(context, featureId, prism, roundings, taper));
  const rests = roundings.map((rounding) => {
    const { name, radius, centre, corner } = rounding;
    // The height at which the cone has its tip: a radius of 1 at 8 degrees gives about 7.1 mm.
    const rise = vecScale(pull, radius / Math.abs(Math.tan(toRadians(degrees))));
    // Its seam lies behind the centre.
    const back = vecAdd(centre, vecScale(vecNormalize(vecSub(centre, corner)), radius));
    const cone = turnOf(oc, polygonFace(oc, [centre, back, vecAdd(centre, rise)]), centre, pull);
    // The column's sides stay upright. What reaches past the leaning walls does no harm: a
    // narrowing piece has nothing there to cut, and a widening one is already solid there.
    const column = prismOf(oc, besideCorner(oc, rounding, pull), rise);
    const { shape } = booleanWithHistory(oc, "cut", column, cone, { simplify: false });
    // Sides of the column that lie in a wall or end of the prism take that face's name. The rest,
    // the cone's surface among them, belongs to the rounding.
    return nameNewShapeBy(context, shape, ({ id }) => {
      const flush = prism.faces.find((face) => sameFaceIdentity(face.id, id));
      return flush ?? name;
    });
  });
  // When the piece narrows, its outer corners have too much material and lose the rests. When it
  // widens, inner corners were opened too far and get them back.
  const { shape, history } = booleanWithHistory(
    oc,
    degrees > 0 ? "cut" : "fuse",
    leaning.shape,
    rests.map((rest) => rest.shape),
  );
  // The names are read from the history, so it can be freed only afterwards.
  const faces = nameResult(shape, history, [leaning, ...rests], featureOrder, () => `${featureId}:new`);
  history.free();
  return { shape, faces };
}

/** The prism on the same outline without the roundings. */
function withCorners(
  context: KernelContext,
  featureId: string,
  prism: NamedShape,
  roundings: readonly Rounding[],
  { pull, height, degrees }: Taper,
): NamedShape {
  const { oc } = context;
  const topology = context.topologyOf(prism.shape);
  // An end's normal runs along the pull, with a product near 1 or -1, while a wall's is near 0; so
  // 0.5 tells them apart with room to spare.
  const endTowards = (sign: 1 | -1): number =>
    prism.faces.findIndex(({ normal }) => normal && sign * vecDot(normal, pull) > 0.5);
  const [start, end] = [endTowards(-1), endTowards(1)];
  // The start is the end that faces against the pull. The same index serves the named faces and
  // the topology, and -1 for no such end leads to the error.
  const rounded = topology.faces[start];
  if (!rounded) throw new Error("the outline is missing");
  // A widening piece loses the roundings of its inner corners.
  const { shape, history } = booleanWithHistory(
    oc,
    degrees > 0 ? "fuse" : "cut",
    rounded,
    roundings.map((rounding) => besideCorner(oc, rounding, pull)),
  );
  // Exactly one face may remain; none or several mean that the corners did not join up with the
  // outline.
  const [outline, second] = facesOf(oc, shape);
  if (!outline || second) throw new Error("the walls beside a rounding do not meet; use a smaller angle");

  const maker = new oc.BRepPrimAPI_MakePrism(outline, new oc.gp_Vec(...vecScale(pull, height)), false, true);
  // Follows each edge of the old outline through the boolean to the walls raised on it, which take
  // the name of the old wall beyond that edge. An edge without successors in the history stands
  // for itself.
  const walls = (topology.faceEdges[start] ?? []).flatMap((index) => {
    const edge = topology.edges[index];
    if (!edge) return [];
    const successors = history.modified(edge);
    return (successors.length > 0 ? successors : [edge])
      .flatMap((successor) => drainList(maker.Generated(successor)))
      .map((face) => ({ face, source: faceBeyond(topology, index, start) }));
  });
  history.free();
  const ends = [
    { face: maker.FirstShape(outline), source: start },
    { face: maker.LastShape(outline), source: end },
  ];
  // Faces whose source has no record in the prism are left unmarked.
  const marks = [...walls, ...ends].flatMap(({ face, source }) => {
    const name = prism.faces[source];
    return name ? { face, name } : [];
  });
  return nameMarkedFaces(context, maker.Shape(), marks, `${featureId}:new`);
}

/** What its centre and the walls beside it would enclose; it has to face against the pull, as the outline does. */
function besideCorner(oc: Oc, { centre, corner, sides: [one, other] }: Rounding, pull: Vec3): TopoDS_Face {
  const toCorner = (side: RoundingSide) =>
    side.centre ? arcAbout(oc, side.centre, side.start, corner) : straightEdge(oc, side.start, corner);
  // Runs from the centre over one end of the rounding to the corner and back over the other end.
  // Each edge has to begin where the last one stopped.
  const outline = new oc.BRepBuilderAPI_MakeWire(
    straightEdge(oc, centre, one.start),
    toCorner(one),
    toCorner(other),
    straightEdge(oc, other.start, centre),
  );
  const face = new oc.BRepBuilderAPI_MakeFace(outline.Wire(), true).Face();
  return vecDot(faceMidNormal(oc, face).normal, pull) > 0 ? oc.TopoDS.Face(face.Reversed()) : face;
}

/** The shorter way about the centre. */
function arcAbout(oc: Oc, centre: Vec3, start: Vec3, end: Vec3): TopoDS_Edge {
  // The axis is taken from start to end, so the angle between them is positive and below half a
  // turn. Both must not lie in line with the centre, where the cross product has no direction.
  const [toStart, toEnd] = [vecSub(start, centre), vecSub(end, centre)];
  const axis = new oc.gp_Dir(...vecNormalize(vecCross(toStart, toEnd)));
  // The frame's first direction points at the start, which makes 0 the parameter of the start and
  // the angle that of the end.
  const frame = new oc.gp_Ax2(new oc.gp_Pnt(...centre), axis, new oc.gp_Dir(...vecNormalize(toStart)));
  const circle = new oc.gp_Circ(frame, vecLength(toStart));
  return new oc.BRepBuilderAPI_MakeEdge(circle, 0, vecAngle(toStart, toEnd)).Edge();
}
