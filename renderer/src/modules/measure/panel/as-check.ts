/*
 * Proposes a check that the measured value passes as it stands, with a tolerance chosen by kind.
 * Two refs go to pairAsCheck for clearance, distance or angle; otherwise it is volume or mass of
 * bodies, or a length or area of one item. Null means the card offers no check.
 */
import { roundTo } from "#foundation/basics/math/round-to.ts";
import type { CheckRange } from "#store/checks/check-outcome.ts";
import type { CheckRecord } from "#store/checks/check-record.ts";

import { measureRefToTarget } from "../api/measure-target.ts";
import { LENGTH_QUANTITIES } from "../check-kinds/length-check.ts";
import type { MeasureRef } from "../measurement/measure-ref.ts";
import type { MeasurementValue } from "../measurement/measurement.ts";

type CheckProposal = Pick<CheckRecord, "kind" | "params">;

const around = (value: number, spread: number): CheckRange => ({
  min: roundTo(value - spread, 3),
  max: roundTo(value + spread, 3),
});

/** Wide enough to hold the value after rounding, however small that is. */
const aroundByShare = (value: number, share: number): CheckRange =>
  around(value, Math.max(0.001, Math.abs(value) * share));

/** The check that keeps a value as it is now; null when there is none. */
export function measureAsCheck(refs: readonly MeasureRef[], measured: MeasurementValue): CheckProposal | null {
  const { kind, label, value } = measured;
  const [first, second] = refs;
  if (measured.approx || !first) return null;
  // Details such as ΔX are refused only for pairs; a single item's secondary surface area can
  // still become a check.
  if (second && refs.length === 2) return measured.secondary ? null : pairAsCheck(first, second, measured);
  if ((kind === "volume" || kind === "mass") && refs.every((ref) => ref.kind === "body")) {
    return { kind, params: { bodies: refs.map(({ bodyId }) => bodyId), ...aroundByShare(value, 0.02) } };
  }
  const target = measureRefToTarget(first);
  // The label decides the quantity, so renaming a value's label can make its check disappear.
  const quantity = LENGTH_QUANTITIES.find(({ labels }) => labels.includes(label))?.quantity;
  // Several items, such as the box around three bodies, have no single target to keep.
  if (second || !target || quantity === undefined) return null;
  const range = kind === "area" ? aroundByShare(value, 0.01) : around(value, 0.05);
  return { kind: "length", params: { target, quantity, ...range } };
}

function pairAsCheck(first: MeasureRef, second: MeasureRef, measured: MeasurementValue): CheckProposal | null {
  const { kind, label, value } = measured;
  if (first.kind === "body" && second.kind === "body") {
    // Rounded down to hundredths so that the gap itself passes: 2.349 gives 2.34. The small addend
    // helps products that fall just short, as 0.29 * 100 gives 28.999999999999996 and would become
    // 0.28. Values other than lengths, such as an overlap volume, ask for 0.
    const min = kind === "length" ? Math.floor(value * 100 + 1e-6) / 100 : 0;
    return { kind: "clearance", params: { a: first.bodyId, b: second.bodyId, min } };
  }
  // Points stay where they are whatever becomes of the model, so their check could never fail.
  if (first.kind === "point" && second.kind === "point") return null;
  // A ref that has no target, as with a mesh, rules out the check.
  const [a, b] = [measureRefToTarget(first), measureRefToTarget(second)];
  if (!a || !b) return null;
  if (kind === "length") return { kind: "distance", params: { a, b, ...around(value, 0.05) } };
  return label === "Angle" ? { kind: "angle", params: { a, b, ...around(value, 0.5) } } : null;
}
