/*
 * Calls the display API's handlers directly, without an agent session around them, and checks how
 * environment values are merged, limited and refused and how materials are filtered. The set and
 * get handlers work on one global store, so what one test sets would leak into the next.
 */
import { afterEach, expect, it } from "vitest";

import { environmentStore } from "#view/scene/surroundings/environment-store.ts";
import { DEFAULT_ENVIRONMENT } from "#view/scene/surroundings/environment.ts";

import { normalizeEnvironment } from "../environment/normalize-environment.ts";

import { VISUALIZATION_METHODS } from "./visualization-methods.ts";

/**
 * The optional chaining answers undefined for an unknown method name instead of throwing.
 */
const ask = (method: string, params: object = {}): unknown =>
  VISUALIZATION_METHODS[method]?.handler?.({}, { ...params }, method);

afterEach(() => environmentStore.setState(DEFAULT_ENVIRONMENT));

it("changes only what is asked for, within its limits", () => {
  // The azimuth of 720 is cut to 360, not wrapped round to 0. The second call sends only
  // dof.enabled, and the fStop of 2 from the first has to survive it.
  ask("visualization.set", { preset: "daylight", sunAzimuth: 720, dof: { fStop: 2 } });
  ask("visualization.set", { dof: { enabled: true } });
  const { dof } = DEFAULT_ENVIRONMENT;
  expect(ask("visualization.get")).toEqual({
    ...DEFAULT_ENVIRONMENT,
    preset: "daylight",
    sunAzimuth: 360,
    dof: { ...dof, fStop: 2, enabled: true },
  });
  expect(() => ask("visualization.set", { preset: "White" })).toThrow('preset: unknown environment "White"');
});

// A field of the wrong type or with an unknown name falls back to its default, while a number out
// of range moves to the nearest limit: sunHeight 0 becomes 2 and maxBlur 1 becomes 0.05.
it.each<[unknown, object]>([
  ["studio", {}],
  [{ preset: "moon", sunHeight: 0, intensity: "1", ground: "floor", background: 1, dof: 3 }, { sunHeight: 2 }],
  [{ dof: { focusPoint: [1, 2], maxBlur: 1 } }, { dof: { ...DEFAULT_ENVIRONMENT.dof, maxBlur: 0.05 } }],
])("makes an environment of %j", (value, expected) => {
  expect(normalizeEnvironment(value)).toEqual({ ...DEFAULT_ENVIRONMENT, ...expected });
});

it("lists the materials that match, without what only finds them", () => {
  expect(ask("materials.list", { search: "gold ROSE", category: "Metals" })).toMatchObject({
    materials: [{ id: "gold-rose", ownColor: true, metallic: 1, density: 15 }],
    categories: { length: 12 },
  });
  expect(ask("materials.list", { search: "glass", category: "Metals" })).toMatchObject({ materials: [] });
});
