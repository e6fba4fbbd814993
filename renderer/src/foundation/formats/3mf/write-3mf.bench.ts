/*
 * Times the 3MF writer on a large torus against PrusaSlicer reading the same model. The file for
 * the slicer is written once, before the timing starts, and the test is skipped where the slicer
 * is absent.
 */
import { expect, test } from "vitest";

import { compare } from "#test/support/bench/measure.ts";
import { report } from "#test/support/bench/report.ts";
import { soupOf, torusTriangles } from "#test/support/files/sample-meshes.ts";
import { lacksJudge } from "#test/support/judges/judges.mjs";
import { judgedFile, runJudge } from "#test/support/judges/run-judge.ts";

import { write3mf } from "./write-3mf.ts";

test.skipIf(lacksJudge("prusa-slicer"))("writing a million triangles to a 3MF", () => {
  // As from an STL file: every corner has to be welded.
  const positions = soupOf(torusTriangles(708));
  // Counts 0, 1, 2 and so on, so no two triangles share a corner by index even where their
  // positions coincide.
  const indices = new Uint32Array(positions.length / 3).map((_, corner) => corner);
  const mesh = { positions, normals: positions, indices, triangleFaces: new Uint32Array(indices.length / 3) };
  const write = () => write3mf([{ id: "ring", name: "Ring", color: "#808080", createdBy: "", faces: [], mesh }]);
  const file = judgedFile("ring.3mf", write());
  // The reference run also checks the result: the slicer has to find the written mesh manifold.
  const [ours, reference] = compare(
    write,
    () => expect(runJudge("prusa-slicer", "--info", file)).toContain("manifold = yes"),
    2,
  );
  report({ what: "write ring.3mf", ours: ours.best, reference: reference.best, referenceIs: "prusa-slicer", limit: 2 });
});
