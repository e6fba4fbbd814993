/*
 * Checks how extensions of the view are ordered and joined, and when the joined result stays the
 * very same object. Overlays and transform sources go into registries that live as long as their
 * modules and offer no way to unregister, so the tests make their own entries empty when they
 * finish.
 */
import { expect, it, onTestFinished, vi } from "vitest";

import type { BodyTransforms } from "#view/scene/scene-inputs.ts";

import { currentBodyTransforms, registerSceneTransformSource } from "./body-transforms.ts";
import { extensionRegistry } from "./extension-registry.ts";
import {
  registerViewportOverlay,
  viewportOverlayBatches,
  type OverlayBatches,
  type OverlayScene,
} from "./viewport-overlays.ts";

it("keeps extensions in order, and refuses a second one of the same name", () => {
  const registry = extensionRegistry<{ id: string; order?: number; subscribe?: () => () => void }>("Overlay");
  const stop = vi.fn<() => void>();
  const checks = { id: "checks", order: 300, subscribe: () => stop };
  // "b" and "a" share an order and must stay as registered, not sorted by name.
  for (const entry of [checks, { id: "images", order: 40 }, { id: "b", order: 150 }, { id: "a", order: 150 }]) {
    registry.register(entry);
  }
  expect(registry.all().map(({ id }) => id)).toEqual(["images", "b", "a", "checks"]);
  expect(() => registry.register(checks)).toThrow('Overlay "checks" is registered twice');
  // Calling the result at once ends the subscription; entries without a subscribe are passed over.
  registry.subscribe(() => {})();
  expect(stop).toHaveBeenCalledOnce();
});

const drawn = (name: string): OverlayBatches => {
  // The width follows the length of the name, 6 for "glyphs" and 3 for "map", so that batches of
  // different overlays don't compare as equal.
  const line = { kind: "lines", segments: new Float32Array(6), widthPx: name.length, color: [0, 0, 0, 1] } as const;
  return { surface: [{ ...line, depthTest: true }], last: [{ ...line, depthTest: false }] };
};

it("joins what the overlays draw, without copying when there is nothing to join", () => {
  const scene: OverlayScene = { bodies: [], transforms: null, hiddenBodyIds: [], isolatedBodyIds: null };
  expect(viewportOverlayBatches(scene)).toBe(viewportOverlayBatches(scene));
  const [glyphs, map, nothing] = [drawn("glyphs"), drawn("map"), viewportOverlayBatches(scene)];
  // They stay registered, and other tests shouldn't see them.
  let isOver = false;
  onTestFinished(() => {
    isOver = true;
  });
  registerViewportOverlay({ id: "glyphs", order: 2, userViewOnly: true, batches: () => (isOver ? nothing : glyphs) });
  // With a single overlay its own object comes back, not a copy. The one for the user's view only
  // is left out for the agent.
  expect(viewportOverlayBatches(scene)).toBe(glyphs);
  expect(viewportOverlayBatches(scene, { forAgent: true })).toEqual({ surface: [], last: [] });
  registerViewportOverlay({ id: "map", order: 1, batches: () => (isOver ? nothing : map) });
  // "map" was registered later, but its lower order puts it first.
  expect(viewportOverlayBatches(scene)).toEqual({
    surface: [...map.surface, ...glyphs.surface],
    last: [...map.last, ...glyphs.last],
  });
  expect(viewportOverlayBatches(scene, { forAgent: true })).toBe(map);
});

/**
 * The matrices are stored column by column, so the shift along x is at index 12.
 */
const shift = (x: number, scale = 1): Float32Array =>
  Float32Array.of(scale, 0, 0, 0, 0, scale, 0, 0, 0, 0, scale, 0, x, 0, 0, 1);

it("moves bodies by a pose first, and then by an exploded view", () => {
  let pose: BodyTransforms | null = null;
  let explode: BodyTransforms | null = new Map([["a", shift(5, 2)]]);
  onTestFinished(() => {
    pose = explode = null;
  });
  // Registered before the pose on purpose: the order has to decide, not the registration.
  registerSceneTransformSource({ id: "explode", order: 2, transforms: () => explode });
  registerSceneTransformSource({ id: "pose", order: 1, transforms: () => pose });
  expect(currentBodyTransforms()?.get("a")).toBe(explode.get("a"));
  pose = new Map([
    ["a", shift(10)],
    ["b", shift(1)],
  ]);
  const both = currentBodyTransforms();
  // The pose moves "a" to 10, then the exploded view doubles that and adds 5, which makes 25; the
  // other way round it would be 15. "b" is only in the pose and keeps its 1.
  expect([both?.get("a")?.[12], both?.get("b")?.[12]]).toEqual([25, 1]);
  // The renderer knows a place again by its matrix.
  expect(currentBodyTransforms()).toBe(both);
});
