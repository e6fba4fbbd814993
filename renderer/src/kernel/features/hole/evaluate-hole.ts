/*
 * Cuts round holes into a flat face of a body and changes that body in place. The evaluator
 * settles the seat face and its drawing plane, turns each placement into a point on that plane and
 * checks the points against the face. Then it fixes depth and half-section, and for each outline
 * builds one model solid, shifts a named copy to each point and cuts with all copies at once. The
 * order matters: the points need the plane, the depth through the wall needs the points, and the
 * section needs the depth.
 */
import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import { vecCross, vecDistance, vecDot, vecScale, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { MAX_HOLES, type HoleFeature, type HolePlacement } from "#foundation/model/feature-kinds/modeling/hole.ts";
import type { MakerFrame } from "#foundation/model/maker/generator-frame.ts";
import { planePoint, type PlaneFrame } from "#foundation/model/references/plane-frame.ts";
import { entityMap, pointOf } from "#foundation/model/sketch/sketch.ts";
import { pointToShapeDistance } from "#kernel/library/geometry/shape-distance.ts";
import { FeatureError } from "#kernel/library/kernel-errors.ts";
import type { Oc, TopoDS_Shape } from "#kernel/library/oc.ts";
import { compoundOf } from "#kernel/library/shapes.ts";
import type { EvaluationState } from "#kernel/model/evaluation-state.ts";
import { failingAs, reworded } from "#kernel/model/failing-as.ts";
import type { FeatureEvaluator, KernelContext, NamedShape } from "#kernel/model/kernel-context.ts";
import { translateFaceRecord } from "#kernel/naming/move-face-records.ts";
import { joinPieces } from "#kernel/operations/pieces/join-pieces.ts";
import { keyNewShapeBy } from "#kernel/operations/pieces/key-new-shape.ts";
import { frameSolids } from "#kernel/operations/solids/frame-solids.ts";
import { drawingOnFace } from "#kernel/references/drawing-on-face.ts";
import { flushFaces, piecesInPlane } from "#kernel/references/face-in-plane.ts";
import { faceUnderPoints } from "#kernel/references/flush-face.ts";
import { requireBody } from "#kernel/references/require-body.ts";
import { requireSketch } from "#kernel/references/require-sketch.ts";

import { changesNothing } from "../combine/changes-nothing.ts";
import { leavesLoosePiece } from "../combine/leaves-loose-piece.ts";

import { liesInOpening } from "./lies-in-opening.ts";
import { holeFaceRole, holeSection, type HoleSection } from "./section.ts";
import { standsAbove } from "./stands-above.ts";
import { depthThroughWall } from "./through-wall.ts";

const SAME_POSITION = 1e-6;

export const evaluateHole: FeatureEvaluator<HoleFeature> = (feature, state, context) => {
  const { id, placements } = feature;
  if (placements.length === 0) throw new FeatureError("Place at least one hole");
  if (placements.length > MAX_HOLES) throw new FeatureError(`At most ${MAX_HOLES} holes per Hole feature`);
  const body = requireBody(state, feature.face.bodyId);
  const seat = faceUnderPoints(context, state, feature.face, (plane) =>
    placements.map((placement) => holePoint(state, placement, plane)),
  );
  const pieces = piecesInPlane(context, state, seat);
  const { normal, centroid } = body.faces[pieces[0] ?? -1] ?? {};
  if (!normal || !centroid) throw new FeatureError("A hole needs a planar face (pick a flat face of the body)");

  const plane = drawingOnFace(context, { body, ref: seat, recorded: feature.face, pieces, normal, centroid });
  const topology = context.topologyOf(body.shape);
  const facesOf = (indices: readonly number[]) => indices.flatMap((index) => topology.faces[index] ?? []);
  const diagonal = context.diagonalOf(body.shape);
  const points = placements.map((placement) => holePoint(state, placement, plane));
  const twins = firstPairWithin(points, SAME_POSITION);
  if (twins) throw new FeatureError(`Holes ${twins[0] + 1} and ${twins[1] + 1} are at the same position`);
  // In millimetres: 0.001 up to a diameter of 2, then growing with it, so a hole of 10 gets 0.005.
  const tolerance = Math.max(0.001, 0.0005 * feature.diameter);
  const outside = (indices: readonly number[]) =>
    numbersOutside(context.oc, points, compoundOf(context.oc, facesOf(indices)), tolerance);
  const offFace = outside(pieces);
  const surroundings = { body: body.shape, faces: facesOf(pieces), tolerance };
  const inOpenings = offFace.filter((number) =>
    points.slice(number - 1, number).some((point) => liesInOpening(context.oc, point, surroundings)),
  );
  // A groove drawn into the outline of a body leaves the name of the face to the part on one side of it.
  const areAllBeside = () => outside(flushFaces(body.faces, pieces[0] ?? -1)).length === points.length;
  // Holes in an opening are left out here, so they neither warn nor count towards all holes being
  // outside; whether they cut anything is settled after the cuts.
  const beside = offFace.filter((number) => !inOpenings.includes(number));
  reportOutside(state, beside, points.length, areAllBeside);

  // Runs against the plane's normal, so depths along it are positive below the face and the
  // lead-in is negative. With v as n × u, the axes u, v, n stay right-handed.
  const n = vecScale(plane.normal, -1);
  const frame = { origin: plane.origin, u: plane.u, v: vecCross(n, plane.u), n };
  const reach = 1.2 * diagonal + 1;
  const sized = withDepthOfWall(feature, () =>
    depthThroughWall(context.oc, body.shape, frame, points, feature.diameter / 2, reach),
  );
  // A thousandth of the diagonal, held between 0.05 and 1: a diagonal of 200 gives 0.2, one of 20
  // gives 0.05.
  const leadIn = Math.max(0.05, Math.min(1, 0.001 * diagonal));
  const free = holeSection(sized, reach, leadIn);
  const mouth = { radius: Math.max(...free.outlines.flat().map(([radius]) => radius)), height: leadIn };
  // The free section comes first because its widest radius and lead-in set the room to check. If
  // something stands there, the section is built again without lead-in, so that the tool starts on
  // the face and does not bite into what rises beside the hole.
  const isFree = !standsAbove(context, body.shape, frame, points, mouth);
  const section = isFree ? free : holeSection(sized, reach, 0);
  const before = { shape: body.shape, faces: body.faces };
  for (const outline of section.outlines) {
    const model = holeSolid(context, frame, outline, section);
    failingAs(context, "Hole", () => {
      const holes = points.map((point, index) => holeAt(context.oc, model, vecSub(point, plane.origin), id, index));
      // Holes with centres closer than this overlap or touch and are joined first, since the
      // solids of one compound tool must not intersect each other. It is judged for each outline:
      // at a spacing of 6, counterbores of 7 are joined (7.001), but their bores of 4 are not
      // (4.001).
      const width = 2 * Math.max(...outline.map(([radius]) => radius)) + 0.001;
      const tool = firstPairWithin(points, width)
        ? joinPieces(context, state, id, holes)
        : {
            shape: compoundOf(
              context.oc,
              holes.map(({ shape }) => shape),
            ),
            faces: holes.flatMap(({ faces }) => faces),
          };
      context.combine(body, tool, "cut", id, state.featureOrder);
    });
  }
  if (inOpenings.length === points.length && changesNothing(context, before, body)) {
    throw new FeatureError("Hole: there is nothing left to drill here; make it wider or deeper, or move it");
  }
  if (leavesLoosePiece(context, before, body)) {
    context.warn(`Hole: it cuts a loose piece off "${body.name}"; move it, or make it smaller`);
  }
  state.touch(body.id);
};

/**
 * The depth comes as a function because finding it takes a boolean per hole, needed only for a
 * blind extent with throughWall set. The result is a plain blind extent, so its bottom is named a
 * floor and counterbore and countersink are checked against the depth found; the feature's own
 * depth serves when no hole meets the body.
 */
function withDepthOfWall(feature: HoleFeature, depthOfWall: () => number | null): HoleFeature {
  const { extent } = feature;
  if (extent.kind === "through" || !extent.throughWall) return feature;
  return { ...feature, extent: { kind: "blind", depth: depthOfWall() ?? extent.depth } };
}

function holePoint(state: EvaluationState, placement: HolePlacement, plane: PlaneFrame): Vec3 {
  if (placement.kind === "point") return planePoint(plane, placement.u, placement.v);
  const sketch = requireSketch(state, placement.featureId);
  const entities = entityMap(sketch);
  const entity = entities.get(placement.entityId);
  const place = pointOf(
    entities,
    entity?.kind === "circle" || entity?.kind === "arc" ? entity.center : placement.entityId,
  );
  if (!place) throw new FeatureError(`Missing reference: point "${placement.entityId}" of "${sketch.name}"`);
  const point = planePoint(sketch.frame, ...place);
  // Drops the sketch point onto the plane along its normal: with a plane at z = 5 facing up, a
  // point at z = 0 has distance -5 and lands at z = 5.
  return vecSub(point, vecScale(plane.normal, vecDot(vecSub(point, plane.origin), plane.normal)));
}

function firstPairWithin(points: readonly Vec3[], distance: number): readonly [number, number] | null {
  for (const [index, point] of points.entries()) {
    // Each point finds itself at the latest, so a smaller index means that an earlier point is
    // nearer than the distance.
    const first = points.findIndex((other) => vecDistance(other, point) < distance);
    if (first < index) return [first, index];
  }
  return null;
}

/** Counted from 1. */
function numbersOutside(oc: Oc, points: readonly Vec3[], face: TopoDS_Shape, tolerance: number): readonly number[] {
  return points.flatMap((point, index) => (pointToShapeDistance(oc, point, face) > tolerance ? index + 1 : []));
}

/** Holes beside the face are cut where they stand, as long as one is on it or on what is flush with it. */
function reportOutside(
  state: EvaluationState,
  outside: readonly number[],
  count: number,
  areAllBeside: () => boolean,
): void {
  const isOne = outside.length === 1;
  if (outside.length === count && areAllBeside()) {
    throw new FeatureError(isOne ? "The hole lies outside the face" : `All ${count} holes lie outside the face`);
  }
  if (outside.length > 0) state.warn(`Hole ${outside.join(", ")} ${isOne ? "lies" : "lie"} outside the face`);
}

/** Built and described once for all holes; the keys of its faces are their bare roles. */
function holeSolid(
  context: KernelContext,
  frame: MakerFrame,
  outline: readonly Vec2[],
  section: HoleSection,
): NamedShape {
  // All holes share this solid, so a failure is worded once, for hole 1. The depth that decides a
  // role is the centroid's distance from the plane along n: the bottom of a blind hole of 10 is at
  // 10.
  return reworded(context, "Hole 1 could not be built", () =>
    keyNewShapeBy(context, frameSolids(context.oc, frame).turned(outline), (face) =>
      holeFaceRole(face, vecDot(vecSub(face.centroid, frame.origin), frame.n), section),
    ),
  );
}

/**
 * Moves the model from the plane's origin to one point, and its face records by the same offset so
 * that they keep matching the shape. The key joins feature, role and placement index: the wall of
 * the third hole of "h" is "h:wall:2", so reordering the placements renames faces.
 */
function holeAt(oc: Oc, { shape, faces }: NamedShape, offset: Vec3, featureId: string, index: number): NamedShape {
  const shift = new oc.gp_Trsf();
  shift.SetTranslation(new oc.gp_Vec(...offset));
  return {
    shape: new oc.BRepBuilderAPI_Transform(shape, shift, true, false).Shape(),
    faces: faces.map((face) => translateFaceRecord({ ...face, key: `${featureId}:${face.key}:${index}` }, offset)),
  };
}
