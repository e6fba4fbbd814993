import type { EqualUnknowns } from "./equal-unknowns.ts";
import { placeOf, putGroup } from "./group-place.ts";
import type { EquationGroup } from "./arrangement.ts";
import { lineariseGroup } from "./linear-group.ts";
import { moveToSolution } from "./nearest-solution.ts";
import type { Unknown } from "../problem/unknowns.ts";

const MOST_STEPS = 40;
/** Millimetres. */
const ARRIVED = 1e-11;

/** By the unknowns of the group. */
type Targets = ReadonlyMap<Unknown, number>;

/** Moves a solved group as close to the targets as its equations allow. */
export function dragGroup(group: EquationGroup, equals: EqualUnknowns, targets: Targets): void {
  // At first the others go to any length for the targets. Where that leads nowhere, such as for an arm that is almost
  // stretched, they take smaller steps.
  let weight = 1e4;
  let distance = distanceTo(targets, equals);
  for (let count = 0; count < MOST_STEPS && distance > ARRIVED; count++) {
    const next = stepTowards(group, equals, targets, weight, distance);
    if (next < distance * (1 - 1e-9)) distance = next;
    else if (weight > 1) weight /= 100;
    else return;
  }
}

/** Goes one straight way as far as it pays, and tells the distance left. */
function stepTowards(
  group: EquationGroup,
  equals: EqualUnknowns,
  targets: Targets,
  weight: number,
  distance: number,
): number {
  const weightOf = (unknown: Unknown): number => (targets.has(unknown) ? weight : 1);
  const start = placeOf(group, equals);
  const wish = Float64Array.from(group.unknowns, (unknown) => {
    const target = targets.get(unknown);
    return target === undefined ? 0 : target - equals.valueOf(unknown);
  });
  const step = lineariseGroup(group, equals, weightOf)(wish);
  let best = { distance, share: 0, place: start };
  const isBetter = (share: number): boolean => {
    putGroup(group, equals, start, step, share);
    if (!moveToSolution(group, equals, weightOf)) return false;
    const left = distanceTo(targets, equals);
    if (!(left < best.distance)) return false;
    best = { distance: left, share, place: placeOf(group, equals) };
    return true;
  };

  if (isBetter(1)) {
    // Curved ways often lead much further than their start tells.
    for (let share = 2; best.distance > distance / 2 && share < 100 && isBetter(share);) share *= 2;
  } else {
    for (let share = 1 / 2; share > 0.01 && !isBetter(share);) share /= 2;
  }
  if (best.share > 0 && best.distance > distance / 2) {
    // The lowest point of a parabola through the distances at the start and at the best place.
    const slope = -2 * wish.reduce((sum, value, index) => sum + value * (step[index] ?? 0), 0);
    const bend = (best.distance ** 2 - distance ** 2 - slope * best.share) / best.share ** 2;
    if (bend > 0) isBetter(-slope / (2 * bend));
  }
  putGroup(group, equals, best.place);
  return best.distance;
}

const distanceTo = (targets: Targets, equals: EqualUnknowns): number =>
  Math.hypot(...[...targets].map(([unknown, target]) => equals.valueOf(unknown) - target));
