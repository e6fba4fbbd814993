import {
  cornersOf,
  nextCorner,
  pointOf,
  sidesOf,
  triangleCount,
  type IndexedMesh,
} from "#foundation/geometry/triangles/indexed-mesh.ts";

import type { Relief } from "../relief.ts";

import { putCell, reliefGridMesh, topVertices } from "./grid-mesh.ts";
import { closedSolidFromMesh, crossSectionOf, trianglesOf, type MeshEngine } from "./mesh-engine.ts";
import { bandMesh, outlineBand } from "./outline-band.ts";

/**
 * The relief's solid within its outline. The engine would need gigabytes for millions of triangles, so it cuts only a
 * band along the outline; the cells within are added as they are.
 */
export function clipToOutline(engine: MeshEngine, relief: Relief, mask: Uint8Array): IndexedMesh {
  const { nx, ny, base, outline } = relief;
  const section = crossSectionOf(engine, outline);
  if (section.isEmpty()) return { positions: new Float32Array(), indices: new Uint32Array() };
  const cutOf = (cells: IndexedMesh): IndexedMesh => {
    const uncut = closedSolidFromMesh(engine, cells);
    const height = uncut.boundingBox().max[2] + base + 2;
    const prism = engine.own(engine.own(section.extrude(height)).translate(0, 0, -base - 1));
    return trianglesOf(engine.own(uncut.intersect(prism)));
  };
  const band = outlineBand(relief, outline);
  const cut = cutOf(bandMesh(band, relief));

  const inner = new Uint8Array(nx * ny);
  let innerCells = 0;
  // The cells along the grid's border belong to the band.
  for (let j = 1; j < ny - 2; j++) {
    for (let k = j * nx + 1; k < (j + 1) * nx - 2; k++) {
      if (mask[k] === 0 || band[k] === 1) continue;
      inner[k] = 1;
      innerCells++;
    }
  }
  if (innerCells === 0) return cut;
  const rim = openTowardsInner(engine, relief, cut, inner);
  // Rarely, the engine merges level triangles all the way to the band's edge.
  if (!fitsInner(rim, relief, inner)) return cutOf(reliefGridMesh(relief, base));

  const positions = topVertices(relief, base, cut.positions.length / 3);
  positions.set(cut.positions, 3 * nx * ny);
  const indices = new Uint32Array(rim.length + 6 * innerCells);
  indices.set(rim);
  for (let k = 0, at = rim.length; k < inner.length; k++) {
    if (inner[k] === 0) continue;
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
  inner: Uint8Array,
): readonly number[] {
  const isOnBack = (vertex: number): boolean => (cut.positions[3 * vertex + 2] ?? 0) <= Math.fround(-base);
  const sharedSamples = Int32Array.from({ length: cut.positions.length / 3 }, (_, vertex) => {
    const [u, v] = pointOf(cut, vertex);
    const [i, j] = [Math.round((u - u0) / px), Math.round((v - v0) / px)];
    const isSample = Math.fround(u0 + i * px) === u && Math.fround(v0 + j * px) === v;
    const k = j * nx + i;
    return isSample && [k, k - 1, k - nx, k - nx - 1].some((cell) => inner[cell] === 1) ? k : -1;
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
function fitsInner(triangles: readonly number[], { nx }: Relief, inner: Uint8Array): boolean {
  const balance = new Map<number, number>();
  const count = (from: number, to: number): void => {
    const key = Math.min(from, to) * 2 ** 26 + Math.max(from, to);
    balance.set(key, (balance.get(key) ?? 0) + Math.sign(to - from));
  };
  for (const [at, from] of triangles.entries()) count(from, triangles[nextCorner(at)] ?? from);
  for (let k = 0; k < inner.length; k++) {
    if (inner[k] === 0) continue;
    if (inner[k - nx] === 0) count(k, k + 1);
    if (inner[k + 1] === 0) count(k + 1, k + nx + 1);
    if (inner[k + nx] === 0) count(k + nx + 1, k + nx);
    if (inner[k - 1] === 0) count(k + nx, k);
  }
  return [...balance.values()].every((sum) => sum === 0);
}
