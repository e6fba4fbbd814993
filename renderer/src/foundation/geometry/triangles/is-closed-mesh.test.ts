import { expect, it } from "vitest";

import { isClosedMesh } from "./is-closed-mesh.ts";

// A tetrahedron, with its first corner twice more: as -0, and a hair away.
const positions = Float32Array.of(0, 0, 0, 2, 0, 0, 0, 2, 0, 0, 0, 2, -0, 0, -0, 0, 1e-6, 0);
const sides = [0, 1, 3, 1, 2, 3, 2, 0, 3];

it.each([
  ["whole", [0, 2, 1], true],
  ["with a corner that is written twice", [4, 2, 1], true],
  ["with a crack", [5, 2, 1], false],
  ["without its bottom", [], false],
  ["with its bottom turned over", [0, 1, 2], false],
])("judges a mesh %s", (_, bottom, isClosed) => {
  expect(isClosedMesh({ positions, indices: Uint32Array.from([...sides, ...bottom]) })).toBe(isClosed);
});
