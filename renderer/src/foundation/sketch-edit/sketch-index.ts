import { addToList } from "#foundation/basics/values/lists-by-key.ts";
import { entityPointIds } from "#foundation/model/sketch/entities.ts";
import { entityCurves, type SketchCurve } from "#foundation/model/sketch/entity-curves.ts";
import {
  entityMap,
  type CurveEntity,
  type EntityMap,
  type Sketch,
  type SketchEntity,
} from "#foundation/model/sketch/sketch.ts";

/** What edits and tools look up in a sketch over and over. */
export interface SketchIndex {
  readonly entities: EntityMap;
  /** The curves built on a point, in stored order. */
  readonly curvesAt: (pointId: string) => readonly CurveEntity[];
  /** Every curve in stored order, construction and the contours of texts included. */
  readonly curves: () => readonly SketchCurve[];
}

const indexes = new WeakMap<Sketch["entities"], SketchIndex>();

/** Built once for a list of entities: an edit that only constrains keeps the list, and with it the index. */
export function sketchIndex({ entities }: Pick<Sketch, "entities">): SketchIndex {
  let index = indexes.get(entities);
  if (!index) indexes.set(entities, (index = buildIndex(entities)));
  return index;
}

function buildIndex(list: Sketch["entities"]): SketchIndex {
  const entities = entityMap({ entities: list });
  let atPoints: ReadonlyMap<string, readonly CurveEntity[]> | undefined;
  let curves: readonly SketchCurve[] | undefined;
  return {
    entities,
    curvesAt: (pointId) => (atPoints ??= curvesByPoint(list)).get(pointId) ?? [],
    curves: () => (curves ??= list.flatMap((entity) => (entity.kind === "point" ? [] : curvesOf(entities, entity)))),
  };
}

function curvesByPoint(list: Sketch["entities"]): ReadonlyMap<string, readonly CurveEntity[]> {
  const byPoint = new Map<string, CurveEntity[]>();
  for (const entity of list) {
    if (entity.kind === "point") continue;
    for (const id of new Set(entityPointIds(entity))) addToList(byPoint, id, entity);
  }
  return byPoint;
}

interface BuiltCurves {
  readonly points: readonly (SketchEntity | undefined)[];
  readonly curves: readonly SketchCurve[];
}

const built = new WeakMap<CurveEntity, BuiltCurves>();

/** The next sketch takes over the curves whose points stayed, and with them all that was worked out from these. */
function curvesOf(entities: EntityMap, entity: CurveEntity): readonly SketchCurve[] {
  const points = entityPointIds(entity).map((id) => entities.get(id));
  const known = built.get(entity);
  if (known?.points.every((point, i) => point === points[i])) return known.curves;
  const curves = entityCurves(entities, entity).map(({ id, curve }) => ({ id, entityId: entity.id, entity, curve }));
  built.set(entity, { points, curves });
  return curves;
}
