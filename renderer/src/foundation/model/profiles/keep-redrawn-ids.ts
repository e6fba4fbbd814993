import { dist2, dot2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { mapChanged } from "#foundation/basics/values/map-changed.ts";
import { curvePoint, curveTangent, type Curve2D } from "#foundation/geometry/curves/curve.ts";
import { pointInPolygon } from "#foundation/geometry/curves/polygon.ts";

import type { Sketch } from "../sketch/sketch.ts";

import { regionPolygon } from "./loop-polygon.ts";
import type { SketchProfile } from "./sketch-profile.ts";
import { readySketchProfiles } from "./sketch-profiles.ts";
import { solidRegions } from "./solid-regions.ts";

/** Curves of a region that run this much alike, by the cosine between them, can stand for each other. */
const ALIKE = 0.9;

interface Redrawn {
  readonly from: string;
  readonly to: string;
  readonly distance: number;
}

/**
 * Gives curves that were drawn in place of deleted ones the ids of those, so that steps find the faces and edges along
 * them again. What was drawn elsewhere, or runs another way, is something new.
 */
export function keepRedrawnIds<Edited extends Sketch>(sketch: Edited, previous: Sketch): Edited {
  const [ids, oldIds] = [sketch, previous].map(({ entities }) => new Set(entities.map(({ id }) => id)));
  const [now, before] = [readySketchProfiles(sketch), readySketchProfiles(previous)];
  if (!ids || !oldIds || !now || !before) return sketch;
  const fresh = edgesOf(now, (id) => !oldIds.has(id));
  const gone = edgesOf(before, (id) => !ids.has(id));
  const found = fresh.flatMap((edge) =>
    gone.flatMap((old): readonly Redrawn[] =>
      isRedrawn(old, edge) ? [{ from: edge.id, to: old.id, distance: dist2(edge.middle, old.middle) }] : [],
    ),
  );
  const names = new Map<string, string>();
  const taken = new Set<string>();
  for (const { from, to } of found.toSorted((a, b) => a.distance - b.distance)) {
    if (names.has(from) || taken.has(to)) continue;
    names.set(from, to);
    taken.add(to);
  }
  return names.size > 0 ? withNames(sketch, (id) => names.get(id) ?? id) : sketch;
}

/** A curve along the edge of a region. */
interface Edge {
  readonly id: string;
  readonly kind: Curve2D["kind"];
  readonly middle: Vec2;
  /** With the region to its left. */
  readonly direction: Vec2;
  readonly region: SketchProfile;
  readonly isSolid: boolean;
}

function edgesOf(regions: readonly SketchProfile[], isWanted: (id: string) => boolean): readonly Edge[] {
  const changed = regions.filter(({ outer }) => outer.pieces.some(({ entityId }) => isWanted(entityId)));
  const solid = new Set(changed.length > 0 ? solidRegions(regions) : []);
  return changed.flatMap((region) =>
    region.outer.pieces.flatMap(({ entityId: id, curve }) =>
      isWanted(id)
        ? [
            {
              id,
              kind: curve.kind,
              middle: curvePoint(curve, 0.5),
              direction: curveTangent(curve, 0.5),
              region,
              isSolid: solid.has(region),
            },
          ]
        : [],
    ),
  );
}

const isRedrawn = (old: Edge, edge: Edge): boolean =>
  old.kind === edge.kind &&
  old.isSolid === edge.isSolid &&
  dot2(old.direction, edge.direction) > ALIKE &&
  (isAround(old.region, edge.region) || isAround(edge.region, old.region));

const isAround = ({ outer }: SketchProfile, { sample }: SketchProfile): boolean =>
  pointInPolygon(sample, regionPolygon(outer));

function withNames<Edited extends Sketch>(sketch: Edited, nameOf: (id: string) => string): Edited {
  const renamed = (ids: readonly string[]): readonly string[] => ids.map(nameOf);
  const { entities, constraints, dimensions, projections, patterns } = sketch;
  return {
    ...sketch,
    entities: mapChanged(entities, (entity) => ({ ...entity, id: nameOf(entity.id) })),
    constraints: mapChanged(constraints, (constraint) => ({ ...constraint, refs: renamed(constraint.refs) })),
    dimensions: mapChanged(dimensions, (dimension) => ({ ...dimension, refs: renamed(dimension.refs) })),
    ...(projections && {
      projections: mapChanged(projections, (projection) => ({
        ...projection,
        entities: renamed(projection.entities),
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
  };
}
