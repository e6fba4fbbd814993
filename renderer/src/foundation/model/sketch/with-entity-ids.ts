/*
 * Builds a copy of a sketch in which ids go through `nameOf`, and leaves the given sketch as it
 * was. Constraints, dimensions, projections and patterns keep their own ids; it is their lists of
 * references that are mapped.
 */
import { mapChanged } from "#foundation/basics/values/map-changed.ts";

import type { Sketch } from "./sketch.ts";

/** With other ids for its entities, wherever it names them. */
export function withEntityIds<Edited extends Sketch>(sketch: Edited, nameOf: (id: string) => string): Edited {
  // `nameOf` is asked again at each mention, so it must answer alike each time. References may
  // include the origin, so it needs an answer for that too.
  const renamed = (ids: readonly string[]): readonly string[] => ids.map(nameOf);
  // The last three may be missing; spreading undefined adds no key, so a missing list stays
  // missing.
  const { entities, constraints, dimensions, projections, patterns, resized } = sketch;
  return {
    ...sketch,
    entities: mapChanged(entities, (entity) => ({ ...entity, id: nameOf(entity.id) })),
    constraints: mapChanged(constraints, (constraint) => ({ ...constraint, refs: renamed(constraint.refs) })),
    dimensions: mapChanged(dimensions, (dimension) => ({ ...dimension, refs: renamed(dimension.refs) })),
    ...(projections && {
      projections: mapChanged(projections, ({ edges, offsets, ...projection }) => ({
        ...projection,
        entities: renamed(projection.entities),
        ...(edges && { edges: Object.fromEntries(Object.entries(edges).map(([id, edge]) => [nameOf(id), edge])) }),
        ...(offsets && {
          offsets: offsets.map((curves) =>
            Object.fromEntries(Object.entries(curves).map(([id, curve]) => [nameOf(id), nameOf(curve)])),
          ),
        }),
      })),
    }),
    ...(patterns && {
      patterns: mapChanged(patterns, (pattern) => ({
        ...pattern,
        sources: renamed(pattern.sources),
        created: renamed(pattern.created),
        ...(pattern.kind === "linear" && { lines: renamed(pattern.lines) }),
      })),
    }),
    ...(resized && { resized: mapChanged(resized, (entity) => ({ ...entity, id: nameOf(entity.id) })) }),
  };
}
