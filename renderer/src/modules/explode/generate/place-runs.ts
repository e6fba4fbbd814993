import { vecDot, vecScale } from "#foundation/basics/math/vec3.ts";
import { joinBounds } from "#foundation/model/evaluation/join-bounds.ts";
import type { Bounds } from "#foundation/model/evaluation/visible-bounds.ts";
import type { ExplodeUnit } from "#foundation/model/explode/scene/explode-scene.ts";
import { boundsOverlap, boundsRadius, growBounds, shiftBounds } from "#foundation/model/explode/unit-bounds.ts";

import { travelToClear } from "./exits.ts";
import { carries, movingBounds, sweptBox, type DisassemblyModel, type Removal } from "./removal-order.ts";
import { stepBaseName } from "./step-base-name.ts";

/** Parts that leave together, with a distance that is far enough for all. */
export interface PlacedRun {
  readonly removals: readonly [Removal, ...Removal[]];
  readonly distance: number;
}

const MOST_STEPS = 2000;
/** Parts that leave as one need the very same way: in a long hole a little askew is too much. */
const PARALLEL = 1 - 1e-9;

/** Puts together what leaves one after the other and is alike, such as four screws. */
function formRuns(removals: readonly Removal[]): readonly [Removal, ...Removal[]][] {
  const runs: [Removal, ...Removal[]][] = [];
  for (const removal of removals) {
    const run = runs.at(-1);
    if (run && isLike(run[0], removal)) run.push(removal);
    else runs.push([removal]);
  }
  return runs;
}

function isLike(a: Removal, b: Removal): boolean {
  const [sizeA, sizeB] = [boundsRadius(a.unit.bounds), boundsRadius(b.unit.bounds)];
  const [nameA, nameB] = [a, b].map(({ unit }) => stepBaseName(unit.name).toLowerCase());
  return (
    a.blockedBy.length + b.blockedBy.length === 0 &&
    // What leaves beside a sub-assembly would still be in the way when that comes apart.
    [a, b].every(({ unit }) => unit.bodyIds.length === unit.ownBodyIds.length) &&
    vecDot(a.direction, b.direction) >= PARALLEL &&
    a.unit.fastener === b.unit.fastener &&
    nameA === nameB &&
    Math.abs(sizeA - sizeB) <= 0.1 * Math.max(sizeA, sizeB)
  );
}

/** Where a part ends up, and what it passes on the way. */
interface Place {
  readonly unit: ExplodeUnit;
  readonly end: Bounds;
  readonly way: Bounds;
}

const shiftPlace = ({ unit, end, way }: Place, by: Parameters<typeof shiftBounds>[1]): Place => ({
  unit,
  end: shiftBounds(end, by),
  way: shiftBounds(way, by),
});

/**
 * Finds the distances from the last run back to the first, so that what has left is out of the way of all that follows.
 */
export function placeRuns({ units, datum, gap }: DisassemblyModel, removals: readonly Removal[]): readonly PlacedRun[] {
  let places: readonly Place[] = units
    .filter((unit) => !removals.some((removal) => removal.unit === unit))
    .map((unit) => ({ unit, end: unit.bounds, way: unit.bounds }));
  const placed: PlacedRun[] = [];
  for (const run of formRuns(removals).toReversed()) {
    const { direction } = run[0];
    const carried = (unit: ExplodeUnit): boolean => run.some((removal) => carries(removal.unit, unit));
    const others = places.filter(({ unit }) => !carried(unit));
    const along = places.filter(({ unit }) => carried(unit));
    const still = joinBounds([datum, ...others.map(({ unit }) => unit)].map(({ bounds }) => bounds)) ?? datum.bounds;
    const boxes = run.map(({ unit }) => movingBounds(unit, units));
    const isClear = (distance: number): boolean => {
      const by = vecScale(direction, distance);
      const ends = boxes.map((box) => growBounds(shiftBounds(box, by), gap / 2));
      const later = along.map((place) => shiftPlace(place, by));
      // What was carried off comes apart out there.
      const taken = [...ends, ...later.flatMap(({ end, way }) => [end, way])];
      return !taken.some((box) => others.some(({ end, way }) => boundsOverlap(box, end) ?? boundsOverlap(box, way)));
    };
    let distance = Math.max(gap, ...boxes.map((box) => travelToClear(box, direction, still, gap)));
    for (let step = 0; step < MOST_STEPS && !isClear(distance); step += 1) distance += Math.max(gap / 2, 1);
    distance = Math.ceil(distance * 100 - 1e-6) / 100;

    const by = vecScale(direction, distance);
    places = [
      ...others,
      ...along.map((place) => shiftPlace(place, by)),
      ...run.map(({ unit }) => {
        const box = movingBounds(unit, units);
        return { unit, end: growBounds(shiftBounds(box, by), gap / 2), way: sweptBox(box, direction, distance) };
      }),
    ];
    placed.push({ removals: run, distance });
  }
  return placed.toReversed();
}
