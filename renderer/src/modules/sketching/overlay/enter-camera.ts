/*
 * Works out the camera pose for looking straight at a sketch's plane, and tells whether two poses
 * show the same. The pose is first turned and given a distance from the sketch's extent, then
 * shifted into the room that the panels leave. An empty sketch keeps the previous distance and
 * lens.
 */
import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import { footOnPlane, vecDistance, vecSub } from "#foundation/basics/math/vec3.ts";
import { controlPointBox } from "#foundation/geometry/curves/bezier.ts";
import { planePoint } from "#foundation/model/references/plane-frame.ts";
import { viewingSide, type SketchPlace } from "#foundation/model/references/viewing-side.ts";
import { textContours } from "#foundation/model/sketch/entity-curves.ts";
import { pointOf, type Sketch } from "#foundation/model/sketch/sketch.ts";
import { sketchIndex } from "#foundation/sketch-edit/sketch-index.ts";
import { setFieldOfView } from "#foundation/viewing/camera/camera-moves.ts";
import { cameraBasis, type CameraPose } from "#foundation/viewing/camera/camera-pose.ts";
import { centreInRoom, middleOfRoom, NO_COVER } from "#foundation/viewing/camera/fit-camera.ts";

const MIN_DISTANCE = 80;
const DISTANCE_PER_SIZE = 2.2;

interface OpenedSketch extends SketchPlace {
  readonly sketch: Sketch;
}

/** Square onto the plane, with the whole sketch in the room between the panels. */
export function sketchViewPose(pose: CameraPose, opened: OpenedSketch, aspect = 1, cover = NO_COVER): CameraPose {
  // The target is first set to what lies in the middle of the free room, since an empty sketch
  // takes its new target from there.
  const target = middleOfRoom(pose, aspect, cover);
  return centreInRoom(squareOnto(opened, { ...pose, target }), aspect, cover);
}

function squareOnto({ plane, frame, sketch }: OpenedSketch, pose: CameraPose): CameraPose {
  const [x, y, z] = viewingSide({ plane, frame });
  const side = Math.sign(z);
  const facing =
    Math.abs(z) > 0.999
      ? { yaw: Math.atan2(-side * frame.v[1], -side * frame.v[0]), pitch: (side * Math.PI) / 2, roll: 0 }
      : { yaw: Math.atan2(y, x), pitch: Math.asin(z), roll: 0 };
  const extremes = sketchExtremes(sketch);
  if (extremes.length === 0)
    return { ...pose, ...facing, target: footOnPlane(pose.target, frame.origin, frame.normal) };
  // A box of 30 by 40 has a diagonal of 50 and gives a distance of 110. A lone point has none and
  // gets the minimum of 80.
  const [left, bottom, right, top] = controlPointBox([extremes]);
  // The distance frames the sketch for a parallel view; any other lens shows as much from its own.
  const framed: CameraPose = {
    ...facing,
    fov: 0,
    target: planePoint(frame, (left + right) / 2, (bottom + top) / 2),
    distance: Math.max(MIN_DISTANCE, DISTANCE_PER_SIZE * Math.hypot(right - left, top - bottom)),
  };
  return setFieldOfView(framed, pose.fov ?? 0);
}

/**
 * Lines and other kinds add nothing of their own here. A circle adds two opposite corners of its
 * box: centre (10, 5) and radius 3 give (7, 2) and (13, 8).
 */
const sketchExtremes = (sketch: Sketch): readonly Vec2[] =>
  sketch.entities.flatMap((entity): Vec2[] => {
    if (entity.kind === "point") return [[entity.x, entity.y]];
    const { entities } = sketchIndex(sketch);
    if (entity.kind === "text") return textContours(entities, entity).flat(2);
    const centre = entity.kind === "circle" && pointOf(entities, entity.center);
    return centre ? [-entity.radius, entity.radius].map((reach) => [centre[0] + reach, centre[1] + reach]) : [];
  });

/** Both show the same, whatever their lenses. */
export function isSameFraming(first: CameraPose, second: CameraPose): boolean {
  const [a, b] = [setFieldOfView(first, 0), setFieldOfView(second, 0)];
  // Axes are compared instead of angles, because yaws a full turn apart look the same. The
  // distance counts as a ratio, so its tolerance grows with the scale.
  const [axesA, axesB] = [cameraBasis(a), cameraBasis(b)];
  return [
    a.distance / b.distance - 1,
    ...vecSub(a.target, b.target),
    vecDistance(axesA.back, axesB.back),
    vecDistance(axesA.up, axesB.up),
  ].every((difference) => Math.abs(difference) <= 1e-6);
}
