/*
 * Works out which bodies a request moves by pose, motion or explode. The parameters become one
 * transform request, a provider answers it with a matrix per body, and matrices that move nothing
 * are dropped. The caller gets the remaining matrices along with an echo of what was asked for;
 * both are null when the request asks for no transform.
 */
import { isRecord } from "#foundation/basics/values/value-tests.ts";
import {
  hasBodyTransformSource,
  provideBodyTransforms,
  type BodyTransformRequest,
} from "#foundation/model/body-transforms/body-transforms.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { ApiError } from "#interface/agent-api/errors/api-error.ts";
import { explodeRequest, poseRequest } from "#interface/agent-api/references/transform-request.ts";
import type { ApiHandlerContext, ApiParams } from "#interface/agent-api/session/handler-context.ts";
import { transformContextOf } from "#store/assembly/transform-context-of.ts";
import type { BodyTransforms } from "#view/scene/scene-inputs.ts";

/** How bodies stand elsewhere than where they were modelled, with what was asked for. */
export interface PosedBodies {
  readonly transforms: BodyTransforms | null;
  readonly posed: {
    readonly kind: BodyTransformRequest["kind"];
    readonly movedBodies: number;
    readonly pose?: unknown;
    readonly motion?: unknown;
    readonly explode?: unknown;
  } | null;
}

/** Where the parameters `pose`, `motion` and `explode` put the bodies. */
export function posedBodies(context: ApiHandlerContext, params: ApiParams, evaluation: EvaluationResult): PosedBodies {
  const request = transformRequest(params);
  if (!request) return { transforms: null, posed: null };
  const { kind } = request;
  // Checked before asking, so that a kind without a provider gives an "unsupported" error that
  // names the module it needs.
  if (!hasBodyTransformSource(kind)) {
    throw new ApiError("unsupported", `This build cannot draw ${kind} (no ${kind} provider)`, {
      hint: "Posing needs the assembly module, motion the motion module, explode the explode module.",
    });
  }
  // The features and evaluation of this request replace those in the state, so the transforms fit
  // the bodies that the caller draws.
  const document = { ...context.state(), features: context.readFeatures(params), evaluation };
  const answer = provideBodyTransforms(request, transformContextOf(document));
  if ("problem" in answer) throw new ApiError("invalidParams", answer.problem);
  // A body whose matrix is the identity is not counted as moved. If 5 bodies are answered and 3
  // stay put, movedBodies is 2; if all stay put, transforms is null.
  const moved = [...answer.transforms].filter(([, matrix]) => !isIdentity(matrix));
  const { pose, motion, explode } = params;
  return {
    transforms: moved.length > 0 ? new Map(moved.map(([id, matrix]) => [id, Float32Array.from(matrix)])) : null,
    posed: {
      kind,
      movedBodies: moved.length,
      ...(isRecord(pose) && { pose }),
      ...(isRecord(motion) && { motion }),
      ...(isRecord(explode) && { explode }),
    },
  };
}

/**
 * Entries 0, 5, 10 and 15 are the diagonal of the 4×4 matrix and must be 1, the others 0. Values
 * are rounded to single precision first, as they are stored that way: 1 + 1e-9 counts as 1.
 */
const isIdentity = (matrix: readonly number[]): boolean =>
  matrix.every((value, at) => Math.fround(value) === (at % 5 === 0 ? 1 : 0));

/**
 * Motion excludes both others and is tested first. Explode takes the pose along with it, so the
 * pose is used alone only when there is no explode.
 */
function transformRequest({ pose, motion, explode }: ApiParams): BodyTransformRequest | null {
  if (isRecord(motion)) {
    if (isRecord(pose)) {
      throw new ApiError("invalidParams", "Give either pose or motion, not both", {
        hint: "A motion study sets the DOF values itself; pose sets them directly.",
      });
    }
    if (isRecord(explode)) {
      throw new ApiError("invalidParams", "explode combines with pose, not with motion", {
        hint: "motion.evaluate returns the study’s DOF values at t: pass them as pose.",
      });
    }
    return { kind: "motion", studyId: String(motion.study), t: Number(motion.t) };
  }
  if (isRecord(explode)) return explodeRequest(explode, pose);
  return isRecord(pose) ? poseRequest(pose) : null;
}
