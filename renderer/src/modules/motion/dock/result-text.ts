/*
 * Puts the outcome of a sweep and proposed limits into words. Values come in as millimetres,
 * degrees or another unit; lengths are shown in the unit that the user prefers, read from the
 * store at each call.
 */
import { roundTo } from "#foundation/basics/math/round-to.ts";
import { formatLength } from "#foundation/basics/text/display-units.ts";
import { withUnit } from "#interface/kit/fields/number-text.ts";
import type { BodyNames } from "#store/checks/check-kinds.ts";
import { preferencesStore } from "#store/preferences/preferences-store.ts";

import type { LimitProposal } from "../sweep/find-limits.ts";
import { truncatedText, type MotionSweepReport } from "../sweep/sweep-motion.ts";

const mm = (value: number): string => formatLength(value, preferencesStore.getState().units);

/**
 * Only millimetres follow the user's preference; other values are rounded to two decimals and keep
 * their unit.
 */
const formatMotionValue = (value: number, unit: string): string =>
  unit === "mm" ? mm(value) : withUnit(roundTo(value, 2), unit === "deg" ? "°" : unit);

export function resultText(report: MotionSweepReport, bodyName: BodyNames): string {
  const { firstViolation, from, to, lowerBound, minClearance, step, exactCalls } = report;
  const place = (value: number): string => formatMotionValue(value, report.unit);
  // A violation comes before the cancelled and truncated cases, since a contact that was found
  // holds even if the sweep didn't finish.
  if (firstViolation) {
    const { a, b, relation, distance, at, lastClear } = firstViolation;
    const what = { overlap: "collide", contact: "touch", clear: `come within ${mm(distance)}` }[relation];
    const before = lastClear === null ? "" : ` (clear up to ${place(lastClear)})`;
    return `${bodyName(a)} and ${bodyName(b)} ${what} at ${place(at)}${before}.`;
  }
  if (report.cancelled) return "Stopped.";
  if (report.truncated) return truncatedText(report);
  // The sweep stops measuring once a gap is large enough, so the smallest one that it has met says little.
  const least = Math.max(minClearance, lowerBound ?? 0);
  // With a required gap of 0.5 mm and a bound of 0.2 mm or none, this says ≥ 0.5 mm. When both are
  // zero there is nothing to state, and the gap is left out.
  const gap = least > 0 ? `: ≥ ${mm(least)}` : "";
  const how = report.proven ? "proven" : `sampled every ≤ ${mm(step)} of travel`;
  return `Clear over ${place(from)}…${place(to)}${gap} (${how}, ${exactCalls} exact samples).`;
}

export function proposalText({ limits, unit, contact }: LimitProposal): string {
  const range = limits.map((limit) => formatMotionValue(limit, unit)).join(" … ");
  // Contact at either end is enough to drop the remark.
  return `Limits ${range}${contact.lo || contact.hi ? "" : " (no contact in the searched range)"}`;
}
