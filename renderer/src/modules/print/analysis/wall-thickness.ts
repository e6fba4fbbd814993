/*
 * Measures how thick a body's walls are by sampling its surface. The samples are dealt out over
 * the triangles, and each sends a ray inwards to find the wall across from it. Thin places are
 * first only collected, because whether the tooth of a thread is printable is known only after all
 * samples have been seen. What is left then becomes the flagged triangles and faces.
 */
import { vecDistance, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { nearestHitOnTree, type SurfacePoint } from "#foundation/geometry/triangles/tree/tree-ray.ts";
import { boxOfNode, buildTriangleTree } from "#foundation/geometry/triangles/tree/triangle-tree.ts";
import type { BodyMesh } from "#foundation/model/evaluation/result-body.ts";

import type { FaceBoundaries } from "./face-boundaries.ts";
import type { Facets } from "./facets.ts";
import type { PrintBodyInput } from "./print-body-input.ts";
import { byFaceKey, type FlaggedFace, type ThinWalls } from "./print-report.ts";
import { ThreadTeeth } from "./thread-teeth.ts";

const DEFAULT_SAMPLE_BUDGET = 12_000;
/** Per mm². */
const MAX_SAMPLE_DENSITY = 64;
const WEDGE_FACTOR = 2;
const WEDGE_MIN_MM = 0.5;
/** A wall of exactly the minimum is sound, though a mesh can't tell it closer than this. */
const THICKNESS_SLACK_MM = 0.005;
const PLASTIC_CONSTANT = 1.324717957244746;

interface WallSampling {
  readonly facets: Facets;
  readonly boundaries: FaceBoundaries;
  readonly minWallMm: number;
  readonly budget?: number | undefined;
  readonly onProgress: (fraction: number) => void;
}

/** Casts rays from points all over the surface straight into the body, to the opposite wall. */
export function wallThicknessSamples(body: PrintBodyInput, sampling: WallSampling): ThinWalls {
  const { facets, minWallMm, budget = DEFAULT_SAMPLE_BUDGET, onProgress } = sampling;
  const counts = dealSamples(body, facets, budget);
  const wallAt = wallGauge(body.mesh, sampling);
  const teeth = new ThreadTeeth(body);
  // About fifty reports however many triangles there are: with 1000 triangles, one every 20.
  const progressEvery = Math.max(1, Math.floor(counts.length / 50));
  const thinPlaces: ThinPlace[] = [];
  let [samples, spread] = [0, 0];
  let thinnest = Infinity;

  for (let triangle = 0; triangle < counts.length; triangle++) {
    if (triangle % progressEvery === 0) onProgress(triangle / counts.length);
    const count = counts[triangle] ?? 0;
    for (let sample = 0; sample < count; sample++) {
      // A lone sample sits at the triangle's centre. The others share one running sequence across
      // triangles, so that neighbours with few samples don't repeat the same pattern.
      const [u, v] = count === 1 ? [1 / 3, 1 / 3] : lowDiscrepancyPoint(spread++);
      const wall = wallAt({ triangle, u, v });
      if (!wall) continue;
      const { thickness } = wall;
      const isThin = thickness < minWallMm - THICKNESS_SLACK_MM;
      // This also records how thick the thread's teeth get, which `isPrintable` needs below. It
      // therefore has to run for every thin sample before the first filter.
      const thread = isThin ? teeth.between(wall.from, wall.to, thickness) : null;
      // A thin place doesn't lower the minimum yet, as it may turn out to be a printable tooth.
      if (isThin) thinPlaces.push({ triangle, thickness, thread });
      else thinnest = Math.min(thinnest, thickness);
      samples++;
    }
  }

  const thin = thinPlaces.filter(({ thread }) => thread === null || !teeth.isPrintable(thread, minWallMm));
  const triangles = new Set<number>();
  const flagged = new Map<number, FlaggedFace>();
  for (const { triangle, thickness } of thin) {
    thinnest = Math.min(thinnest, thickness);
    const face = body.mesh.triangleFaces[triangle] ?? 0;
    const { faceKey = body.faces[face]?.key ?? `face#${face}`, area = 0, value = thickness } = flagged.get(face) ?? {};
    // A triangle's area counts once, however many of its samples are thin: three on a triangle of
    // 2 mm² add 2 mm², not 6.
    const added = triangles.has(triangle) ? 0 : (facets.areas[triangle] ?? 0);
    flagged.set(face, { faceKey, area: area + added, value: Math.min(value, thickness) });
    triangles.add(triangle);
  }
  return {
    samples,
    thinSamples: thin.length,
    minThicknessMm: thinnest < Infinity ? thinnest : null,
    triangles: Uint32Array.from(triangles),
    faces: [...flagged.values()].toSorted((a, b) => a.value - b.value || byFaceKey(a, b)),
  };
}

interface ThinPlace {
  readonly triangle: number;
  readonly thickness: number;
  /** Of whose teeth it is. */
  readonly thread: string | null;
}

interface Wall {
  readonly thickness: number;
  /** The faces on both sides. */
  readonly from: number;
  readonly to: number;
}

/** By area; a face that would go without gets one, so that a small fin on a large plate is seen. */
function dealSamples({ faces }: PrintBodyInput, { areas, totalArea }: Facets, budget: number): Uint32Array {
  const counts = new Uint32Array(areas.length);
  // With a budget of 12000, a surface of 600 mm² gets 20 samples per mm². One of 100 mm² would get
  // 120, so the cap of 64 leaves it with about 6400.
  const density = Math.min(budget / totalArea, MAX_SAMPLE_DENSITY);
  let carry = 0;
  for (let triangle = 0; triangle < areas.length; triangle++) {
    // The fraction is carried on to the next triangle, so that many small ones still get their
    // share. Four triangles worth 0.6 samples each get 0, 1, 0 and 1.
    carry += (areas[triangle] ?? 0) * density;
    counts[triangle] = Math.floor(carry);
    carry -= Math.floor(carry);
  }
  // These extra samples go to the largest triangle of the face and come on top of the budget. A
  // face without any area stays without one.
  for (const { triangleStart: start, triangleCount } of faces) {
    if (triangleCount === 0 || counts.subarray(start, start + triangleCount).some((count) => count > 0)) continue;
    let largest = start;
    for (let at = start; at < start + triangleCount; at++) if ((areas[at] ?? 0) > (areas[largest] ?? 0)) largest = at;
    if ((areas[largest] ?? 0) > 0) counts[largest] = 1;
  }
  return counts;
}

/**
 * An additive sequence in two dimensions, which fills the unit square evenly for any number of
 * points. A point beyond the diagonal is mirrored back into the triangle: (0.8, 0.7) becomes (0.2,
 * 0.3).
 */
function lowDiscrepancyPoint(k: number): readonly [u: number, v: number] {
  const u = (0.5 + (k + 1) / PLASTIC_CONSTANT) % 1;
  const v = (0.5 + (k + 1) / PLASTIC_CONSTANT ** 2) % 1;
  return u + v > 1 ? [1 - u, 1 - v] : [u, v];
}

/** Answers null where there is no opposite wall. */
function wallGauge(mesh: BodyMesh, { facets: { normals }, boundaries, minWallMm }: WallSampling) {
  const tree = buildTriangleTree(mesh);
  // Starts the ray a little below the surface, so that it doesn't meet the place it leaves from.
  // The step grows with the body, from 1e-5 mm up to a box diagonal of 100 mm to 1e-4 mm at 1000
  // mm.
  const offset = Math.max(1e-5, vecDistance(...boxOfNode(tree, 0)) * 1e-7);
  // For a least wall of 0.8 mm this is 1.6 mm; for one of 0.2 mm the floor of 0.5 mm holds.
  const wedgeRadius = Math.max(WEDGE_FACTOR * minWallMm, WEDGE_MIN_MM);
  return (sample: SurfacePoint): Wall | null => {
    const at = 3 * sample.triangle;
    const inward: Vec3 = [-(normals[at] ?? 0), -(normals[at + 1] ?? 0), -(normals[at + 2] ?? 0)];
    const inside = (axis: 0 | 1 | 2): number => coordinateOf(mesh, sample, axis) + offset * inward[axis];
    const origin: Vec3 = [inside(0), inside(1), inside(2)];
    const hit = nearestHitOnTree(tree, origin, inward, offset, sample.triangle);
    if (!hit) return null;
    // Near the edge where two faces meet, one is not the other's opposite wall.
    const [from, to] = [mesh.triangleFaces[sample.triangle] ?? 0, mesh.triangleFaces[hit.triangle] ?? 0];
    if (boundaries.isNear(origin, from, to, wedgeRadius)) return null;
    // The ray started `offset` inside, so that is added back. Both ends are then moved from the
    // flat triangles to the curved surface, which can make the sum negative on hollow faces, hence
    // the floor of 0.
    return { thickness: Math.max(0, hit.t + offset + bulgeAt(mesh, sample) + bulgeAt(mesh, hit)), from, to };
  };
}

function coordinateOf({ positions, indices }: BodyMesh, { triangle, u, v }: SurfacePoint, axis: number): number {
  const a = positions[3 * (indices[3 * triangle] ?? 0) + axis] ?? 0;
  const b = positions[3 * (indices[3 * triangle + 1] ?? 0) + axis] ?? 0;
  const c = positions[3 * (indices[3 * triangle + 2] ?? 0) + axis] ?? 0;
  return a + u * (b - a) + v * (c - a);
}

/** How far the exact surface lies outside its triangle, which is a chord of it; told by the normals at the corners. */
function bulgeAt(mesh: BodyMesh, point: SurfacePoint): number {
  const { positions, normals, indices } = mesh;
  let sum = 0;
  for (let axis = 0; axis < 3; axis++) {
    const here = coordinateOf(mesh, point, axis);
    for (let corner = 0; corner < 3; corner++) {
      const at = 3 * (indices[3 * point.triangle + corner] ?? 0) + axis;
      const weight = corner === 0 ? 1 - point.u - point.v : corner === 1 ? point.u : point.v;
      sum += weight * (normals[at] ?? 0) * ((positions[at] ?? 0) - here);
    }
  }
  // Half, because a curve rises above its chord by half of what the tangents at its ends suggest.
  // On a cylinder of radius 10 with a chord that spans 0.2 rad, the sum at the middle is 0.0997
  // and the result 0.0498, close to the true 0.05.
  return sum / 2;
}
