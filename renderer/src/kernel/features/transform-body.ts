import { vecCross, vecDot } from "#foundation/basics/math/vec3.ts";
import {
  columnMatrixOf,
  composePlacements,
  placementProduct,
  shiftSteps,
  transformDirectionBy,
  transformPointBy,
  type PlacementStep,
  type RigidTransform,
} from "#foundation/geometry/placement.ts";
import type { CopySeats } from "#foundation/model/references/part-seat.ts";
import { transformation } from "#kernel/library/transformation.ts";
import { movedFaceStyles } from "#kernel/meshes/current-face-styles.ts";
import type { BodyRecord, EvaluationState, PartStand } from "#kernel/model/evaluation-state.ts";
import { failingAs } from "#kernel/model/failing-as.ts";
import type { KernelContext, NamedShape } from "#kernel/model/kernel-context.ts";
import { handOnMeshOrigin, replaceShape } from "#kernel/model/replace-shape.ts";
import { markAsCopy } from "#kernel/naming/copy-marks.ts";
import { transformFaceRecord } from "#kernel/naming/move-face-records.ts";
import { nameFacesByIdentity } from "#kernel/naming/name-faces.ts";

import { seatCopy } from "./maker/seat-copy.ts";

/** Moves, turns or mirrors a body; its faces keep their names. */
export function transformBodyInPlace(
  context: KernelContext,
  state: Pick<EvaluationState, "featureOrder" | "touch">,
  featureId: string,
  body: BodyRecord,
  steps: readonly PlacementStep[],
): void {
  const moved = transformedBody(context, state, featureId, body, steps);
  Object.assign(body, movedFaceStyles(body, moved.faces));
  replaceShape(state, body, moved);
  const placement = composePlacements(steps);
  if (body.stand) body.stand = movedStand(body.stand, placement);
  body.motion = motionAfter(body, placement);
  context.noteMoved({ movedBodyId: body.id, placement });
}

const movedStand = ({ at, recorded, axis, isSeated }: PartStand, placement: RigidTransform): PartStand => ({
  isSeated,
  at: transformPointBy(placement, at),
  recorded: transformPointBy(placement, recorded),
  axis: transformDirectionBy(placement, axis),
});

/**
 * Adds a moved, turned or mirrored copy of the body, which bears the names of its faces and its colours. That of a
 * library part stays in the hole in which it stands, given the seats of the step's copies.
 */
export function addTransformedCopy(
  context: KernelContext,
  state: EvaluationState,
  featureId: string,
  body: BodyRecord,
  way: readonly PlacementStep[],
  { id, name }: Pick<BodyRecord, "id" | "name">,
  seats?: CopySeats,
): BodyRecord {
  const placed =
    seats && body.stand && seatCopy(context, state, { id, name, featureId, seat: seats[id] }, body.stand, way);
  const steps = [...way, ...shiftSteps(placed?.shift ?? [0, 0, 0])];
  const { shape, faces: moved } = transformedBody(context, state, featureId, body, steps);
  const look = movedFaceStyles(body, moved);
  const faces = moved.map((face) => markAsCopy(face, id));
  const copy = context.addBody(state, { id, name, createdBy: featureId, shape, faces, ...look }, body.color);
  if (placed) copy.stand = placed.stand;
  const placement = composePlacements(steps);
  copy.motion = motionAfter(body, placement);
  if (!isMirror(placement)) copy.rigidCopy = { shape, sourceShape: body.shape, placement: columnMatrixOf(placement) };
  return copy;
}

/** Copies count as moved bodies: what is put on them goes along when they get another place. */
export const motionAfter = ({ motion }: BodyRecord, placement: RigidTransform): RigidTransform =>
  motion ? placementProduct(placement, motion) : placement;

/** The body as it looks after the steps, the first of which acts first. */
export function transformedBody(
  context: KernelContext,
  { featureOrder }: Pick<EvaluationState, "featureOrder">,
  featureId: string,
  { shape, faces }: NamedShape,
  steps: readonly PlacementStep[],
  operation = "Transform",
): NamedShape {
  const { oc } = context;
  const placement = composePlacements(steps);
  const moved = failingAs(context, operation, () =>
    new oc.BRepBuilderAPI_Transform(shape, transformation(oc, placement), isMirror(placement), false).Shape(),
  );
  handOnMeshOrigin(context, shape, moved);
  // The faces keep their order, also in a mirror image; only the counters in their keys follow the new places.
  const carried = faces.map((face) => transformFaceRecord(face, placement));
  const names = nameFacesByIdentity(carried, carried, featureOrder, () => `${featureId}:new`);
  return { shape: moved, faces: context.withKeys(carried, names) };
}

const isMirror = ({ m: [xx, xy, xz, yx, yy, yz, zx, zy, zz] }: RigidTransform): boolean =>
  vecDot(vecCross([xx, xy, xz], [yx, yy, yz]), [zx, zy, zz]) < 0;
