import { clamp } from "#foundation/basics/math/clamp.ts";
import { vecDistance, vecMix, withComponent, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { composePlacements, NO_PLACEMENT, rotationSteps, type TurnAndShift } from "#foundation/geometry/placement.ts";
import type { IndexedMesh } from "#foundation/geometry/triangles/indexed-mesh.ts";
import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";
import type { FlatBatch } from "#view/render/frame.ts";

import type { PrintFinding } from "../../analysis/print-finding.ts";
import type { Overhangs, ThinWalls } from "../../analysis/print-report.ts";

import { OVERLAY_COLOURS } from "./overlay-colours.ts";

type Vertex = readonly [place: Vec3, colour: Vec3, alpha: number];

const batchOf = (mode: FlatBatch["mode"], vertices: readonly Vertex[], depthTest: boolean): FlatBatch => ({
  mode,
  positions: Float32Array.from(vertices.flatMap(([place]) => place)),
  colors: Float32Array.from(vertices.flatMap(([, colour, alpha]) => [...colour, alpha])),
  depthTest,
});

/** The listed triangles of a mesh, or all. */
function trianglesBatch(
  mesh: IndexedMesh,
  triangles: Uint32Array | null,
  colourAt: (index: number) => Vec3,
  alpha: number,
  { m, t } = NO_PLACEMENT,
): FlatBatch {
  const count = triangles?.length ?? mesh.indices.length / 3;
  const positions = new Float32Array(9 * count);
  const colors = new Float32Array(12 * count);
  for (let index = 0; index < count; index++) {
    const colour = colourAt(index);
    for (let corner = 0; corner < 3; corner++) {
      const from = 3 * (mesh.indices[3 * (triangles?.[index] ?? index) + corner] ?? 0);
      const x = mesh.positions[from] ?? 0;
      const y = mesh.positions[from + 1] ?? 0;
      const z = mesh.positions[from + 2] ?? 0;
      const to = 3 * index + corner;
      positions[3 * to] = m[0] * x + m[1] * y + m[2] * z + t[0];
      positions[3 * to + 1] = m[3] * x + m[4] * y + m[5] * z + t[1];
      positions[3 * to + 2] = m[6] * x + m[7] * y + m[8] * z + t[2];
      colors[4 * to] = colour[0];
      colors[4 * to + 1] = colour[1];
      colors[4 * to + 2] = colour[2];
      colors[4 * to + 3] = alpha;
    }
  }
  return { mode: "triangles", positions, colors, depthTest: true };
}

/** From amber at the threshold to red where a face looks straight down. */
export function overhangBatch(mesh: IndexedMesh, { triangles, angles }: Overhangs, thresholdDeg: number): FlatBatch {
  const colourAt = (index: number): Vec3 => {
    const share = ((angles[index] ?? 0) - thresholdDeg) / Math.max(1e-6, 90 - thresholdDeg);
    return vecMix(OVERLAY_COLOURS.overhangAtLimit, OVERLAY_COLOURS.overhangFlat, clamp(share, 0, 1));
  };
  return trianglesBatch(mesh, triangles, colourAt, 0.72);
}

export const thinWallBatch = (mesh: IndexedMesh, { triangles }: ThinWalls): FlatBatch =>
  trianglesBatch(mesh, triangles, () => OVERLAY_COLOURS.thinWall, 0.8);

export const previewBatch = (mesh: IndexedMesh, transform: TurnAndShift): FlatBatch =>
  trianglesBatch(mesh, null, () => OVERLAY_COLOURS.preview, 0.35, composePlacements(rotationSteps(transform)));

const cross = (centre: Vec3, reach: number): Vec3[] =>
  ([0, 1, 2] as const).flatMap((axis) => [-reach, reach].map((by) => withComponent(centre, axis, centre[axis] + by)));

/** Gaps and overlaps between those of the bodies that are given; they show through. */
export function marksBatch(findings: readonly PrintFinding[], bodies: readonly ResultBody[]): FlatBatch {
  const vertices = findings.flatMap(({ bodyId, otherBodyId, segment, point }): Vertex[] => {
    const pair = segment || point ? bodies.filter(({ id }) => id === bodyId || id === otherBodyId) : [];
    if (pair.length < 2) return [];
    const size = Math.min(5, 0.03 * Math.max(1, ...pair.map(({ min, max }) => vecDistance(min, max))));
    if (point) return cross(point, size).map((end) => [end, OVERLAY_COLOURS.overlap, 1]);
    const ends = segment ?? [];
    return [...ends, ...ends.flatMap((end) => cross(end, 0.4 * size))].map((end) => [
      end,
      OVERLAY_COLOURS.clearance,
      1,
    ]);
  });
  return batchOf("lines", vertices, false);
}

/** Centred on the origin and open at the top. */
export function buildVolumeBatches([width, depth, height]: Vec3): readonly FlatBatch[] {
  /** 0 to 3 go round the floor, 4 to 7 round the top. */
  const corners = (alpha: number, ...numbers: readonly number[]): Vertex[] =>
    numbers.map((number) => {
      const [x, y] = [number % 4 === 1 || number % 4 === 2 ? 0.5 : -0.5, number % 4 >= 2 ? 0.5 : -0.5];
      return [[x * width, y * depth, number >= 4 ? height : 0], OVERLAY_COLOURS.buildVolume, alpha];
    });
  const sides = [0, 1, 2, 3].map((a) => [a, (a + 1) % 4] as const);
  const floor = corners(0.1, 0, 1, 2, 0, 2, 3, 0, 2, 1, 0, 3, 2);
  const walls = sides.flatMap(([a, b]) => corners(0.03, a, b, b + 4, a, b + 4, a + 4));
  const edges = sides.flatMap(([a, b]) => corners(0.7, a, b, a + 4, b + 4, a, a + 4));
  return [
    { ...batchOf("triangles", floor, true), noClip: true, plane: [0, 1] },
    { ...batchOf("triangles", walls, true), noClip: true },
    { ...batchOf("lines", edges, true), noClip: true },
  ];
}
