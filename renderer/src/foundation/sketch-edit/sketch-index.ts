import { entityPointIds } from "../sketch/entities.ts";
import { entityMap, type CurveEntity, type EntityMap, type Sketch } from "../sketch/sketch.ts";

/** What edits and tools look up in a sketch over and over. */
export interface SketchIndex {
  readonly entities: EntityMap;
  /** The curves built on a point, in the sketch's order. */
  readonly curvesAt: (pointId: string) => readonly CurveEntity[];
}

const indexes = new WeakMap<Sketch["entities"], SketchIndex>();

/** Built once for a list of entities: an edit that only constrains keeps the list, and with it the index. */
export function sketchIndex({ entities }: Pick<Sketch, "entities">): SketchIndex {
  let index = indexes.get(entities);
  if (!index) indexes.set(entities, (index = buildIndex(entities)));
  return index;
}

function buildIndex(entities: Sketch["entities"]): SketchIndex {
  let atPoints: ReadonlyMap<string, readonly CurveEntity[]> | undefined;
  return {
    entities: entityMap({ entities }),
    curvesAt: (pointId) => (atPoints ??= curvesByPoint(entities)).get(pointId) ?? [],
  };
}

function curvesByPoint(entities: Sketch["entities"]): ReadonlyMap<string, readonly CurveEntity[]> {
  const byPoint = new Map<string, CurveEntity[]>();
  for (const entity of entities) {
    if (entity.kind === "point") continue;
    for (const id of new Set(entityPointIds(entity))) {
      const curves = byPoint.get(id);
      if (curves) curves.push(entity);
      else byPoint.set(id, [entity]);
    }
  }
  return byPoint;
}
