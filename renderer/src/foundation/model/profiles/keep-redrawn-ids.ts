import { dist2, dot2, type Box2 } from "#foundation/basics/math/vec2.ts";
import { mapChanged } from "#foundation/basics/values/map-changed.ts";
import { boxesOverlap } from "#foundation/geometry/curves/boxes-overlap.ts";
import { curvePoint, curveTangent, type Curve2D } from "#foundation/geometry/curves/curve.ts";
import { pointInPolygon } from "#foundation/geometry/curves/polygon.ts";

import type { Sketch } from "../sketch/sketch.ts";

import { polygonBox, regionPolygon } from "./loop-polygon.ts";
import type { ProfilePiece, SketchProfile } from "./sketch-profile.ts";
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
  // The outlines of texts are no entities of their own.
  const fresh = changedRegions(now, (id) => ids.has(id) && !oldIds.has(id));
  const gone = changedRegions(before, (id) => oldIds.has(id) && !ids.has(id));
  const found = fresh.flatMap((region) =>
    gone.filter((old) => takesPlaceOf(region, old)).flatMap((old) => redrawnEdges(region, old)),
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

interface ChangedRegion {
  readonly region: SketchProfile;
  readonly box: Box2;
  readonly isSolid: boolean;
  /** The curves in question, with the region to their left. */
  readonly edges: readonly ProfilePiece[];
}

function changedRegions(
  regions: readonly SketchProfile[],
  isWanted: (id: string) => boolean,
): readonly ChangedRegion[] {
  const edgesOf = ({ outer }: SketchProfile) => outer.pieces.filter(({ entityId }) => isWanted(entityId));
  const changed = regions.filter((region) => edgesOf(region).length > 0);
  const solid = new Set(changed.length > 0 ? solidRegions(regions) : []);
  return changed.map((region) => ({
    region,
    box: polygonBox(regionPolygon(region.outer)),
    isSolid: solid.has(region),
    edges: edgesOf(region),
  }));
}

const takesPlaceOf = (region: ChangedRegion, old: ChangedRegion): boolean =>
  region.isSolid === old.isSolid &&
  boxesOverlap(region.box, old.box, 0) &&
  (isAround(region.region, old.region) || isAround(old.region, region.region));

const isAround = ({ outer }: SketchProfile, { sample }: SketchProfile): boolean =>
  pointInPolygon(sample, regionPolygon(outer));

const redrawnEdges = (region: ChangedRegion, old: ChangedRegion): readonly Redrawn[] =>
  region.edges.flatMap(({ entityId: from, curve }) =>
    old.edges
      .filter(
        (edge) => edge.curve.kind === curve.kind && dot2(middleOf(edge.curve).along, middleOf(curve).along) > ALIKE,
      )
      .map((edge) => ({ from, to: edge.entityId, distance: dist2(middleOf(edge.curve).at, middleOf(curve).at) })),
  );

const middleOf = (curve: Curve2D) => ({ at: curvePoint(curve, 0.5), along: curveTangent(curve, 0.5) });

function withNames<Edited extends Sketch>(sketch: Edited, nameOf: (id: string) => string): Edited {
  const renamed = (ids: readonly string[]): readonly string[] => ids.map(nameOf);
  const { entities, constraints, dimensions, projections, patterns } = sketch;
  return {
    ...sketch,
    entities: mapChanged(entities, (entity) => ({ ...entity, id: nameOf(entity.id) })),
    constraints: mapChanged(constraints, (constraint) => ({ ...constraint, refs: renamed(constraint.refs) })),
    dimensions: mapChanged(dimensions, (dimension) => ({ ...dimension, refs: renamed(dimension.refs) })),
    ...(projections && {
      projections: mapChanged(projections, ({ edges, offsets, ...projection }) => ({
        ...projection,
        entities: renamed(projection.entities),
        ...(edges && { edges: Object.fromEntries(Object.entries(edges).map(([id, edge]) => [nameOf(id), edge])) }),
        ...(offsets && {
          offsets: offsets.map((curves) =>
            Object.fromEntries(Object.entries(curves).map(([id, curve]) => [nameOf(id), nameOf(curve)])),
          ),
        }),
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
