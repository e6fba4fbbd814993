/*
 * Draws small scenes with the software renderer into pictures of 120 by 90 pixels and checks the
 * colours that come out. Each test hands its bodies, and whatever input it wants changed, to
 * pixelsOf, which frames them with a camera, renders them and answers one string for each pixel.
 * The tests then compare single places, shares of pixels, sets of colours or whole pictures.
 * Bodies declared between the tests are shared, so variants are made as copies of them.
 */
import { expect, it } from "vitest";

import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { boxBody } from "#test/support/view/box-body.ts";
import { cylinderBody } from "#test/support/view/cylinder-body.ts";

import { renderCameraPose, type RenderProjection, type RenderView } from "../camera/render-camera.ts";

import { meshBounds, renderSoftware } from "./render-software.ts";
import type { SoftwareRenderBody, SoftwareRenderInput } from "./software-render-input.ts";

const WIDTH = 120;
const HEIGHT = 90;

/**
 * Whatever the renderer takes can be set here. The three fields below serve the camera alone, and
 * a focus replaces the box around the bodies as what is framed.
 */
interface Shot extends Partial<SoftwareRenderInput> {
  readonly view?: RenderView;
  readonly projection?: RenderProjection;
  readonly focus?: { readonly min: Vec3; readonly max: Vec3 };
}

/** Answers the colour of each pixel, as "r g b a". */
function pixelsOf(
  bodies: readonly SoftwareRenderBody[],
  { view = "iso", projection = "orthographic", focus, ...shot }: Shot,
) {
  const size = { width: WIDTH, height: HEIGHT };
  const box = focus ?? meshBounds(bodies);
  const pose = renderCameraPose(view, projection, box, WIDTH / HEIGHT, { margin: 0.1 });
  // Defaults only: the test's own values are spread after these and win.
  const plain = { pose, mode: "shaded", background: "transparent", axes: false, bodies } as const;
  const rgba = renderSoftware({ ...size, ...plain, ...shot });
  return Array.from({ length: WIDTH * HEIGHT }, (_, at) => rgba.subarray(4 * at, 4 * at + 4).join(" "));
}

/**
 * Rows follow each other from the top, so the middle of the picture, (60, 45), is entry 45 * 120 +
 * 60 = 5460.
 */
const at = (pixels: readonly string[], x: number, y: number): string | undefined => pixels[y * WIDTH + x];
const shareOf = (pixels: readonly string[], test: (pixel: string) => boolean): number =>
  pixels.filter(test).length / pixels.length;
const isAccent = (pixel: string): boolean => pixel.startsWith("21 151 242");
/**
 * Alpha comes last. The space before the 0 keeps an alpha of 140 from passing for an uncovered
 * pixel.
 */
const isCovered = (pixel: string): boolean => !pixel.endsWith(" 0");

const plate = boxBody("plate", [-100, -100, 0], [100, 100, 10]);

it("shows what a close-up frames, though most of the body lies behind the eye", () => {
  // A cube of 4 mm around the top face at z = 10, while the plate is 200 mm wide.
  const focus = { min: [-2, -2, 8], max: [2, 2, 12] } as const;
  const pixels = pixelsOf([plate], { projection: "perspective", focus, background: "light" });
  expect(new Set(pixels).size).toBeLessThan(12);
  expect(shareOf(pixels, (pixel) => pixel === "244 245 247 255")).toBe(0);
});

it.each(["orthographic", "perspective"] as const)("leaves no gap between long, thin triangles in %s", (projection) => {
  // Each of the 500 sides is only about 0.04 mm wide but 90 mm high, far thinner than a pixel.
  const tube = cylinderBody("tube", [0, 0, 0], { radius: 3, height: 90, sides: 500, rows: 1 });
  for (const view of ["front", "right", { azimuth: 20, elevation: 3 }, { azimuth: -71, elevation: 17 }] as const) {
    const pixels = pixelsOf([tube], { view, projection });
    for (let y = 0; y < HEIGHT; y += 1) {
      const row = pixels.slice(y * WIDTH, (y + 1) * WIDTH);
      const covered = row.flatMap((pixel, x) => (isCovered(pixel) ? [x] : []));
      // Without a gap, entry n is the first covered column plus n: 58, 59, 60 passes, while 58, 60
      // leaves the 60 over. A row that the tube doesn't reach has no entries and passes too.
      expect(covered.filter((x, index) => x !== (covered[0] ?? 0) + index)).toEqual([]);
    }
  }
});

