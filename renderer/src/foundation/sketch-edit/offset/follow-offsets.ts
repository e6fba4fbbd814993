import { dist2, dot2 } from "#foundation/basics/math/vec2.ts";
import { curvePoint, curveTangent, isClosedCurve } from "#foundation/geometry/curves/curve.ts";
import { edgeSide } from "#foundation/model/references/topology-keys.ts";
import { entityPointIds, isCurveEntity, isRoundEntity } from "#foundation/model/sketch/entities.ts";
import { pointOf, type OffsetCurves, type Sketch } from "#foundation/model/sketch/sketch.ts";

import { SketchComposer } from "../composer.ts";
import { moveToPoints } from "../copy/move-to-points.ts";
import { sketchIndex } from "../sketch-index.ts";

import { offsetAgain, type OffsetAgain } from "./offset-again.ts";
import type { OffsetRequest } from "./offset-curves.ts";
import { signedOffsetDistance } from "./signed-distance.ts";

/** Further than the solver leaves a point from its place. */
const MOVED_AWAY = 1e-4;

interface FollowedOffsets {
  readonly sketch: Sketch;
  /** Those that no longer ran beside their curves before, or whose curves are gone, and that are where they were. */
  readonly strays: readonly OffsetCurves[];
}

/**
 * Brings curves that were offset from projected ones back to their distance, once these have moved or were redrawn.
 * Nothing when there is no room left for one.
 */
export function followOffsets(before: Sketch, after: Sketch): FollowedOffsets | undefined {
  let sketch = after;
  const strays: OffsetCurves[] = [];
  for (const { id, offsets = [] } of before.projections ?? []) {
    for (const [place, curves] of offsets.entries()) {
      const request = requestsFor(before, sketch, id, curves).find((each) => {
        const former = offsetAgain(before, id, each);
        return former && isInPlace(before, curves, former);
      });
      // With a hole goes what its plug was drawn from, and the rest of the sketch still follows.
      if (request?.heir === undefined) strays.push(curves);
      else {
        const followed = followOffset(before, sketch, { id, place, curves }, { ...request, curveId: request.heir });
        if (!followed) return undefined;
        sketch = followed;
      }
    }
  }
  return { sketch, strays };
}

interface PlacedOffset {
  /** Of the projection. */
  readonly id: string;
  readonly place: number;
  readonly curves: OffsetCurves;
}

function followOffset(
  before: Sketch,
  after: Sketch,
  { id, place, curves }: PlacedOffset,
  request: OffsetRequest,
): Sketch | undefined {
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
  return composer.result().sketch;
}

interface FormerRequest extends OffsetRequest {
  /** The curve that stands in its place now. */
  readonly heir: string | undefined;
}

/**
 * How far each curve runs beside its own; a dimension may have moved single ones. The first request that gives the
 * curves as they were drawn is the right one.
 */
function requestsFor(
  before: Sketch,
  after: Sketch,
  projectionId: string,
  curves: OffsetCurves,
): readonly FormerRequest[] {
  const drawn = new Map(
    sketchIndex(before)
      .curves()
      .map(({ id, curve }) => [id, curve]),
  );
  const sources = Object.entries(curves).flatMap(([curveId, offset]) => {
    const [source, curve] = [drawn.get(curveId), drawn.get(offset)];
    if (!source || !curve) return [];
    const distance = signedOffsetDistance(before, curveId, curvePoint(curve, 0.5));
    return [{ curveId, distance, source, curve, heir: heirOf(before, after, projectionId, curveId) }];
  });
  // A post that runs through the wall has left arcs of one side on the inside and on the outside.
  const found =
    sources.find(({ curveId, heir }) => heir === curveId) ??
    sources.find(({ heir }) => heir !== undefined) ??
    sources[0];
  // The curves run the way of the one that was offset first. When that is gone, the next may run the other way.
  const along = sources.find(
    ({ curveId, heir, source, curve }) =>
      heir === curveId && source.kind === "line" && dot2(curveTangent(source, 0), curveTangent(curve, 0)) > 0,
  );
  const distances = new Map(sources.map(({ curveId, distance }) => [curveId, distance]));
  return [found, along].flatMap((each) => {
    if (!each) return [];
    const { curveId, distance, heir, source } = each;
    const single = Object.keys(curves).length === 1 && !isClosedCurve(source);
    return [{ curveId, distance, heir, single, distances }];
  });
}

/** The curve itself, or the arc that a post has left of a circle, and the other way round. All of them run one way. */
function heirOf(before: Sketch, after: Sketch, projectionId: string, curveId: string): string | undefined {
  const { entities } = sketchIndex(after);
  if (entities.has(curveId)) return curveId;
  const [former, present] = [before, after].map(({ projections }) =>
    projections?.find(({ id }) => id === projectionId),
  );
  const edge = former?.edges?.[curveId];
  if (edge === undefined || !isRoundEntity(sketchIndex(before).entities.get(curveId))) return undefined;
  return present?.entities.find(
    (id) => isRoundEntity(entities.get(id)) && edgeSide(present.edges?.[id] ?? "") === edgeSide(edge),
  );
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
