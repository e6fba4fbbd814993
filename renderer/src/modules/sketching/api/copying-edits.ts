/*
 * Answers calls that mirror, pattern or offset sketch items, or change an existing pattern. A
 * method reads its untyped params, lets an operation from sketch-edit build the edit, and returns
 * that edit with a `result` for the caller. Ids of created entities come from comparing the sketch
 * passed in with the edited one. Bad input ends in an `ApiError` whose message or hint tells what
 * to give instead.
 */
import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import { numberOr } from "#foundation/basics/values/number-or.ts";
import { isFiniteNumber, isString } from "#foundation/basics/values/value-tests.ts";
import { isCurveEntity } from "#foundation/model/sketch/entities.ts";
import { ORIGIN_POINT_ID, pointOf, type Sketch } from "#foundation/model/sketch/sketch.ts";
import { sketchCurveChain } from "#foundation/sketch-edit/chain.ts";
import { circularSketchPattern } from "#foundation/sketch-edit/copy/circular-pattern.ts";
import { editSketchPattern } from "#foundation/sketch-edit/copy/edit-pattern.ts";
import { linearSketchPattern, type CountedDirection } from "#foundation/sketch-edit/copy/linear-pattern.ts";
import { mirrorSketchItems } from "#foundation/sketch-edit/copy/mirror.ts";
import { offsetSketchCurves, type OffsetRequest } from "#foundation/sketch-edit/offset/offset-curves.ts";
import { offsetOutsideSign } from "#foundation/sketch-edit/offset/outside-sign.ts";
import type { PlacedPoint, SketchEdit } from "#foundation/sketch-edit/sketch-edit.ts";
import { sketchIndex } from "#foundation/sketch-edit/sketch-index.ts";
import { ApiError } from "#interface/agent-api/errors/api-error.ts";
import { readVec2Param } from "#interface/agent-api/references/vec2-param.ts";
import type { ApiParams } from "#interface/agent-api/session/handler-context.ts";

import { readIdListParam, readPositiveParam } from "./param-readers.ts";
import { accepted, newEntityIds, type SketchEditMethod } from "./sketch-edit-method.ts";
import { requireSketchItems } from "./sketch-items.ts";

/** The operations pass over ids that they don't know; a client would take such an answer for success. */
function copied(sketch: Sketch, ids: readonly string[], edit: SketchEdit | undefined, problem: string): SketchEdit {
  // Both checks are needed: without an edit the caller gets `problem`, while an edit built from
  // just some of the ids must still pass the check of the whole list.
  if (!edit) throw new ApiError("invalidParams", problem);
  requireSketchItems(sketch, ids);
  return edit;
}

export const mirror: SketchEditMethod = (sketch, params) => {
  const ids = readIdListParam(params.ids, "ids");
  const problem = "Nothing to mirror: give curve/point ids and a line id as axis";
  const edit = copied(sketch, ids, mirrorSketchItems(sketch, ids, String(params.axis)), problem);
  return { ...edit, result: { createdIds: newEntityIds(sketch, edit.sketch) } };
};

export const pattern: SketchEditMethod = (sketch, params) => {
  const ids = readIdListParam(params.ids, "ids");
  const edit = params.mode === "circular" ? circularPattern(sketch, ids, params) : linearPattern(sketch, ids, params);
  // The new pattern is taken to be the last in the list, so this relies on the operations
  // appending it.
  const patternId = edit.sketch.patterns?.at(-1)?.id ?? null;
  return { ...edit, result: { patternId, createdIds: newEntityIds(sketch, edit.sketch) } };
};

const NOTHING_TO_PATTERN = "Nothing to pattern: give curve or point ids";

/**
 * A missing angle means a full turn of 360. A missing count goes on as 0 and is left to the
 * pattern operation to judge.
 */
function circularPattern(sketch: Sketch, ids: readonly string[], params: ApiParams): SketchEdit {
  const edit = circularSketchPattern(
    sketch,
    ids,
    numberOr(params.count, 0),
    patternCentre(sketch, params),
    numberOr(params.angle, 360),
  );
  return copied(sketch, ids, edit, NOTHING_TO_PATTERN);
}

/**
 * A `centerPointId` wins over `center`, and without either the centre is the origin. So [0, 0] is
 * tied to the origin point, whereas [5, 0] is passed as a bare position with no point id.
 */
function patternCentre(sketch: Sketch, { center, centerPointId }: ApiParams): PlacedPoint {
  if (!isString(centerPointId)) {
    const pos = center === undefined ? ([0, 0] as const) : readVec2Param(center, "center");
    // A free point there could be dragged off the origin by a later dimension.
    return { pos, ...(pos[0] === 0 && pos[1] === 0 && { pointId: ORIGIN_POINT_ID }) };
  }
  const pos = pointOf(sketchIndex(sketch).entities, centerPointId);
  if (pos) return { pos, pointId: centerPointId };
  throw new ApiError("notFound", `No point "${centerPointId}" in this sketch`, {
    hint: 'sketches.list returns the ids of points; "origin" is the sketch origin.',
  });
}

/**
 * Without `count2` the pattern has one direction, and `spacing2` and `direction2` are not even
 * read. With it, `spacing2` becomes compulsory, and the message grows because the second direction
 * brings further reasons for having no edit.
 */
