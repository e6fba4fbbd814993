/*
 * Draws small scenes of pick batches on a canvas of 64 by 64 pixels, seen from above at one pixel
 * per millimetre, and checks which ids and depths come back. A test first hands its batches to the
 * renderer through `show` and then asks by pixel, by rectangle or by depth window. The canvas and
 * its renderer are shared by the whole run, so an answer depends on the latest `show`, and the
 * counter of id passes is compared with an earlier reading instead of a fixed number.
 */
import { afterAll, afterEach, expect, test, vi } from "vitest";

import { cylinderBody } from "#test/support/view/cylinder-body.ts";
import { frameFromAbove, rectangleMesh, ViewCanvas } from "#test/support/view/view-canvas.ts";

import { markStatic, type ClipPlane, type PickBatch, type PlainPickBatch } from "../frame.ts";

const view = new ViewCanvas();
afterEach(() => view.expectNoError());
afterAll(() => view.close());

/**
 * Depth 0 lies at z = 50 and depth 1 at z = −50, so a higher z is nearer to the eye.
 */
const { viewProj, clip: uncut } = frameFromAbove(view.size, {});
const show = (batches: readonly PickBatch[], clip: ClipPlane = uncut): void =>
  view.renderer.renderPicking(viewProj, batches, clip);
/** The id at a place in millimetres. */
const idAt = (x: number, y: number): number => view.renderer.readPickPixel(x + 32, 31 - y);

/** Triangles over a rectangle. */
const plain = (
  id: number,
  place: Parameters<typeof rectangleMesh>[0],
  look: Partial<PlainPickBatch> = {},
): PlainPickBatch => {
  // A plain batch has no indices, so each corner of each triangle gets its own copy of its vertex.
  const { positions, indices } = rectangleMesh(place);
  const corners = new Float32Array(3 * indices.length);
  for (const [at, index] of indices.entries()) corners.set(positions.subarray(3 * index, 3 * index + 3), 3 * at);
  return { positions: corners, id, mode: "triangles", ...look };
};

test("tells the faces of a mesh, edges, and single things apart", () => {
  const { positions, indices } = rectangleMesh();
  // The halves put the middle of each line on pixel centres: y = 0 names the pixel from 0 to 1,
  // and a width of 5 then covers exactly −2 to 2.
  const segments = new Float32Array([-20, 0.5, 0, 20, 0.5, 0, 10.5, -20, 0, 10.5, 20, 0]);
  show([
    // The first triangle ends with vertex 2, the second one with vertex 3.
    { kind: "mesh", positions, indices, localIndex: new Float32Array([0, 0, 3, 700]), baseId: 40 },
    { kind: "lines", segments, localIndex: new Float32Array([0, 5]), baseId: 70_000, widthPx: 5 },
    plain(0xfedcba98, { min: [22, 22], max: [30, 30] }),
  ]);
  // The last vertex of a triangle decides its face: 40 + 3 and 40 + 700. The large id needs all 32
  // bits and must come back unsigned.
  expect([idAt(15, -10), idAt(-15, 10), idAt(0, 0), idAt(10, -10), idAt(25, 25), idAt(-28, 0)]).toEqual([
    43, 740, 70_000, 70_005, 0xfedcba98, 0,
  ]);
  // Five pixels wide, and no soft rim.
  expect([-4, -3, -2, -1, 0, 1, 2, 3, 4].map((y) => idAt(-10, y) >= 70_000)).toEqual([
    false,
    false,
    true,
    true,
    true,
    true,
    true,
    false,
    false,
  ]);
  // These places fall on column −8 and row −9, outside the canvas, where the answer is 0 without a
  // read.
  expect([idAt(-40, 0), idAt(0, 40)]).toEqual([0, 0]);
});

/**
 * At −10 both halves of the scene overlap, at 10 `high` has ended, and at 25 only the wide strips
 * reach.
 */
const idsInRow = (...batches: readonly PickBatch[]): readonly number[] => {
  show(batches);
  return [idAt(-10, 0), idAt(10, 0), idAt(25, 0)];
};

