/*
 * Runs box selections over a small fixed scene and compares the keys of what they take. The
 * scene's projection drops z, so two of the cylinders share their pixels and only the sets of
 * visible and touched keys tell them apart. Each case gives the two corners of the drag and the
 * options that differ from the defaults.
 */
import { expect, it } from "vitest";

import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import { principalPlaneFrame } from "#foundation/model/references/plane-frame.ts";
import { cylinderBody } from "#test/support/view/cylinder-body.ts";

import { rectangleBetween } from "./screen-rectangle.ts";
import { selectionKey } from "./selection-key.ts";
import { boxSelectionMode, mergeSelection, windowSelect, type WindowSelection } from "./window-select.ts";

/** Seen from above, a pixel for a millimetre. One stands behind the other, and a mesh beside them. */
const bodies = [cylinderBody("front", [0, 0, 20]), cylinderBody("behind"), cylinderBody("mesh:m", [30, 0, 0])];
/**
 * Reaches 50 mm each way, so the small boxes near the middle touch no side of it and lie within
 * it; only the window of 60 holds it whole.
 */
const outline = [
  [-50, -50, 0],
  [50, -50, 0],
  [50, 50, 0],
  [-50, 50, 0],
] as const;
const profile = { key: "r", outline, holes: [], triangles: [], center: [0, 0, 0], area: 1 } as const;
const sketches = [{ featureId: "s", frame: principalPlaneFrame("XY", 0), profiles: [profile], curves: [] }];

/**
 * Names faces only, so with these sets a body counts as seen or touched through its faces, and an
 * edge never does.
 */
const keysOf = (...bodyIds: readonly string[]): ReadonlySet<string> =>
  new Set(
    bodyIds.flatMap((bodyId) => ["top", "wall"].map((faceKey) => selectionKey({ kind: "face", bodyId, faceKey }))),
  );

/**
 * The drag's direction sets the mode: from x = -10 to 10 is a window, from 1 to 0 a crossing box.
 * The options are spread last and so replace any default.
 */
function selected(from: Vec2, to: Vec2, options: Partial<WindowSelection> = {}): readonly string[] {
  const items = windowSelect({
    rectangle: rectangleBetween(from, to),
    mode: boxSelectionMode(from[0], to[0]),
    filter: "all",
    bodies,
    sketches,
    project: ([x, y]) => [x, y],
    visibleKeys: keysOf("front", "mesh:m"),
    touchedKeys: keysOf("front"),
    selectThrough: false,
    ...options,
  });
  return items.map(selectionKey);
}

it.each<[string, Vec2, Vec2, Partial<WindowSelection>, readonly string[]]>([
  ["a window takes what is seen wholly inside", [-10, -10], [10, 10], {}, ["body|front"]],
  [
    "… also what is hidden, if that is wanted",
    [-10, -10],
    [10, 10],
    { selectThrough: true },
    ["body|front", "body|behind"],
  ],
  ["a window takes nothing that sticks out", [0, -10], [10, 10], { selectThrough: true }, []],
  [
    "a body is also seen where a section cuts it open",
    [-10, -10],
    [10, 10],
    { visibleKeys: new Set(["body|behind"]) },
    ["body|behind"],
  ],
  ["a mesh is taken as a whole", [20, -10], [40, 10], {}, ["mesh|m"]],
  ["a mesh has no faces to take", [20, -10], [40, 10], { filter: "faces" }, []],
  ["a crossing box takes what it touches, and the profile around it", [1, 1], [0, 0], {}, ["body|front", "sketch|s|r"]],
  ["… of faces only", [1, 1], [0, 0], { filter: "faces" }, ["face|front|top", "face|front|wall"]],
  ["… through everything", [1, 1], [0, 0], { filter: "bodies", selectThrough: true }, ["body|front", "body|behind"]],
  [
    "an edge is crossed where it runs",
    [6, 1],
    [4, -1],
    { filter: "edges", selectThrough: true, bodies: bodies.slice(0, 1) },
    ["edge|front|bottom|wall", "edge|front|top|wall"],
  ],
  ["a window around everything", [-60, -60], [60, 60], {}, ["body|front", "mesh|m", "sketch|s|r"]],
  ["what lies behind the eye is never inside", [-60, -60], [60, 60], { project: () => null }, []],
])("%s", (_name, from, to, options, keys) => {
  // The order counts too: bodies as they are listed, and then profiles.
  expect(selected(from, to, options)).toEqual(keys);
});

it("adds what is new behind the selection", () => {
  const [a, b] = [{ kind: "body", bodyId: "a" } as const, { kind: "body", bodyId: "b" } as const];
  // The copy of `a` is another object with the same id, so it is left out only if items are
  // compared by key.
  expect(mergeSelection([a], [b, { ...a }], true)).toEqual([a, b]);
  expect(mergeSelection([a], [b], false)).toEqual([b]);
});
