/*
 * Draws small scenes with a real graphics context and compares the pixels with known colours, from
 * plain shading to translucency, creases, section caps and the ground shadow. The tests share one
 * canvas, and a draw replaces the picture before it, so colours have to be read before the next
 * draw. Most scenes are a rectangle of four corners seen from above, with only the tested property
 * changed. Wide margins stand where only an effect's direction matters, and exact values where
 * nothing may be drawn or blended.
 */
import { afterAll, afterEach, expect, test } from "vitest";

import { BLACK, litRectangle, rectangleMesh, ViewCanvas } from "#test/support/view/view-canvas.ts";

import type { LitBatch, Rgb } from "./frame.ts";

const view = new ViewCanvas();
afterEach(() => view.expectNoError());
afterAll(() => view.close());

/** Rounding differs between graphics drivers. */
const expectColour = (actual: Rgb, expected: Rgb, tolerance = 4): void => {
  // The literal indices keep their types, so a channel of the tuple is known to exist. The message
  // names both colours whole, since one channel alone says little.
  for (const channel of [0, 1, 2] as const) {
    expect(
      Math.abs(actual[channel] - expected[channel]),
      `${actual.join(" ")} for ${expected.join(" ")}`,
    ).toBeLessThanOrEqual(tolerance);
  }
};

/**
 * The same value at all four corners, so nothing varies over the surface. It is one over the
 * radius, positive for a bulge and negative for a hollow: a radius of 0.5 gives 2.
 */
const curvature = (value: number): Partial<LitBatch> => ({
  shading: "curvature",
  curvature: new Float32Array(4).fill(value),
});
/**
 * Unit normals at 45° between x and z, while the rectangle itself stays flat: the shading has to
 * follow the normals, not the triangles.
 */
const tilted = new Float32Array(Array.from({ length: 4 }, () => [Math.SQRT1_2, 0, Math.SQRT1_2]).flat());
/**
 * Matrices are stored by columns. This one negates x, which also reverses the winding of each
 * triangle.
 */
const mirrored = new Float32Array([-1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1]);
const lacquer = { roughness: 0.1, specular: 0.8, metalness: 1, clearcoat: 0.5, wrap: 0 };

// Each row changes only the named part of the default batch. Curvatures of 0 and 1 / 200 must look
// alike, as the scale starts at the widest radius; -10 lies far beyond its tight end of 2 and has
// to stop at the last colour.
test.each<[name: string, look: Partial<LitBatch>, expected: Rgb]>([
  ["plain plastic", {}, [181, 189, 198]],
  ["a strong colour", { color: [0.8, 0.1, 0.1] }, [201, 25, 26]],
  ["a slope", { normals: tilted }, [174, 181, 190]],
  ["lacquered metal", { color: [0.9, 0.7, 0.3], material: lacquer }, [216, 177, 88]],
  ["a surface that shines by itself", { color: [0.2, 0.2, 0.2], emissive: [0.1, 0.6, 0.2] }, [55, 159, 71]],
  ["no curvature", curvature(0), [138, 158, 143]],
  ["the widest radius of the range", curvature(1 / 200), [138, 158, 143]],
  ["a bulge as tight as the range", curvature(1 / 0.5), [226, 51, 39]],
  ["a hollow tighter than the range", curvature(-10), [38, 76, 234]],
  ["a bulge in the middle of the range", curvature(1 / 10), [239, 217, 65]],
])("shades %s", (_name, look, expected) => {
  view.draw({ lit: [litRectangle({}, look)] });
  expectColour(view.colour(0, 0), expected);
});

test("halves the lights, but not what comes from the surroundings", () => {
  const frame = view.draw({ lit: [litRectangle({})] });
  // If the frame had no lighting, the second draw would be left out and the check below would fail
  // on the colour of full light.
  if (frame.lighting) view.draw({ lit: frame.lit, lighting: { ...frame.lighting, keyStrength: 0.5 } });
  // Far above half of 181, since only the key strength was halved.
  expectColour(view.colour(0, 0), [148, 155, 165]);
});

