import type { Sketch } from "#foundation/model/sketch/sketch.ts";

/**
 * The splines whose rounded corners get another radius. Their ends slide along the arcs; held as sides of an outline, the
 * curves would bend for it.
 */
export function slidingSplines(
  { entities, constraints }: Sketch,
  isResized: (id: string) => boolean,
): ReadonlySet<string> {
  const arcs = new Set(entities.flatMap(({ id, kind }) => (kind === "arc" && isResized(id) ? [id] : [])));
  const touching = new Set(
    constraints.flatMap(({ kind, refs }) => (kind === "tangent" && refs.some((ref) => arcs.has(ref)) ? refs : [])),
  );
  return new Set(entities.flatMap(({ id, kind }) => (kind === "spline" && touching.has(id) ? [id] : [])));
}
