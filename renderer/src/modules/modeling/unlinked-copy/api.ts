/*
 * Adds the agent API command that copies a body without a link to its history. The handler looks
 * the body up in the evaluation, fills the loose parameters up to a full motion, has the moved
 * geometry written into an import step, and hands the feature list with that step at its end back
 * to the surrounding write. An unknown body is refused before the kernel is asked for anything.
 */
import {
  defRef,
  expectedRevisionSchema,
  nonEmptyStringSchema,
  numberSchema,
  objectSchema,
} from "#foundation/basics/json-schema/schema-pieces.ts";
import { vecMidpoint } from "#foundation/basics/math/vec3.ts";
import { errorText } from "#foundation/basics/text/error-text.ts";
import { numberOr } from "#foundation/basics/values/number-or.ts";
import { isString, isVec3 } from "#foundation/basics/values/value-tests.ts";
import { featureBodyId } from "#foundation/model/document/project-document.ts";
import { findBody } from "#foundation/model/evaluation/find-topology.ts";
import { ApiError } from "#interface/agent-api/errors/api-error.ts";
import type { ApiHandlerContext, ApiParams } from "#interface/agent-api/session/handler-context.ts";
import type { ApiMethod } from "#store/api/api-contribution.ts";
import { activeFeatures } from "#store/document/evaluation/active-features.ts";
import { nextFeatureName } from "#store/document/feature-ids.ts";

import { UNLINKED_COPY, writeUnlinkedCopy } from "./write-unlinked-copy.ts";

const copyUnlinked = (context: ApiHandlerContext, params: ApiParams, method: string) =>
  context.write(method, async (features, evaluation) => {
    const bodyId = String(params.bodyId);
    const body = findBody(evaluation, bodyId);
    if (!body) throw new ApiError("notFound", `No body "${bodyId}"`, { hint: "bodies.list lists the bodies." });
    // Shifts and turns that are left out count as 0, so a call with `bodyId` alone copies in
    // place. The pivot falls back to the middle of the body's box: for a box from [0, 0, 0] to
    // [20, 10, 4] it is [10, 5, 2].
    const motion = {
      bodyId,
      dx: numberOr(params.dx, 0),
      dy: numberOr(params.dy, 0),
      dz: numberOr(params.dz, 0),
      rx: numberOr(params.rx, 0),
      ry: numberOr(params.ry, 0),
      rz: numberOr(params.rz, 0),
      pivot: isVec3(params.pivot) ? params.pivot : vecMidpoint(body.min, body.max),
    };
    // The geometry is taken from the active features, with the rollback position taken into
    // account, whereas a default name is chosen against the full list.
    const step = await writeUnlinkedCopy(
      context.kernel,
      activeFeatures(features, context.state().rollbackBefore),
      motion,
      {
        id: context.allocateFeatureId("importStep"),
        name: isString(params.name) ? params.name : nextFeatureName(UNLINKED_COPY, features),
        sourceName: body.name,
      },
    ).catch((error: unknown) => {
      // This also takes in the error that `writeUnlinkedCopy` throws for an empty export. No step
      // has been added at this point.
      throw new ApiError("featureFailed", `The unlinked copy failed: ${errorText(error)}`);
    });
    const copyId = featureBodyId(step.id);
    // The features are returned as a new array, and the given one is not changed. The copy becomes
    // the selection.
    return {
      features: [...features, step],
      touched: [step.id],
      selection: [{ kind: "body", bodyId: copyId }],
      result: { featureId: step.id, bodyId: copyId },
    };
  });

/**
 * Only `bodyId` is required. The schema holds no defaults for the rest: they are in the handler
 * and described in the summary, so a change has to be made in both.
 */
export const UNLINKED_COPY_METHODS: Readonly<Record<string, ApiMethod>> = {
  "body.copyUnlinked": {
    spec: {
      kind: "command",
      capability: "document.write",
      transactional: true,
      summary:
        "An unlinked copy of a body (Redov3E Move/Rotate copy with Link off): moved by dx/dy/dz and turned rx/ry/rz degrees about world X, Y, Z through `pivot` (default its box centre), kept as its exact geometry in an `importStep` step, so later edits of the original's earlier steps do not change it. Result: the new step and body.",
      params: objectSchema(
        {
          bodyId: nonEmptyStringSchema,
          dx: numberSchema,
          dy: numberSchema,
          dz: numberSchema,
          rx: numberSchema,
          ry: numberSchema,
          rz: numberSchema,
          pivot: defRef("Vec3"),
          name: nonEmptyStringSchema,
          expectedRevision: expectedRevisionSchema,
        },
        ["bodyId"],
      ),
      result: "{featureId, bodyId, revision, committed}",
    },
    handler: copyUnlinked,
  },
};