test("shows the inside of a body that the section opens flat and dark, and lights it like the outside otherwise", () => {
  // The reversed order of the indices turns both triangles over, so the camera sees their back.
  const fromBehind = litRectangle({}, { indices: new Uint32Array([0, 2, 1, 0, 3, 2]), normals: new Float32Array(12) });
  const normals = new Float32Array([0, 0, -1, 0, 0, -1, 0, 0, -1, 0, 0, -1]);
  view.draw({ lit: [{ ...fromBehind, normals }] });
  expectColour(view.colour(0, 0), [181, 189, 198]);
  // Keeps what lies below x = 10: the middle stays and now counts as an opened inside, while x =
  // 15 is cut away and shows the bare background.
  view.draw({ lit: [{ ...fromBehind, normals }], clip: { enabled: true, normal: [1, 0, 0], offset: 10 } });
  expectColour(view.colour(0, 0), [77, 79, 81]);
  expectColour(view.colour(15, 0), BLACK, 0);
  // A mirrored copy turns its triangles over, but not inside out.
  view.draw({ lit: [litRectangle({}, { model: mirrored })], clip: { enabled: true, normal: [1, 0, 0], offset: 10 } });
  expectColour(view.colour(0, 0), [181, 189, 198]);
});

/** A surface that leans by an angle mirrors a height of twice that angle. */
const leaning = (degrees: number): Float32Array => {
  const angle = (degrees * Math.PI) / 180;
  return new Float32Array(Array.from({ length: 4 }, () => [0, Math.sin(angle), Math.cos(angle)]).flat());
};

/**
 * Draws and reads in one step, so calls can follow each other in a list. One channel is enough to
 * return because the other two have to equal it.
 */
const greyAt = (degrees: number, look: Partial<LitBatch> = {}): number => {
  view.draw({ lit: [litRectangle({}, { shading: "zebra", normals: leaning(degrees), ...look })], zebraStripes: 18 });
  const [red, green, blue] = view.colour(0, 0);
  expect([green, blue]).toEqual([red, red]);
  return red;
};

test("mirrors stripes that depend on the slope alone", () => {
  // 18 stripes over 180°: light at 0°, dark at 5°, light at 10°.
  const greys = [greyAt(0), greyAt(2.5), greyAt(5)];
  // The mirrored angle is twice the slope: slopes of 0°, 2.5° and 5° look at 0°, 5° and 10°, which
  // is light, dark and light again.
  expect(greys[0]).toBeGreaterThan(230);
  expect(greys[1]).toBeLessThan(20);
  expect(greys[2]).toBeGreaterThan(230);
  // Exactly the same grey, as neither colour nor material may enter into it.
  expect(greyAt(5, { color: [1, 0, 0], material: lacquer })).toBe(greys[2]);
});

test("blends translucent surfaces in their order, and lets what lies behind them show", () => {
  const red = litRectangle({ z: 10 }, { color: BLACK, emissive: [1, 0, 0], alpha: 0.5, depthWrite: false });
  const green = litRectangle({ z: 0 }, { color: BLACK, emissive: [0, 1, 0], alpha: 0.5, depthWrite: false });
  // Red is nearer but drawn first. It leaves about 128 on black; green at half strength lets half
  // of that through, about 64, and adds 128 of its own.
  view.draw({ lit: [red, green] });
  const [r, g] = view.colour(0, 0);
  expect(r).toBeGreaterThan(55);
  expect(r).toBeLessThan(75);
  expect(g).toBeGreaterThan(120);
  // Once red writes its depth, green fails the depth test behind it.
  view.draw({ lit: [{ ...red, depthWrite: true }, green] });
  expect(view.colour(0, 0)[1]).toBeLessThan(10);
});

test("blends the near side of a translucent body over its far side, whichever its mesh names first", () => {
  const shine = { color: BLACK, alpha: 0.9, depthWrite: false };
  // The mirrored matrix swaps which winding faces the camera, so the order may not depend on the
  // indices alone.
  for (const model of [undefined, mirrored]) {
    const near = litRectangle({ z: 10 }, { ...shine, model, emissive: [1, 0, 0] });
    const far = litRectangle(
      {},
      { ...shine, model, emissive: [0, 1, 0], indices: new Uint32Array([0, 2, 1, 0, 3, 2]) },
    );
    // The near side comes first in the list, yet has to end up on top: red about 0.9 * 255 = 230,
    // green a tenth of that, 23. Drawn as listed, the two would change places.
    view.draw({ lit: [near, far] });
    const [red, green] = view.colour(0, 0);
    expect(red).toBeGreaterThan(200);
    expect(green).toBeLessThan(40);
  }
});

