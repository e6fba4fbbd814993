import { mapChanged } from "#foundation/basics/values/map-changed.ts";
import { mapMembers } from "#foundation/basics/values/map-members.ts";
import { sameContent } from "#foundation/basics/values/same-content.ts";
import { isRecord, isString } from "#foundation/basics/values/value-tests.ts";

import type { FeatureRecord } from "../../../document/project-document.ts";
import { countAsWritten } from "../../../references/follow-references.ts";
import { isHole, MAX_HOLES, type HoleFeature } from "../hole.ts";

/**
 * The faces of holes are named after their places in the list. When one is taken out of it, or they are sorted, what
 * stands in the others stays in them instead of moving up to the next.
 */
export function withHolesOfTheirOwn(
  edited: readonly FeatureRecord[],
  former: readonly FeatureRecord[],
): readonly FeatureRecord[] {
  return edited.filter(isHole).reduce((steps, hole) => {
    const before = former.find(({ id }) => id === hole.id);
    const numbers = before && isHole(before) ? presentNumbers(before, hole) : null;
    if (!numbers) return steps;
    const start = steps.findIndex(({ id }) => id === hole.id);
    return mapChanged(steps, (step, index) => (index > start ? withNumbers(step, hole.id, numbers) : step));
  }, edited);
}

/** Of the former holes, by their former numbers; null when all have kept theirs. One whose number is another's now gets an unused one. */
function presentNumbers(former: HoleFeature, present: HoleFeature): readonly number[] | null {
  if (former.placements === present.placements) return null;
  const found = former.placements.map((place) => present.placements.findIndex((other) => sameContent(other, place)));
  const numbers = found.map((number, index) => {
    if (number >= 0) return number;
    const isTaken = found.includes(index);
    return isTaken ? MAX_HOLES + index : index;
  });
  return numbers.every((number, index) => number === index) ? null : numbers;
}

function withNumbers(step: FeatureRecord, holeId: string, numbers: readonly number[]): FeatureRecord {
  const renumber = (value: unknown): unknown => {
    if (isString(value)) return value.includes(`${holeId}:`) ? renumberKey(value, holeId, numbers) : value;
    if (Array.isArray(value)) return mapChanged<unknown>(value, renumber);
    return isRecord(value) ? mapMembers(value, renumber) : value;
  };
  const changed = mapMembers(step, renumber);
  if (changed !== step) countAsWritten(changed, step);
  return changed;
}

/** Such as "hole1:wall:2#1", or the key of an edge between two faces. */
const renumberKey = (key: string, holeId: string, numbers: readonly number[]): string =>
  key
    .split("|")
    .map((face) => {
      if (!face.startsWith(`${holeId}:`)) return face;
      const name = face.slice(holeId.length);
      return holeId + name.replace(/(?<=^:\w+:)\d+/u, (number) => String(numbers[Number(number)] ?? number));
    })
    .join("|");
