/*
 * Builds the feature record of a generator from an API request without changing the document. The
 * request is read into a plane, a centre and a target body, which together with the kind's default
 * parameters form a draft. The given parameters then have their expressions resolved and are laid
 * over the feature made from that draft, and the outcome is validated. Input that names no usable
 * place is refused with an ApiError, while a missing or unknown option takes a default.
 */
import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { isFiniteNumber, isRecord, isString, isVec3 } from "#foundation/basics/values/value-tests.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { BODY_OPERATIONS } from "#foundation/model/feature-kinds/body-operation.ts";
import { constructionRefOf } from "#foundation/model/references/construction-refs.ts";
import { isPlanarFaceRef } from "#foundation/model/references/face-and-edge-refs.ts";
import type { PlaneRef } from "#foundation/model/references/plane-refs.ts";
import { planePointNormal } from "#foundation/model/references/resolve-plane.ts";
import { ApiError } from "#interface/agent-api/errors/api-error.ts";
import { withParams } from "#interface/agent-api/features/feature-params.ts";
import { resolveParamExpressions } from "#interface/agent-api/features/param-expressions.ts";
import { validateStored } from "#interface/agent-api/features/validate-stored.ts";
import { resolveOneFace } from "#interface/agent-api/references/resolve-reference.ts";
import type { ApiHandlerContext, ApiParams } from "#interface/agent-api/session/handler-context.ts";
import { parameterValues } from "#store/document/parameter-values.ts";
import { bodyBeneath } from "#store/tools/draft-on-plane.ts";

import { generatorFeature, type GeneratorDraft } from "../generator/draft.ts";
import type { PartParams } from "../generator/part-kind.ts";
import { PART_KINDS, type PlacedKind } from "../generator/part-kinds.ts";

import { newIdentity } from "./add-step.ts";

interface Model {
  readonly features: readonly FeatureRecord[];
  readonly evaluation: EvaluationResult;
}

/**
 * A bare string is shorthand for an object: "XZ" becomes `{ plane: "XZ" }`, whose kind defaults to
 * "plane" and whose offset becomes 0. No value at all means "XY".
 */
function parsePlane(value: unknown = "XY", model: Model): PlaneRef {
  const { kind = "plane", plane: name, offset, face, featureId } = isRecord(value) ? value : { plane: value };
  if (kind === "face") {
    const ref = resolveOneFace(face, model, "plane.face");
    if (isPlanarFaceRef(ref)) return { kind, face: ref };
    throw new ApiError("invalidParams", "plane.face: expected a planar face");
  }
  if (kind === "construction" && isString(featureId)) {
    const ref = constructionRefOf(model.evaluation, featureId);
    // Construction references come in more than one shape; one without a `frame` is refused just
    // like an unknown id.
    if (ref && "frame" in ref) return ref;
    throw new ApiError("notFound", `No construction plane "${featureId}"`, { hint: "datums.list lists them." });
  }
  if (kind !== "plane") throw new ApiError("invalidParams", 'plane.kind: expected "plane", "face" or "construction"');
  if (name === "XY" || name === "XZ" || name === "YZ")
    return { kind, plane: name, offset: isFiniteNumber(offset) ? offset : 0 };
  throw new ApiError("invalidParams", 'plane: expected an object or "XY"/"XZ"/"YZ"');
}

/**
 * Only an absent centre is filled in, from the plane's own point, or the origin if the plane
 * cannot be resolved. A malformed one is an error.
 */
function parseCenter(value: unknown, plane: PlaneRef, { evaluation }: Model): Vec3 {
  if (isVec3(value)) return value;
  if (value !== undefined) throw new ApiError("invalidParams", "center: expected [x, y, z]");
  return planePointNormal(plane, evaluation)?.point ?? [0, 0, 0];
}

/** The step that the tool would make at the place that the request names. */
export function buildGeneratorFeature(
  context: ApiHandlerContext,
  kind: PlacedKind,
  request: ApiParams,
  given: PartParams,
  model: Model,
): FeatureRecord {
  const { features, evaluation } = model;
  const plane = parsePlane(request.plane, model);
  const place = { plane, center: parseCenter(request.center, plane, model) };
  // An explicit target wins over the body beneath the place. A pocket is checked before the
  // fallback below, so it never cuts into a body that was merely the last in the list.
  const named = isString(request.targetBodyId) ? request.targetBodyId : bodyBeneath(place);
  if (kind === "partPocket" && named === undefined) {
    throw new ApiError("invalidParams", "A pocket needs a face plane or a targetBodyId");
  }
  // With no bodies at all this stays undefined, and the draft then leaves the key out.
  const targetBodyId = named ?? evaluation.bodies.at(-1)?.id;
  const { defaults, namePrefix } = PART_KINDS[kind];
  // `params` starts with the defaults alone; what the request gave is added at the end.
  const draft: GeneratorDraft = {
    kind,
    ...place,
    rotation: isFiniteNumber(request.rotation) ? request.rotation : 0,
    flip: request.flip === true,
    operation: BODY_OPERATIONS.find((each) => each === request.operation) ?? "new",
    ...(targetBodyId !== undefined && { targetBodyId }),
    params: defaults,
  };
  // The name is made from the values as given, before their expressions are resolved.
  const identity = newIdentity(context, request, features, kind, namePrefix({ ...defaults, ...given }));
  const params = resolveParamExpressions(kind, given, {
    features,
    paramValues: parameterValues(context.state().parameters),
  });
  return validateStored(withParams(generatorFeature(draft, identity), params));
}
