import type { Sketch } from "#foundation/model/sketch/sketch.ts";
import { ApiError } from "#interface/agent-api/errors/api-error.ts";

/** Fails at the first id that names no entity, constraint or dimension. */
export function requireSketchItems({ entities, constraints, dimensions }: Sketch, ids: readonly string[]): void {
  const known = new Set([...entities, ...constraints, ...dimensions].map(({ id }) => id));
  const unknown = ids.find((id) => !known.has(id));
  if (unknown === undefined) return;
  throw new ApiError("notFound", `No sketch item "${unknown}"`, {
    hint: "sketches.list returns the ids of entities, constraints and dimensions.",
  });
}
