import type { Unknown } from "../problem/unknowns.ts";
import { SAME_VALUE } from "../solving/equal-unknowns.ts";
import type { MovableGroup } from "../solving/movable-group.ts";
import { moveToSolution } from "../solving/nearest-solution.ts";

const MOST_STEPS = 40;
/** Millimetres. */
const ARRIVED = 1e-11;
/** The weight of what must not move. */
const HELD = 1e8;
/** How much closer to the targets a size must bring them to be changed. */
const WORTH_RESIZING = 0.01;
/** The share of a way below which a step along it isn't taken. */
const WORTH_GOING = 0.01;
/** How far out of a dead centre to turn, as a share of the way to the targets. */
const ASIDE = 0.1;

/** How many times as far as the pull others may go without another try. */
const FAR = 10;
const SHORT_STEPS = 10;
/** By how much more must stay where it is for that. */
const MUCH_NEARER = 5;
/** The share of the way that may be left then. */
const MOST_LEFT = 0.8;

/** By unknowns of the group. */
type Targets = ReadonlyMap<Unknown, number>;

/**
 * Moves a solved group as close to the targets as its equations allow. The sizes stay, unless they are in the way and
 * changing them brings more than it takes.
 */
export function dragGroup(group: MovableGroup, targets: Targets, sizes: readonly Unknown[]): void {
  const start = group.place;
  if (sizes.length > 0) {
    const kept = new Map(
      group.unknowns.flatMap((unknown, i) => (sizes.includes(unknown) ? [[unknown, start[i] ?? 0] as const] : [])),
    );
    approach(group, new Map([...targets, ...kept]));
    const missed = distanceTo(targets, group);
    if (missed < WORTH_RESIZING) return;
    const place = group.place;
    const resized = distanceTo(kept, group);
    group.put(start);
    approach(group, targets);
    const worth = Math.max(WORTH_RESIZING, distanceTo(kept, group) - resized);
    if (distanceTo(targets, group) > missed - worth) group.put(place);
  } else approach(group, targets);
}

function approach(group: MovableGroup, targets: Targets): void {
  const start = group.place;
  const missed = distanceTo(targets, group);
  const isStuck = comeNear(group, targets) === missed && missed > WORTH_RESIZING;
  // Pulled straight through its pivot, a rod doesn't know which way to turn.
  if (isStuck && turnAside(group, targets) && comeNear(group, targets) > missed * (1 - WORTH_GOING)) group.put(start);
  if (strayFrom(start, group) > FAR * missed) stayInReach(group, targets, start);
  stayNear(group, targets, start);
}

/**
 * A rectangle whose corner can't go to the side grows by metres for the last millimetres to the targets. Where most of
 * the way can be had for next to nothing, that will do.
 */
function stayInReach(group: MovableGroup, targets: Targets, start: Float64Array): void {
  const far = group.place;
  const strayed = strayFrom(start, group);
  group.put(start);
  const missed = distanceTo(targets, group);
  let distance = missed;
  for (let count = 0; count < SHORT_STEPS; count++) distance = stepTowards(group, targets, 1, distance);
  if (distance > missed * MOST_LEFT || strayFrom(start, group) > strayed / MUCH_NEARER) group.put(far);
}

const strayFrom = (start: Float64Array, { place }: MovableGroup): number =>
  Math.hypot(...place.map((value, index) => value - (start[index] ?? 0)));

/** Tells the distance left; that from the start where no step leads closer. */
function comeNear(group: MovableGroup, targets: Targets): number {
  // At first the others go to any length for the targets. Where that leads nowhere, such as for an arm that is almost
  // stretched, they take smaller steps.
  let weight = 1e4;
  let distance = distanceTo(targets, group);
  for (let count = 0; count < MOST_STEPS && distance > ARRIVED; count++) {
    const next = stepTowards(group, targets, weight, distance);
    if (next < distance * (1 - 1e-9)) distance = next;
    else if (weight > 1) weight /= 100;
    else break;
  }
  return distance;
}

/** Moves the dragged points across the way to their targets; false where they can't. Each has two unknowns in turn. */
function turnAside(group: MovableGroup, targets: Targets): boolean {
  const start = group.place;
  const way = wayTo(targets, group);
  const dragged = [...targets.keys()].map((unknown) => group.unknowns.indexOf(unknown));
  const wish = new Float64Array(way.length);
  dragged.forEach((index, i) => (wish[index] = (i % 2 === 0 ? -ASIDE : ASIDE) * (way[dragged[i ^ 1] ?? -1] ?? 0)));
  const step = group.steps(() => 1)(wish);
  if (Math.hypot(...step) < Math.hypot(...wish) * WORTH_GOING) return false;
  group.put(start, step);
  const hasMoved = moveToSolution(group);
  if (!hasMoved) group.put(start);
  return hasMoved;
}

/**
 * Brings all that isn't dragged back towards where it stood, as far as the dragged points let it. Each step towards the
 * targets was short, but many can lead far astray.
 */
function stayNear(group: MovableGroup, targets: Targets, start: Float64Array): void {
  const weightOf = (unknown: Unknown): number => (targets.has(unknown) ? HELD : 1);
  const others = new Map(group.unknowns.map((unknown, index) => [unknown, start[index] ?? Number.NaN]));
  for (const unknown of targets.keys()) others.delete(unknown);
  const mostMissed = distanceTo(targets, group) + SAME_VALUE;

  for (let count = 0; count < MOST_STEPS; count++) {
    const place = group.place;
    const way = wayTo(others, group);
    const strayed = Math.hypot(...way);
    const step = group.steps(weightOf)(way);
    if (Math.hypot(...step) < strayed * WORTH_GOING) return;
    const isNearer = (share: number): boolean => {
      group.put(place, step, share);
      return (
        moveToSolution(group, weightOf) &&
        distanceTo(targets, group) < mostMissed &&
        distanceTo(others, group) < strayed * (1 - WORTH_GOING / 10)
      );
    };
    if (![1, 1 / 2, 1 / 4, 1 / 8, 1 / 16].some(isNearer)) {
      group.put(place);
      return;
    }
  }
}

/** Goes one straight way as far as it pays, and tells the distance left. */
function stepTowards(group: MovableGroup, targets: Targets, weight: number, distance: number): number {
  const weightOf = (unknown: Unknown): number => (targets.has(unknown) ? weight : 1);
  const start = group.place;
  const wish = wayTo(targets, group);
  const step = group.steps(weightOf)(wish);
  let best = { distance, share: 0, place: start };
  const isBetter = (share: number): boolean => {
    group.put(start, step, share);
    if (!moveToSolution(group, weightOf)) return false;
    const left = distanceTo(targets, group);
    if (!(left < best.distance)) return false;
    best = { distance: left, share, place: group.place };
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
  group.put(best.place);
  return best.distance;
}

function wayTo(targets: Targets, group: MovableGroup): Float64Array {
  const way = group.place;
  group.unknowns.forEach((unknown, index) => {
    const value = way[index] ?? 0;
    way[index] = (targets.get(unknown) ?? value) - value;
  });
  return way;
}

const distanceTo = (targets: Targets, group: MovableGroup): number => Math.hypot(...wayTo(targets, group));
