/*
 * Checks `SolverWorkerClient` against the real solver in a browser's worker, where messages are
 * truly copied between threads.
 */
import { expect, test } from "vitest";

import { addRectangle } from "#foundation/model/sketch/shapes.ts";
import { EMPTY_SKETCH } from "#foundation/model/sketch/sketch.ts";

import { SolverWorkerClient } from "./solver-worker-client.ts";

test("solves in a real worker, and keeps the records that did not change", async () => {
  const workerUrl = new URL("../../foundation/sketch-solver/solver.worker.ts", import.meta.url);
  const client = new SolverWorkerClient(() => new Worker(workerUrl, { type: "module" }));
  const { sketch } = addRectangle(EMPTY_SKETCH, [2, 3], [12, 8], { size: true, position: true });
  // Only `d3` differs: from the left edge at x = 2, a width of 25 puts `p2` at 27.
  const wider = {
    ...sketch,
    dimensions: sketch.dimensions.map((dimension) =>
      dimension.name === "d3" ? { ...dimension, value: 25 } : dimension,
    ),
  };
  const [same, changed] = await Promise.all([client.solve({ sketch }), client.solve({ sketch: wider })]);
  client.dispose();
  // Whatever leaves a worker is a copy, so the same object here means that the client put the old
  // record back.
  expect(same.sketch).toBe(sketch);
  expect(changed.sketch.entities[0]).toBe(sketch.entities[0]);
  expect(changed.sketch.entities[1]).toMatchObject({ id: "p2", x: 27, y: 3 });
});