function linearPattern(sketch: Sketch, ids: readonly string[], params: ApiParams): SketchEdit {
  const { count, count2, direction, direction2 } = params;
  const spacing = readPositiveParam(params.spacing, "spacing", 'Copies around a center need "mode": "circular".');
  const first = countedDirection(count, direction, "direction", [1, 0], spacing);
  if (count2 === undefined) return copied(sketch, ids, linearSketchPattern(sketch, ids, first), NOTHING_TO_PATTERN);
  const spacing2 = readPositiveParam(params.spacing2, "spacing2");
  const second = countedDirection(count2, direction2, "direction2", [0, 1], spacing2);
  const problem = `${NOTHING_TO_PATTERN} and two different directions (at most 400 instances)`;
  return copied(sketch, ids, linearSketchPattern(sketch, ids, first, second), problem);
}

/**
 * Directions default to the axis in `usual`. The tests for an axis are exact: [2, 0] is held
 * horizontal and [0, 5] vertical, but [3, 4] gets neither flag.
 */
const countedDirection = (
  count: unknown,
  direction: unknown,
  name: string,
  usual: Vec2,
  spacing: number,
): CountedDirection => {
  const along = direction === undefined ? usual : readVec2Param(direction, name);
  /** A free direction turns when a later dimension moves the source, and the copies leave their row. */
  const held = along[1] === 0 ? { horizontal: true } : along[0] === 0 ? { vertical: true } : {};
  return { count: numberOr(count, 0), direction: along, spacing, ...held };
};

export const editPattern: SketchEditMethod = (sketch, { count, count2, angle, patternId }) => {
  // Values that aren't finite numbers leave no key behind, rather than a key holding undefined,
  // because the next check counts keys. A lone count of "5" as text is therefore answered like an
  // empty call.
  const changes = {
    ...(isFiniteNumber(count) && { count }),
    ...(isFiniteNumber(count2) && { count2 }),
    ...(isFiniteNumber(angle) && { angle }),
  };
  if (Object.keys(changes).length === 0) throw new ApiError("invalidParams", "Give count, count2 or angle");
  const before = sketch.patterns?.find(({ id }) => id === patternId);
  if (!before) {
    throw new ApiError("notFound", `No pattern "${String(patternId)}" in this sketch`, {
      hint: "sketches.list lists each sketch's patterns (id, kind, count, sources).",
    });
  }
  // Refuses the whole call, even if it also holds a valid count, so that the caller doesn't
  // believe the angle was applied.
  if (before.kind === "linear" && changes.angle !== undefined) {
    throw new ApiError("invalidParams", "This pattern has no angle.");
  }
  const edit = accepted(editSketchPattern(sketch, before.id, changes));
  // Looked up again in the edited sketch, since `before` still describes the old pattern; null if
  // the edit removed it.
  const after = edit.sketch.patterns?.find(({ id }) => id === before.id) ?? null;
  return { ...edit, result: { patternId: before.id, pattern: after } };
};

/**
 * The distance given must be positive, and the side becomes its sign: 2 with a sign of -1 is
 * requested as -2. Requests for the whole list are gathered first and make one edit, so a fold
 * refuses the call as a whole.
 */
export const offset: SketchEditMethod = (sketch, params) => {
  const ids = readIdListParam(params.ids, "ids");
  const distance = readPositiveParam(params.distance, "distance");
  const single = params.single === true;
  const { entities } = sketchIndex(sketch);
  const requests: OffsetRequest[] = [];
  /** Curves with the side on which they have been offset: several ids may name one chain. */
  const done = new Set<string>();
  for (const curveId of ids) {
    const curve = entities.get(curveId);
    // An id that names nothing is refused here too, which is why this method does without
    // `copied`.
    if (!isCurveEntity(curve) || curve.kind === "text") {
      throw new ApiError("invalidParams", `"${curveId}" is no curve that can be offset`);
    }
    const sign = offsetSign(sketch, curveId, single, params.side);
    if (done.has(`${curveId} ${sign}`)) continue;
    requests.push({ curveId, distance: sign * distance, single });
    // Signs are relative to a curve's own direction, so a reversed member is noted with the
    // opposite one. If a is offset with 1 and its chain holds b reversed, "a 1" and "b -1" are
    // noted. A later b with -1 is the same offset and is skipped; with 1 it is on the other side
    // and gets its own request.
    const chain = single ? [{ id: curveId, reversed: false }] : sketchCurveChain(sketch, curveId);
    for (const { id, reversed } of chain) done.add(`${id} ${reversed ? -sign : sign}`);
  }
  const edit = offsetSketchCurves(sketch, requests);
  if (!edit) {
    const problem = "The offset folds over a curve (the distance exceeds a radius of curvature on that side)";
    throw new ApiError("invalidParams", problem, { hint: "Use a smaller distance or the other side." });
  }
  return { ...edit, result: { createdIds: newEntityIds(sketch, edit.sketch) } };
};

/** Positive to the left of the curve. */
function offsetSign(sketch: Sketch, curveId: string, single: boolean, side: unknown): number {
  const isInside = side === "inside";
  const outside = side === "left" || side === "right" ? 0 : offsetOutsideSign(sketch, curveId, single);
  if (outside !== 0) return isInside ? -outside : outside;
  return isInside || side === "right" ? -1 : 1;
}
