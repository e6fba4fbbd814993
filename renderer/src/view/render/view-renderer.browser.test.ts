/*
 * Checks the life of a renderer around its drawing: what stays in graphics memory, how it gets
 * through a lost context, how it hands over its canvas, and which errors it reports. Each test
 * opens a canvas of its own, as some of them lose or dispose of what they draw with, and closes it
 * afterwards.
 */
import { afterEach, expect, test, vi } from "vitest";

import { frameFromAbove, litRectangle, rectangleMesh, ViewCanvas } from "#test/support/view/view-canvas.ts";

import { markStatic } from "./frame.ts";
import { startProgram } from "./graphics/shader-program.ts";
import { ViewRenderer } from "./view-renderer.ts";

let view: ViewCanvas | null = null;
const open = (): ViewCanvas => (view = new ViewCanvas());
afterEach(() => {
  view?.close();
  view = null;
});

const lit = [litRectangle({})];
/**
 * A precision of -1 accepts anything less than 5 away from 181.
 */
const litColour = expect.closeTo(181, -1);

test("keeps what is marked static in the graphics memory, until it isn't drawn for long", () => {
  const { draw, renderer } = bound(open());
  const [batch] = lit;
  if (!batch?.indices) throw new Error("The rectangle has indices");
  const kept = {
    ...batch,
    positions: markStatic(batch.positions.slice()),
    normals: markStatic(batch.normals.slice()),
    indices: markStatic(batch.indices.slice()),
  };
  draw({ lit: [kept, batch] });
  // Only the marked arrays count: 48 bytes of positions, 48 of normals and 24 of indices make 120.
  // The plain batch is drawn as well, but isn't kept.
  expect(renderer.renderStats()).toMatchObject({
    uploadsLastFrame: 3,
    drawCalls: 2,
    cachedBuffers: 3,
    cachedBytes: 120,
  });
  draw({ lit: [kept] });
  expect(renderer.renderStats()).toMatchObject({ frames: 2, uploadsLastFrame: 0, cachedBuffers: 3 });
  for (let frame = 0; frame < 121; frame += 1) draw({});
  expect(renderer.renderStats()).toMatchObject({ cachedBuffers: 0, cachedBytes: 0 });
});

test("draws again after the graphics context was lost", async () => {
  const canvas = open();
  const { renderer, gl } = canvas;
  const { positions, indices } = rectangleMesh();
  const show = (): void => {
    const { viewProj, clip } = canvas.draw({ lit });
    renderer.renderPicking(
      viewProj,
      [{ kind: "mesh", positions, indices, localIndex: new Float32Array(4), baseId: 7 }],
      clip,
    );
  };
  show();
  const frame = frameFromAbove(64, { lit });
  // Started before the loss and awaited after it, with the error turned into text so that the
  // rejection is handled from the start.
  const unfinished = renderer.renderImageAsync(frame, 2000, 2000, false).then(() => "finished", String);
  const loss = gl.getExtension("WEBGL_lose_context");
  loss?.loseContext();
  expect(await unfinished).toContain("The graphics context was lost while rendering the image.");
  await vi.waitUntil(() => gl.isContextLost() && renderer.readPickPixel(32, 32) === 0);
  show();
  // The pick batches were handed over again, but without a session 0 stands for nothing found.
  expect(renderer.readPickPixel(32, 32)).toBe(0);
  expect(renderer.readPickDepthWindow(32, 32, 8)).toBeNull();
  expect(() => renderer.maxImageSize()).toThrow("The graphics context was lost");
  expect(() => renderer.renderImage(frame, 8, 8, false)).toThrow("The graphics context was lost");
  // The browser gives it back only after it has told the page about the loss.
  await new Promise((resolve) => {
    setTimeout(resolve, 50);
  });
  loss?.restoreContext();
  await vi.waitUntil(() => canvas.restored === 1);
  show();
  expect(canvas.colour(0, 0)[0]).toEqual(litColour);
  // The id is found again only because show() also repeated renderPicking; the new session knows
  // nothing of the batches before.
  expect(renderer.readPickPixel(32, 32)).toBe(7);
  canvas.expectNoError();
});

test("leaves the canvas to the next renderer", () => {
  const canvas = open();
  canvas.draw({ lit, ao: { radiusPx: 8, strength: 0.7 } });
  canvas.renderer.dispose();
  // getContext returns the same context for the same canvas, so state left behind by the first
  // renderer would show up here.
  const next = new ViewRenderer(canvas.element);
  next.render(frameFromAbove(64, { lit }));
  expect(canvas.colour(0, 0)[0]).toEqual(litColour);
  next.dispose();
  canvas.expectNoError();
});

test("says why it can't draw", () => {
  const taken = document.createElement("canvas");
  // A canvas keeps its first kind of context, so asking for webgl2 now gives null.
  taken.getContext("2d");
  expect(() => new ViewRenderer(taken)).toThrow("The graphics context is not available.");

  const { gl } = open();
  const vertex = "#version 300 es\nvoid main() { gl_Position = vec4(0.0); }";
  const build = (body: string) =>
    startProgram(gl, { vertex, fragment: `#version 300 es\nprecision highp float;\n${body}` });
  expect(build("void main() { nonsense(); }")).toThrow(/^Shader compile error: .*nonsense/);
  expect(build("in float vMissing; out vec4 c; void main() { c = vec4(vMissing); }")).toThrow(/^Program link error: ./);
});

/**
 * Binds draw to its canvas, as a method taken off its object loses `this`.
 */
const bound = (canvas: ViewCanvas) => ({ draw: canvas.draw.bind(canvas), renderer: canvas.renderer });
