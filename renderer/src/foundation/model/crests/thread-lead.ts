/*
 * Measures how far a thread climbs per turn and which way it winds, from the triangles of the
 * flanks beside its crest. Each flank gives one slope of height against angle, in millimetres per
 * radian. The middle one of these slopes stands for the thread: its size times a full turn is the
 * lead, its sign the hand. The lead is snapped to a standard value last, so the raw measurement
 * stays beside it.
 */
import { roundTo } from "#foundation/basics/math/round-to.ts";
import { anyPerpendicular, vecAt, vecCross, vecDot, vecSub } from "#foundation/basics/math/vec3.ts";
import { FULL_TURN } from "#foundation/geometry/curves/curve.ts";
import { nextCorner } from "#foundation/geometry/triangles/indexed-mesh.ts";

import { faceCorners } from "../evaluation/face-corners.ts";
import type { ResultFace } from "../evaluation/result-body.ts";

import { threadFlankFaces, type ThreadCrest } from "./cylinder-crest.ts";

export interface ThreadLead {
  /** Millimetres per turn. */
  readonly lead: number;
  /** Before it was taken for a standard one. */
  readonly measured: number;
  /**
   * Doesn't depend on which way the crest's axis points: reversing it turns round both the angle
   * and the height, so their ratio keeps its sign.
   */
  readonly hand: "right" | "left";
}

/** Metric ones, then threads per inch. */
const STANDARD_LEADS: readonly number[] = [
  ...Array.from({ length: 240 }, (_, index) => (index + 1) / 20),
  ...Array.from({ length: 79 }, (_, index) => 25.4 / (index + 2)),
];

export function snapLead(measured: number): number {
  const error = (lead: number): number => Math.abs(lead - measured);
  const nearest = STANDARD_LEADS.reduce((best, lead) => (error(lead) < error(best) ? lead : best));
  // The nearest standard lead counts only within 0.4 % of the measurement: 1.248 becomes 1.25,
  // since 0.002 is below 0.005, while 1.22 is 0.0105 away from 25.4 / 21 and stays 1.22.
  return error(nearest) <= 0.004 * measured ? nearest : roundTo(measured, 4);
}

/** Null where the faces beside the crest don't wind along its axis. */
export function measureThreadLead(crest: ThreadCrest): ThreadLead | null {
  const rises = threadFlankFaces(crest).flatMap((flank) => risePerRadian(crest, flank) ?? []);
  // The median keeps one badly fitted flank from shifting the result; of an even number it takes
  // the upper middle one. Without a usable flank the rise is 0, which ends in null below.
  const rise = rises.toSorted((a, b) => a - b)[rises.length >> 1] ?? 0;
  const measured = FULL_TURN * Math.abs(rise);
  return measured > 0.001 ? { lead: snapLead(measured), measured, hand: rise > 0 ? "right" : "left" } : null;
}

/** On a flank the height is linear in the angle and in the radius: fitted to the sides of its triangles. */
function risePerRadian({ body, origin, dir }: ThreadCrest, flank: ResultFace): number | null {
  const u = anyPerpendicular(dir);
  const w = vecCross(dir, u);
  const corners = Array.from(faceCorners(body, flank), (vertex) => {
    const offset = vecSub(vecAt(body.mesh.positions, vertex), origin);
    const [x, y] = [vecDot(offset, u), vecDot(offset, w)];
    return { angle: Math.atan2(y, x), radius: Math.hypot(x, y), height: vecDot(offset, dir) };
  });
  // Sums for a least-squares fit of height = rise * angle + slope * radius. Working with
  // differences between corners drops the constant term.
  let [aa, ar, rr, az, rz] = [0, 0, 0, 0, 0];
  for (const [index, from] of corners.entries()) {
    const to = corners[nextCorner(index)] ?? from;
    const turn = to.angle - from.angle;
    // Takes the short way round where atan2 jumps: from 3.1 to -3.1 the turn is -6.2, which
    // becomes about +0.083.
    const [a, r, z] = [
      turn - FULL_TURN * Math.round(turn / FULL_TURN),
      to.radius - from.radius,
      to.height - from.height,
    ];
    aa += a * a;
    ar += a * r;
    rr += r * r;
    az += a * z;
    rz += r * z;
  }
  // Near zero when angle and radius change in step or one of them hardly changes, so the two
  // slopes can't be told apart. Fewer than two triangles, or almost no turning, give no answer
  // either.
  const determinant = aa * rr - ar * ar;
  if (corners.length < 6 || Math.abs(determinant) <= 1e-18 || aa < 1e-6) return null;
  const rise = (az * rr - rz * ar) / determinant;
  return Number.isFinite(rise) ? rise : null;
}
