import { addToList } from "#foundation/basics/values/lists-by-key.ts";
import { ORIGIN_POINT_ID, type Sketch } from "#foundation/model/sketch/sketch.ts";
import { movablePointIds } from "#foundation/sketch-edit/movable-points.ts";
import { sketchIndex } from "#foundation/sketch-edit/sketch-index.ts";

/** Of a sketch what hangs together with these points, by curves, constraints or dimensions: nothing else moves with them. */
export function tiedPart(sketch: Sketch, pointIds: readonly string[]): Sketch {
  const { entities, curvesAt } = sketchIndex(sketch);
  const partners = new Map<string, (readonly string[])[]>();
  for (const { refs } of [...sketch.constraints, ...sketch.dimensions])
    for (const ref of refs) addToList(partners, ref, refs);

  const part = new Set(pointIds);
  // It grows while it is walked through.
  for (const id of part) {
    const curves = curvesAt(id).map((curve) => curve.id);
    for (const next of [...curves, ...movablePointIds(entities.get(id)), ...(partners.get(id) ?? []).flat()])
      if (next !== ORIGIN_POINT_ID) part.add(next);
  }
  const isTied = ({ refs }: { readonly refs: readonly string[] }): boolean => refs.some((ref) => part.has(ref));
  return {
    ...sketch,
    entities: sketch.entities.filter(({ id }) => part.has(id)),
    constraints: sketch.constraints.filter(isTied),
    dimensions: sketch.dimensions.filter(isTied),
  };
}
