/*
 * Draws line batches through the real renderer and reads pixels back to check width, dashes,
 * blending, runs within long arrays, depth, section, silhouettes and the cut at the eye. Lines are
 * white on black unless a test says otherwise, so the red channel of a pixel tells how much of it
 * is covered. Many lines run at y = 0.5, the middle of a pixel row, which makes the expected
 * coverage exact.
 */
import { afterAll, afterEach, expect, test } from "vitest";

import { litRectangle, ViewCanvas } from "#test/support/view/view-canvas.ts";

import { markStatic, type LineBatch } from "./frame.ts";

const view = new ViewCanvas();
afterEach(() => view.expectNoError());
afterAll(() => view.close());

/**
 * Three pixels wide and drawn over everything by default; `look` comes last and so replaces any of
 * these.
 */
const line = (segments: readonly number[], look: Partial<LineBatch> = {}): LineBatch => ({
  kind: "lines",
  segments: new Float32Array(segments),
  widthPx: 3,
  color: [1, 1, 1, 1],
  depthTest: false,
  ...look,
});
/** How much of each pixel a line covers, from 0 to 1, in a column or a row. */
const column = (x: number, from: number, to: number): readonly number[] =>
  Array.from({ length: to - from }, (_, index) => view.pixel(x, from + index)[0] / 255);
const row = (y: number, from: number, to: number): readonly number[] =>
  Array.from({ length: to - from }, (_, index) => view.pixel(from + index, y)[0] / 255);
const isLit = (x: number, y: number): boolean => view.pixel(x, y)[0] > 128;

test("draws lines of their width on the screen, with a soft rim", () => {
  // A width of 1 at a scale of 3 covers three pixels: from −1 to 2 around 0.5, which are the rows
  // −1, 0 and 1.
  view.draw({ flat: [line([-20, 0.5, 0, 20, 0.5, 0], { widthPx: 1 })], pxScale: 3 });
  expect(column(0, -4, 5)).toEqual([0, 0, 0, 1, 1, 1, 0, 0, 0]);
  // Around y = 0 the line fills the rows −1 and 0 completely, with nothing left over for their
  // neighbours.
  view.draw({ flat: [line([-20, 0, 0, 20, 0, 0], { widthPx: 2 })] });
  const rim = column(0, -3, 3);
  expect(rim.slice(1, 5)).toEqual([0, 1, 1, 0]);
  // Moved by half a pixel, the same width reaches from −0.5 to 1.5 and covers the rows −1 and 1 by
  // half.
  view.draw({ flat: [line([-20, 0.5, 0, 20, 0.5, 0], { widthPx: 2 })] });
  expect(column(0, -2, 3).map((part) => Math.round(10 * part) / 10)).toEqual([0, 0.5, 1, 0.5, 0]);
  // Ends are round and reach out by half the width.
  expect(row(0, 16, 24).map(Math.round)).toEqual([1, 1, 1, 1, 1, 0, 0, 0]);
});

test("alternates dashes and gaps of the same length, which go on along a curve", () => {
  view.draw({ flat: [line([-16, 0.5, 0, 16, 0.5, 0], { dashPx: 4 })] });
  const dashed = row(0, -16, 16);
  // Each period is 8 pixels: −16 to −13 are lit, −12 to −9 are not, and so on.
  expect(dashed).toEqual(Array.from({ length: 32 }, (_, index) => (index % 8 < 4 ? 1 : 0)));
  // The same line in pieces shorter than a dash.
  const pieces = Array.from({ length: 32 }, (_, index) => [index - 16, 0.5, 0, index - 15, 0.5, 0]).flat();
  // If the pattern began anew with each piece, no piece would reach its gap and the line would
  // look solid.
  view.draw({ flat: [line(pieces, { dashPx: 4 })] });
  expect(row(0, -16, 16)).toEqual(dashed);
});

test("draws translucent curves evenly, however many pieces they have", () => {
  // A half circle of radius 20 in 24 pieces, each of which starts where the last one ends.
  const bend = Array.from({ length: 24 }, (_, index) => {
    const [start, end] = [(index * Math.PI) / 24, ((index + 1) * Math.PI) / 24];
    return [20 * Math.cos(start), 20 * Math.sin(start), 0, 20 * Math.cos(end), 20 * Math.sin(end), 0];
  }).flat();
  view.draw({ flat: [line(bend, { color: [1, 1, 1, 0.4], widthPx: 4 })] });
  let brightest = 0;
  for (let y = 0; y < 24; y += 1) brightest = Math.max(brightest, ...row(y, -24, 24));
  // Where two pieces overlapped and both were blended, the brightness would be 1 − 0.6², or 0.64.
  expect(brightest).toBeCloseTo(0.4, 1);
});

/**
 * One height for each line: the separate one, then segment 4998, then segment 4999.
 */
