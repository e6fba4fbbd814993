import {
  cornersOf,
  pointOf,
  sidesOf,
  triangleCount,
  type IndexedMesh,
} from "#foundation/geometry/triangles/indexed-mesh.ts";

import type { Relief } from "../relief.ts";

import { putCell } from "./grid-mesh.ts";
import { closedSolidFromMesh, crossSectionOf, trianglesOf, type MeshEngine } from "./mesh-engine.ts";
import { bandMesh, outlineBand } from "./outline-band.ts";

/**
 * The relief's solid within its outline. The engine would need gigabytes for millions of triangles, so it cuts only a
 * band along the outline; the cells within are added as they are. `whole` is the mesh of the grid.
 */
export function clipToOutline(engine: MeshEngine, relief: Relief, whole: IndexedMesh, mask: Uint8Array): IndexedMesh {
  const { nx, ny, base, outline } = relief;
  const cutOf = (cells: IndexedMesh): IndexedMesh => {
    const uncut = closedSolidFromMesh(engine, cells);
    const height = uncut.boundingBox().max[2] + base + 2;
    const prism = engine.own(engine.own(crossSectionOf(engine, outline).extrude(height)).translate(0, 0, -base - 1));
    return trianglesOf(engine.own(uncut.intersect(prism)));
  };
  const samples = whole.positions;
  const band = outlineBand(relief, outline);
  const cut = cutOf(bandMesh(band, nx, samples, base));

  const isInner = (k: number): boolean => mask[k] === 1 && band[k] === 0 && k % nx < nx - 1 && k < (ny - 1) * nx;
  let innerCells = 0;
  for (let k = 0; k < band.length; k++) if (isInner(k)) innerCells++;
  if (innerCells === 0) return cut;
  const rim = openTowardsInner(engine, relief, cut, samples, isInner);
  // Rarely, the engine merges level triangles all the way to the band's edge.
  if (!fitsInner(rim, relief, isInner)) return cutOf(whole);

  const positions = new Float32Array(3 * nx * ny + cut.positions.length);
  positions.set(samples.subarray(0, 3 * nx * ny));
  positions.set(cut.positions, 3 * nx * ny);
  const indices = new Uint32Array(rim.length + 6 * innerCells);
  indices.set(rim);
  for (let k = 0, at = rim.length; k < band.length; k++) {
    if (!isInner(k)) continue;
    putCell(indices, at, k, nx);
    at += 6;
  }
  return { positions, indices };
}

/**
 * The triangles of the cut band without its walls towards the inner cells, and with a back that reaches under those.
 * Its vertices are numbered after the samples, except those that it shares with inner cells.
 */
function openTowardsInner(
  engine: MeshEngine,
  { nx, ny, px, u0, v0, base }: Relief,
  cut: IndexedMesh,
  samples: Float32Array,
  isInner: (cell: number) => boolean,
): readonly number[] {
  const isOnBack = (vertex: number): boolean => (cut.positions[3 * vertex + 2] ?? 0) <= Math.fround(-base);
  const sharedSamples = Int32Array.from({ length: cut.positions.length / 3 }, (_, vertex) => {
    const [u, v] = pointOf(cut, vertex);
    const k = Math.round((v - v0) / px) * nx + Math.round((u - u0) / px);
    const isSample = samples[3 * k] === u && samples[3 * k + 1] === v;
    return isSample && [k, k - 1, k - nx, k - nx - 1].some(isInner) ? k : -1;
  });
  const isShared = (vertex: number): boolean => sharedSamples[vertex] !== -1;

  const kept: number[] = [];
  const lowerEdges = new Map<number, number[]>();
  for (let triangle = 0; triangle < triangleCount(cut); triangle++) {
    const corners = cornersOf(cut, triangle);
    const onBack = corners.filter(isOnBack);
    if (onBack.length === 3 || onBack.some(isShared)) continue;
    kept.push(...corners);
    if (onBack.length < 2) continue;
    for (const [from, to] of sidesOf(corners)) {
      if (isOnBack(from) && isOnBack(to)) lowerEdges.set(from, [...(lowerEdges.get(from) ?? []), to]);
    }
  }

  const loops = loopsOf(lowerEdges);
  const polygons = loops.map((loop) =>
    loop.map((vertex): [number, number] => [cut.positions[3 * vertex] ?? 0, cut.positions[3 * vertex + 1] ?? 0]),
  );
  const vertices = loops.flat();
  for (const [a, b, c] of engine.library.triangulate(polygons)) {
    kept.push(vertices[a] ?? 0, vertices[c] ?? 0, vertices[b] ?? 0);
  }
  return kept.map((vertex) => (isShared(vertex) ? (sharedSamples[vertex] ?? 0) : nx * ny + vertex));
}

/** Uses the edges up. None unless all of them close. */
function loopsOf(edges: ReadonlyMap<number, number[]>): readonly (readonly number[])[] {
  const loops: number[][] = [];
  for (const [start, ends] of edges) {
    while (ends.length > 0) {
      const loop = [start];
      for (let next = ends.pop(); next !== start; next = edges.get(next)?.pop()) {
        if (next === undefined) return [];
        loop.push(next);
      }
      loops.push(loop);
    }
  }
  return loops;
}

/** Whether the triangles and the inner cells together leave no edge open. */
function fitsInner(triangles: readonly number[], { nx, ny }: Relief, isInner: (cell: number) => boolean): boolean {
  const balance = new Map<number, number>();
  const count = (from: number, to: number): void => {
    const key = Math.min(from, to) * 2 ** 26 + Math.max(from, to);
    balance.set(key, (balance.get(key) ?? 0) + Math.sign(to - from));
  };
  for (const [at, from] of triangles.entries()) count(from, triangles[at % 3 === 2 ? at - 2 : at + 1] ?? from);
  for (let k = 0; k < nx * ny; k++) {
    if (!isInner(k)) continue;
    if (!isInner(k - nx)) count(k, k + 1);
    if (!isInner(k + 1)) count(k + 1, k + nx + 1);
    if (!isInner(k + nx)) count(k + nx + 1, k + nx);
    if (!isInner(k - 1)) count(k + nx, k);
  }
  return [...balance.values()].every((sum) => sum === 0);
}