test("finds what is nearer, on top, lifted off its surface, or alone", () => {
  const high = plain(1, { max: [0, 20], z: 10 });
  const low = plain(2, {});
  expect(idsInRow(high, low)).toEqual([1, 2, 0]);
  const wide = { min: [-30, -5], max: [30, 5] } as const;
  expect(idsInRow(high, low, plain(3, { ...wide, z: -5 }))).toEqual([1, 2, 3]);
  // On top wins although the strip lies lowest, at −5.
  expect(idsInRow(high, low, plain(3, { ...wide, z: -5 }, { onTop: true }))).toEqual([3, 3, 3]);
  // The opposite case: at z = 20 the strip is nearest, yet it shows only where nothing else is.
  expect(idsInRow(high, low, plain(3, { ...wide, z: 20 }, { under: true }))).toEqual([1, 2, 3]);
  const sheet = (z: number) =>
    ({ kind: "mesh", ...rectangleMesh({ ...wide, z }), localIndex: new Float32Array(4), baseId: 3 }) as const;
  // The order of the batches matters here: `low` comes before the sheet and is covered by it,
  // while `high` comes after it and shows through, though it lies 10 lower.
  expect(idsInRow(low, { ...sheet(20), seeThrough: true }, high)).toEqual([1, 3, 3]);
  // The sheet shares the plane z = 0 with `low`, and the lift settles the tie; it does not carry
  // the sheet over `high` at 10.
  expect(idsInRow(high, low, { ...sheet(0), lift: true })).toEqual([1, 3, 3]);
});

test("passes through what the section takes away, but not through handles", () => {
  // What lies above z = 5 is taken away.
  const clip = { enabled: true, normal: [0, 0, 1], offset: 5 } as const;
  const segments = new Float32Array([-20, 0.5, 10, 20, 0.5, 10]);
  const line = { kind: "lines", segments, localIndex: new Float32Array(1), baseId: 9, widthPx: 5 } as const;
  const handle = plain(3, { min: [10, -20], z: 10 }, { onTop: true });
  // The first rectangle, the line and the handle all lie at z = 10, beyond the section; only the
  // handle is drawn on top and stays.
  show([plain(1, { z: 10 }), line, plain(2, {}), handle], clip);
  expect([idAt(0, 10), idAt(0, 0), idAt(15, 0)]).toEqual([2, 2, 3]);
  show([plain(2, {}), { ...line, onTop: true }], clip);
  expect(idAt(0, 0)).toBe(9);
});

test("lists every id in a rectangle with its distance", () => {
  show([plain(1, { min: [-20, -20], max: [0, 20] }), plain(2, { min: [10, -20], max: [20, 20] })]);
  // From the middle at (36, 30): the first ends at pixel 31, the second one starts at pixel 42.
  expect(view.renderer.readPickIdsInRect(0, 0, 64, 64, 36, 30)).toEqual(
    new Map([
      [1, 25],
      [2, 36],
    ]),
  );
  // The corners come in any order, and every pixel that they touch counts.
  expect(view.renderer.readPickIdsInRect(41.3, 30, 38.2, 29.5, 42, 30)).toEqual(new Map([[2, 0]]));
  // The gap between the two rectangles covers pixels 32 to 41, and the id 0 is not listed.
  expect(view.renderer.readPickIdsInRect(33, 20, 38, 40)).toEqual(new Map());
  // The left edge is 70 and the right one is held to 63, so nothing is left to read.
  expect(view.renderer.readPickIdsInRect(70, 0, 90, 40)).toEqual(new Map());
});

test("finds a body where the section opens it, and not the wall behind", () => {
  const { mesh } = cylinderBody("a", [0, 0, -10], { radius: 20, height: 40, sides: 12, rows: 1 });
  const clip = { enabled: true, normal: [0, 0, 1], offset: 5 } as const;
  // Wider than the body on purpose: the cut may show only inside the walls, so (25, 20) has to
  // stay 0.
  const plane = [
    [-30, -30, 5],
    [30, -30, 5],
    [30, 30, 5],
    [-30, 30, 5],
  ] as const;
  const localIndex = new Float32Array(mesh.positions.length / 3);
  const walls = { kind: "mesh", ...mesh, localIndex, baseId: 1 } as const;
  const below = plain(3, { min: [-30, -5], max: [30, 5], z: 0 });
  // In the very plane of the cut, and still found in front of it.
  const above = plain(4, { min: [10, -5], max: [15, 5], z: 5 });
  const cut = { kind: "cut", ...mesh, id: 2, plane } as const;
  show([walls, cut, below, above], clip);
  expect([idAt(0, 0), idAt(0, 15), idAt(12, 0), idAt(25, 0), idAt(25, 20)]).toEqual([2, 2, 4, 3, 0]);
  // The section now passes above the whole body, which is closed again and answers with its wall.
  show([walls, cut], { ...clip, offset: 40 });
  expect(idAt(0, 0)).toBe(1);
});