/**
 * The shift stands in entries 12 to 14, the last column.
 */
const movedBy = (x: number): readonly number[] => [1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, x, 0, 0, 1];

test("draws a copy for each matrix, and none for a part of one", () => {
  const small = litRectangle({ min: [-4, -4], max: [4, 4] });
  view.draw({ lit: [{ ...small, instances: new Float32Array([...movedBy(-20), ...movedBy(20)]) }, small] });
  for (const x of [-20, 0, 20]) expect(view.colour(x, 0)[0]).toBeGreaterThan(150);
  // Between the copies, which cover -4 to 4 and 16 to 24.
  expectColour(view.colour(10, 0), BLACK, 0);
  // 15 numbers are one short of a matrix, so there is no copy to draw.
  view.draw({ lit: [{ ...small, instances: new Float32Array(movedBy(0)).subarray(0, 15) }] });
  expectColour(view.colour(0, 0), BLACK, 0);
});

test("darkens creases and leaves open faces as they are", () => {
  const ao = { radiusPx: 10, strength: 0.7 };
  // A high block beside a low floor.
  const lit = [
    litRectangle({ min: [-30, -30], max: [0, 30], z: 10 }),
    litRectangle({ min: [-30, -30], max: [30, 30] }),
  ];
  view.draw({ lit, ao });
  expect(view.renderer.renderStats().ambientOcclusion).toBe(true);
  const [open, crease, above] = [view.colour(22, 0)[0], view.colour(3, 0)[0], view.colour(-12, 0)[0]];
  // Only the red channels are compared; the zeros fill up the third place.
  expectColour([open, above, 0], [181, 181, 0]);
  expect(crease).toBeLessThan(open - 10);

  // A slope that goes on past the picture's border has no crease there.
  const slope = litRectangle({ min: [-40, -40], max: [40, 40] });
  // Sets z to -x, a slope of 45° from 40 down to -40.
  for (const corner of [0, 1, 2, 3]) slope.positions[3 * corner + 2] = -(slope.positions[3 * corner] ?? 0);
  view.draw({ lit: [slope], ao });
  for (const x of [-29, 29]) expectColour(view.colour(x, 0), view.colour(0, 0), 1);

  // Black surfaces that shine by themselves reflect nothing, so the crease must not darken them.
  const glowing = lit.map((batch) => ({ ...batch, color: BLACK, emissive: [0.5, 0.5, 0.5] as const }));
  view.draw({ lit: glowing, ao });
  expectColour(view.colour(3, 0), view.colour(22, 0), 1);

  // Changes the shared batches in place, so this has to stay the last use of them. Without a
  // surface that writes depth there is nothing to find creases in.
  view.draw({ lit: lit.map((batch) => Object.assign(batch, { depthWrite: false })), ao });
  expect(view.renderer.renderStats().ambientOcclusion).toBe(false);
});

/** A block that stands on its lower z, closed on all sides. */
function block(min: readonly [number, number, number], max: readonly [number, number, number]) {
  // Bits 0, 1 and 2 of the number choose the larger x, y and z: corner 5 has the larger x and z.
  const corners = [0, 1, 2, 3, 4, 5, 6, 7].flatMap((corner) => [
    (corner & 1 ? max : min)[0],
    (corner & 2 ? max : min)[1],
    (corner & 4 ? max : min)[2],
  ]);
  // Four corners for each side, counterclockwise seen from outside; 4, 5, 7, 6 is the top.
  const sides = [0, 2, 3, 1, 4, 5, 7, 6, 0, 1, 5, 4, 2, 6, 7, 3, 0, 4, 6, 2, 1, 3, 7, 5];
  const triangles = [0, 1, 2, 3, 4, 5].flatMap((side) => [0, 1, 2, 0, 2, 3].map((at) => sides[4 * side + at] ?? 0));
  return { positions: new Float32Array(corners), indices: new Uint32Array(triangles) };
}

