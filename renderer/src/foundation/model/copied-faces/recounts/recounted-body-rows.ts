/*
 * Splits the grid of an edited Pattern step into rows along each direction and gives those that
 * gain places as a body with its copies. A row begins at a place with 0 along its direction, and
 * that body serves as the source for the others in it. Places are turned into lists of copy ids
 * through `originOf`.
 */
import type { FeatureRecord } from "../../document/project-document.ts";
import { copyNumber } from "../../feature-kinds/modeling/copies/copy-numbers.ts";
import { isPattern, patternCopyId, patternPlaces, type GridPlace } from "../../feature-kinds/modeling/pattern.ts";

import type { BodyOrigin, RecountedBodies } from "./recounted-bodies.ts";

/** Like `recountedRows`, for the bodies of a Pattern step: each row as a body and its copies. */
export function recountedBodyRows(
  edited: readonly FeatureRecord[],
  before: ReadonlyMap<string, FeatureRecord>,
  originOf: (bodyId: string) => BodyOrigin,
): readonly RecountedBodies[] {
  return edited.flatMap((step) => {
    const previous = before.get(step.id);
    if (!isPattern(step) || !isPattern(previous) || step.pattern === previous.pattern) return [];
    if (step.pattern.kind !== "linear" || !step.pattern.second) return [];
    const former = [ORIGINAL, ...patternPlaces(previous.pattern)];
    const present = [ORIGINAL, ...patternPlaces(step.pattern)];
    const known = new Set(former.map(String));
    return step.bodyIds.flatMap((bodyId, position) => {
      const number = copyNumber(step, bodyId, position);
      const copiesAt = (place: GridPlace): readonly string[] =>
        originOf(place === ORIGINAL ? bodyId : patternCopyId(step.id, number, place)).copies;
      return DIRECTIONS.flatMap((direction) =>
        former
          .filter((place) => place[direction] === 0)
          .flatMap((first): readonly RecountedBodies[] => {
            const isInRow = (place: GridPlace): boolean =>
              place !== first && DIRECTIONS.every((each) => each === direction || place[each] === first[each]);
            const [copies, now] = [former.filter(isInRow), present.filter(isInRow)];
            // Places are compared as text, since equal arrays are not identical. A row that held
            // [1,0,0] and now also holds [2,0,0] is kept because "2,0,0" is not known; one with no
            // former copies, or with nothing new, is dropped.
            if (copies.length === 0 || now.every((place) => known.has(String(place)))) return [];
            return [{ source: copiesAt(first), former: copies.map(copiesAt), present: now.map(copiesAt) }];
          }),
      );
    });
  });
}

/**
 * `copiesAt` recognises the original by identity, so both lists must hold this very array and not
 * an equal one.
 */
const ORIGINAL: GridPlace = [0, 0, 0];
const DIRECTIONS = [0, 1, 2] as const;
