/*
 * Scales a body about a centre and carries its face names over to the result. Equal factors go
 * through a plain transformation, while unequal ones take a separate operation, after which flat
 * faces are turned back into planes. Names are matched before that replacement, which relies on
 * them. The origin of the mesh is handed on last, to the shape that is returned.
 */
import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { endsAttempts } from "#kernel/library/describe-error.ts";
import { FeatureError } from "#kernel/library/kernel-errors.ts";
import type { Oc, TopoDS_Shape } from "#kernel/library/oc.ts";
import type { EvaluationState } from "#kernel/model/evaluation-state.ts";
import { asFailure } from "#kernel/model/failing-as.ts";
import type { KernelContext, NamedShape } from "#kernel/model/kernel-context.ts";
import { handOnMeshOrigin } from "#kernel/model/replace-shape.ts";
import { nameFacesByIdentity } from "#kernel/naming/name-faces.ts";
import { scaleUnequally } from "#kernel/operations/shape-operations.ts";
import { replaceFlatSplines } from "#kernel/operations/solids/flat-sides.ts";

/**
 * Compares exactly, so factors that differ by a rounding error count as unequal.
 */
export const isUniform = ([x, y, z]: Vec3): boolean => x === y && y === z;

/** Null when bodies can be scaled by different factors along the axes. */
export const nonUniformScaleProblem = ({ fullLibrary }: Pick<KernelContext, "fullLibrary">): string | null =>
  fullLibrary.isAvailable
    ? null
    : "Scaling by different factors per axis needs the VovaroVAD OCCT build (8.0.1-ov.3 or newer); scale uniformly instead";

/** The body scaled along the world's axes; its faces keep their names. */
export async function scaledBody(
  context: KernelContext,
  { featureOrder }: Pick<EvaluationState, "featureOrder">,
  featureId: string,
  body: NamedShape,
  centre: Vec3,
  factors: Vec3,
): Promise<NamedShape> {
  let shape: TopoDS_Shape;
  try {
    shape = isUniform(factors)
      ? scaleEqually(context.oc, body.shape, centre, factors[0])
      : await scaleUnequally(context, body.shape, centre, factors);
  } catch (error) {
    throw asFailure(context, "Scale failed", error);
  }
  // The negated test also catches a NaN volume.
  if (!(context.volumeOf(shape) > 0)) throw new FeatureError("Scale failed: the result is not a closed solid");
  const faces = context.describeShape(shape);
  // With an unchanged number of faces, names carry over by position. Otherwise faces are matched
  // by identity, and the step's id supplies names for new ones.
  const names =
    faces.length === body.faces.length
      ? body.faces
      : nameFacesByIdentity(faces, body.faces, featureOrder, () => `${featureId}:new`);
  const scaled = { shape, faces: context.withKeys(faces, names) };
  const result = isUniform(factors) ? scaled : withPlanes(context, scaled);
  handOnMeshOrigin(context, body.shape, result.shape);
  return result;
}

/** Unequal factors make splines of all faces; flat ones are to stay planes, or nothing could be sketched on them. */
function withPlanes(context: KernelContext, scaled: NamedShape): NamedShape {
  try {
    const replaced = replaceFlatSplines(context, scaled.shape);
    // Each origin is the index of the face that a new face came from, so names follow even if the
    // order changed. An index without a face adds nothing, which the count below then notices.
    const names = replaced?.origins.flatMap((origin) => scaled.faces[origin] ?? []);
    if (!replaced || names?.length !== scaled.faces.length) return scaled;
    return { shape: replaced.shape, faces: context.withKeys(context.describeShape(replaced.shape), names) };
  } catch (error) {
    // Planes are an improvement and not a condition, so other errors keep the scaled body with its
    // splines.
    if (endsAttempts(context.oc, error)) throw error;
    return scaled;
  }
}

function scaleEqually(oc: Oc, shape: TopoDS_Shape, centre: Vec3, factor: number): TopoDS_Shape {
  const transformation = new oc.gp_Trsf();
  // The centre stays fixed: with factor 2 about [4, 0, 1], the origin moves to [-4, 0, -1].
  transformation.SetScale(new oc.gp_Pnt(...centre), factor);
  // The flags copy the geometry but not the mesh, so the source shape isn't shared with the
  // result.
  return new oc.BRepBuilderAPI_Transform(shape, transformation, true, false).Shape();
}
