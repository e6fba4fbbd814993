/*
 * Times rebuilds and reports them with a limit relative to a reference. The first case evaluates
 * ten plates of ten steps, changes only the last step and compares the two times; the second sets
 * a plate with 100 holes against the same cut made directly with the library. Both repeat seven
 * times with a new session, so that no checkpoint of an earlier run helps, and compare medians,
 * which a single slow run hardly moves.
 */
import { expect, it } from "vitest";

import { registerDocumentModel } from "#foundation/model/document-model.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import { withArena } from "#kernel/library/arena.ts";
import { report } from "#test/support/bench/report.ts";
import { loadKernelLibrary } from "#test/support/kernel/kernel-library.ts";
import { openKernelSession } from "#test/support/kernel/kernel-session.ts";
import { solidMaker } from "#test/support/kernel/kernel-solids.ts";
import { circles, extrudeStep, rectangle, sketchStep } from "#test/support/kernel/solid-steps.ts";

/** Ten steps: a plate with rounded edges and three holes, of which the last is as deep as asked. */
function drilledPlate(id: string, lastDepth: number): readonly FeatureRecord[] {
  const bodyId = `body:${id}`;
  const step = { name: id, suppressed: false };
  // The holes have radius 3 and centres at x 10, 20 and 30 in the middle of the plate, which is 20
  // wide. Each takes a sketch and a cut, so they make six of the ten steps, and the depth of the
  // last one is the distance of the very last step.
  const holes = [5, 5, lastDepth].flatMap((distance, hole) => [
    sketchStep(`${id}-disc${hole}`, circles([10 * hole + 10, 10, 3])),
    extrudeStep(`${id}-hole${hole}`, `${id}-disc${hole}`, { distance, operation: "cut", targetBodyId: bodyId }),
  ]);
  return [
    sketchStep(`${id}-outline`, rectangle([0, 0], 40, 20)),
    extrudeStep(id, `${id}-outline`, { distance: 5 }),
    { ...step, id: `${id}-edges`, kind: "fillet", edges: [], rules: [{ kind: "convex", bodyId }], radius: 1 },
    { ...step, id: `${id}-move`, kind: "move", bodyId, dx: 0, dy: 0, dz: 0 },
    ...holes,
  ];
}

/**
 * For seven runs this is the fourth of the sorted times; an empty list gives NaN.
 */
const medianOf = (list: readonly number[]) => list.toSorted((a, b) => a - b)[list.length >> 1] ?? NaN;

it("changes the last of 100 steps in a twentieth of the time of all", async () => {
  registerDocumentModel();
  const parts = Array.from({ length: 10 }, (_, index) => `plate${index}`);
  const steps = parts.flatMap((id) => drilledPlate(id, 5));
  const times: { readonly all: number; readonly last: number }[] = [];
  for (let run = 0; run < 7; run += 1) {
    // oxlint-disable no-await-in-loop -- timed one after the other
    const session = await openKernelSession();
    const start = performance.now();
    const all = await session.evaluate(steps);
    const between = performance.now();
    // The first 90 steps are the same objects, and the last plate is written anew with equal
    // values except for its final depth: 4 in the first run, 3.4 in the seventh, never the 5 of
    // before.
    const last = await session.evaluate([...steps.slice(0, 90), ...drilledPlate("plate9", 4 - run / 10)]);
    times.push({ all: between - start, last: performance.now() - between });
    // Exactly one step may have been evaluated; otherwise the short time would measure something
    // else.
    expect([all.errors, last.errors, last.stats.evaluatedFeatures]).toEqual([{}, {}, 1]);
  }
  const [all, last] = [medianOf(times.map((time) => time.all)), medianOf(times.map((time) => time.last))];
  report({ what: "the last of 100 steps changed", ours: last, reference: all, referenceIs: "all steps", limit: 0.05 });
});

it("turns a plate with 100 holes into meshes sooner than the bare library", async () => {
  registerDocumentModel();
  const oc = await loadKernelLibrary();
  const { box, cylinder, cut } = solidMaker(oc);
  // Ten rows of ten with centres from 10 to 100 both ways, so a radius of 3 leaves them apart and
  // inside the plate of 110.
  const holes = Array.from(
    { length: 100 },
    (_, index) => [10 + 10 * (index % 10), 10 + 10 * Math.floor(index / 10), 3] as const,
  );
  const steps = [
    sketchStep("outline", rectangle([0, 0], 110, 110)),
    extrudeStep("plate", "outline", { distance: 5 }),
    sketchStep("discs", circles(...holes)),
    extrudeStep("holes", "discs", { operation: "cut", distance: 5 }),
  ];
  const times: {
    readonly all: number;
    readonly meshing: number;
    readonly bare: number;
    readonly bareMeshing: number;
  }[] = [];
  for (let run = 0; run < 7; run += 1) {
    // oxlint-disable no-await-in-loop -- timed one after the other
    const session = await openKernelSession();
    const start = performance.now();
    const { errors, stats } = await session.evaluate(steps);
    const all = performance.now() - start;
    expect(errors).toEqual({});
    // Builds the same plate without sketches or steps. Only the two times leave the arena, not the
    // shapes.
    const [bare, bareMeshing] = withArena(() => {
      const from = performance.now();
      const drilled = cut(box([110, 110, 5]), ...holes.map(([x, y, radius]) => cylinder(radius, 5, [x, y, 0])));
      const between = performance.now();
      oc.ReplicadMeshExtractor.extract(drilled, 1 / 32, 0.15, false);
      return [between - from, performance.now() - between];
    });
    times.push({ all, meshing: stats.tessellateMs, bare, bareMeshing });
  }
  // Each median is taken by itself, so the four may come from different runs.
  const median = (time: keyof (typeof times)[number]) => medianOf(times.map((entry) => entry[time]));
  const [all, meshing, bare, bareMeshing] = [median("all"), median("meshing"), median("bare"), median("bareMeshing")];
  // Swapping in our own meshing time leaves the cost of the steps around the boolean, which may
  // add a fifth.
  report({
    what: "100 holes, steps to mesh",
    ours: all,
    reference: bare + meshing,
    referenceIs: "the library's boolean and our meshing",
    limit: 1.2,
  });
  // Against the library's own meshing the whole way must not be slower at all.
  report({
    what: "100 holes, steps to mesh",
    ours: all,
    reference: bare + bareMeshing,
    referenceIs: "the library alone",
    limit: 1,
  });
});
