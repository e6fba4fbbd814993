/*
 * Traces copies in a pattern back to the entities that they were first made from, not just to the
 * copy before. Points have to be settled first, from lines and constraints, because curves without
 * a source of their own are then matched by the sources of their points.
 */
import { sameContent } from "#foundation/basics/values/same-content.ts";

import { entityPointIds, isCurveEntity } from "../../sketch/entities.ts";
import { entityMap, type Sketch, type SketchPattern } from "../../sketch/sketch.ts";

/** By the ids of copies. Each copied point hangs on the one before, and the curves on the points. */
export function sourcesOfCopies(
  { entities, constraints }: Sketch,
  pattern: SketchPattern,
): ReadonlyMap<string, string> {
  const byId = entityMap({ entities });
  const created = new Set(pattern.created);
  const sources = new Map<string, string>();
  const sourceOf = (id: string): string => sources.get(id) ?? id;
  for (const id of pattern.kind === "linear" ? pattern.lines : []) {
    const line = byId.get(id);
    if (line?.kind === "line") sources.set(line.b, line.a);
  }
  for (const { kind, refs } of constraints) {
    const [from = "", copy = ""] = refs;
    if (created.has(copy) && (kind === "translate" || kind === "rotate" || kind === "equal")) {
      // This relies on constraints in the order of copying: p1 to p2, then p2 to p3 gives p3 the
      // source p1, while the reverse order would leave it at p2.
      sources.set(copy, sourceOf(from));
    }
  }
  const originals = pattern.sources.flatMap((id) => byId.get(id) ?? []).filter(isCurveEntity);
  for (const id of pattern.created) {
    const curve = byId.get(id);
    if (!isCurveEntity(curve) || sources.has(id)) continue;
    const points = entityPointIds(curve).map(sourceOf);
    const original = originals.find(
      (candidate) => candidate.kind === curve.kind && sameContent(entityPointIds(candidate), points),
    );
    if (original) sources.set(id, original.id);
  }
  return sources;
}
