import { entityEndpoints, entityPointIds } from "#foundation/model/sketch/entities.ts";
import type { Sketch } from "#foundation/model/sketch/sketch.ts";

/**
 * The splines at whose ends a rounded or bevelled corner gets another size. Their ends slide to the new place; held as
 * sides of an outline, the curves would bend for it.
 */
export function slidingSplines({ entities }: Sketch, isResized: (id: string) => boolean): ReadonlySet<string> {
  const helpers = entities.flatMap((entity) => (entity.kind === "line" && entity.construction ? [entity] : []));
  const arcs = entities.filter(({ kind }) => kind === "arc");
  const sized = new Set([...arcs, ...helpers].filter(({ id }) => isResized(id)).flatMap(entityPointIds));
  // Helping lines run from the corner to both ends of a bevel, and only one of them has the size.
  const cut = new Set([...sized, ...helpers.flatMap(({ a, b }) => (sized.has(a) || sized.has(b) ? [a, b] : []))]);
  return new Set(
    entities.flatMap((entity) =>
      entity.kind === "spline" && entityEndpoints(entity)?.some((end) => cut.has(end)) ? [entity.id] : [],
    ),
  );
}
