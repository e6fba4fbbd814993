/*
 * Runs the stored checks through the API handler and shows on the picture where they failed. The
 * answer is read as untyped data: failing results are picked by status, and their locations go to
 * CheckPlaces, which tints faces and bodies in the shared marks and gathers edges, segments and
 * points for one marker. The caller gets that marker back with a short report, while the tints
 * reach the picture through the marks passed in.
 */
import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { fieldsOf, recordsIn } from "#foundation/basics/values/fields-of.ts";
import { numberOr } from "#foundation/basics/values/number-or.ts";
import { isFiniteNumber, isRecord, isString, isVec3 } from "#foundation/basics/values/value-tests.ts";
import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";
import type { RenderMarker } from "#foundation/viewing/raster/software-render-input.ts";
import { ApiError } from "#interface/agent-api/errors/api-error.ts";
import type { ApiHandlerContext, ApiParams } from "#interface/agent-api/session/handler-context.ts";
import { getApiHandler } from "#store/api/api-registry.ts";

import { findFaceIndex, type SceneMarks } from "./body-marks.ts";
import { isSegment, LISTED_LIMIT } from "./print-findings.ts";
import { FAILED_CHECK } from "./tint-colours.ts";

/**
 * Stronger than the tint of a whole body, so that a single failed face stands out more.
 */
const FACE_TINT = { color: FAILED_CHECK, amount: 0.7 };
const BODY_TINT = { color: FAILED_CHECK, amount: 0.3 };

/**
 * Copies chosen fields only, so locations and other details stay out of the report. Value and unit
 * appear just when they have the right type.
 */
const listedCheck = ({ id, name, status, value, unit, message }: Readonly<Record<string, unknown>>) => ({
  id,
  name,
  status,
  ...(isFiniteNumber(value) && { value }),
  ...(isString(unit) && { unit }),
  message: isString(message) ? message : "",
});

/** Runs the stored checks, and marks where the failed ones point. */
export async function markFailedChecks(
  context: ApiHandlerContext,
  { scope }: ApiParams,
  drawn: readonly ResultBody[],
  marks: SceneMarks,
) {
  // Looked up at the time of the call, since the handler is registered by name and may be absent.
  const run = getApiHandler("checks.run");
  if (!run) throw new ApiError("unsupported", "Checks are not available");
  // The scope is passed on only if it is text; any other value is dropped, and the checks run
  // without one.
  const answer = await run(context, isString(scope) ? { scope } : {}, "checks.run");
  const report = fieldsOf(answer);
  const results = recordsIn(report.results);
  // What could not be evaluated has not passed either.
  const failing = results.filter(({ status }) => ["fail", "error", "unsupported"].includes(String(status)));

  const places = new CheckPlaces(drawn, marks);
  // Takes the places of all failing checks, including those beyond the limit of the list in the
  // report.
  for (const location of failing.flatMap(({ locations }) => recordsIn(locations))) places.add(location);
  // Without a summary just the total is known, and the other counts come out as 0.
  const summary = isRecord(report.summary) ? report.summary : { total: results.length };
  // The markers are read here, after the last `add`, so that they hold every place.
  return {
    markers: places.markers(),
    checks: {
      total: numberOr(summary.total, 0),
      passed: numberOr(summary.passed, 0),
      failed: numberOr(summary.failed, 0),
      errors: numberOr(summary.errors, 0),
      listed: failing.slice(0, LISTED_LIMIT).map(listedCheck),
    },
  };
}

/** Faces and bodies are coloured; what has no surface gets a marker. */
class CheckPlaces {
  /**
   * Keyed by unknown, so ids from the answer can be looked up untested. A body that isn't drawn is
   * not found, and its places are skipped.
   */
  readonly #drawn: ReadonlyMap<unknown, ResultBody>;
  readonly #marks: SceneMarks;
  readonly #lines: Float32Array[] = [];
  readonly #segments: (readonly [Vec3, Vec3])[] = [];
  readonly #points: Vec3[] = [];

  constructor(drawn: readonly ResultBody[], marks: SceneMarks) {
    this.#drawn = new Map(drawn.map((body) => [body.id, body]));
    this.#marks = marks;
  }

  add({ bodyIds, faces, edges, segment, point }: Readonly<Record<string, unknown>>): void {
    const [itsFaces, itsEdges] = [recordsIn(faces), recordsIn(edges)];
    for (const { bodyId, faceKey } of itsFaces) {
      const body = this.#drawn.get(bodyId);
      const face = body ? findFaceIndex(body, String(faceKey)) : -1;
      // By way of findFaceIndex a former key still finds its face; an unknown one is passed over
      // without an error.
      if (body && face !== -1) this.#marks.tintFace(body.id, face, FACE_TINT);
    }
    for (const { bodyId, edgeKey } of itsEdges) {
      const edge = this.#drawn.get(bodyId)?.edges.find(({ key }) => key === edgeKey);
      if (edge) this.#lines.push(edge.segments);
    }
    // The whole body is tinted only where the location names no face and no edge. If it names some
    // that can't be found, the body stays untinted.
    if (itsFaces.length === 0 && itsEdges.length === 0 && Array.isArray(bodyIds)) {
      for (const bodyId of bodyIds.filter((id) => this.#drawn.has(id))) this.#marks.tintBody(String(bodyId), BODY_TINT);
    }
    // Segment and point are taken in addition to faces or edges, not in their place.
    if (isSegment(segment)) this.#segments.push(segment);
    if (isVec3(point)) this.#points.push(point);
  }

  /**
   * One marker holds everything, as it all has the same colour; with nothing gathered the list is
   * empty.
   */
  markers(): readonly RenderMarker[] {
    const [lines, segments, points] = [this.#lines, this.#segments, this.#points];
    return lines.length + segments.length + points.length === 0
      ? []
      : [{ color: FAILED_CHECK, lines, segments, points }];
  }
}
