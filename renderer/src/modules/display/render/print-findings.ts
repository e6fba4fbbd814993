/*
 * Runs the printability analysis through the API registry and turns its report into colours,
 * markers and a short summary. The report is untyped, so each entry is first read into a Finding
 * with defaults for what is missing. Findings then mark faces or whole bodies in the shared
 * SceneMarks, while clearances and overlaps also yield markers in space. Marking uses the full
 * findings; only the list in the answer is shortened.
 */
import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { isFiniteNumber, isRecord, isString, isVec3 } from "#foundation/basics/values/value-tests.ts";
import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";
import type { RenderMarker } from "#foundation/viewing/raster/software-render-input.ts";
import { ApiError } from "#interface/agent-api/errors/api-error.ts";
import type { ApiHandlerContext, ApiParams } from "#interface/agent-api/session/handler-context.ts";
import { getApiHandler } from "#store/api/api-registry.ts";

import { findFaceIndex, type SceneMarks } from "./body-marks.ts";
import { CLEARANCE, OVERLAP, SEVERITY_TINTS } from "./tint-colours.ts";

/** Answers list so many findings or checks, and so many faces of each. */
export const LISTED_LIMIT = 24;
const LISTED_FACES = 6;
/**
 * Fainter than the severity tints, whose amounts run from 0.5 to 0.78, so a whole body stands out
 * less than a marked face.
 */
const WHOLE_BODY_AMOUNT = 0.22;

interface Finding {
  readonly id: string;
  readonly kind: string;
  readonly severity: keyof typeof SEVERITY_TINTS;
  readonly bodyId: string;
  readonly otherBodyId?: string;
  readonly faceKeys: readonly string[];
  readonly value?: number;
  readonly segment?: readonly [Vec3, Vec3];
  readonly point?: Vec3;
  readonly message: string;
}

/** Analyses the bodies for printing, and colours what was found. */
export async function markPrintFindings(
  context: ApiHandlerContext,
  { bodyIds, printSettings, scope }: ApiParams,
  drawn: readonly ResultBody[],
  marks: SceneMarks,
) {
  // Looked up at call time, so a missing handler becomes an "unsupported" error here.
  const analyze = getApiHandler("print.analyze");
  if (!analyze) throw new ApiError("unsupported", "Printability analysis is not available");
  const report = await analyze(
    context,
    {
      ...(Array.isArray(bodyIds) && { bodyIds }),
      ...(isRecord(printSettings) && { settings: printSettings }),
      ...(isString(scope) && { scope }),
    },
    "print.analyze",
  );
  // A report of another shape counts as having no findings.
  const findings = isRecord(report) && Array.isArray(report.findings) ? report.findings.flatMap(readFinding) : [];

  // Holds only what is drawn: a finding on another body leaves no tint, yet it still counts in the
  // summary and can still add a marker.
  const byId = new Map(drawn.map((body) => [body.id, body]));
  for (const finding of findings) markFinding(finding, byId, marks);
  const gaps = findings.flatMap(({ kind, segment }) => (kind === "clearance" && segment ? [segment] : []));
  const overlaps = findings.flatMap(({ kind, point }) => (kind === "overlap" && point ? [point] : []));
  const markers: RenderMarker[] = [];
  if (gaps.length > 0) markers.push({ color: CLEARANCE, segments: gaps });
  if (overlaps.length > 0) markers.push({ color: OVERLAP, points: overlaps });

  // Count and severities cover all findings, the list only the first ones: with 30 findings, count
  // is 30 and listed holds 24.
  const bySeverity: Record<string, number> = {};
  for (const { severity } of findings) bySeverity[severity] = (bySeverity[severity] ?? 0) + 1;
  const listed = findings.slice(0, LISTED_LIMIT).map(withFewerFaces);
  return { markers, findings: { count: findings.length, bySeverity, listed } };
}

/**
 * Copies the finding, so the full face keys stay untouched in the original.
 */
const withFewerFaces = (finding: Finding): Finding => ({
  ...finding,
  faceKeys: finding.faceKeys.slice(0, LISTED_FACES),
});

function markFinding(
  { kind, severity, bodyId, otherBodyId, faceKeys }: Finding,
  drawn: ReadonlyMap<string, ResultBody>,
  marks: SceneMarks,
): void {
  const tint = SEVERITY_TINTS[severity];
  const body = drawn.get(bodyId);
  // A finding without faces tints its whole body, and for an overlap the other body too. Bodies
  // that are not drawn are undefined here and get skipped.
  if (faceKeys.length === 0) {
    const touched = [body, kind === "overlap" ? drawn.get(otherBodyId ?? "") : undefined];
    for (const whole of touched) if (whole) marks.tintBody(whole.id, { ...tint, amount: WHOLE_BODY_AMOUNT });
    return;
  }
  if (!body) return;
  for (const key of faceKeys) {
    const face = findFaceIndex(body, key);
    // A key that this body does not have gives -1 and is passed over, unlike in the highlights,
    // where the request itself names the faces.
    if (face !== -1) marks.tintFace(body.id, face, tint);
  }
}

/**
 * Returns a list of none or one, so that flatMap drops entries that are not records. An unknown
 * severity becomes "info", which keeps the lookup in SEVERITY_TINTS valid.
 */
function readFinding(value: unknown): readonly Finding[] {
  if (!isRecord(value)) return [];
  const { id, kind, severity, bodyId, otherBodyId, faceKeys, value: measured, segment, point, message } = value;
  return [
    {
      id: String(id),
      kind: String(kind),
      severity: severity === "error" || severity === "warning" ? severity : "info",
      bodyId: String(bodyId),
      ...(isString(otherBodyId) && { otherBodyId }),
      faceKeys: Array.isArray(faceKeys) ? faceKeys.filter(isString) : [],
      ...(isFiniteNumber(measured) && { value: measured }),
      ...(isSegment(segment) && { segment }),
      ...(isVec3(point) && { point }),
      message: isString(message) ? message : "",
    },
  ];
}

/**
 * Exactly two points; a longer polyline is refused.
 */
export const isSegment = (value: unknown): value is readonly [Vec3, Vec3] =>
  Array.isArray(value) && value.length === 2 && value.every(isVec3);