const block = boxBody("block", [-40, -40, 10], [40, 40, 50], { color: "#ff0000" });
const clipAt = (z: number) => ({ clip: { normal: [0, 0, 1], offset: z } }) as const;
/** Of the block, seen through a horizontal cut: as dark as its far side. */
const CUT_RED = /^1\d\d 0 0 255$/u;

it.each([
  ["stands on another one", block],
  ["reaches into another one", boxBody("block", [-40, -40, 4], [40, 40, 50], { color: "#ff0000" })],
])("fills the cut of a body that %s", (_how, upper) => {
  // Cuts through the middle of the upper body and leaves the plate, which ends at z = 10, whole.
  const section = { ...clipAt(30), view: "top" } as const;
  for (const sectionOnly of [undefined, "cut"] as const) {
    const pixels = pixelsOf([plate, upper], { ...section, sectionOnly });
    expect(at(pixels, 60, 45)).toMatch(CUT_RED);
    // The block takes 80 of the plate's 200 mm, and the plate 0.8 of the picture's height.
    expect(shareOf(pixels, (pixel) => CUT_RED.test(pixel)) * (WIDTH / HEIGHT)).toBeCloseTo(0.32 ** 2, 1);
    // The whole plate covers 0.8 * 0.8 * 90 / 120 = 0.48 of the picture and the cut alone about
    // 0.08, so 0.3 tells whether the plate is still drawn.
    expect(shareOf(pixels, isCovered) > 0.3).toBe(sectionOnly === undefined);
  }
});

it("shows the cut alone in X-Ray too, and not the far sides of the body", () => {
  const section = { ...clipAt(30), sectionOnly: "cut" } as const;
  // With sectionOnly the renderer cuts everything as solid before it looks at X-Ray, so both modes
  // have to give the same picture.
  expect(pixelsOf([block], { ...section, mode: "xray" })).toEqual(pixelsOf([block], section));
});

it("shows the outline of a cut that lies within another one, and no trace of its surface", () => {
  const peg = boxBody("peg", [-20, -20, 2], [20, 20, 8], { color: "#ff0000" });
  const pixels = pixelsOf([plate, peg], { view: "top", mode: "shadedEdges", supersample: 1, ...clipAt(5) });
  // The peg lies wholly inside the plate and both are cut at z = 5. The middle is inside the peg's
  // cut and (40, 20) only in the plate's, so equal colours mean that the peg's red is hidden.
  expect(at(pixels, 60, 45)).toBe(at(pixels, 40, 20));
  // The middle row crosses the outlines of plate and peg twice each, which makes four line pixels,
  // or eight where a line takes two. A supersample of 1 keeps their colour from being averaged
  // with what is beside them.
  const lines = pixels.slice(45 * WIDTH, 46 * WIDTH).filter((pixel) => pixel === "23 26 28 255");
  expect(lines.length).toBeGreaterThanOrEqual(4);
  expect(lines.length).toBeLessThanOrEqual(8);
});

it("lets what is behind glass through, whichever is drawn first", () => {
  const glass = { ...boxBody("glass", [-60, -60, 20], [60, 60, 30]), opacity: 0.25 };
  const colours = [[plate, glass], [glass, plate], [plate]].map((bodies) =>
    at(pixelsOf(bodies, { view: "top", focus: plate }), 60, 45),
  );
  expect(colours[0]).toBe(colours[1]);
  const red = { ...glass, color: "#ff0000" };
  const [r = 0, g = 0, b = 0, alpha] =
    at(pixelsOf([plate, red], { view: "top", focus: plate }), 60, 45)?.split(" ") ?? [];
  // A quarter of red goes over the opaque plate: alpha stays 255 * 0.25 + 255 * 0.75 = 255, and
  // red rises above green. Green and blue have to stay equal and well above 0, since they come
  // from the plate behind.
  expect([Number(r) > Number(g) + 30, Number(g) > 40, g, alpha]).toEqual([true, true, b, "255"]);
});

it("ends a body whose face lies in the section plane with that face, and drops what stands on it", () => {
  const whole = pixelsOf([plate], { view: "top" });
  // Only points above the offset are taken away, so the plate's top face at z = 10 stays. The
  // block comes first in the list, so any rest of its bottom face at that height would show in the
  // plate's stead.
  expect(pixelsOf([block, plate], { view: "top", ...clipAt(10) })).toEqual(whole);
});

