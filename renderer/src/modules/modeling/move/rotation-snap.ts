import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { composePlacements, transformDirectionBy, type RigidTransform } from "#foundation/geometry/placement.ts";
import type { ResultFace } from "#foundation/model/evaluation/result-body.ts";
import type { DocumentState } from "#store/document/document-state.ts";
import type { RotationSnap } from "#view/snapping/rotation-targets.ts";
import { visibleBodies } from "#view/snapping/visible-bodies.ts";

import { anglesOf, axesOf, movementSteps, movingBodyIds, withAngle, type MoveTool } from "./state.ts";

/** So many of the largest flat faces of each body are compared. */
const MAX_FACES = 64;

const flatFaces = (faces: readonly ResultFace[]): readonly (ResultFace & { readonly normal: Vec3 })[] =>
  faces
    .flatMap((face) => (face.normal ? [{ ...face, normal: face.normal }] : []))
    .toSorted((a, b) => b.area - a.area)
    .slice(0, MAX_FACES);

/** What turning about one of the tool's axes snaps to; null when there are no two faces to line up. */
export function moveRotationSnap(tool: MoveTool, axis: 0 | 1 | 2, state: DocumentState): RotationSnap | null {
  const ids = movingBodyIds(tool);
  const moving: Vec3[] = [];
  const targets: RotationSnap["targets"][number][] = [];
  for (const { id: bodyId, faces } of visibleBodies(state)) {
    const isMoving = ids.includes(bodyId);
    for (const { key: faceKey, normal, centroid: anchor } of flatFaces(faces)) {
      if (isMoving) moving.push(normal);
      // A copy can be lined up with the body that it is a copy of.
      if (!isMoving || tool.copy) targets.push({ normal, ref: { bodyId, faceKey }, anchor });
    }
  }
  if (moving.length === 0 || targets.length === 0) return null;
  const turnedTo = new Map<number, RigidTransform>();
  const normalAt = (index: number, angle: number): Vec3 => {
    const turn = turnedTo.get(angle) ?? composePlacements(movementSteps(withAngle(tool, axis, angle)));
    turnedTo.set(angle, turn);
    return transformDirectionBy(turn, moving[index] ?? [0, 0, 0]);
  };
  const current = anglesOf(tool)[axis];
  return {
    axis: axesOf(tool)[axis],
    current,
    movingNormals: moving.map((_, index) => normalAt(index, current)),
    targets,
    normalAt,
  };
}
