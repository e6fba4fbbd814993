import { vecAt, vecDot, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { circleCentre } from "#foundation/model/evaluation/circle-centre.ts";
import { edgeEnds } from "#foundation/model/evaluation/edge-points.ts";
import type { ResultBody, ResultEdge, ResultFace } from "#foundation/model/evaluation/result-body.ts";
import { isSeam } from "#foundation/model/evaluation/seam.ts";

/** A planar face counts as parallel to the drag plane when the cosine between normal and axis is at least this. */
const PARALLEL_COS = 1 - 1e-6;
/** An edge lies across the axis when the cosine between them is less than this. */
const ACROSS_COS = 1e-4;
export const SAME_LEVEL = 1e-4;

/** Something of a body that a dragged value can reach; `s` is its position along the axis. */
export type SnapFeature = { readonly s: number; readonly anchor: Vec3; readonly label: string } & (
  | {
      readonly kind: "face";
      readonly face: ResultFace;
      /** The face's normal points along the axis, not against it. */
      readonly looksAlong: boolean;
    }
  | { readonly kind: "fillet"; readonly face: ResultFace }
  | { readonly kind: "vertex" | "centre" | "midpoint"; readonly edge: ResultEdge }
  | { readonly kind: "edge"; readonly edge: ResultEdge; readonly ends: readonly [Vec3, Vec3] }
);

export interface BodySnapFeatures {
  readonly features: readonly SnapFeature[];
  /** How far the body reaches along the axis. */
  readonly min: number;
  readonly max: number;
}

const known = new WeakMap<ResultBody, Map<string, BodySnapFeatures>>();

/** What a body offers to drags along a unit vector; found once for each body and direction. */
export function bodySnapFeatures(body: ResultBody, dir: Vec3): BodySnapFeatures {
  const byDirection = known.get(body) ?? new Map<string, BodySnapFeatures>();
  known.set(body, byDirection);
  const key = dir.map((part) => part.toFixed(6)).join();
  const found = byDirection.get(key) ?? findFeatures(body, dir);
  byDirection.set(key, found);
  return found;
}

interface Extent {
  readonly min: number;
  readonly max: number;
  /** The indices of the points that are lowest and highest along the axis. */
  readonly lowest: number;
  readonly highest: number;
}

/** Of some points, three numbers each; `indexAt` names the points one by one. */
function extentOf(points: Float32Array, [dx, dy, dz]: Vec3, count: number, indexAt: (at: number) => number): Extent {
  let [min, max, lowest, highest] = [Infinity, -Infinity, 0, 0];
  for (let at = 0; at < count; at += 1) {
    const index = indexAt(at);
    const s = dx * (points[3 * index] ?? 0) + dy * (points[3 * index + 1] ?? 0) + dz * (points[3 * index + 2] ?? 0);
    if (s < min) [min, lowest] = [s, index];
    if (s > max) [max, highest] = [s, index];
  }
  return { min, max, lowest, highest };
}

const inOrder = (at: number): number => at;

function findFeatures(body: ResultBody, dir: Vec3): BodySnapFeatures {
  const { positions } = body.mesh;
  const { min, max } = extentOf(positions, dir, positions.length / 3, inOrder);
  const edgeExtents = body.edges.map(({ segments }) => extentOf(segments, dir, segments.length / 3, inOrder));
  const features = [
    ...body.edges.flatMap((edge, index) => (isSeam(body, edge) ? [] : edgeFeatures(edge, dir, edgeExtents[index]))),
    ...body.faces.flatMap((face) =>
      face.normal ? flatFeatures(face, dir) : curvedFeatures(body, face, dir, edgeExtents),
    ),
  ];
  return { features, min, max };
}

function edgeFeatures(edge: ResultEdge, dir: Vec3, extent: Extent | undefined): readonly SnapFeature[] {
  const { segments, midpoint, direction, curve } = edge;
  if (!extent || segments.length < 6) return [];
  const ends = edgeEnds(segments);
  const centre = circleCentre(edge);
  const isAcross = curve === "line" && direction !== null && Math.abs(vecDot(direction, dir)) < ACROSS_COS;
  const features: SnapFeature[] = ends.map((anchor) => ({
    kind: "vertex",
    label: "To vertex",
    s: vecDot(anchor, dir),
    anchor,
    edge,
  }));
  if (isAcross) {
    const s = (extent.min + extent.max) / 2;
    features.push({ kind: "edge", label: "To edge", s, anchor: midpoint, edge, ends });
  }
  if (centre) features.push({ kind: "centre", label: "To centre", s: vecDot(centre, dir), anchor: centre, edge });
  features.push({ kind: "midpoint", label: "To midpoint", s: vecDot(midpoint, dir), anchor: midpoint, edge });
  return features;
}

function flatFeatures(face: ResultFace, dir: Vec3): readonly SnapFeature[] {
  const slope = face.normal ? vecDot(face.normal, dir) : 0;
  if (Math.abs(slope) < PARALLEL_COS) return [];
  const { centroid: anchor } = face;
  return [{ kind: "face", label: "To face", s: vecDot(anchor, dir), anchor, face, looksAlong: slope > 0 }];
}

/** Where a curved face begins and ends along the axis. */
function curvedFeatures(
  { mesh: { positions, indices } }: ResultBody,
  face: ResultFace,
  dir: Vec3,
  edgeExtents: readonly Extent[],
): readonly SnapFeature[] {
  const { triangleStart, triangleCount, edgeIndices } = face;
  if (triangleCount === 0) return [];
  const extent = extentOf(positions, dir, 3 * triangleCount, (at) => indices[3 * triangleStart + at] ?? 0);
  const feature = (end: "min" | "max", vertex: number): SnapFeature => {
    const s = extent[end];
    const onEdge = edgeIndices.some((index) => Math.abs((edgeExtents[index]?.[end] ?? Infinity) - s) <= SAME_LEVEL);
    return { kind: "fillet", label: curvedFaceLabel(face, onEdge), s, anchor: vecAt(positions, vertex), face };
  };
  return [feature("min", extent.lowest), feature("max", extent.highest)];
}

function curvedFaceLabel({ key, surface }: ResultFace, onEdge: boolean): string {
  if (key.includes(":round:")) return "To fillet edge";
  if (key.includes(":chamfer:")) return "To chamfer edge";
  const name = surface === "cylinder" ? "cylinder" : "curved face";
  return onEdge ? `To ${name} edge` : `Tangent to ${name}`;
}