it("shows the inside of an open body instead of filling it", () => {
  const { mesh } = block;
  // Six indices are two triangles. Slicing makes a new list, which leaves the shared block closed.
  const open = { ...block, mesh: { ...mesh, indices: mesh.indices.slice(0, -6) } };
  const view = { azimuth: 0, elevation: 60 };
  // A filled cut is one flat surface, while the inner walls bring shades of their own, so the open
  // body shows more distinct colours.
  const [filled, hollow] = [block, open].map((body) => new Set(pixelsOf([body], { view, ...clipAt(30) })).size);
  expect(hollow).toBeGreaterThan(filled ?? 0);
});

it("draws a solid as if its back were looked at too, and the inside of one with a gap", () => {
  const tube = cylinderBody("tube", [0, 0, 0], { radius: 30, height: 60, sides: 48, rows: 3 });
  const { mesh } = block;
  // Is marked as solid below in spite of its gap, so the mark alone must not make its inner sides
  // vanish.
  const gaping = { ...block, mesh: { ...mesh, indices: mesh.indices.slice(0, -6) } };
  for (const body of [plate, tube, gaping]) {
    for (const view of ["iso", "top", { azimuth: -71, elevation: 17 }] as const) {
      const [solid, any] = [true, false].map((isSolid) =>
        pixelsOf([{ ...body, isSolid }], { view, mode: "shadedEdges" }),
      );
      expect(solid).toEqual(any);
    }
  }
});

const alphas = (shot: Shot): ReadonlySet<string> =>
  new Set(pixelsOf([plate], shot).map((pixel) => pixel.split(" ").at(-1) ?? ""));

it("tells how much of each pixel is covered", () => {
  expect([...alphas({ background: "light", mode: "shadedEdges" })]).toEqual(["255"]);
  // X-Ray gives a covered pixel an alpha of at least 0.55 * 255, rounded to 140, even over
  // nothing.
  expect([...alphas({ view: "top", mode: "xray" })]).toContain("140");
  // Besides 0 and 255 there have to be values between them, from pixels that the plate's border
  // covers in part.
  expect(alphas({}).size).toBeGreaterThan(2);
});

it("keeps the body that is drawn first where two lie in the same place", () => {
  const red = boxBody("red", [-100, -100, 0], [100, 100, 10], { color: "#ff0000" });
  const middle = at(pixelsOf([plate], { view: "top" }), 60, 45);
  expect(at(pixelsOf([plate, red], { view: "top" }), 60, 45)).toBe(middle);
});

it("draws lines between faces, and accents only where they are seen", () => {
  // A key that no edge has gives -1, for which the renderer draws no accent.
  const edge = (key: string): number => plate.edges.findIndex((candidate) => candidate.key === key);
  const accented = (key: string): string[] =>
    pixelsOf([{ ...plate, accentEdges: [edge(key)] }], { view: { azimuth: -90, elevation: 30 } });
  // The edge on the near side has to colour more than 108 of the 10800 pixels, and the hidden one
  // at the far bottom fewer than 22.
  expect(shareOf(accented("-y|+z"), isAccent)).toBeGreaterThan(0.01);
  // Its ends show, where they stand out beside the plate.
  expect(shareOf(accented("+y|-z"), isAccent)).toBeLessThan(0.002);
  // Drawn without finer pixels, so that lines keep their exact colour and can be counted by it.
  const lines = pixelsOf([plate], { mode: "shadedEdges", background: "light", supersample: 1 });
  expect(shareOf(lines, (pixel) => pixel === "23 26 28 255")).toBeGreaterThan(0.02);
});

it("draws nothing but its triad and markers without bodies", () => {
  const empty = pixelsOf([], { axes: true, markers: [{ color: [1, 0, 0], points: [[0, 0, 0]] }] });
  expect(at(empty, 60, 45)).toBe("255 0 0 255");
  // The triad is looked for in the lowest 30 rows.
  expect(new Set(empty.slice(-30 * WIDTH))).toContain("219 51 46 255");
  expect(shareOf(empty, isCovered)).toBeLessThan(0.2);
});

it.each(["iso", "back", "left", "bottom"] as const)("shows the whole triad from the %s", (view) => {
  const triad = pixelsOf([], { axes: true, view, supersample: 1 });
  // The left column and the bottom row: a covered pixel there would mean that the triad is cut
  // off.
  const isOnBorder = (_: string, pixel: number): boolean => pixel % WIDTH === 0 || pixel >= triad.length - WIDTH;
  expect(triad.filter(isOnBorder).some(isCovered)).toBe(false);
});
