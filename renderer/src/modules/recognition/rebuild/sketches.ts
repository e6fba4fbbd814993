/*
 * Puts section loops, given in the coordinates of some frame, into sketches on a plane that the
 * History can refer to. A caller first gets a SketchPlane, then converts its loops and points with
 * loopInSketch and pointInSketch, and passes them to sketchFromLoops. The conversion is needed
 * because the frame of the sketch plane may have another origin, other directions or the opposite
 * handedness. sketchFromLoops only builds the step; adding it to the history is left to the
 * caller.
 */
import { dist2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { vecAdd, vecCross, vecDot, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { faceRefOf } from "#foundation/model/evaluation/find-topology.ts";
import type { ResultFace } from "#foundation/model/evaluation/result-body.ts";
import type { ConstructionPlaneFeature } from "#foundation/model/feature-kinds/construction/construction-plane.ts";
import {
  frameFromNormal,
  planePoint,
  principalPlaneFrame,
  type PlaneFrame,
} from "#foundation/model/references/plane-frame.ts";
import type { PlaneRef } from "#foundation/model/references/plane-refs.ts";
import type { SketchEntity, SketchFeature } from "#foundation/model/sketch/sketch.ts";

import { PLANE_ACROSS } from "../finders/mirror-symmetry.ts";
import type { RecognizedFeature } from "../finders/recognized-feature.ts";
import { axisIndex, isNear } from "../geometry/axes.ts";
import { toFrame2D } from "../section/face-section.ts";
import type { Loop } from "../section/segment.ts";

import { Refusal, type GrowingHistory } from "./growing-history.ts";

/**
 * A fixed id by which a revolve can refer to the axis line. It has no number, so it cannot clash
 * with the ids made by nextId.
 */
export const AXIS_ENTITY = "axis";

export interface SketchPlane {
  readonly plane: PlaneRef;
  /** Its normal may point against that of the frame it was asked for. */
  readonly frame: PlaneFrame;
}

/** A world plane where the frame lies in one; else a construction plane, which is added to the steps. */
export async function sketchPlaneFor(
  history: GrowingHistory,
  { origin, u, v, normal }: PlaneFrame,
  owners: readonly RecognizedFeature[],
  label: string,
): Promise<SketchPlane> {
  const axis = axisIndex(normal);
  if (axis !== undefined) {
    // Adding 0 turns a negative zero into a plain 0. The world frame is returned rather than the
    // one asked for, so points must be converted to it.
    const [plane, offset] = [PLANE_ACROSS[axis], origin[axis] + 0];
    return { plane: { kind: "plane", plane, offset }, frame: principalPlaneFrame(plane, offset) };
  }
  // Three points define the plane: the origin and the ends of u and v.
  const points = [origin, vecAdd(origin, u), vecAdd(origin, v)].map((point) => ({ kind: "point", point }) as const);
  const step: ConstructionPlaneFeature = {
    ...history.header("constructionPlane", `${label} plane`),
    definition: { kind: "threePoints", points },
  };
  // Evaluated at once, because the frame is read from the datum that this step makes.
  const { datums } = await history.add(owners, step);
  const frame = datums?.find(({ featureId }) => featureId === step.id)?.frame;
  if (!frame) throw new Refusal(`The sketch plane of ${label} could not be made`);
  return { plane: { kind: "construction", featureId: step.id, frame }, frame };
}

/**
 * The frame starts at the centroid of the face and follows the normal given by the caller, not the
 * one stored on the face.
 */
export const sketchPlaneOn = (bodyId: string, face: ResultFace, normal: Vec3): SketchPlane => ({
  plane: { kind: "face", face: faceRefOf(bodyId, face) },
  frame: frameFromNormal(normal, face.centroid),
});

/**
 * Goes from the first frame into space and from there into the sketch.
 */
export const pointInSketch = (from: PlaneFrame, { frame }: SketchPlane, point: Vec2): Vec2 =>
  toFrame2D(frame, planePoint(from, ...point));

export function loopInSketch(from: PlaneFrame, to: SketchPlane, loop: Loop): Loop {
  // Handedness is taken from u and v, not from the normal, because the frame of a revolve has a
  // normal that points against the cross product of its u and v. Mirrored coordinates reverse the
  // sense of an arc: counterclockwise becomes clockwise.
  const isMirrored = vecDot(vecCross(from.u, from.v), vecCross(to.frame.u, to.frame.v)) < 0;
  return loop.map((segment) => ({
    ...segment,
    a: pointInSketch(from, to, segment.a),
    b: pointInSketch(from, to, segment.b),
    ...(segment.kind === "arc" && { c: pointInSketch(from, to, segment.c), ccw: segment.ccw !== isMirrored }),
  }));
}

/** A round wall is traced in halves. As a circle it keeps its centre when it gets another diameter. */
function circleOf([first, ...others]: Loop) {
  // An empty loop ends here as well, and then adds no entities.
  if (first?.kind !== "arc") return undefined;
  // All segments must be arcs about the first one's centre; its centre and radius then stand for
  // the whole loop.
  return others.every((other) => other.kind === "arc" && isNear(dist2(other.c, first.c), 0)) ? first : undefined;
}

export function sketchFromLoops(
  history: GrowingHistory,
  name: string,
  { plane }: SketchPlane,
  loops: readonly Loop[],
  axis?: readonly [Vec2, Vec2],
): SketchFeature {
  const entities: SketchEntity[] = [];
  // Counts all entities, so a loop of four lines gives p1 to p4 and then l5 to l8. An id must be
  // pushed before the next is made, or both get the same number.
  const nextId = (letter: string): string => `${letter}${entities.length + 1}`;
  const addPoint = ([x, y]: Vec2, construction = false): string => {
    const id = nextId("p");
    entities.push({ id, kind: "point", x, y, ...(construction && { construction }) });
    return id;
  };
  for (const loop of loops) {
    const circle = circleOf(loop);
    if (circle) {
      const center = addPoint(circle.c);
      entities.push({ id: nextId("c"), kind: "circle", center, radius: circle.r });
      continue;
    }
    // One point for each segment start, shared by the two neighbours, so that the outline is
    // joined at its corners.
    const corners = loop.map(({ a }) => addPoint(a));
    for (const [at, segment] of loop.entries()) {
      // For the last of four segments the slice holds only p4, so b falls back to p1 and closes
      // the loop.
      const [a = "", b = corners[0] ?? ""] = corners.slice(at, at + 2);
      if (segment.kind === "line") entities.push({ id: nextId("l"), kind: "line", a, b });
      else {
        // The arc entity carries no sense of its own, so a clockwise segment is stored with its
        // ends swapped.
        const [center, start, end] = [addPoint(segment.c), segment.ccw ? a : b, segment.ccw ? b : a];
        entities.push({ id: nextId("a"), kind: "arc", center, start, end });
      }
    }
  }
  // Construction geometry, drawn to turn about and kept apart from the outline of the profile.
  if (axis) {
    const [a, b] = [addPoint(axis[0], true), addPoint(axis[1], true)];
    entities.push({ id: AXIS_ENTITY, kind: "line", a, b, construction: true });
  }
  // The shape is held by coordinates alone, without constraints or dimensions.
  return { ...history.header("sketch", name), plane, entities, constraints: [], dimensions: [] };
}
