/*
 * Answers the query for the places along an axis where a dragged handle would snap. The request is
 * first reduced to an axis and a list of moving bodies, then buildSnapIndex finds the targets, and
 * these are filtered, sorted, cut to the limit and shaped for the reply. Parameters that can't be
 * used end in an ApiError before the index is built, mostly with a hint or a list of known bodies.
 */
import {
  defRef,
  nonEmptyStringSchema,
  numberSchema,
  objectSchema,
  readScopeSchema,
} from "#foundation/basics/json-schema/schema-pieces.ts";
import { vecLength, vecNormalize, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { isFiniteNumber, isString, isVec3 } from "#foundation/basics/values/value-tests.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { findBody, findFace } from "#foundation/model/evaluation/find-topology.ts";
import { ApiError } from "#interface/agent-api/errors/api-error.ts";
import { resolveOneFace } from "#interface/agent-api/references/resolve-reference.ts";
import type { ApiHandlerContext, ApiParams } from "#interface/agent-api/session/handler-context.ts";
import type { ApiMethod } from "#store/api/api-contribution.ts";
import { roundToStep } from "#view/handles/round-to-step.ts";
import { buildSnapIndex, type DragAxis } from "#view/snapping/snap-index.ts";
import type { SnapTarget } from "#view/snapping/snap-target.ts";

const DEFAULT_LIMIT = 40;

function readDirection(value: unknown): Vec3 | null {
  // Null means that no vector was given, which lets readAxis fall back on the face's normal. A
  // vector shorter than 1e-9 is an error instead, as it has no usable direction. [0, 0, 2] becomes
  // [0, 0, 1].
  if (!isVec3(value)) return null;
  if (vecLength(value) < 1e-9) throw new ApiError("invalidParams", "direction: must not be zero");
  return vecNormalize(value);
}

/** Along a face's normal, or along any line. */
function readAxis(context: ApiHandlerContext, params: ApiParams, evaluation: EvaluationResult): DragAxis {
  const origin = isVec3(params.origin) ? params.origin : null;
  if (params.face === undefined) {
    // Without an origin the direction isn't read at all, so the caller gets the message about the
    // missing pair rather than one about a zero direction.
    const dir = origin && readDirection(params.direction);
    if (origin && dir) return { zero: origin, dir };
    throw new ApiError("invalidParams", "Pass `face`, or `origin` and `direction`", {
      hint: 'face: {bodyId, key} or {bodyId, select: ">X"}; origin/direction: [x, y, z].',
    });
  }
  const features = context.activeFeatures(params);
  const { bodyId, key } = resolveOneFace(params.face, { evaluation, features }, "face");
  const body = findBody(evaluation, bodyId);
  const face = body && findFace(body, key);
  // A direction from the caller wins over the normal. A curved face has no normal to fall back on,
  // so without a direction it is refused below.
  const dir = readDirection(params.direction) ?? face?.normal;
  if (!face || !dir) {
    throw new ApiError(
      "invalidParams",
      "face: a curved face needs a `direction` (a planar face moves along its normal)",
      {
        hint: "Pass direction (e.g. the Move Face vector) with a curved face, or origin and direction for any other axis.",
      },
    );
  }
  // Distances count from the given origin, or else from the face's centroid. `facing` is kept
  // apart from `dir` because the two differ when the caller passes a direction of its own, and it
  // is left out for a curved face.
  return {
    zero: origin ?? face.centroid,
    dir,
    movingFaces: { bodyId, faceKeys: [face.key] },
    ...(face.normal && { facing: face.normal }),
  };
}

function readMovingBodies({ moving }: ApiParams, { bodies }: EvaluationResult): readonly string[] {
  // A missing list counts as empty, and entries that aren't strings are dropped. The first id
  // without a body stops the call, and the error lists the ids that do exist.
  const ids = Array.isArray(moving) ? moving.filter(isString) : [];
  const unknown = ids.find((id) => !findBody({ bodies }, id));
  if (unknown === undefined) return ids;
  throw new ApiError("notFound", `moving: no body "${unknown}"`, { details: { bodies: bodies.map(({ id }) => id) } });
}

/**
 * Spreading `ref` puts its keys beside `value` instead of nesting them. `point` is left out for a
 * target without an anchor, such as the start. Rounding to 1e-6 removes floating-point noise, so
 * 14.9999999997 is reported as 15.
 */
const describeTarget = ({ value, kind, label, ref, anchor }: SnapTarget) => ({
  value: roundToStep(value, 1e-6),
  kind,
  label,
  ...ref,
  ...(anchor && { point: anchor }),
});

async function snapCandidates(context: ApiHandlerContext, params: ApiParams) {
  const evaluation = await context.readEvaluation(params);
  const axis = readAxis(context, params, evaluation);
  const movingBodyIds = readMovingBodies(params, evaluation);
  const { targets } = buildSnapIndex(evaluation.bodies, { ...axis, movingBodyIds });
  const { kinds, near, limit } = params;
  // Without `near` the distances are compared with 0, the place where the drag starts.
  const place = isFiniteNumber(near) ? near : 0;
  // Filtering has to come before the cut, or nearer targets of unwanted kinds would use up the
  // limit. With `near` 14, a target at 15 ranks before one at 0, since 1 is less than 14.
  const candidates = targets
    .filter(({ kind }) => !Array.isArray(kinds) || kinds.includes(kind))
    .toSorted((a, b) => Math.abs(a.value - place) - Math.abs(b.value - place))
    .slice(0, isFiniteNumber(limit) ? limit : DEFAULT_LIMIT)
    .map(describeTarget);
  // The axis is returned as it was resolved, so a caller that named just a face learns from which
  // point and in which direction the values count.
  return { origin: axis.zero, direction: axis.dir, candidates };
}

/**
 * The bounds on `limit` are set in this schema; snapCandidates slices by the number it receives.
 * The same constant serves as the published default and as the handler's fallback, which keeps the
 * two equal.
 */
export const SNAP_METHODS: Readonly<Record<string, ApiMethod>> = {
  "snap.candidates": {
    spec: {
      kind: "query",
      capability: "document.read",
      summary:
        'The values that a dragged handle snaps to along an axis. For a planar `face` along its outward normal (or along `direction`; a curved face needs one): the distances that make it flush with a parallel face ("Flush with face", "Against face"), or reach where a round meets its neighbours ("To fillet edge"), a perpendicular edge, a vertex, a circle\'s centre or an edge\'s midpoint. Or along any `origin` and `direction`. Bodies in `moving` are no targets; each of their parallel faces and extremes can go flush. Sorted by distance from `near` (default 0).',
      params: objectSchema({
        face: defRef("FaceInput"),
        origin: defRef("Vec3"),
        direction: defRef("Vec3"),
        moving: { type: "array", items: nonEmptyStringSchema, maxItems: 64 },
        kinds: {
          type: "array",
          items: { enum: ["face", "fillet", "edge", "vertex", "centre", "midpoint", "start"] },
        },
        near: { ...numberSchema, description: "Sort by closeness to this value (mm)." },
        limit: { type: "integer", minimum: 1, maximum: 200, default: DEFAULT_LIMIT },
        scope: readScopeSchema,
      }),
      result: "{origin, direction, candidates: [{value, kind, label, bodyId?, faceKey?, edgeKey?, point?}]}",
    },
    handler: snapCandidates,
  },
};
