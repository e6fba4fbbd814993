/*
 * Turns the print module's internal results into plain objects for the API, with lengths, areas,
 * masses and costs rounded so that floating-point noise stays out of the answers. A whole report
 * goes through `reportPayload`, which hands bodies and findings to their own helpers; process
 * profiles and orientation candidates have separate entry points. The functions share no state and
 * build new objects, so the reports they read stay unrounded.
 */
import { roundTo } from "#foundation/basics/math/round-to.ts";
import type { Vec3 } from "#foundation/basics/math/vec3.ts";

import type { PrintFinding } from "../analysis/print-finding.ts";
import type { PrintBodyReport, PrintReport } from "../analysis/print-report.ts";
import type { OrientationCandidate } from "../orientation/rank-orientations.ts";
import { notMeasuredNotes } from "../settings/not-measured-notes.ts";
import { FDM_THRESHOLDS_SOURCE, toleranceText, type PrintProcess } from "../settings/print-processes.ts";

const rounded = (value: number): number => roundTo(value, 3);
const roundedPoint = (point: Vec3, decimals: number): readonly number[] => point.map((part) => roundTo(part, decimals));

/**
 * Fields not named here pass through unrounded with `...body`, so a new number in the report
 * reaches the API as it is until it gets a line of its own. `sliverFaces` is taken out on purpose
 * of the spread and never sent. A null `minThicknessMm` or `support` stays null instead of
 * becoming 0.
 */
function bodyPayload(report: PrintBodyReport) {
  const { overhang, thinWall, cylinders, support, sliverFaces: _, ...body } = report;
  return {
    ...body,
    volumeMm3: rounded(body.volumeMm3),
    meshVolumeMm3: rounded(body.meshVolumeMm3),
    massG: rounded(body.massG),
    cost: roundTo(body.cost, 2),
    min: roundedPoint(body.min, 3),
    max: roundedPoint(body.max, 3),
    size: roundedPoint(body.size, 3),
    diagonalMm: roundTo(body.diagonalMm, 4),
    overhang: {
      areaMm2: rounded(overhang.areaMm2),
      totalAreaMm2: rounded(overhang.totalAreaMm2),
      faces: overhang.faces.map(({ faceKey, area, value }) => ({
        faceKey,
        areaMm2: rounded(area),
        maxAngleDeg: roundTo(value, 2),
      })),
    },
    thinWall: {
      samples: thinWall.samples,
      thinSamples: thinWall.thinSamples,
      minThicknessMm: thinWall.minThicknessMm && rounded(thinWall.minThicknessMm),
      faces: thinWall.faces.map(({ faceKey, area, value }) => ({
        faceKey,
        areaMm2: rounded(area),
        minThicknessMm: rounded(value),
      })),
    },
    holes: cylinders.map(({ faceKey, kind, diameterMm, flagged }) => ({
      faceKey,
      kind,
      diameterMm: rounded(diameterMm),
      flagged,
    })),
    support: support && { volumeMm3: rounded(support.volumeMm3), ratioPct: roundTo(support.ratioPct, 2) },
  };
}

/**
 * Spreading `false` adds nothing, so an absent value, point or segment leaves no key at all. The
 * value is compared with undefined because a clearance of 0 must still be sent.
 */
const findingPayload = ({ value, point, segment, ...finding }: PrintFinding, ignoredIds: readonly string[]) => ({
  ...finding,
  ...(value !== undefined && { value: rounded(value) }),
  ...(point && { point: roundedPoint(point, 6) }),
  ...(segment && { segment: segment.map((end) => roundedPoint(end, 6)) }),
  ...(ignoredIds.includes(finding.id) && { ignored: true }),
});

/**
 * Ignored findings stay in the list and are only marked, matched by their id.
 */
export const reportPayload = (
  { settings, totals, bodies, findings, notMeasured }: PrintReport,
  ignoredIds: readonly string[],
) => ({
  settings,
  process: settings.process,
  totals: {
    bodies: totals.bodies,
    volumeMm3: rounded(totals.volumeMm3),
    massG: rounded(totals.massG),
    cost: roundTo(totals.cost, 2),
    supportVolumeMm3: rounded(totals.supportVolumeMm3),
  },
  bodies: bodies.map(bodyPayload),
  notMeasured,
  findings: findings.map((finding) => findingPayload(finding, ignoredIds)),
});

export const processPayload = (process: PrintProcess) => ({
  ...process,
  thresholds: { ...process.thresholds, ...(process.id === "fdm" && { source: FDM_THRESHOLDS_SOURCE }) },
  tolerance: { ...process.tolerance, text: toleranceText(process.tolerance) },
  notMeasured: notMeasuredNotes(process),
});

/**
 * The direction keeps six decimals because three would visibly tilt it: 0.70710678 becomes
 * 0.707107, not 0.707.
 */
export const candidateToApi = (candidate: OrientationCandidate) => ({
  ...candidate,
  down: roundedPoint(candidate.down, 6),
  overhangAreaMm2: rounded(candidate.overhangAreaMm2),
  heightMm: rounded(candidate.heightMm),
  contactAreaMm2: rounded(candidate.contactAreaMm2),
});
