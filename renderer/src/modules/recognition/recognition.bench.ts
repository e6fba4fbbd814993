/* oxlint-disable no-await-in-loop -- there is one document for all plates */
import { expect, it } from "vitest";

import { vecAdd, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { withArena } from "#kernel/library/arena.ts";
import type { BrepBodyIndex, BrepEdgeEntry, BrepFaceEntry } from "#kernel/protocol/brep-index.ts";
import { queriedBody } from "#kernel/queries/queried-body.ts";
import { measure } from "#test/support/bench/measure.ts";
import { report } from "#test/support/bench/report.ts";
import { reportAgainstYardstick } from "#test/support/bench/yardstick.ts";
import { openKernelSession } from "#test/support/kernel/kernel-session.ts";
import { circles, extrudeStep, rectangle, sketchStep } from "#test/support/kernel/solid-steps.ts";
import { ask, kernel, load, loadAsImport, recognize, state } from "#test/support/program/recognizing-document.ts";

import { recognizeFeatures } from "./recognize-features.ts";

/**
 * Counts row by row: with 81 columns, place 82 is column 1 of row 1, thus [10, 10, 0].
 */
const gridPoint = (at: number, columns: number): Vec3 => [10 * (at % columns), 10 * Math.floor(at / columns), 0];

/** With holes 10 mm apart from the origin on; it may have room for more. */
const plate = (columns: number, rows: number, holes: number, thickness = 10) => [
  sketchStep("outline", rectangle([-10, -10], 10 * columns + 10, 10 * rows + 10)),
  extrudeStep("part", "outline", { distance: thickness }),
  sketchStep(
    "discs",
    circles(
      ...Array.from({ length: holes }, (_, at) => [gridPoint(at, columns)[0], gridPoint(at, columns)[1], 2] as const),
    ),
  ),
  extrudeStep("holes", "discs", { distance: thickness, operation: "cut", targetBodyId: "body:part" }),
];

/** Copies the one hole of a plate, since the kernel would drill for minutes. */
function perforated(body: BrepBodyIndex, columns: number, count: number): BrepBodyIndex {
  // The plate must have exactly one hole wanted for copying, as the first cylinder found is taken
  // for it.
  const wall = body.faces.find((face) => face.surface === "cylinder");
  if (!wall) throw new Error("The plate has no hole");
  // The edges of the wall, which each copy repeats at its own place.
  const own = body.edges.filter((edge) => edge.faces.includes(wall.index));
  const [faces, edges]: [BrepFaceEntry[], BrepEdgeEntry[]] = [[...body.faces], [...body.edges]];
  // Fresh arrays, so that adding loops below leaves the given body as it was.
  const loops = body.faces.map((face) => [...face.loops]);
  for (let at = 1; at < count; at += 1) {
    // Entries refer to each other by their position in the arrays, so both lengths are read before
    // anything is added for this hole.
    const [index, firstEdge] = [faces.length, edges.length];
    const moved = (point: Vec3): Vec3 => vecAdd(point, gridPoint(at, columns));
    // The circle is taken out because its center has to move too; an edge without one gets no such
    // field.
    for (const { circle, ...edge } of own) {
      // The plate's flat faces get an inner loop for the copied rim. This must come before the
      // push, while edges.length is still the index the copy is about to get.
      for (const face of edge.faces)
        if (face !== wall.index) loops[face]?.push({ edges: [edges.length], reversed: [false], outer: false });
      edges.push({
        ...edge,
        index: edges.length,
        start: moved(edge.start),
        mid: moved(edge.mid),
        end: moved(edge.end),
        faces: edge.faces.map((face) => (face === wall.index ? index : face)),
        ...(circle && { circle: { ...circle, center: moved(circle.center) } }),
      });
    }
    // The copies lie one after another from firstEdge on: two own edges and a firstEdge of 20 give
    // the edges 20 and 21.
    const loop = { edges: own.map((_, edge) => firstEdge + edge), reversed: own.map(() => false), outer: true };
    faces.push({
      ...wall,
      index,
      centroid: moved(wall.centroid),
      axis: { ...wall.axis, origin: moved(wall.axis.origin) },
      loops: [loop],
    });
  }
  // The first faces are replaced last, when their loops hold the rims of all copies. The first
  // wall keeps its own loops, since the pass above skips it.
  for (const [index, face] of body.faces.entries()) faces[index] = { ...face, loops: loops[index] ?? [] };
  return { ...body, faces, edges };
}

it("passes over 6,000 faces", { timeout: 300_000 }, async () => {
  const [body] = await kernel.brepIndex(plate(81, 74, 1), ["body:part"]);
  if (!body) throw new Error("No plate");
  // Six faces of the plate and 81 × 74 = 5994 walls make the 6000 that are expected below.
  const sieve = perforated(body, 81, 81 * 74);
  const run = () => recognizeFeatures(sieve, { bodyName: "Sieve", createdBy: "part", indexMs: 0 });
  const { faceCount, features, baseId } = run();
  // Checks that the grid is really found, so that the time measured afterwards is that of a full
  // recognition.
  expect([faceCount, baseId, features.find(({ kind }) => kind === "pattern")?.label]).toEqual([
    6000,
    "extrude-1",
    "Grid 81 × 74 holes (Hole Ø4)",
  ]);
  reportAgainstYardstick("Recognition pass over 6,000 faces", measure(run, 3).median, 1000);
});

it("recognises a plate with 25 holes that lies askew", { timeout: 300_000 }, async () => {
  const references: number[] = [];
  // Its comparison does nothing but mesh, as finely as the real one.
  const meshing = await openKernelSession({
    operations: {
      // Stands in for the comparison in the second session. It times the meshing of each body in
      // the document and has no pairs to report.
      compareBodies(model) {
        const start = performance.now();
        for (const { id } of state().evaluation.bodies)
          withArena(() => model.meshOf(queriedBody(model, id), { linear: 0.002, angular: 0.1 }));
        references.push(performance.now() - start);
        return { pairs: [], ms: 0 };
      },
    },
  });
  const times: number[] = [];
  // Each plate is new to both kernels. With the first, most of the time goes into loading and compiling code.
  for (const thickness of [6, 7, 8, 9, 10, 11, 12, 13, 14]) {
    // A different thickness each time keeps either kernel from answering with results of an
    // earlier plate.
    const bodyId = await loadAsImport(plate(5, 5, 25, thickness), true);
    const start = performance.now();
    const { rebuild } = await recognize(bodyId);
    times.push(performance.now() - start);
    expect(rebuild.ok).toBe(true);
    await ask("interop.recognize", { bodyId });
    // Dropping the last step, replaceBody, leaves the imported body and the rebuilt one side by
    // side, so the reference meshes both.
    await load(state().features.slice(0, -1));
    await meshing.compareBodies(state().features, { pairs: [] });
  }
  // The fastest of the nine rounds counts on both sides, which leaves out the slow first one.
  report({
    what: "feature.recognize, 25 holes askew",
    ours: Math.min(...times),
    reference: Math.min(...references),
    referenceIs: "meshing both bodies at 0.002 mm",
    limit: 3,
  });
});
