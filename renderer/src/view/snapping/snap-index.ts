import { roundTo } from "#foundation/basics/math/round-to.ts";
import { round3 } from "#foundation/basics/math/round3.ts";
import { vecDot, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { edgeEnds } from "#foundation/model/evaluation/edge-points.ts";
import { findFace } from "#foundation/model/evaluation/find-topology.ts";
import type { ResultBody, ResultEdge, ResultFace } from "#foundation/model/evaluation/result-body.ts";
import type { HandleSnap } from "#store/tools/draft-tool.ts";

import type { FoundFeature, OfferedFeatures } from "./hover-grid.ts";
import { bodySnapFeatures, SAME_LEVEL, type SnapFeature } from "./snap-features.ts";
import { mergeTargets, snapRank, type SnapKind, type SnapTarget } from "./snap-target.ts";

/** What a handle declares about its drag along a line. */
export interface DragAxis extends Omit<HandleSnap, "values"> {
  /** A unit vector in which the value grows. */
  readonly dir: Vec3;
  /** Values that the tool itself proposes; `ref` is the face or edge that they come from. */
  readonly values?: readonly Omit<SnapTarget, "kind">[];
}

/** What the user wants drags to snap to. */
export interface DragSnapSwitches {
  readonly geometry: boolean;
  readonly points: boolean;
  readonly midpoints: boolean;
}

export const SNAP_TO_ALL: DragSnapSwitches = { geometry: true, points: true, midpoints: true };

/** Every value along an axis that means something, found once when a drag begins. */
export interface SnapIndex {
  readonly axis: DragAxis;
  /** Sorted by value. */
  readonly targets: readonly SnapTarget[];
  /** Where parts of the moving bodies stand along the axis, counted from the zero point, which is one of them. */
  readonly movers: readonly number[];
  /** What the pointer can be over; the lists of bodies are shared, not copied. */
  readonly offered: readonly OfferedFeatures[];
}

const MAX_TARGETS = 20_000;
/** So many of the largest parallel faces of each moving body come to lie flush with others. */
const MOVER_FACES = 6;

function isWanted(kind: SnapKind, { geometry, points, midpoints }: DragSnapSwitches): boolean {
  if (kind === "vertex" || kind === "centre") return points;
  if (kind === "midpoint") return midpoints;
  return geometry;
}

export const isWithin = (value: number, { min = -Infinity, max = Infinity }: DragAxis): boolean =>
  value >= min && value <= max;

export function buildSnapIndex(
  bodies: readonly ResultBody[],
  axis: DragAxis,
  switches: DragSnapSwitches = SNAP_TO_ALL,
): SnapIndex {
  const { zero, dir, perUnit = 1, start = true, values = [] } = axis;
  const base = vecDot(dir, zero);
  const movers = moverOffsets(bodies, axis);
  const offered = offeredFeatures(bodies, axis, switches);
  const targets: SnapTarget[] = [];
  for (const found of levelsOf(offered)) {
    for (const mover of movers) {
      const value = (found.feature.s - base - mover) / perUnit;
      if (isWithin(value, axis)) targets.push(targetAt(found, axis, value));
    }
  }
  if (switches.geometry) {
    for (const proposed of values) if (isWithin(proposed.value, axis)) targets.push({ ...proposed, kind: "value" });
  }
  if (start && isWithin(0, axis)) targets.push({ value: 0, kind: "start", label: "Start" });
  return { axis, targets: mergeTargets(mostImportant(targets)), movers, offered };
}

const mostImportant = (targets: readonly SnapTarget[]): readonly SnapTarget[] =>
  targets.length <= MAX_TARGETS
    ? targets
    : targets
        .toSorted((a, b) => snapRank(b.kind) - snapRank(a.kind) || Math.abs(a.value) - Math.abs(b.value))
        .slice(0, MAX_TARGETS);

function moverOffsets(bodies: readonly ResultBody[], axis: DragAxis): readonly number[] {
  const { zero, dir, movingBodyIds = [], moverBodies } = axis;
  const base = vecDot(dir, zero);
  const carried = moverBodies ?? bodies.filter(({ id }) => movingBodyIds.includes(id));
  const levels = carried.flatMap((body) => {
    const { features, min, max } = bodySnapFeatures(body, dir);
    const faces = features.filter((feature) => feature.kind === "face");
    const largest = faces.toSorted((a, b) => b.face.area - a.face.area).slice(0, MOVER_FACES);
    // Meshes are less exact than the flat faces that most bodies end with.
    const ends = [min, max].map((end) => faces.find(({ s }) => Math.abs(s - end) < SAME_LEVEL)?.s ?? round3(end));
    return ends.concat(largest.map(({ s }) => s));
  });
  return [...new Set([0, ...levels.map((level) => roundTo(level - base, 9))])];
}

/** What the bodies that stay behind offer. */
function offeredFeatures(
  bodies: readonly ResultBody[],
  axis: DragAxis,
  switches: DragSnapSwitches,
): readonly OfferedFeatures[] {
  const { dir, movingBodyIds = [] } = axis;
  if (axis.bodies === false) return [];
  const wantsAll = switches.geometry && switches.points && switches.midpoints;
  return bodies
    .filter(({ id }) => !movingBodyIds.includes(id))
    .map((body) => {
      const { features } = bodySnapFeatures(body, dir);
      const moves = movingPart(body, axis);
      if (wantsAll && !moves) return { body, features };
      return {
        body,
        features: features.filter((feature) => isWanted(feature.kind, switches) && moves?.(feature) !== true),
      };
    });
}

/** For each position along the axis the most important feature there. */
function levelsOf(offered: readonly OfferedFeatures[]): Iterable<FoundFeature> {
  const levels = new Map<number, FoundFeature>();
  for (const { body, features } of offered) {
    for (const feature of features) {
      const place = Math.round(feature.s * 10_000);
      const taken = levels.get(place);
      if (!taken || snapRank(feature.kind) > snapRank(taken.feature.kind)) levels.set(place, { body, feature });
    }
  }
  return levels.values();
}

export function targetAt({ body: { id: bodyId }, feature }: FoundFeature, axis: DragAxis, value: number): SnapTarget {
  const { kind, anchor } = feature;
  const ref = "face" in feature ? { bodyId, faceKey: feature.face.key } : { bodyId, edgeKey: feature.edge.key };
  return { value, kind, label: labelOf(feature, axis), ref, anchor };
}

function labelOf(feature: SnapFeature, { dir, facing = dir }: DragAxis): string {
  if (feature.kind !== "face") return feature.label;
  return feature.looksAlong === vecDot(facing, dir) >= 0 ? "Flush with face" : "Against face";
}

const placeKey = (point: Vec3): string => point.map((part) => part.toFixed(4)).join();

/**
 * Tells what moves along when faces of the body are dragged: the faces themselves, the edges around them, the corners of
 * those edges, and of every other edge at such a corner all but its far end. Null when nothing of it moves.
 */
function movingPart(body: ResultBody, { movingFaces }: DragAxis): ((feature: SnapFeature) => boolean) | null {
  if (movingFaces?.bodyId !== body.id) return null;
  const faces = new Set<ResultFace | undefined>(movingFaces.faceKeys.map((key) => findFace(body, key)));
  const edges = new Set<ResultEdge | undefined>(
    [...faces].flatMap((face) => face?.edgeIndices.map((index) => body.edges[index]) ?? []),
  );
  const corners = new Set(
    [...edges].flatMap((edge) => (edge && edge.segments.length > 0 ? edgeEnds(edge.segments).map(placeKey) : [])),
  );
  return (feature) => {
    if ("face" in feature) return faces.has(feature.face);
    const { kind, anchor, edge } = feature;
    if (edges.has(edge)) return true;
    if (kind === "vertex") return corners.has(placeKey(anchor));
    return kind !== "centre" && edgeEnds(edge.segments).some((end) => corners.has(placeKey(end)));
  };
}