test("fills bodies where the section opens them, but not beside the cut or behind another body", () => {
  const clip = { enabled: true, normal: [0, 0, 1], offset: 0 } as const;
  const corners = [...rectangleMesh({ min: [-32, -32], max: [32, 32] }).positions];
  const [a, b, c, d] = [0, 3, 6, 9].map((at) => [corners[at] ?? 0, corners[at + 1] ?? 0, 0] as const);
  if (!a || !b || !c || !d) throw new Error("A rectangle has four corners");
  const caps = {
    plane: [a, b, c, d],
    hatch: false,
    bodies: [
      { ...block([-20, -20, -10], [0, 20, 10]), color: [1, 0, 0] },
      { ...block([5, -20, -10], [20, 20, 10]), color: [0, 1, 0] },
      // Ends below the cut.
      { ...block([-30, 22, -10], [30, 30, -5]), color: [0, 0, 1] },
    ],
  } as const;
  const cover = litRectangle({ min: [10, -20], max: [20, 20], z: -1 });
  view.draw({ clip, caps, lit: [cover] });
  expect(view.colour(-10, 0)).toEqual([255, 0, 0]);
  expect(view.colour(7, 0)).toEqual([0, 255, 0]);
  expect(view.colour(25, 0)).toEqual([0, 0, 0]);
  expect(view.colour(0, 26)).toEqual([0, 0, 0]);
  // The cover lies 1 below the cut, so the cap hides it.
  expect(view.colour(15, 0)).toEqual([0, 255, 0]);

  view.draw({ clip, caps: { ...caps, hatch: true } });
  const row = Array.from({ length: 16 }, (_, x) => view.pixel(x - 18, 0)[0]);
  expect(Math.max(...row)).toBe(255);
  expect(Math.min(...row)).toBeLessThan(230);
  // Hatch lines darken to 0.84 at most, and 0.84 * 255 is 214.
  expect(Math.min(...row)).toBeGreaterThanOrEqual(214);
});

test("shows a line around a slanting cut in its whole width", () => {
  const clip = { enabled: true, normal: [0, -Math.SQRT1_2, Math.SQRT1_2], offset: 0 } as const;
  const caps = {
    plane: [
      [-32, -32, -32],
      [32, -32, -32],
      [32, 32, 32],
      [-32, 32, 32],
    ],
    hatch: false,
    bodies: [{ ...block([-20, -20, -30], [20, 20, 30]), color: [1, 0, 0] }],
  } as const;
  // Lies in the cutting plane, where y equals z, so the cap could easily hide half of its width.
  const segments = new Float32Array([-15, 0, 0, 15, 0, 0]);
  const look = { widthPx: 2, color: [0, 1, 0, 1], depthTest: true, noClip: true } as const;
  view.draw({ clip, caps, flat: [{ kind: "lines", segments, ...look }] });
  const greens = [-2, -1, 0, 1].map((y) => view.pixel(0, y)[1]);
  // At a width of 2 the pixel centres half a pixel away are fully covered, and those 1.5 away not
  // at all.
  expect(greens).toEqual([0, 255, 255, 0]);
});

test("lays a shadow under what touches the ground, and works it out again only for a new key", () => {
  const caster = block([-10, -10, 0], [10, 10, 4]);
  const shadow = { key: "a", min: [-30, -30], max: [30, 30], z: 0, top: 4, casters: [caster], strength: 0.5 } as const;
  const background: Rgb = [1, 1, 1];
  const darkness = (x: number): number => 255 - view.colour(x, 0)[0];
  view.draw({ background, shadow });
  const draws = view.renderer.renderStats().drawCalls;
  expect(darkness(0)).toBeGreaterThan(120);
  // The block ends at x = 10; beyond it the shadow fades out.
  expect(darkness(12)).toBeGreaterThan(darkness(14));
  expect(darkness(14)).toBeGreaterThan(0);
  expect(darkness(28)).toBe(0);

  view.draw({ background, shadow });
  // The same key spares the three draws that make the shadow.
  expect(view.renderer.renderStats().drawCalls).toBe(draws - 3);
  const lifted = { ...shadow, key: "b", top: 24, casters: [block([-10, -10, 20], [10, 10, 24])] };
  view.draw({ background, shadow: lifted });
  expect(darkness(0)).toBeLessThan(10);

  // In front of a dark background a faint light shows where the ground is.
  view.draw({ background: BLACK, shadow: { ...lifted, pool: 0.2 } });
  // 0.2 * 255 is 51.
  expectColour(view.colour(0, 0), [51, 51, 51], 6);
});
