/*
 * Runs real clicks through the points handler and the stores, with a box of 30 by 20 by 20 seen
 * from straight above. As ten pixels make a millimetre, upper and lower corners fall on the same
 * pixel and only depth tells them apart. The stores are shared by all the tests, so what one of
 * them switches on has to be undone before the next.
 */
import { afterEach, expect, it } from "vitest";

import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { documentStore } from "#store/document/document-store.ts";
import { boxBody } from "#test/support/view/box-body.ts";
import { registerSceneTransformSource } from "#view/extensions/body-transforms.ts";
import type { ViewportClickContext } from "#view/extensions/viewport-clicks.ts";
import type { BodyTransforms } from "#view/scene/scene-inputs.ts";

import { measureStore } from "../measure-store.ts";
import { shownMeasurements } from "../shown-measurements.ts";

import { measureOverlayItems, segmentLabelPoint } from "./overlay-items.ts";
import { measurePointsClick } from "./points-click.ts";

const body = boxBody("box", [0, 0, 0], [30, 20, 20]);
/**
 * Read by the registered source at each call, so a test poses the box by assigning it.
 */
let pose: BodyTransforms | null = null;
registerSceneTransformSource({ id: "test", order: 0, transforms: () => pose });
documentStore.setState(({ evaluation }) => ({ evaluation: { ...evaluation, bodies: [body] } }));
// Without this the handler would decline the clicks.
documentStore.getState().setMeasureEnabled(true);

/** From above, ten pixels to the millimetre. */
const project = ([x, y]: Vec3): Vec2 => [10 * x, 10 * y];

/**
 * Clicks once and returns all points then held, not just the new one. Earlier points stay, so two
 * calls build a pair. The ray looks down along z, which gives the upper corner depth -20 and the
 * lower one 0.
 */
function click(hostPoint: Vec2, fields: Partial<ViewportClickContext> = {}) {
  measureStore.getState().setPointMode(true);
  measurePointsClick.click({
    state: documentStore.getState(),
    pick: null,
    item: { kind: "face", bodyId: "box", faceKey: "+z" },
    isDouble: false,
    touch: false,
    additive: false,
    hostPoint,
    project,
    visibleBodies: () => [body],
    ray: () => ({ origin: [0, 0, 100], direction: [0, 0, -1] }),
    surfacePoint: () => [hostPoint[0] / 10, hostPoint[1] / 10, 20],
    ...fields,
  });
  return measureStore.getState().points.map(({ label, point }) => `${label} ${point.join()}`);
}

// The posed test counts on starting without points: with one left over, its second click would
// begin a new pair.
afterEach(() => {
  pose = null;
  measureStore.getState().setPointMode(false);
});

// [3, 4] is 5 px from the corner. [150, 6] is 6 px from a midpoint, 7.5 with the penalty, so still
// under 10. [285, 0] is 15 px from the corner at 300, too far for a mouse but within the 20 of a
// finger.
it("snaps to the corner in front, a finger from farther away, and begins a new pair with the third point", () => {
  click([3, 4]);
  expect(click([150, 6])).toEqual(["Vertex 0,0,20", "Midpoint 15,0,20"]);
  expect(click([285, 0])).toEqual(["Point on face 28.5,0,20"]);
  expect(click([285, 0], { touch: true })).toEqual(["Point on face 28.5,0,20", "Vertex 30,0,20"]);
});

// The upper corner is cut away, so the lower one on the same pixel is taken.
it("snaps to no corner that the section takes away", () => {
  const state = documentStore.getState();
  state.setSectionEnabled(true);
  state.setSectionOffset(10);
  expect(click([3, 4])).toEqual(["Vertex 0,0,0"]);
  state.setSectionEnabled(false);
});

// The matrix shifts the box by 50 along x. Were it applied, the anchors would lie 500 px further
// right.
it("measures an assembly that is posed where the view then shows it: at rest", () => {
  pose = new Map([["box", Float32Array.of(1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 50, 0, 0, 1)]]);
  click([2, 0]);
  expect(click([30, 40])).toEqual(["Vertex 0,0,20", "Point on face 3,4,20"]);
  const [item] = measureOverlayItems(shownMeasurements(), { project, unit: "mm" });
  expect([item?.label, item?.anchors.join(" ")]).toEqual(["5 mm", "0,0 30,40"]);
});

/**
 * The line's middle is x = 300, and a label takes 44 px to each side of its place.
 */
const beside = (left: number, right: number) =>
  segmentLabelPoint([100, 50], [500, 50], [{ left, right, top: 0, bottom: 100 }], { width: 600, height: 400 });

// With a panel from 280 on, the label tries 300, 280, 260 and 240, with places to the right in
// between. At 240 it would still reach 284, so it settles at 220.
it("slides a label along its line until no panel covers it", () => {
  expect([beside(0, 10), beside(280, 600), beside(0, 600)]).toEqual([[300, 50], [220, 50], null]);
});
