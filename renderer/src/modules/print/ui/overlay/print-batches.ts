/*
 * Turns analysis results and printer sizes into vertex batches for the view. Overhangs and thin
 * walls copy the listed triangles out of the body's mesh, the preview reuses the whole mesh under
 * a matrix, and marks and build volume are built vertex by vertex through batchOf. Positions take
 * three numbers per vertex and colours four, and both arrays must keep the same vertex order.
 */
import { clamp } from "#foundation/basics/math/clamp.ts";
import { vecMix, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { columnMatrixOf, composePlacements, rotationSteps, type TurnAndShift } from "#foundation/geometry/placement.ts";
import type { IndexedMesh } from "#foundation/geometry/triangles/indexed-mesh.ts";
import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";
import { markStatic, type FlatBatch, type MeshRangeBatch } from "#view/render/frame.ts";
import { crossAt, gapLines, markSize } from "#view/scene/measured-marks.ts";

import type { PrintFinding } from "../../analysis/print-finding.ts";
import type { Overhangs, ThinWalls } from "../../analysis/print-report.ts";

import { OVERLAY_COLOURS } from "./overlay-colours.ts";

type Vertex = readonly [place: Vec3, colour: Vec3, alpha: number];

/**
 * Suits small batches, as it makes arrays for each vertex; trianglesBatch fills its buffers
 * directly, since a mesh may list very many triangles.
 */
const batchOf = (mode: FlatBatch["mode"], vertices: readonly Vertex[], depthTest: boolean): FlatBatch => ({
  mode,
  positions: Float32Array.from(vertices.flatMap(([place]) => place)),
  colors: Float32Array.from(vertices.flatMap(([, colour, alpha]) => [...colour, alpha])),
  depthTest,
});

/** The listed triangles of a mesh. */
function trianglesBatch(
  mesh: IndexedMesh,
  triangles: Uint32Array,
  colourAt: (index: number) => Vec3,
  alpha: number,
): FlatBatch {
  // Three corners of three coordinates make 9 numbers per triangle; with four colour channels it
  // is 12.
  const positions = markStatic(new Float32Array(9 * triangles.length));
  const colors = markStatic(new Float32Array(12 * triangles.length));
  for (const [index, triangle] of triangles.entries()) {
    // Asked by position in the list, not by triangle number in the mesh, because the angles are
    // stored in list order.
    const colour = colourAt(index);
    for (let corner = 0; corner < 3; corner++) {
      const from = 3 * (mesh.indices[3 * triangle + corner] ?? 0);
      // Corners aren't shared between triangles, so each can have its own colour. For index 2 and
      // corner 1 this is vertex 7: positions 21 to 23, colours 28 to 31.
      const to = 3 * index + corner;
      positions[3 * to] = mesh.positions[from] ?? 0;
      positions[3 * to + 1] = mesh.positions[from + 1] ?? 0;
      positions[3 * to + 2] = mesh.positions[from + 2] ?? 0;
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
    // With a threshold of 45, an angle of 60 gives 15 / 45, a third of the way to red. The lower
    // bound on the divisor keeps a threshold of 90 from dividing by zero, and the clamp holds
    // angles outside the range at the end colours.
    const share = ((angles[index] ?? 0) - thresholdDeg) / Math.max(1e-6, 90 - thresholdDeg);
    return vecMix(OVERLAY_COLOURS.overhangAtLimit, OVERLAY_COLOURS.overhangFlat, clamp(share, 0, 1));
  };
  return trianglesBatch(mesh, triangles, colourAt, 0.72);
}

export const thinWallBatch = (mesh: IndexedMesh, { triangles }: ThinWalls): FlatBatch =>
  trianglesBatch(mesh, triangles, () => OVERLAY_COLOURS.thinWall, 0.8);

/** The mesh itself drawn elsewhere, as it may be large. */
export const previewBatch = ({ positions, indices }: IndexedMesh, transform: TurnAndShift): MeshRangeBatch => ({
  kind: "meshRange",
  positions,
  indices,
  firstTriangle: 0,
  triangleCount: indices.length / 3,
  model: Float32Array.from(columnMatrixOf(composePlacements(rotationSteps(transform)))),
  color: [...OVERLAY_COLOURS.preview, 0.35],
  depthTest: true,
});

/** Gaps and overlaps between those of the bodies that are given; they show through. */
export function marksBatch(findings: readonly PrintFinding[], bodies: readonly ResultBody[]): FlatBatch {
  const vertices = findings.flatMap(({ bodyId, otherBodyId, segment, point }): Vertex[] => {
    // Both bodies must be among those given, so a mark disappears as soon as one of its two is
    // left out. A finding with neither point nor segment gets no mark.
    const pair = segment || point ? bodies.filter(({ id }) => id === bodyId || id === otherBodyId) : [];
    if (pair.length < 2) return [];
    const size = markSize(pair);
    // A point goes before a segment: it is drawn as a cross in the overlap colour, a segment as
    // gap lines in the clearance colour.
    if (point) return crossAt(point, size).map((end) => [end, OVERLAY_COLOURS.overlap, 1]);
    return segment ? gapLines(...segment, size).map((end) => [end, OVERLAY_COLOURS.clearance, 1]) : [];
  });
  return batchOf("lines", vertices, false);
}

/** Centred on the origin and open at the top. */
export function buildVolumeBatches([width, depth, height]: Vec3): readonly FlatBatch[] {
  /** 0 to 3 go round the floor, 4 to 7 round the top. */
  const corners = (alpha: number, ...numbers: readonly number[]): Vertex[] =>
    numbers.map((number) => {
      // The remainder picks the corner and 4 or more lifts it to the top. Number 5 has remainder
      // 1, so it lies at half the width, minus half the depth, and full height.
      const [x, y] = [number % 4 === 1 || number % 4 === 2 ? 0.5 : -0.5, number % 4 >= 2 ? 0.5 : -0.5];
      return [[x * width, y * depth, number >= 4 ? height : 0], OVERLAY_COLOURS.buildVolume, alpha];
    });
  // Pairs each corner with the next one round; the remainder closes the ring with 3 and 0.
  const sides = [0, 1, 2, 3].map((a) => [a, (a + 1) % 4] as const);
  const floor = corners(0.19, 0, 1, 2, 0, 2, 3);
  // Two triangles per side that share the diagonal from a to b + 4. For the last side these are 3,
  // 0, 4 and 3, 4, 7.
  const walls = sides.flatMap(([a, b]) => corners(0.03, a, b, b + 4, a, b + 4, a + 4));
  // Each side adds its floor edge, its top edge and the upright at its first corner, so the 12
  // edges come out once each.
  const edges = sides.flatMap(([a, b]) => corners(0.7, a, b, a + 4, b + 4, a, a + 4));
  return [
    { ...batchOf("triangles", floor, true), noClip: true, plane: [0, 1] },
    { ...batchOf("triangles", walls, true), noClip: true },
    { ...batchOf("lines", edges, true), noClip: true },
  ];
}
