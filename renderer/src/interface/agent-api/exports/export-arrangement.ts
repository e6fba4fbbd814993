/*
 * Works out how an export places its bodies: as fixed transforms, as an animation, or not at all.
 * The parameters are first made into one request, which is then computed against the evaluated
 * document. What goes wrong in that computation reaches the client as "invalidParams".
 */
import { errorText } from "#foundation/basics/text/error-text.ts";
import { isFiniteNumber, isRecord, isString } from "#foundation/basics/values/value-tests.ts";
import { buildExportAnimation, type AnimationRequest } from "#foundation/formats/gltf/build-export-animation.ts";
import type { MeshExportRequest } from "#foundation/formats/mesh-files/export-request.ts";
import { requireBodyTransforms } from "#foundation/model/body-transforms/body-transforms.ts";
import { transformContextOf } from "#store/assembly/transform-context-of.ts";

import { ApiError } from "../errors/api-error.ts";
import { requireDofs } from "../references/require-dofs.ts";
import { explodeRequest, poseRequest } from "../references/transform-request.ts";
import type { ApiHandlerContext, ApiParams } from "../session/handler-context.ts";

/** Where the parameters `explode`, `pose` and `animation` put the bodies. */
export async function exportArrangement(
  context: ApiHandlerContext,
  params: ApiParams,
): Promise<Pick<MeshExportRequest, "transforms" | "animation">> {
  const { explode, pose, animation } = params;
  // `animation` goes before `explode`, and `explode` before `pose`. A pose is passed along with an
  // explosion, but has no part in an animation.
  const request = isRecord(animation)
    ? animationRequest(animation)
    : isRecord(explode)
      ? explodeRequest(explode, pose)
      : isRecord(pose) && poseRequest(pose);
  // An export without an arrangement ends here, before the evaluation is read.
  if (!request) return {};
  if (isRecord(pose)) requireDofs(pose, context.state().assemblyDocument.assembly);
  const evaluation = await context.readEvaluation(params);
  // The features and the evaluation that `params` select take the place of those in the state, so
  // that both belong together.
  const document = { ...context.state(), features: context.readFeatures(params), evaluation };
  const scene = transformContextOf(document);
  try {
    // Transform requests have a `kind` and animation requests have none, which tells the two
    // apart.
    return "kind" in request
      ? { transforms: requireBodyTransforms(request, scene) }
      : { animation: buildExportAnimation(request, scene) };
  } catch (error) {
    throw new ApiError("invalidParams", errorText(error), {
      hint: "explode.views.list and motion.studies.list name the views and studies.",
    });
  }
}

/**
 * Exactly one of `explode` and `study` must be a string; both or neither is refused. `start` goes
 * with a study and `content` with a view, and values of the wrong sort are left out: { study:
 * "Open", fps: 30, content: "collapse" } becomes { fps: 30, study: "Open" }.
 */
function animationRequest({ explode, study, content, fps, seconds, start }: ApiParams): AnimationRequest {
  const timing = { ...(isFiniteNumber(fps) && { fps }), ...(isFiniteNumber(seconds) && { seconds }) };
  if (isString(study) && !isString(explode)) return { ...timing, study, ...(isFiniteNumber(start) && { start }) };
  if (isString(explode) && !isString(study)) {
    return { ...timing, explode, ...((content === "collapse" || content === "explodeCollapse") && { content }) };
  }
  throw new ApiError("invalidParams", "animation needs either explode (a view) or study");
}
