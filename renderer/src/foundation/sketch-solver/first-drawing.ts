import { mapChanged } from "#foundation/basics/values/map-changed.ts";
import { sameContent, sameItems } from "#foundation/basics/values/same-content.ts";
import { entityMap, type ResizedEntity, type Sketch, type SketchEntity } from "#foundation/model/sketch/sketch.ts";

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
  const { resized: _former, ...others } = sketch;
  return resized.length > 0 ? { ...others, resized } : others;
}

/**
 * The sketch as the user last drew it, with the present values; itself where these haven't moved anything, or something
 * else has since then.
 */
export function firstDrawing(sketch: Sketch): Sketch {
  const { resized = [] } = sketch;
  const present = entityMap(sketch);
  const isInPlace = resized.every(({ id, places }) => {
    const entity = present.get(id);
    return entity && sameItems(measuresOf(entity), places.at(-1) ?? []);
  });
  if (!isInPlace || resized.length === 0) return sketch;
  const drawn = new Map(resized.map(({ id, places }) => [id, places[0] ?? []]));
  const entities = mapChanged(sketch.entities, (entity) => withMeasures(entity, drawn.get(entity.id)));
  return { ...sketch, entities };
}

/** The solved sketch with what it needs to tell how it was drawn first. */
export function remembering(solved: Sketch, drawn: Sketch): Sketch {
  const resized = solved.entities.flatMap((entity, at): readonly ResizedEntity[] => {
    const [first, present] = [drawn.entities[at] ?? entity, entity].map(measuresOf);
    return first && present && !sameItems(first, present) ? [{ id: entity.id, places: [first, present] }] : [];
  });
  return withResized(solved, resized);
}

/** All that solving can change of an entity. */
function measuresOf(entity: SketchEntity): readonly number[] {
  if (entity.kind === "point") return [entity.x, entity.y];
  return entity.kind === "circle" ? [entity.radius] : [];
}

function withMeasures(entity: SketchEntity, [first, second = 0]: readonly number[] = []): SketchEntity {
  if (first === undefined) return entity;
  if (entity.kind === "point") return { ...entity, x: first, y: second };
  return entity.kind === "circle" ? { ...entity, radius: first } : entity;
}
