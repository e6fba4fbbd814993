import type { Unknown } from "../problem/unknowns.ts";

import { LEAST_SLACK, type MovableGroup } from "./movable-group.ts";

/** Millimetres and radians. What is solved stays; what is not is solved better than it need be. */
const SOLVED = 1e-9;
const SOLVED_WELL = 1e-11;
const MOST_STEPS = 25;

/**
 * Moves a group from where it stands to the nearest place where its equations hold; a weight makes an unknown reluctant
 * to move. False where no way is found; the group may then stand anywhere.
 */
export function moveToSolution(group: MovableGroup, weightOf: (unknown: Unknown) => number = () => 1): boolean {
  const noWish = new Float64Array(group.unknowns.length);
  let { error } = group;
  if (error < SOLVED) return true;
  let slack = LEAST_SLACK;
  for (let count = 0; count < MOST_STEPS && error > SOLVED_WELL; count++) {
    const start = group.place;
    const step = group.steps(weightOf, slack)(noWish);
    let next = Infinity;
    for (let share = 1; share > 0.01 && !(next < error); share /= 2) {
      group.put(start, step, share);
      next = group.error;
    }
    if (next < error) {
      error = next;
      slack = Math.max(LEAST_SLACK, slack / 1000);
    } else {
      // The slopes lead astray, as they do where lines are almost stretched or folded.
      group.put(start);
      if (error < SOLVED || slack > 1) break;
      slack = Math.max(1e-5, slack * 100);
    }
  }
  return error < SOLVED;
}
