import { dist2 } from "#foundation/basics/math/vec2.ts";
import { curvePoint } from "#foundation/geometry/curves/curve.ts";
import { entityPointIds, isCurveEntity } from "#foundation/model/sketch/entities.ts";
import { pointOf, type OffsetCurves, type Sketch } from "#foundation/model/sketch/sketch.ts";

import { SketchComposer } from "../composer.ts";
import { moveToPoints } from "../copy/move-to-points.ts";
import { sketchIndex } from "../sketch-index.ts";

import { offsetSketchCurves, type OffsetRequest } from "./offset-curves.ts";
import { signedOffsetDistance } from "./signed-distance.ts";

/** Further than the solver leaves a point from its place. */
const MOVED_AWAY = 1e-4;

/**
 * Brings curves that were offset from projected ones back to their distance, once these have moved or were redrawn. What
 * no longer ran beside them before stays where it is. Nothing when there is no room left for one.
 */
export function followOffsets(before: Sketch, after: Sketch): Sketch | undefined {
  let current: Sketch | undefined = after;
  for (const { id, offsets = [] } of before.projections ?? []) {
    for (const [place, curves] of offsets.entries()) {
      current &&= followOffset(before, current, { id, place, curves });
    }
  }
  return current;
}

interface PlacedOffset {
  /** Of the projection. */
  readonly id: string;
  readonly place: number;
  readonly curves: OffsetCurves;
}

function followOffset(before: Sketch, after: Sketch, { id, place, curves }: PlacedOffset): Sketch | undefined {
  const request = requestFor(before, after, curves);
  const former = request && offsetAgain(before, id, request);
  if (!former || !isInPlace(before, curves, former)) return after;
  const present = offsetAgain(after, id, request);
  if (!present) return undefined;
  // How far would a new rounding run from its own between two sides at different distances?
  const sizes = [...(request.distances?.values() ?? [])].map(Math.abs);
  const isEven = Math.max(...sizes) - Math.min(...sizes) <= MOVED_AWAY;
  if (!isEven && Object.keys(present.curves).some((source) => !(source in curves))) return undefined;

  const names = namesFor(after, curves, present);
  const nameOf = (name: string): string => names.get(name) ?? name;
  const composer = new SketchComposer(after);
  const kept = new Set(names.values());
  const gone = new Set(Object.values(curves).filter((curve) => !kept.has(curve)));
  composer.entities.revise((entity) => (gone.has(entity.id) ? undefined : entity));
  const { construction } = sketchIndex(before).entities.get(Object.values(curves)[0] ?? "") ?? {};
  for (const entity of present.sketch.entities) {
    if (sketchIndex(after).entities.has(entity.id)) continue;
    const named = { ...(isCurveEntity(entity) ? moveToPoints(entity, nameOf) : entity), id: nameOf(entity.id) };
    composer.entities.set(construction && isCurveEntity(entity) ? { ...named, construction } : named);
  }
  const now = Object.fromEntries(Object.entries(present.curves).map(([source, curve]) => [source, nameOf(curve)]));
  composer.projections.revise((projection) =>
    projection.id === id
      ? { ...projection, offsets: (projection.offsets ?? []).map((known, i) => (i === place ? now : known)) }
      : projection,
  );
  const { reservedNames } = after;
  return { ...composer.result().sketch, ...(reservedNames && { reservedNames }) };
}

/** How far each curve runs beside its own, by those that are still there; a dimension may have moved single ones. */
function requestFor(before: Sketch, after: Sketch, curves: OffsetCurves): OffsetRequest | undefined {
  const drawn = new Map(
    sketchIndex(before)
      .curves()
      .map(({ id, curve }) => [id, curve]),
  );
  const present = sketchIndex(after).entities;
  const distances = new Map(
    Object.entries(curves).flatMap(([source, offset]) => {
      const curve = drawn.get(offset);
      if (!curve || !drawn.has(source)) return [];
      return [[source, signedOffsetDistance(before, source, curvePoint(curve, 0.5))] as const];
    }),
  );
  const first = [...distances].find(([source]) => present.has(source));
  return first && { curveId: first[0], distance: first[1], single: Object.keys(curves).length === 1, distances };
}

interface OffsetAgain {
  readonly sketch: Sketch;
  readonly curves: OffsetCurves;
}

function offsetAgain(sketch: Sketch, projectionId: string, request: OffsetRequest): OffsetAgain | undefined {
  const edit = offsetSketchCurves(sketch, [request]);
  const known = sketch.projections?.find(({ id }) => id === projectionId)?.offsets ?? [];
  const found = edit?.sketch.projections?.find(({ id }) => id === projectionId)?.offsets ?? [];
  const curves = found.length > known.length ? found.at(-1) : undefined;
  return edit && curves && { sketch: edit.sketch, curves };
}

function isInPlace({ entities }: Sketch, curves: OffsetCurves, former: OffsetAgain): boolean {
  const before = sketchIndex({ entities }).entities;
  const again = sketchIndex(former.sketch).entities;
  return Object.entries(curves).every(([source, id]) => {
    const [curve, expected] = [before.get(id), again.get(former.curves[source] ?? "")];
    if (!curve || curve.kind !== expected?.kind) return false;
    const expectedPoints = entityPointIds(expected);
    return entityPointIds(curve).every((point, i) => {
      const [at, place] = [pointOf(before, point), pointOf(again, expectedPoints[i] ?? "")];
      return at && place && dist2(at, place) <= MOVED_AWAY;
    });
  });
}

/** New curves and points take the ids of those whose place they take. */
function namesFor(after: Sketch, curves: OffsetCurves, present: OffsetAgain): ReadonlyMap<string, string> {
  const [known, fresh] = [sketchIndex(after).entities, sketchIndex(present.sketch).entities];
  const names = new Map<string, string>();
  const taken = new Set<string>();
  const give = (from: string, to: string | undefined): void => {
    if (to === undefined || names.has(from) || taken.has(to)) return;
    names.set(from, to);
    taken.add(to);
  };
  for (const [source, id] of Object.entries(present.curves)) {
    const former = known.get(curves[source] ?? "");
    const curve = fresh.get(id);
    if (!former || former.kind !== curve?.kind) continue;
    give(id, former.id);
    const points = entityPointIds(former);
    for (const [i, point] of entityPointIds(curve).entries()) give(point, points[i]);
  }
  return names;
}
