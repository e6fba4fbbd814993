import { dot2, sub2 } from "#foundation/basics/math/vec2.ts";
import { mapChanged } from "#foundation/basics/values/map-changed.ts";

import { entityMap, pointOf, type Sketch, type SketchEntity } from "../../../sketch/sketch.ts";
import { withEntityIds } from "../../../sketch/with-entity-ids.ts";

type Drawing = Pick<Sketch, "entities">;

/** Finds out which lines run against those whose ids they are to get. */
export function linesAgainst(drawn: Drawing, former: Drawing): (id: string, formerId: string) => boolean {
  const [now, before] = [entityMap(drawn), entityMap(former)];
  const alongOf = (entities: typeof now, entity: SketchEntity | undefined) => {
    if (entity?.kind !== "line") return undefined;
    const [a, b] = [pointOf(entities, entity.a), pointOf(entities, entity.b)];
    return a && b && sub2(b, a);
  };
  return (id, formerId) => {
    const [along, old] = [alongOf(now, now.get(id)), alongOf(before, before.get(formerId))];
    return along !== undefined && old !== undefined && dot2(along, old) < 0;
  };
}

/** The curves whose direction counts in the sketch itself: angles are measured from it, and copies stand along it. */
export const directedCurves = ({ dimensions, patterns = [] }: Sketch): ReadonlySet<string> =>
  new Set([
    ...dimensions.flatMap(({ kind, refs }) => (kind === "angle" ? refs : [])),
    ...patterns.flatMap((pattern) => (pattern.kind === "linear" ? pattern.lines : [])),
  ]);

/**
 * Curves get these ids, and lines the direction of those who had them: steps turn about lines, and regions on their two
 * sides are told apart by it.
 */
export function withFormerIds<Edited extends Sketch>(
  sketch: Edited,
  former: Drawing,
  names: ReadonlyMap<string, string>,
): Edited {
  if (names.size === 0) return sketch;
  const isAgainst = linesAgainst(sketch, former);
  const directed = directedCurves(sketch);
  const entities = mapChanged(sketch.entities, (entity) => {
    const formerId = entity.kind === "line" && !directed.has(entity.id) ? names.get(entity.id) : undefined;
    return entity.kind === "line" && formerId !== undefined && isAgainst(entity.id, formerId)
      ? { ...entity, a: entity.b, b: entity.a }
      : entity;
  });
  return withEntityIds({ ...sketch, entities }, (id) => names.get(id) ?? id);
}
