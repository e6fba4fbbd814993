import { MIN_FEATURE_SIZE } from "#foundation/model/document/project-document.ts";
import type { ShellFeature } from "#foundation/model/feature-kinds/document/shell.ts";
import { unsharedCopy } from "#kernel/full-library/shape-bytes.ts";
import type { BodyRecord, EvaluationState } from "#kernel/model/evaluation-state.ts";
import type { KernelContext, NamedShape } from "#kernel/model/kernel-context.ts";
import { requireBody } from "#kernel/references/require-body.ts";
import { resolvePieces } from "#kernel/references/resolve-pieces.ts";

/** A solid to hollow; faces go by their position in it. */
export interface Hollowing {
  readonly solid: NamedShape;
  readonly openFaces: ReadonlySet<number>;
  /** Faces whose wall has a thickness of its own, in millimetres. */
  readonly thicknesses: ReadonlyMap<number, number>;
}

const MAX_CLEARANCE = 5;

/** Checks the step and finds its faces on the body. */
export function readShell(
  context: KernelContext,
  state: EvaluationState,
  { bodyId, faces, thickness, direction = "inside", clearance = 0, faceThickness = [] }: ShellFeature,
): Hollowing & { readonly body: BodyRecord } {
  const { fail, resolveFace, warn } = context;
  if (!(thickness >= MIN_FEATURE_SIZE)) fail(`Shell thickness must be at least ${MIN_FEATURE_SIZE} mm`);
  const body = requireBody(state, bodyId);
  if (faces.length === 0) fail("Select at least one face to open");
  if (faces.some((face) => face.bodyId !== bodyId)) fail("Shell faces must belong to the shelled body");
  const openFaces = resolvePieces(context, body, faces, warn);
  if (clearance !== 0 && direction !== "outside") {
    fail("A clearance applies to outward shells (a case that fits over the body)");
  }
  if (!(clearance >= 0 && clearance <= MAX_CLEARANCE)) fail(`Clearance must be between 0 and ${MAX_CLEARANCE} mm`);

  const thicknesses = new Map<number, number>();
  for (const wall of faceThickness) {
    if (wall.face.bodyId !== bodyId) fail("Wall thickness faces must belong to the shelled body");
    if (!(wall.thickness >= MIN_FEATURE_SIZE)) fail(`Wall thickness must be at least ${MIN_FEATURE_SIZE} mm`);
    const face = resolveFace(body, wall.face, warn).index;
    if (openFaces.has(face)) fail("An open face has no wall; remove it from the wall thicknesses");
    thicknesses.set(face, wall.thickness);
  }
  // The library changes what it hollows, even where it fails: later steps would lose whole parts of the body.
  const solid = { shape: unsharedCopy(context.oc, body.shape), faces: body.faces };
  return { body, solid, openFaces, thicknesses };
}
