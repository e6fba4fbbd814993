/*
 * Holds what the API methods for exploded views share: a wrapper that translates errors, the
 * lookup of a view by name, the guard before edits, and the building of the model that a request
 * is about. A request's pose and evaluation are first turned into a transform context, from which
 * the scene and the base transforms follow.
 */
import { isRecord } from "#foundation/basics/values/value-tests.ts";
import type { BodyTransformContext, BodyTransforms } from "#foundation/model/body-transforms/body-transforms.ts";
import { phaseCount, type ExplodeView } from "#foundation/model/explode/explode-view.ts";
import { explodeSceneFor, type ExplodeScene } from "#foundation/model/explode/scene/explode-scene.ts";
import { ApiError } from "#interface/agent-api/errors/api-error.ts";
import { refusedEditError } from "#interface/agent-api/errors/error-makers.ts";
import { requireDofs } from "#interface/agent-api/references/require-dofs.ts";
import { poseRequest } from "#interface/agent-api/references/transform-request.ts";
import type { ApiHandler, ApiHandlerContext, ApiParams } from "#interface/agent-api/session/handler-context.ts";
import type { ApiMethod, ApiMethodSpec } from "#store/api/api-contribution.ts";
import { transformContextOf } from "#store/assembly/transform-context-of.ts";

import { currentExplodeViews } from "../edits/commit-views.ts";
import { findExplodeView } from "../edits/view-edits.ts";
import { poseTransformsFor } from "../evaluation/pose-transforms.ts";
import { ExplodeEditError } from "../explode-errors.ts";
import { VideoEncodeError, VideoPlanError } from "../video/video-errors.ts";

/** What an agent is told of a failure. */
function explodeApiError(error: unknown): unknown {
  // An encoding failure is reported as unsupported, without the hint about views, which would not
  // help there.
  if (error instanceof VideoEncodeError) return new ApiError("unsupported", error.message);
  // Errors of other kinds, an ApiError among them, pass through unchanged.
  if (!(error instanceof ExplodeEditError || error instanceof VideoPlanError)) return error;
  const hint = "explode.views.list returns the views and the units their steps can name.";
  return refusedEditError(error, hint);
}

export const explodeMethod = (spec: ApiMethodSpec, handler: ApiHandler): ApiMethod => ({
  spec,
  async handler(context: ApiHandlerContext, params, name) {
    try {
      // The await matters: a promise returned bare would reject outside this try, and its error
      // would go out untranslated.
      return await handler(context, params, name);
    } catch (error) {
      throw explodeApiError(error);
    }
  },
});

export const namedExplodeView = ({ view }: ApiParams): ExplodeView =>
  findExplodeView(currentExplodeViews(), String(view));

export const withPhases = (view: ExplodeView) => ({ ...view, phases: phaseCount(view) });

/**
 * Call it before changing anything: it refuses an edit while a transaction is open or when writing
 * is not allowed.
 */
export function guardExplodeEdit(context: ApiHandlerContext, name: string): void {
  context.ensureNoTx(
    name,
    "Commit or cancel the transaction first; an exploded-view edit is one undo step on its own.",
  );
  context.ensureWritable();
}

/** A model, and where its bodies stand before they explode. */
export interface ExplodedModel {
  readonly context: BodyTransformContext;
  readonly scene: ExplodeScene;
  readonly base: BodyTransforms | null;
}

/** The model that the request is about. */
export async function requestedContext(api: ApiHandlerContext, params: ApiParams): Promise<BodyTransformContext> {
  // The pose is checked against the assembly before the evaluation is read, so a bad one fails
  // early.
  if (isRecord(params.pose)) requireDofs(params.pose, api.state().assemblyDocument.assembly);
  const evaluation = await api.readEvaluation(params);
  // The features and evaluation come after the spread, so those of the request replace the ones in
  // the live state.
  return transformContextOf({ ...api.state(), features: api.readFeatures(params), evaluation });
}

/** In the pose that the request gives. */
export async function requestedModel(api: ApiHandlerContext, params: ApiParams): Promise<ExplodedModel> {
  const context = await requestedContext(api, params);
  // Without a pose record the values are undefined, and poseTransformsFor settles the base from
  // the context.
  const pose = poseTransformsFor(isRecord(params.pose) ? poseRequest(params.pose).values : undefined, context);
  if ("problem" in pose) throw new ApiError("invalidParams", pose.problem);
  // The scene is built on the same base that is returned, so the two cannot disagree about where
  // the bodies start.
  return { context, scene: explodeSceneFor(context, pose.base), base: pose.base };
}
