/** Small meshes, and the files that other programs would make of them. */
import { writeZip } from "#foundation/basics/bytes/zip/write-zip.ts";
import { vecCross, vecLength, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";

/**
 * The order of the corners tells the facing: counter-clockwise as seen from outside, as
 * `boxTriangles` has them.
 */
export type Triangle = readonly [Vec3, Vec3, Vec3];

export const utf8 = (text: string): Uint8Array<ArrayBuffer> => new TextEncoder().encode(text);
/**
 * Flattens triangles to points and points to numbers, so nine floats in a row make one triangle.
 */
export const soupOf = (triangles: readonly Triangle[]): Float32Array => Float32Array.from(triangles.flat(2));
/**
 * The indices just count up, so no two triangles share a vertex, even where their corners
 * coincide.
 */
export const soupMesh = (triangles: readonly Triangle[]) => ({
  positions: soupOf(triangles),
  indices: new Uint32Array(3 * triangles.length).map((_, at) => at),
});
/**
 * Swapping two corners reverses the facing and leaves the shape as it was.
 */
export const turned = ([a, b, c]: Triangle): Triangle => [a, c, b];

/**
 * A `move` that mirrors also flips the facing of every triangle; `turned` brings it back.
 */
export const moved = (triangles: readonly Triangle[], move: (point: Vec3) => Vec3): Triangle[] =>
  triangles.map(([a, b, c]) => [move(a), move(b), move(c)]);

/**
 * Cut along the line from `a` to `c`. The four corners go around the edge, counter-clockwise from
 * outside, or the two halves face the wrong way.
 */
const quad = (a: Vec3, b: Vec3, c: Vec3, d: Vec3): Triangle[] => [
  [a, b, c],
  [a, c, d],
];

/** From the origin; the top comes last. */
export const boxTriangles = (x: number, y = x, z = x): Triangle[] => [
  ...quad([0, 0, 0], [0, y, 0], [x, y, 0], [x, 0, 0]),
  ...quad([0, 0, 0], [x, 0, 0], [x, 0, z], [0, 0, z]),
  ...quad([x, 0, 0], [x, y, 0], [x, y, z], [x, 0, z]),
  ...quad([x, y, 0], [0, y, 0], [0, y, z], [x, y, z]),
  ...quad([0, y, 0], [0, 0, 0], [0, 0, z], [0, y, z]),
  ...quad([0, 0, z], [x, 0, z], [x, y, z], [0, y, z]),
];

/** A square plate around the Z axis, with a hole through its middle. The facets are a multiple of eight. */
export function drilledPlate(side: number, height: number, radius: number, facets = 32): Triangle[] {
  // The remainder makes the point after the last facet the very same numbers as the first, so the
  // ring closes without a gap from rounding.
  const at = (facet: number, isOuter: boolean, z: number): Vec3 => {
    const angle = (2 * Math.PI * (facet % facets)) / facets;
    const [x, y] = [Math.cos(angle), Math.sin(angle)];
    // Stretches the direction until its larger coordinate meets the square's edge. With a side of
    // 40, at 45 degrees, 20 / 0.707 gives 28.28, which is the corner (20, 20). Only a multiple of
    // eight facets has a point at each corner; others would cut them off.
    const reach = isOuter ? side / 2 / Math.max(Math.abs(x), Math.abs(y)) : radius;
    return [x * reach, y * reach, z];
  };
  // Top, bottom, outer wall and wall of the hole, in that order: eight triangles a facet, so 256
  // for 32 facets.
  return Array.from({ length: facets }, (_, n) => [
    ...quad(at(n, false, height), at(n, true, height), at(n + 1, true, height), at(n + 1, false, height)),
    ...quad(at(n, false, 0), at(n + 1, false, 0), at(n + 1, true, 0), at(n, true, 0)),
    ...quad(at(n, true, 0), at(n + 1, true, 0), at(n + 1, true, height), at(n, true, height)),
    ...quad(at(n, false, 0), at(n, false, height), at(n + 1, false, height), at(n + 1, false, 0)),
  ]).flat();
}

/** A closed ring of twice the square of `rounds` triangles, which share their vertices. */
export function torus(rounds: number): { readonly points: readonly Vec3[]; readonly corners: readonly Vec3[] } {
  const cells = Array.from({ length: rounds ** 2 }, (_, n) => [Math.floor(n / rounds), n % rounds] as const);
  // Both directions wrap around, which closes the ring and its tube: with 4 rounds, `vertex(4, 5)`
  // is 0 * 4 + 1 = 1.
  const vertex = (i: number, j: number): number => (i % rounds) * rounds + (j % rounds);
  return {
    points: cells.map(([i, j]) => {
      const [u, v] = [(2 * Math.PI * i) / rounds, (2 * Math.PI * j) / rounds];
      // The middle of the tube runs 40 from the Z axis, and the tube's own radius is 15.
      return [(40 + 15 * Math.cos(v)) * Math.cos(u), (40 + 15 * Math.cos(v)) * Math.sin(u), 15 * Math.sin(v)];
    }),
    corners: cells.flatMap(([i, j]): Vec3[] => [
      [vertex(i, j), vertex(i + 1, j), vertex(i + 1, j + 1)],
      [vertex(i, j), vertex(i + 1, j + 1), vertex(i, j + 1)],
    ]),
  };
}

/**
 * Gives each triangle its own copies of the shared points.
 */
export function torusTriangles(rounds: number): Triangle[] {
  const { points, corners } = torus(rounds);
  const at = (vertex: number): Vec3 => points[vertex] ?? [0, 0, 0];
  return corners.map(([a, b, c]) => [at(a), at(b), at(c)]);
}

/** With normals that say nothing. */
export function binaryStl(triangles: readonly Triangle[]): Uint8Array<ArrayBuffer> {
  // A head of 80 bytes and the count take 84. Each triangle takes 50: 12 for the normal, 36 for
  // the corners and 2 that stay zero. The first corner therefore starts at 84 + 12 = 96.
  const view = new DataView(new ArrayBuffer(84 + 50 * triangles.length));
  view.setUint32(80, triangles.length, true);
  for (const [n, triangle] of triangles.entries()) {
    for (let at = 0; at < 9; at++)
      view.setFloat32(96 + 50 * n + 4 * at, triangle[Math.floor(at / 3)]?.[at % 3] ?? 0, true);
  }
  return new Uint8Array(view.buffer);
}

/**
 * `more` goes by the triangle's position in `corners`. Coordinates are rounded to six decimals,
 * and `Number` drops the trailing zeros.
 */
export const meshMarkup = (points: readonly Vec3[], corners: readonly Vec3[], more: readonly string[] = []): string =>
  `<mesh><vertices>${points.map(([x, y, z]) => `<vertex x="${Number(x.toFixed(6))}" y="${Number(y.toFixed(6))}" z="${Number(z.toFixed(6))}"/>`).join("\n")}</vertices>
  <triangles>${corners.map(([a, b, c], n) => `<triangle v1="${a}" v2="${b}" v3="${c}" ${more[n] ?? ""}/>`).join("\n")}</triangles></mesh>`;

/** `more` are further attributes of the first triangles. */
export function boxMarkup(side: number, more: readonly string[] = []): string {
  const triangles = boxTriangles(side);
  // Matches the flattened triangles, three points each: triangle 2 has the vertices 6, 7 and 8.
  const corners = triangles.map((_, n): Vec3 => [3 * n, 3 * n + 1, 3 * n + 2]);
  return meshMarkup(triangles.flat(), corners, more);
}

/**
 * `head` has to end the opening tag itself, so further attributes need their own ">" at the end.
 */
export const modelMarkup = (resources: string, build: string, head = ">"): string =>
  `<?xml version="1.0"?><model xmlns="http://schemas.microsoft.com/3dmanufacturing/core/2015/02" ${head}<resources>${resources}</resources><build>${build}</build></model>`;

/**
 * An entry of `others` with the model's own path replaces the model, since later keys win.
 */
export const package3mf = (model: string, others: Readonly<Record<string, string>> = {}): Uint8Array<ArrayBuffer> =>
  writeZip(
    Object.entries({ "3D/3dmodel.model": model, ...others }).map(([path, text]) => ({ path, data: utf8(text) })),
  );

/** Of triangles with vertices of their own. */
export function soupArea(positions: Float32Array): number {
  const at = (index: number): Vec3 => [positions[index] ?? 0, positions[index + 1] ?? 0, positions[index + 2] ?? 0];
  let area = 0;
  for (let a = 0; a < positions.length; a += 9) {
    // Half the cross product of two edges, whichever way the triangle faces; triangles that
    // overlap count twice.
    area += vecLength(vecCross(vecSub(at(a + 3), at(a)), vecSub(at(a + 6), at(a)))) / 2;
  }
  return area;
}

/** A rectangle of 40 by 30 units around a circle of radius 5, and a text that no sketch takes. */
export const PLATE_DXF = `0 SECTION 2 HEADER 9 $INSUNITS 70 4 0 ENDSEC 0 SECTION 2 ENTITIES
  0 LWPOLYLINE 90 4 70 1 10 0 20 0 10 40 20 0 10 40 20 30 10 0 20 30 0 CIRCLE 10 20 20 15 40 5 0 TEXT 1 Plate
  0 ENDSEC 0 EOF `.replaceAll(/\s+/gu, "\n");