const heightsLit = (): readonly boolean[] => [isLit(0, 20), isLit(0, 10), isLit(0, -10)];

test.each([
  ["streamed", (array: Float32Array) => array],
  ["kept", markStatic],
])("finds a run of segments in a long array that is %s", (_name, hold) => {
  // 5,000 segments take more than four rows of the texture they are read from.
  const segments = new Float32Array(6 * 5000);
  // A segment takes six numbers, two ends of three coordinates, so its index is multiplied by 6.
  segments.set([-20, 10.5, 0, 20, 10.5, 0], 6 * 4998);
  segments.set([-20, -9.5, 0, 20, -9.5, 0], 6 * 4999);
  const other = line([-20, 20.5, 0, 20, 20.5, 0]);
  const lines = { ...line([]), segments: hold(segments) };
  view.draw({ flat: [other, { ...lines, first: 4998, count: 1 }] });
  expect(heightsLit()).toEqual([true, true, false]);
  // Only one segment is left from 4999 on, so a count of 10 is cut to what the array holds.
  view.draw({ flat: [other, { ...lines, first: 4999, count: 10 }] });
  expect(heightsLit()).toEqual([true, false, true]);
  // A run that starts at the end of the array and one of no segments both cost no draw call.
  view.draw({
    flat: [
      { ...lines, first: 5000 },
      { ...lines, first: 0, count: 0 },
    ],
  });
  expect(view.renderer.renderStats().drawCalls).toBe(0);
});

test("hides lines behind surfaces, shows only hidden ones when asked, and cuts them with the section", () => {
  const surface = litRectangle({ min: [-30, -30], max: [0, 30] }, { color: [0, 0, 0] });
  const draw = (z: number, look: Partial<LineBatch>): readonly boolean[] => {
    const flat = [line([-30, 0.5, z, 30, 0.5, z], { depthTest: true, ...look })];
    // The section takes away what lies beyond x = 20. The three places probe the line over the
    // surface, beside it, and past the section.
    view.draw({ lit: [surface], flat, clip: { enabled: true, normal: [1, 0, 0], offset: 20 } });
    return [isLit(-15, 0), isLit(10, 0), isLit(26, 0)];
  };
  expect(draw(-5, {})).toEqual([false, true, false]);
  expect(draw(-5, { depthTest: false, noClip: true })).toEqual([true, true, true]);
  // Only the part behind the surface remains; the section still applies, so x = 26 stays dark.
  expect(draw(-5, { hiddenOnly: true })).toEqual([true, false, false]);
  // An edge of the surface itself is in front of it, and so not hidden.
  expect(draw(0, {})).toEqual([true, true, false]);
  expect(draw(0, { hiddenOnly: true })).toEqual([false, false, false]);
});

test("draws an edge of a curved face only where the face turns away", () => {
  const edge = [-20, 0.5, 0, 20, 0.5, 0];
  const shown = (a: readonly number[], b: readonly number[], model?: Float32Array): boolean => {
    // Each segment has twelve numbers here: its two ends, then the normals of the faces on either
    // side.
    view.draw({ flat: [line([...edge, ...a, ...b], { silhouette: true, model })] });
    return isLit(0, 0);
  };
  // Stored column by column, it takes y to z and z to −y. The normals become (0, −0.8, 0.6) and
  // (0, −0.8, −0.6), so one now faces the eye and the other doesn't, and the edge shows.
  const halfTurn = new Float32Array([1, 0, 0, 0, 0, 0, 1, 0, 0, -1, 0, 0, 0, 0, 0, 1]);
  expect(shown([0, 0.6, 0.8], [0, -0.6, 0.8])).toBe(false);
  expect(shown([0, 0.6, 0.8], [0, 0.6, -0.8])).toBe(true);
  expect(shown([0, 0.6, 0.8], [0, -0.6, 0.8], halfTurn)).toBe(true);
});

test("cuts a line off where it passes the eye", () => {
  // The eye is at the origin and looks along −z, with 90° from side to side.
  const viewProj = new Float32Array([1, 0, 0, 0, 0, 1, 0, 0, 0, 0, -1.02, -1, 0, 0, -2.02, 0]);
  // With w = −z the line starts at −4 / 10 of the half width, about pixel −13, and leaves on the
  // right before it reaches the eye. Dividing its far end by w = −20 would put it on the left
  // instead.
  view.draw({ viewProj, flat: [line([-4, 0.01, -10, 30, 0.01, 20])] });
  expect([isLit(-16, 0), isLit(-10, 0), isLit(10, 0), isLit(30, 0)]).toEqual([false, true, true, true]);
  // Both ends are behind the eye, so nothing may be drawn.
  view.draw({ viewProj, flat: [line([-4, 0, 10, 30, 0, 20])] });
  expect(row(0, -32, 32).every((part) => part === 0)).toBe(true);
});
