/*
 * Keeps a face visible when the camera turns to a sketch on it. faceCorners measures the face's
 * triangles in the plane's coordinates and returns the corners of their bounding rectangle in
 * space. keepInSight tests such points against the view before the turn, and moves the later pose
 * only if all of them were visible.
 */
import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { controlPointBox } from "#foundation/geometry/curves/bezier.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { findBody, findFace } from "#foundation/model/evaluation/find-topology.ts";
import { planeCoordinates, planePoint, type PlaneFrame } from "#foundation/model/references/plane-frame.ts";
import type { PlaneRef } from "#foundation/model/references/plane-refs.ts";
import { bringIntoRoom, type Room, type ViewSize } from "#foundation/viewing/camera/bring-into-room.ts";
import { viewProjection } from "#foundation/viewing/camera/camera-matrices.ts";
import type { CameraPose } from "#foundation/viewing/camera/camera-pose.ts";
import { projectToScreen } from "#foundation/viewing/camera/screen-rays.ts";

/** Beyond this a face would be too small to draw on. */
const MOST_ZOOM = 3;

interface PlacedSketch {
  readonly plane: PlaneRef;
  readonly frame: PlaneFrame;
}

/** Of the rectangle around the face that a sketch lies on; none for other planes. */
export function faceCorners({ plane, frame }: PlacedSketch, evaluation: EvaluationResult): readonly Vec3[] {
  if (plane.kind !== "face") return [];
  const body = findBody(evaluation, plane.face.bodyId);
  const face = body && findFace(body, plane.face.key);
  if (!face) return [];
  const { positions, indices } = body.mesh;
  // Three indices make a triangle: a face that starts at triangle 4 and has 2 of them takes
  // indices 12 to 17.
  const corners = indices.subarray(3 * face.triangleStart, 3 * (face.triangleStart + face.triangleCount));
  const places = Array.from(corners, (at): Vec2 => {
    const [x = 0, y = 0, z = 0] = positions.subarray(3 * at, 3 * at + 3);
    const { u, v } = planeCoordinates(frame, [x, y, z]);
    return [u, v];
  });
  // The rectangle follows the plane's own axes, so its corners may lie outside a round or slanted
  // face.
  const [left, bottom, right, top] = controlPointBox([places]);
  return [left, right].flatMap((u) => [bottom, top].map((v) => planePoint(frame, u, v)));
}

interface Turn {
  readonly before: CameraPose;
  readonly after: CameraPose;
  readonly size: ViewSize;
  readonly room: Room;
}

/** Where a turn leads, moved so that points which were all in sight before it still are. Who has zoomed in stays close. */
export function keepInSight(points: readonly Vec3[], { before, after, size, room }: Turn): CameraPose {
  const matrix = viewProjection(before, size.width / size.height);
  const wereInSight = points.every((point) => {
    // A point without a projection becomes (-1, -1) and so counts as out of sight.
    const [x, y] = projectToScreen(matrix, point, size.width, size.height) ?? [-1, -1];
    return x >= 0 && y >= 0 && x <= size.width && y <= size.height;
  });
  // An empty list passes every(), so it needs its own test. In both cases the pose is returned
  // unchanged, as the same object.
  if (points.length === 0 || !wereInSight) return after;
  // For a turned pose at distance 200 the limit passed on is 600; if no pose comes back, the
  // turned one stands.
  return bringIntoRoom(points, after, size, room, MOST_ZOOM * after.distance) ?? after;
}
