import { expect, it } from "vitest";

import { VertexPositions } from "./vertex-positions.ts";

it("lets edges end where another one ends, if that is one vertex", () => {
  const vertices = new VertexPositions();
  vertices.add(new Float32Array([0, 0, 0, 0.01, 1, -0.01]));
  // A rounding away, a hundredth of a millimetre away, and a vertex of its own.
  const edges = [
    [0.00999, 1, -0.01001, 5, 5, 5],
    [0, 0, 0.01, 5.00001, 5, 4.99999],
  ].map((numbers) => new Float32Array(numbers));
  for (const edge of edges) vertices.join(edge);
  expect(edges).toEqual([new Float32Array([0.01, 1, -0.01, 5, 5, 5]), new Float32Array([0, 0, 0.01, 5, 5, 5])]);
});
