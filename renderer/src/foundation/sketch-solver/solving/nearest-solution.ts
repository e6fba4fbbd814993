import type { EqualUnknowns } from "./equal-unknowns.ts";
import { placeOf, putGroup } from "./group-place.ts";
import type { EquationGroup } from "./arrangement.ts";
import { lineariseGroup } from "./linear-group.ts";
import type { Unknown } from "../problem/unknowns.ts";

/** Millimetres and radians. What is solved stays; what is not is solved better than it need be. */
const SOLVED = 1e-9;
const SOLVED_WELL = 1e-11;
const MOST_STEPS = 25;

/**
 * Moves a group from where it stands to the nearest place where its equations hold; a weight makes an unknown reluctant
 * to move. The effort grows with the sketch, where the library's grows with the cube. False where no way is found; the
 * group may then stand anywhere.
 */
export function moveToSolution(
  group: EquationGroup,
  equals: EqualUnknowns,
  weightOf?: (unknown: Unknown) => number,
): boolean {
  const noWish = new Float64Array(group.unknowns.size);
  let error = errorOf(group, equals);
  if (error < SOLVED) return true;
  for (let count = 0; count < MOST_STEPS && error > SOLVED_WELL; count++) {
    const start = placeOf(group, equals);
    const step = lineariseGroup(group, equals, weightOf)(noWish);
    let next = Infinity;
    for (let share = 1; share > 0.01 && !(next < error); share /= 2) {
      putGroup(group, equals, start, step, share);
      next = errorOf(group, equals);
    }
    if (!(next < error)) {
      putGroup(group, equals, start);
      break;
    }
    error = next;
  }
  return error < SOLVED;
}

function errorOf({ parts: equations }: EquationGroup, { valueOf }: EqualUnknowns): number {
  let sum = 0;
  for (const { errors } of equations) for (const error of errors(valueOf)) sum += error * error;
  return Math.sqrt(sum);
}
