import { findFace } from "#foundation/evaluation/find-topology.ts";
import type { ResultBody, ResultEdge, ResultFace } from "#foundation/evaluation/result-body.ts";
import { vecDot, type Vec3 } from "#foundation/math/vec3.ts";
import type { HandleSnap } from "#store/tools/draft-tool.ts";

import { edgeEnds } from "./edge-points.ts";
import type { HoverCandidate } from "./hover-grid.ts";
import { bodySnapFeatures, type SnapFeature } from "./snap-features.ts";
import { mergeTargets, snapRank, type SnapKind, type SnapRef, type SnapTarget } from "./snap-target.ts";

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
  readonly hover: readonly HoverCandidate[];
}

const MAX_TARGETS = 20_000;
/** So many of the largest parallel faces of each moving body come to lie flush with others. */
const MOVER_FACES = 6;
const MAX_HOVER_FACES = 256;
const MAX_HOVER_TRIANGLES = 20_000;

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
  const { levels, hover } = bodyTargets(bodies, axis, switches);
  const targets: SnapTarget[] = [];
  for (const { s, target } of levels) {
    for (const mover of movers) {
      const value = (s - base - mover) / perUnit;
      if (isWithin(value, axis)) targets.push({ ...target, value });
    }
  }
  if (switches.geometry) {
    for (const proposed of values) if (isWithin(proposed.value, axis)) targets.push({ ...proposed, kind: "value" });
  }
  if (start && isWithin(0, axis)) targets.push({ value: 0, kind: "start", label: "Start" });
  return { axis, targets: mergeTargets(mostImportant(targets)), movers, hover };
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
    return [min, max].concat(largest.map(({ s }) => s));
  });
  return [...new Set([0, ...levels.map((level) => Math.round((level - base) * 1e6) / 1e6)])];
}

interface Level {
  readonly s: number;
  readonly target: SnapTarget;
}

/** What the bodies that stay behind offer: one target for each position along the axis. */
function bodyTargets(
  bodies: readonly ResultBody[],
  axis: DragAxis,
  switches: DragSnapSwitches,
): { readonly levels: Iterable<Level>; readonly hover: readonly HoverCandidate[] } {
  const { dir, facing = dir, movingBodyIds = [] } = axis;
  const facesAlong = vecDot(facing, dir) >= 0;
  const levels = new Map<number, Level>();
  const hover: HoverCandidate[] = [];
  let [hoverFaces, hoverTriangles] = [0, 0];
  const targetBodies = axis.bodies === false ? [] : bodies.filter(({ id }) => !movingBodyIds.includes(id));
  for (const body of targetBodies) {
    const moves = movingPart(body, axis);
    for (const feature of bodySnapFeatures(body, dir).features) {
      const { s, kind, anchor } = feature;
      if (!isWanted(kind, switches) || moves(feature)) continue;
      const target: SnapTarget = {
        value: 0,
        kind,
        label: labelOf(feature, facesAlong),
        ref: refOf(body, feature),
        anchor,
      };
      const place = Math.round(s * 10_000);
      const taken = levels.get(place);
      if (!taken || snapRank(kind) > snapRank(taken.target.kind)) levels.set(place, { s, target });

      if (feature.kind === "edge") hover.push({ kind: "segment", s, target, ends: feature.ends });
      else if (feature.kind !== "face" && feature.kind !== "fillet")
        hover.push({ kind: "point", s, target, point: anchor });
      else if (feature.kind === "face" && hoverFaces < MAX_HOVER_FACES && hoverTriangles < MAX_HOVER_TRIANGLES) {
        hover.push({ kind: "face", s, target, body, face: feature.face });
        hoverFaces += 1;
        hoverTriangles += feature.face.triangleCount;
      }
    }
  }
  return { levels: levels.values(), hover };
}

function labelOf(feature: SnapFeature, facesAlong: boolean): string {
  if (feature.kind !== "face") return feature.label;
  return feature.looksAlong === facesAlong ? "Flush with face" : "Against face";
}

const refOf = ({ id: bodyId }: ResultBody, feature: SnapFeature): SnapRef =>
  "face" in feature ? { bodyId, faceKey: feature.face.key } : { bodyId, edgeKey: feature.edge.key };

const placeKey = (point: Vec3): string => point.map((part) => part.toFixed(4)).join();

/**
 * Tells what moves along when faces of the body are dragged: the faces themselves, the edges around them, the corners of
 * those edges, and of every other edge at such a corner all but its far end.
 */
function movingPart(body: ResultBody, { movingFaces }: DragAxis): (feature: SnapFeature) => boolean {
  if (movingFaces?.bodyId !== body.id) return () => false;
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
