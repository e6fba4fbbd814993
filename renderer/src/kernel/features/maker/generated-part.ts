import { vecDot, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { isVec3 } from "#foundation/basics/values/value-tests.ts";
import type { GeneratorFeature, GeneratorPlacement } from "#foundation/model/feature-kinds/maker/placement.ts";
import { generatorFrame, type MakerFrame } from "#foundation/model/maker/generator-frame.ts";
import { isSameRef, type FaceRef } from "#foundation/model/references/face-and-edge-refs.ts";
import { FeatureError } from "#kernel/library/kernel-errors.ts";
import type { Oc, TopoDS_Shape } from "#kernel/library/oc.ts";
import type { BodyRecord, EvaluationState } from "#kernel/model/evaluation-state.ts";
import { failingAs } from "#kernel/model/failing-as.ts";
import type { KernelContext, NamedShape } from "#kernel/model/kernel-context.ts";
import { booleanWithHistory } from "#kernel/operations/boolean.ts";
import { keyNewShapeBy } from "#kernel/operations/pieces/key-new-shape.ts";
import { faceUnderPoints } from "#kernel/references/flush-face.ts";
import { resolvePlane } from "#kernel/references/resolve-axis-and-plane.ts";
import type { FaceGeometry } from "#kernel/topology/face-record.ts";

import { applyOperationMode, labelled } from "../apply-operation.ts";

import { seatedCenter } from "./seated-center.ts";

/** How a part is made in its frame, and what its faces are called. */
export interface PartRecipe {
  readonly build: (frame: MakerFrame) => TopoDS_Shape;
  readonly roleOf: (face: FaceGeometry, frame: MakerFrame) => string;
}

/** Builds the part where the step places it, and applies it by the step's operation. */
export function generatePart(
  context: KernelContext,
  state: EvaluationState,
  feature: GeneratorFeature,
  label: string,
  recipe: PartRecipe,
): void {
  const frame = makerFrame(context, state, feature, label);
  const piece = makerPiece(context, feature.id, label, frame, recipe);
  noteStand(
    applyOperationMode(context, state, feature, piece, labelled({ name: feature.name }, label)),
    feature,
    frame,
  );
}

/** A part that was joined to a body or cut out of it has no place of its own. */
export function noteStand(
  body: BodyRecord,
  { id }: GeneratorFeature,
  { origin, recorded, n, seat, isSeated }: PlacedFrame,
): void {
  if (body.createdBy === id) body.stand = { at: origin, recorded, axis: n, isSeated, seat };
}

interface PlacedFrame extends MakerFrame {
  /** Where the step has its origin. */
  readonly recorded: Vec3;
  readonly seat?: FaceRef | undefined;
  readonly isSeated: boolean;
}

export function makerFrame(
  context: KernelContext,
  state: EvaluationState,
  recordedPlacement: GeneratorPlacement,
  label: string,
): PlacedFrame {
  if (!isVec3(recordedPlacement.center)) throw new FeatureError(`${label} needs a centre point`);
  if (!Number.isFinite(recordedPlacement.rotation)) throw new FeatureError(`${label}: the rotation must be a number`);
  const placement = withFaceBeneath(context, state, recordedPlacement);
  const plane = resolvePlane(context, state, placement.plane);
  const { center, seat, isSeated } = seatedCenter(context, state, placement, plane);
  const recorded = generatorFrame(plane, placement).origin;
  return { ...generatorFrame(plane, { ...placement, center }), recorded, seat, isSeated };
}

/** On the face that has parted from the recorded one, if the part stands there. */
function withFaceBeneath(
  context: KernelContext,
  state: EvaluationState,
  placement: GeneratorPlacement,
): GeneratorPlacement {
  const { plane, center, seat } = placement;
  if (plane.kind !== "face") return placement;
  const face = faceUnderPoints(context, state, plane.face, () => [center]);
  if (face === plane.face) return placement;
  const isBeneath = seat && isSameRef(seat.face, plane.face);
  return { ...placement, plane: { kind: "face", face }, ...(isBeneath && { seat: { ...seat, face } }) };
}

/** The part's solid, with its faces named "{prefix}:{role}". */
export const makerPiece = (
  context: KernelContext,
  prefix: string,
  label: string,
  frame: MakerFrame,
  { build, roleOf }: PartRecipe,
): NamedShape =>
  failingAs(context, label, () => {
    const shape = build(frame);
    if (shape.ShapeType() !== "TopAbs_SOLID" || !context.isSolidValid(shape)) {
      throw new FeatureError(`${label} did not produce a closed solid`);
    }
    return keyNewShapeBy(context, shape, (face) => `${prefix}:${roleOf(face, frame)}`);
  });

export const fuseAll = (oc: Oc, first: TopoDS_Shape, ...others: readonly TopoDS_Shape[]): TopoDS_Shape =>
  others.reduce((all, other) => booleanWithHistory(oc, "fuse", all, other).shape, first);

export const cutAll = (oc: Oc, solid: TopoDS_Shape, ...tools: readonly TopoDS_Shape[]): TopoDS_Shape =>
  tools.reduce((rest, tool) => booleanWithHistory(oc, "cut", rest, tool).shape, solid);

/** "top" or "bottom" for a plane that looks along the frame's axis or against it. */
export function capRole({ n }: MakerFrame, { normal }: FaceGeometry, fallback: string): string {
  const slope = normal ? vecDot(normal, n) : 0;
  if (Math.abs(slope) <= 1 - 1e-6) return fallback;
  return slope > 0 ? "top" : "bottom";
}

/** For a cylinder, the first role whose radius it has. */
export const cylinderRole = ({ id }: FaceGeometry, radii: Readonly<Record<string, number>>): string | undefined =>
  id.type === "cylinder"
    ? Object.entries(radii).find(([, radius]) => Math.abs(radius - id.radius) < 1e-4)?.[0]
    : undefined;
