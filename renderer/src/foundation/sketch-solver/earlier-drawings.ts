/*
 * Packs the places that points and circles had in earlier drawings into the sketch's `resized`,
 * and unpacks them again into whole sketches, from which the one closest to the requested sizes
 * can be picked. Each entry lists an entity's places from the earliest drawing to the present one,
 * which comes last; both packing and unpacking rely on that order.
 */
import { mapChanged } from "#foundation/basics/values/map-changed.ts";
import { sameContent, sameItems } from "#foundation/basics/values/same-content.ts";
import { entityMap, type ResizedEntity, type Sketch, type SketchEntity } from "#foundation/model/sketch/sketch.ts";
import { measureSketchDimension } from "#foundation/sketch-edit/dimensions/measure-dimension.ts";

import { evaluateDimensionValues } from "./dimension-values.ts";
import type { SolveRequest } from "./solve-request.ts";

/** Millimetres or degrees. */
const SAME_SIZE = 1e-6;

/** The first one, which the user made, and the latest. */
const MOST_DRAWINGS = 8;

/** The earliest of those in which the fewest sizes differ. */
export function nearestDrawing(drawings: readonly Sketch[], { sketch, paramValues }: SolveRequest): Sketch {
  if (drawings.length === 1) return sketch;
  const driving = sketch.dimensions.filter(({ driven }) => !driven);
  const evaluation = evaluateDimensionValues(driving, new Map(paramValues));
  // Where the evaluation fails, each dimension is compared by its stored value instead.
  const values = evaluation.ok ? evaluation.values : new Map<string, number>();
  const differing = drawings.map((drawing) => {
    const entities = entityMap(drawing);
    return driving.filter(({ id, kind, refs, value }) => {
      const size = measureSketchDimension(entities, kind, refs);
      // An undefined size becomes NaN, which is never greater, so it doesn't count as differing.
      return Math.abs(Number(size) - (values.get(id) ?? value)) > SAME_SIZE;
    }).length;
  });
  // `indexOf` finds the first minimum: counts of 2, 1, 1 give the second drawing. Without drawings
  // it finds nothing, and the sketch itself is returned.
  return drawings[differing.indexOf(Math.min(...differing))] ?? sketch;
}

/** The sketch with the drawings in which earlier values were changed, but for those that it has gone back behind. */
export function remembering(solved: Sketch, drawings: readonly Sketch[]): Sketch {
  // Of nine drawings, the first and the last seven stay, so the second is dropped.
  const known =
    drawings.length > MOST_DRAWINGS ? [...drawings.slice(0, 1), ...drawings.slice(1 - MOST_DRAWINGS)] : drawings;
  // If the third drawing equals the solved one, only the first two are kept; if the first does,
  // nothing is left to remember.
  const same = known.findIndex((drawing) => resizedSince([drawing], solved).length === 0);
  return withResized(solved, resizedSince(same < 0 ? known : known.slice(0, same), solved));
}

/** Whether the user has drawn nothing between the two; values may differ. */
export function isSameDrawing(before: Sketch, after: Sketch): boolean {
  const [former, present] = [drawingParts(before), drawingParts(after)];
  return former.every((part, at) => sameContent(part, present[at]));
}

const drawingParts = ({ entities, constraints, dimensions, projections = [], patterns = [] }: Sketch) => [
  entities,
  constraints,
  dimensions.map(({ id, kind, refs, driven = false }) => [id, kind, refs, driven]),
  projections,
  patterns,
];

export const haveSameSizes = (before: Sketch, after: Sketch): boolean => sameContent(sizesOf(before), sizesOf(after));

const sizesOf = ({ dimensions }: Sketch) => dimensions.map(({ value, expression }) => [value, expression]);

/** The very same where it has them already. */
export function withResized(sketch: Sketch, resized: readonly ResizedEntity[] = []): Sketch {
  if (sameContent(sketch.resized ?? [], resized)) return sketch;
  // The key is left out rather than set to an empty list.
  const { resized: _former, ...others } = sketch;
  return resized.length > 0 ? { ...others, resized } : others;
}

/** None where something else has moved what sizes had moved: then the present drawing alone counts. */
export function earlierDrawings(sketch: Sketch): readonly Sketch[] {
  const { resized = [] } = sketch;
  const present = entityMap(sketch);
  const isInPlace = resized.every(({ id, places }) => {
    const entity = present.get(id);
    // An entity that has been deleted also counts as out of place.
    return entity && sameItems(measuresOf(entity), places.at(-1) ?? []);
  });
  if (!isInPlace) return [];
  const placesOf = new Map(resized.map(({ id, places }) => [id, places]));
  const drawnAs = (drawing: number): Sketch => {
    const entities = mapChanged(sketch.entities, (entity) => {
      const place = placesOf.get(entity.id)?.[drawing];
      return place ? withMeasures(entity, place) : entity;
    });
    return { ...sketch, entities };
  };
  // Every entry has equally many places, so the first tells the number: three places give two
  // drawings, as the last is the present.
  return (resized[0]?.places.slice(1) ?? []).map((_, drawing) => drawnAs(drawing));
}

const resizedSince = (drawings: readonly Sketch[], solved: Sketch): readonly ResizedEntity[] =>
  solved.entities.flatMap((entity, at) => {
    const present = measuresOf(entity);
    // Entities are matched by their position in the list, so drawings must share its order; one
    // that a drawing lacks counts as unmoved there.
    const former = drawings.map(({ entities }) => measuresOf(entities[at] ?? entity));
    return former.every((place) => sameItems(place, present)) ? [] : [{ id: entity.id, places: [...former, present] }];
  });

/** All that solving can change of an entity. */
function measuresOf(entity: SketchEntity): readonly number[] {
  if (entity.kind === "point") return [entity.x, entity.y];
  return entity.kind === "circle" ? [entity.radius] : [];
}

/**
 * Reads the numbers in the order in which `measuresOf` writes them.
 */
function withMeasures(entity: SketchEntity, [first = 0, second = 0]: readonly number[]): SketchEntity {
  if (entity.kind === "point") return { ...entity, x: first, y: second };
  return entity.kind === "circle" ? { ...entity, radius: first } : entity;
}
