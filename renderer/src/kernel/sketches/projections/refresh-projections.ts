import { add2, dist2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { mixPoints } from "#foundation/geometry/curves/bezier.ts";
import type { ProjectionStatus, RedrawnSketch } from "#foundation/model/evaluation/evaluated-sketch.ts";
import type { PlaneFrame } from "#foundation/model/references/plane-frame.ts";
import { entityEndpoints } from "#foundation/model/sketch/entities.ts";
import {
  pointOf,
  type EntityMap,
  type Sketch,
  type SketchEntity,
  type SketchProjection,
} from "#foundation/model/sketch/sketch.ts";
import { SketchComposer } from "#foundation/sketch-edit/composer.ts";
import type { EdgePolyline } from "#foundation/sketch-edit/project/edge-polyline.ts";
import { fittedCurveEnds, type FittedCurve } from "#foundation/sketch-edit/project/fit-edge.ts";
import { followProjectedSources } from "#foundation/sketch-edit/project/follow-source.ts";
import { fitProjectedCurves } from "#foundation/sketch-edit/project/projected-geometry.ts";
import { takeRedrawnOutlines } from "#foundation/sketch-edit/project/take-redrawn-outlines.ts";

import { drawnEdges } from "./drawn-edges.ts";
import { follower, IN_PLACE, isInPlace, MOVED, type Follower } from "./follower.ts";
import { likestCurves } from "./likest-curves.ts";
import { SAME_CORNER } from "./outline-loops.ts";
import { redrawOutline } from "./redraw-outline.ts";

/** The edges that a projection follows, or why they can't be read. */
export type ProjectedEdges = readonly EdgePolyline[] | string;

export interface RefreshedSketch {
  /** The very same one when nothing moved. */
  readonly sketch: Sketch;
  /** One for each projection. */
  readonly statuses: readonly ProjectionStatus[];
  /** The sketch before it moved, where sources have got other edges. */
  readonly redrawn?: RedrawnSketch;
}

interface Outline {
  readonly followers: readonly Follower[];
  /** Of one from an older file. */
  readonly edges: SketchProjection["edges"];
}

/** Moves projected curves to where their sources are now; those whose source is gone or of another shape stay. */
export function refreshProjections(
  sketch: Sketch,
  frame: PlaneFrame,
  edgesOf: (projection: SketchProjection) => ProjectedEdges,
  edgesOfPieces: (projection: SketchProjection) => readonly EdgePolyline[] | undefined = () => undefined,
): RefreshedSketch {
  if (!sketch.projections) return { sketch, statuses: [] };
  const composer = new SketchComposer(sketch);
  const entities = composer.entities.byId;
  const moved = new Map<string, SketchEntity>();
  const outlineOf = (projection: SketchProjection, polylines: readonly EdgePolyline[]): Outline | undefined => {
    const curves = fitProjectedCurves(polylines, frame);
    const isOlder = projection.source.kind === "face" && !projection.edges;
    const followers = isWhole(projection) ? findFollowers(entities, projection.entities, curves) : undefined;
    if (followers) return { followers, edges: isOlder ? drawnEdges(followers, curves) : undefined };
    const others = isOlder
      ? followersInPlace(entities, projection.entities, curves)
      : projection.edges && redrawOutline(composer, projection, curves);
    const edges = isOlder && others ? drawnEdges(others, curves) : undefined;
    return others && (edges || !isOlder) ? { followers: others, edges } : undefined;
  };
  const statuses = sketch.projections.map((projection): ProjectionStatus => {
    const { id } = projection;
    // Two gaps leave the rim of a case in halves, and a lid on it needs both.
    const pieces = edgesOfPieces(projection);
    let outline = pieces && outlineOf(projection, pieces);
    if (!outline) {
      const edges = edgesOf(projection);
      if (typeof edges === "string") return { id, status: "frozen", message: edges };
      outline = outlineOf(projection, edges);
    }
    if (!outline) return { id, status: "changed", message: "The projected source changed shape; project it again" };
    for (const entity of outline.followers.flatMap(movedEntities)) moved.set(entity.id, entity);
    return { id, status: "ok", ...(outline.edges && { edges: outline.edges }) };
  });
  const redrawn = composer.projections.items === sketch.projections ? undefined : redrawnSketch(composer);
  const outlined = redrawn ? takeRedrawnOutlines(sketch, redrawn) : sketch;
  return {
    sketch: moved.size > 0 ? followProjectedSources(outlined, [...moved.values()]) : outlined,
    statuses,
    ...(redrawn && { redrawn }),
  };
}

function redrawnSketch(composer: SketchComposer): RedrawnSketch {
  const { entities, constraints, projections = [] } = composer.result().sketch;
  return { entities, constraints, projections };
}

/** Whether the user has taken no curve out of it. */
const isWhole = ({ entities, edges }: SketchProjection): boolean =>
  !edges || Object.keys(edges).length === entities.length;

/** Nothing when the curves make another outline than the entities. */
function findFollowers(
  entities: EntityMap,
  ids: readonly string[],
  curves: readonly FittedCurve[],
): readonly Follower[] | undefined {
  if (curves.length !== ids.length) return undefined;
  const inPlace = followersInPlace(entities, ids, curves);
  if (inPlace) return inPlace;
  const inOrder = movedFollowers(entities, ids, curves);
  if (isSameOutline(inOrder, ids)) return inOrder;
  // A fillet round a face, for one, has its edges listed anew.
  const byLikeness = movedFollowers(entities, ids, likestCurves(entities, ids, curves));
  return isSameOutline(byLikeness, ids) ? byLikeness : undefined;
}

/** Whether each entity follows a curve, and those that met still do. */
function isSameOutline(followers: readonly Follower[], ids: readonly string[]): boolean {
  const corners = new Map<string, Vec2>();
  const keepsCorner = ({ id, to }: Follower["points"][number]): boolean => {
    const known = corners.get(id);
    if (!known) corners.set(id, to);
    return !known || dist2(known, to) <= IN_PLACE;
  };
  return followers.length === ids.length && followers.every(({ points }) => points.every(keepsCorner));
}

/**
 * Each entity with the edge that it already lies on; nothing when one lies on none. The body may list its edges in
 * another order than before, and by that alone the entities would change places.
 */
function followersInPlace(
  entities: EntityMap,
  ids: readonly string[],
  curves: readonly FittedCurve[],
): readonly Follower[] | undefined {
  const free = new Set(curves);
  const take = (id: string): Follower | undefined => {
    for (const curve of free) {
      const found = follower(entities, id, curve);
      if (!found || !isInPlace(found)) continue;
      free.delete(curve);
      return found;
    }
    return undefined;
  };
  const followers: Follower[] = [];
  for (const id of ids) {
    const found = take(id);
    if (!found) return undefined;
    followers.push(found);
  }
  return followers;
}

/** Once all has moved, the place of a line's start is told by the neighbour that shares it. */
function movedFollowers(
  entities: EntityMap,
  ids: readonly string[],
  curves: readonly FittedCurve[],
): readonly Follower[] {
  const pairs = ids.flatMap((id, i) => {
    const [entity, curve] = [entities.get(id), curves[i]];
    const endIds: readonly string[] = entityEndpoints(entity) ?? [];
    return curve ? [{ id, curve, endIds, ends: fittedCurveEnds(curve) }] : [];
  });
  const cornerAt = (pointId: string | undefined): Vec2 | undefined => {
    const [first, second] = pairs.filter(({ endIds }) => pointId !== undefined && endIds.includes(pointId));
    const shared = first?.ends.filter((end) => second?.ends.some((other) => dist2(end, other) <= SAME_CORNER));
    return shared?.length === 1 ? shared[0] : undefined;
  };
  return pairs.flatMap(({ id, curve, endIds, ends: [a, b] }) => {
    const [startId, endId] = endIds;
    const [start, end] = endIds.map((pointId) => pointOf(entities, pointId));
    const far = cornerAt(endId);
    const shifted = start && end && a && b && sub2(add2(mixPoints(a, b, 0.5), start), mixPoints(start, end, 0.5));
    const place = cornerAt(startId) ?? (far && a && (dist2(far, a) <= SAME_CORNER ? b : a)) ?? shifted;
    return follower(entities, id, curve, place) ?? [];
  });
}

function movedEntities({ entity, curve, points }: Follower): readonly SketchEntity[] {
  const moved: SketchEntity[] = points.flatMap(({ id, from, to }) =>
    from && dist2(from, to) <= MOVED ? [] : [{ id, kind: "point", x: to[0], y: to[1] }],
  );
  if (entity.kind === "circle" && curve.kind === "circle" && Math.abs(entity.radius - curve.r) > MOVED) {
    moved.push({ ...entity, radius: curve.r });
  }
  return moved;
}
