import type { Box2, Vec2 } from "#foundation/basics/math/vec2.ts";
import { groupBy } from "#foundation/basics/values/lists-by-key.ts";
import { pointInPolygon } from "#foundation/geometry/curves/polygon.ts";

import { entityEndpoints, entityPointIds, isCurveEntity } from "../../sketch/entities.ts";
import { entityMap, type CurveEntity, type Sketch, type SketchEntity } from "../../sketch/sketch.ts";
import { polygonBox, regionPolygon } from "../loop-polygon.ts";
import { regionKeyEntities } from "../region-keys.ts";
import { boundaryIds, type SketchProfile } from "../sketch-profile.ts";
import { sketchProfiles } from "../sketch-profiles.ts";

interface Drawn {
  readonly sketch: Pick<Sketch, "entities">;
  readonly regions: ReadonlyMap<string, SketchProfile>;
  /** The regions that are asked about. */
  readonly changed: readonly SketchProfile[];
}

/** The closed outlines that are in a sketch before and after an edit, by the curves that they are made of. */
export interface LastingOutlines {
  /** The innermost one around each region of both sketches. */
  readonly around: ReadonlyMap<SketchProfile, string | undefined>;
  /** The regions within an outline that only their sketch has, as in a slot that was drawn since. */
  readonly enclosed: ReadonlySet<SketchProfile>;
  /** What the old outlines enclosed that were deleted since, trimmed open, or trimmed into one with another. */
  readonly gone: readonly (readonly Vec2[])[];
  /** Their curves, with the outline of each. */
  readonly curves: ReadonlyMap<string, string>;
}

type Outlines = ReadonlyMap<string, SketchProfile>;

export function lastingOutlines(before: Drawn, after: Drawn): LastingOutlines {
  const curveIds = new Set(
    [before, after].flatMap(({ changed }) => changed.flatMap(({ key }) => regionKeyEntities(key))),
  );
  const [old, now] = [closedOutlines(before, curveIds), closedOutlines(after, curveIds)];
  const lasting = sharedWith(old, now);
  // Of two that cross, the same has to count as the inner one before and after, whichever is the smaller now.
  const sizeOf = (key: string): number => (old.get(key) ?? now.get(key))?.outer.area ?? 0;
  const around = new Map([
    ...outlinesAround(before.changed, sharedWith(now, old), sizeOf),
    ...outlinesAround(after.changed, lasting, sizeOf),
  ]);
  return {
    around,
    enclosed: new Set([...enclosedByOwn(before, after), ...enclosedByOwn(after, before)]),
    gone: withoutSuccessor(old, now).map(({ outer }) => regionPolygon(outer)),
    curves: new Map([...lasting.keys()].flatMap((key) => regionKeyEntities(key).map((id) => [id, key]))),
  };
}

/** An outline with a rounded corner is still the same; one that was joined to a plate isn't. */
function withoutSuccessor(old: Outlines, now: Outlines): readonly SketchProfile[] {
  const owners = new Map([...old.keys()].flatMap((key) => regionKeyEntities(key).map((id) => [id, key])));
  const origins = [...now.keys()].map((key) => new Set(regionKeyEntities(key).flatMap((id) => owners.get(id) ?? [])));
  const lasting = new Set(origins.flatMap(([key, another]) => (key === undefined || another ? [] : key)));
  return [...old].flatMap(([key, outline]) => (lasting.has(key) ? [] : outline));
}

/** Of the regions that are asked about, those within an outline on their edge that the other sketch hasn't. */
function enclosedByOwn({ sketch, regions, changed }: Drawn, other: Drawn): readonly SketchProfile[] {
  const others = new Set(other.sketch.entities.filter(isBoundary).map(({ id }) => id));
  const entities = sketch.entities.filter(({ id }) => !others.has(id));
  const insides = insidesOfOutlines({ sketch: { entities }, regions }, new Set(changed.flatMap(boundaryIds)));
  return changed.filter((region) =>
    boundaryIds(region).some((id) => pointInPolygon(region.sample, insides.get(id) ?? [])),
  );
}

/** What the closed outlines with any of these curves enclose, by all their curves. */
export function insidesOfOutlines(
  drawn: Pick<Drawn, "sketch" | "regions">,
  curveIds: Iterable<string>,
): ReadonlyMap<string, readonly Vec2[]> {
  const outlines = [...closedOutlines(drawn, curveIds).values()];
  return new Map(
    outlines.flatMap(({ key, outer }) => {
      const polygon = regionPolygon(outer);
      return regionKeyEntities(key).map((id) => [id, polygon] as const);
    }),
  );
}

const sharedWith = (others: Outlines, outlines: Outlines): Outlines =>
  new Map([...outlines].filter(([key]) => others.has(key)));

/**
 * The outlines with any of these curves as they were drawn, whatever crosses them: a circle, or curves that follow each
 * other from end to end. Those that branch or cross themselves are left out.
 */
export function closedOutlines(
  { sketch, regions }: Pick<Drawn, "sketch" | "regions">,
  curveIds: Iterable<string>,
): Outlines {
  const entities = entityMap(sketch);
  const ends = sketch.entities
    .filter(isBoundary)
    .flatMap((curve) => (entityEndpoints(curve) ?? []).map((pointId) => ({ pointId, curve })));
  const byPoint = groupBy(ends, ({ pointId }) => pointId);
  const outlines = new Map<string, SketchProfile>();
  const seen = new Set<string>();
  for (const id of curveIds) {
    const first = entities.get(id);
    if (seen.has(id) || !first || !isBoundary(first)) continue;
    const chain = new Set([first]);
    let isClosed = true;
    for (const curve of chain) {
      seen.add(curve.id);
      for (const pointId of entityEndpoints(curve) ?? []) {
        const meeting = byPoint.get(pointId) ?? [];
        isClosed &&= meeting.length === 2;
        for (const { curve: next } of meeting) chain.add(next);
      }
    }
    const uncrossed = first.kind === "circle" ? regions.get(id) : undefined;
    const points = new Set([...chain].flatMap(entityPointIds));
    const alone = [...[...points].flatMap((pointId) => entities.get(pointId) ?? []), ...chain];
    const [region, another] = uncrossed ? [uncrossed] : isClosed ? sketchProfiles({ entities: alone }) : [];
    if (region && !another) outlines.set(region.key, region);
  }
  return outlines;
}

const isBoundary = (entity: SketchEntity): entity is CurveEntity =>
  isCurveEntity(entity) && entity.kind !== "text" && entity.construction !== true;

/** The innermost of the outlines around each region. */
function outlinesAround(
  regions: readonly SketchProfile[],
  outlines: Outlines,
  sizeOf: (key: string) => number,
): ReadonlyMap<SketchProfile, string | undefined> {
  const fromInside = [...outlines.values()]
    .toSorted((a, b) => sizeOf(a.key) - sizeOf(b.key))
    .map(({ key, outer }) => {
      const polygon = regionPolygon(outer);
      return { key, polygon, box: polygonBox(polygon) };
    });
  return new Map(
    regions.map((region) => {
      const { sample } = region;
      return [
        region,
        fromInside.find(({ polygon, box }) => isInBox(sample, box) && pointInPolygon(sample, polygon))?.key,
      ];
    }),
  );
}

const isInBox = ([x, y]: SketchProfile["sample"], [minX, minY, maxX, maxY]: Box2): boolean =>
  x >= minX && x <= maxX && y >= minY && y <= maxY;
