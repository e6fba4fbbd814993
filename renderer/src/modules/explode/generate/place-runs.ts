import { vecDot, vecScale, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { joinBounds } from "#foundation/model/evaluation/join-bounds.ts";
import type { Bounds } from "#foundation/model/evaluation/visible-bounds.ts";
import type { ExplodeUnit } from "#foundation/model/explode/scene/explode-scene.ts";
import { boundsOverlap, boundsRadius, growBounds, shiftBounds } from "#foundation/model/explode/unit-bounds.ts";

import { carriesOthers, leavingUnits, movingBounds, type DisassemblyModel } from "./disassembly-model.ts";
import { sweptBox } from "./exit-search.ts";
import { travelToClear } from "./exits.ts";
import type { Removal } from "./removal-order.ts";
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
function formRuns(
  removals: readonly Removal[],
  holders: DisassemblyModel["holders"],
): readonly [Removal, ...Removal[]][] {
  const runs: [Removal, ...Removal[]][] = [];
  for (const removal of removals) {
    const run = runs.at(-1);
    const isBeside = run && holders.get(run[0].unit) === holders.get(removal.unit);
    if (isBeside && isLike(run[0], removal)) run.push(removal);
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
    ![a, b].some(({ unit }) => carriesOthers(unit)) &&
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

const atRest = (unit: ExplodeUnit): Place => ({ unit, end: unit.bounds, way: unit.bounds });

const shiftPlace = ({ unit, end, way }: Place, by: Vec3): Place => ({
  unit,
  end: shiftBounds(end, by),
  way: shiftBounds(way, by),
});

/**
 * Finds the distances from the last run back to the first, so that what has left is out of the way of all that follows.
 */
export function placeRuns(
  { units, datum, gap, holders }: DisassemblyModel,
  removals: readonly Removal[],
): readonly PlacedRun[] {
  const leaving = new Set(leavingUnits(units, datum));
  /** By what they come out of. A sub-assembly comes apart on its own, wherever it has gone. */
  const places = new Map<ExplodeUnit | undefined, readonly Place[]>([
    [undefined, units.filter((unit) => !leaving.has(unit)).map(atRest)],
    ...[...new Set(holders.values())].map((holder) => [holder, [atRest(holder)]] as const),
  ]);
  const placed: PlacedRun[] = [];
  for (const run of formRuns(removals, holders).toReversed()) {
    const [{ unit: first, direction }] = run;
    const others = places.get(holders.get(first)) ?? [];
    // What was carried off comes apart out there.
    const along = places.get(first) ?? [];
    const still = joinBounds(others.map(({ unit }) => unit.bounds)) ?? datum.bounds;
    const boxes = run.map(({ unit }) => ({ unit, box: movingBounds(unit, units) }));
    const isClear = (distance: number): boolean => {
      const by = vecScale(direction, distance);
      const ends = boxes.map(({ box }) => growBounds(shiftBounds(box, by), gap / 2));
      const later = along.map((place) => shiftPlace(place, by));
      const taken = [...ends, ...later.flatMap(({ end, way }) => [end, way])];
      return !taken.some((box) => others.some(({ end, way }) => boundsOverlap(box, end) ?? boundsOverlap(box, way)));
    };
    let distance = Math.max(gap, ...boxes.map(({ box }) => travelToClear(box, direction, still, gap)));
    for (let step = 0; step < MOST_STEPS && !isClear(distance); step += 1) distance += Math.max(gap / 2, 1);
    distance = Math.ceil(distance * 100 - 1e-6) / 100;

    const by = vecScale(direction, distance);
    places.set(holders.get(first), [
      ...others,
      ...along.map((place) => shiftPlace(place, by)),
      ...boxes.map(({ unit, box }) => ({
        unit,
        end: growBounds(shiftBounds(box, by), gap / 2),
        way: sweptBox(box, direction, distance),
      })),
    ]);
    placed.push({ removals: run, distance });
  }
  return placed.toReversed();
}