test("draws the ids once for any number of questions, and again only when the answers may differ", () => {
  const passes = (): number => view.renderer.renderStats().idPasses;
  const { positions, indices } = rectangleMesh();
  // Marked arrays are compared by identity alone, so the later records have to reuse these; the
  // corners from `plain` are new each time and compared by content.
  const localIndex = markStatic(new Float32Array(4));
  const mesh = { kind: "mesh", positions: markStatic(positions), indices, localIndex, baseId: 1 } as const;
  show([mesh, plain(5, {})]);
  // Read after `show`, so the one pass that follows belongs to the first question.
  const before = passes();
  idAt(0, 0);
  idAt(10, 10);
  view.renderer.readPickDepthWindow(10, 10, 4);
  expect(passes()).toBe(before + 1);
  // The same things in new records, as after a change of colours.
  show([{ ...mesh }, plain(5, {})]);
  idAt(0, 0);
  expect(passes()).toBe(before + 1);
  // The answer at the middle stays 5, but the ids of the mesh have changed, and that alone calls
  // for a new pass.
  show([{ ...mesh, baseId: 2 }, plain(5, {})]);
  expect(idAt(0, 0)).toBe(5);
  expect(passes()).toBe(before + 2);
  // A preview that has become a body hides what lies behind it.
  const behind = plain(5, { z: -5 });
  show([{ ...mesh, seeThrough: true }, behind]);
  expect(idAt(0, 0)).toBe(5);
  show([mesh, behind]);
  expect(idAt(10, -10)).toBe(1);
});

test("reads depths around a place, and none where there is no surface", () => {
  // The second rectangle is drawn under everything and leaves no depth, hence the NaN in columns
  // 30 and 31.
  show([plain(1, { min: [0, -20], z: 25 }), plain(2, { min: [-20, -20], max: [0, 20] }, { under: true })]);
  const window = view.renderer.readPickDepthWindow(32, 32, 2);
  expect(window).toMatchObject({ x0: 30, y0: 30, width: 4, height: 4 });
  // From 0 at z = 50 to 1 at z = −50.
  expect([...(window?.z ?? [])].slice(0, 4)).toEqual([NaN, NaN, expect.closeTo(0.25, 6), expect.closeTo(0.25, 6)]);
  // Around the corner the window would start at −32; it is cut to the canvas and loses half of
  // each side.
  expect(view.renderer.readPickDepthWindow(0, 0, 32)).toMatchObject({ x0: 0, y0: 0, width: 32, height: 32 });
  expect(view.renderer.readPickDepthWindow(100, 0, 8)).toBeNull();
});

test("keeps the nearest depth of each block, in rows from the top", () => {
  // The small patch covers columns 0 and 1 in rows 18 and 19, so a single block holds it and takes
  // its nearer depth.
  show([plain(1, { min: [-32, 12], max: [-30, 14], z: 25 }), plain(2, { min: [-32, 10], max: [32, 32] })]);
  const map = view.renderer.readPickDepthCoarse(20);
  expect(map).toMatchObject({ width: 4, height: 4, block: 20, offsetY: -16 });
  const [far, near] = [expect.closeTo(0.5, 6), expect.closeTo(0.25, 6)];
  // The rows start at −16, 4, 24 and 44; the surface ends at 22 pixels from the top.
  expect([...(map?.z ?? [])]).toEqual([
    far,
    far,
    far,
    far,
    near,
    far,
    far,
    far,
    ...Array.from({ length: 8 }, () => NaN),
  ]);
  // The block may come back smaller than asked for, so callers have to use the size in the map.
  expect(view.renderer.readPickDepthCoarse(1000)?.block).toBe(32);
});

test("hands over depths later, without waiting, to whoever asks for the same place", async () => {
  show([plain(1, {})]);
  const { renderer } = view;
  expect(renderer.requestPickDepthWindow(32, 32, 4)).toBe(true);
  expect(renderer.requestPickDepthCoarse(8)).toBe(true);
  // Another radius is another place: it gets nothing, and the waiting request survives the
  // question.
  expect(renderer.takePickDepthWindow(32, 32, 5)).toBeNull();
  expect(await vi.waitUntil(() => renderer.takePickDepthWindow(32, 32, 4))).toEqual(
    renderer.readPickDepthWindow(32, 32, 4),
  );
  // A result is handed over once.
  expect(renderer.takePickDepthWindow(32, 32, 4)).toBeNull();
  expect(await vi.waitUntil(() => renderer.takePickDepthCoarse(8))).toEqual(renderer.readPickDepthCoarse(8));
  renderer.requestPickDepthCoarse(8);
  renderer.cancelPickDepthCoarse();
  expect(renderer.takePickDepthCoarse(8)).toBeNull();
});
