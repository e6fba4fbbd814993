/*
 * Checks the triangle filler against a slower, independent answer. Seeded random triangles are
 * filled one at a time on a cleared grid, then the middle of each pixel is tested with `sample`,
 * which works out the shares straight from the corners. Coverage is read back from the ids and
 * depth from the depths; colours are not compared. Mismatches are gathered, so that a failure
 * shows them together with their triangles.
 */
import { expect, it } from "vitest";

import { seededRandom } from "#foundation/basics/math/seeded-random.ts";

import { fillTriangles } from "./fill-triangles.ts";
import { faceOfSurface, PixelGrid } from "./pixel-grid.ts";
import { gapAt } from "./project-vertices.ts";
import { surfacePaint } from "./surface-paint.ts";

const WIDTH = 40;
const HEIGHT = 30;
/**
 * The cases draw from one generator in turn, so a case that runs alone gets other triangles than
 * in a full run.
 */
const random = seededRandom(7);
const between = (from: number, to: number): number => from + (to - from) * random();

type Corner = readonly [x: number, y: number, depth: number];
type Triangle = readonly [Corner, Corner, Corner];

/**
 * Any such depth is nearer than the Infinity of a cleared grid, so the depth test hides no covered
 * pixel.
 */
const corner = (x: number, y: number): Corner => [x, y, between(-0.9, 0.9)];
/** Close to a line of that direction, also beyond the grid. */
function sliver(dx: number, dy: number, width: number): Triangle {
  const [x, y] = [between(0, WIDTH), between(0, HEIGHT)];
  return [
    corner(x, y),
    corner(x + dx, y + dy),
    corner(x + dx + between(-width, width), y + dy + between(-width, width)),
  ];
}
const anywhere = (): Corner => corner(between(-20, WIDTH + 20), between(-20, HEIGHT + 20));
const onPixels = (): Corner => corner(Math.floor(between(0, WIDTH)) + 0.5, Math.floor(between(0, HEIGHT)) + 0.5);

/** Between the corners, by how far the pixel is inside of each side; and its depth. */
function sample([[ax, ay, a], [bx, by, b], [cx, cy, c]]: Triangle, x: number, y: number) {
  // Twice the signed area; at zero the shares become infinite or NaN, which the test skips.
  const area = (bx - ax) * (cy - ay) - (by - ay) * (cx - ax);
  const shareA = ((bx - x) * (cy - y) - (by - y) * (cx - x)) / area;
  const shareB = ((cx - x) * (ay - y) - (cy - y) * (ax - x)) / area;
  const shareC = 1 - shareA - shareB;
  return { inside: Math.min(shareA, shareB, shareC), depth: shareA * a + shareB * b + shareC * c };
}

it.each<[string, () => Triangle]>([
  ["large", () => [anywhere(), anywhere(), anywhere()]],
  ["tiny", () => sliver(between(-2, 2), between(-2, 2), 1)],
  ["tall and thin", () => sliver(between(-1, 1), between(-50, 50), 1)],
  ["wide and thin", () => sliver(between(-50, 50), between(-1, 1), 1)],
  ["slanting and thin", () => sliver(between(-50, 50), between(-50, 50), 0.3)],
  ["with corners in the middle of pixels", () => [onPixels(), onPixels(), onPixels()]],
])("covers just the pixels whose middle lies in a triangle: %s", (_kind, make) => {
  const grid = new PixelGrid();
  const paint = surfacePaint([1, 1, 1], 1, false);
  const wrong: unknown[] = [];
  for (let round = 0; round < 400; round += 1) {
    const triangle = make();
    grid.clear(WIDTH, HEIGHT, 0);
    const vertices = Float64Array.from(triangle.flatMap((place) => [...place, 0.5, 0.5]));
    // Packed as in `projectVertices`, because the filler takes its rows and columns from these: x
    // = 12.5 gives 25, and 25 >> 1 is column 12.
    const gaps = Int32Array.from(triangle, ([x, y]) => (gapAt(y, HEIGHT) << 16) | gapAt(x, WIDTH));
    fillTriangles(grid, { vertices, gaps, places: null }, Uint32Array.of(0, 1, 2), 0, 3, 5, paint);
    for (let at = 0; at < WIDTH * HEIGHT; at += 1) {
      const { inside, depth } = sample(triangle, (at % WIDTH) + 0.5, Math.floor(at / WIDTH) + 0.5);
      const isCovered = faceOfSurface(grid.ids[at] ?? 0) === 5;
      // A triangle without an area has no inside.
      if (!Number.isFinite(inside) || Math.abs(inside + 1e-7) < 1e-9) continue;
      // The limit matches the filler's own overlap of 1e-7; shares within 1e-9 of it are skipped
      // above, since rounding decides them.
      if (isCovered !== inside > -1e-7) wrong.push([triangle, at, inside]);
      else if (isCovered && Math.abs((grid.depths[at] ?? 0) - depth) > 1e-6) wrong.push([triangle, at, depth]);
    }
  }
  expect(wrong).toEqual([]);
});
