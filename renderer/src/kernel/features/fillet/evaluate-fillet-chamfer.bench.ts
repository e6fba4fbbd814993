/*
 * Times evaluateFilletChamfer, with its checks, against a direct call of
 * filletOrChamferWithHistory on the same shape and edges. The first case repeats on new models and
 * compares the best times, while the second adds one fillet to a threaded rod. In both, the direct
 * call needs the shape from before the evaluated step, so that shape is read out beforehand. The
 * times then go to the report with a limit.
 */
import { it } from "vitest";

import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { pointToShapeDistance } from "#kernel/library/geometry/shape-distance.ts";
import { edgesOf } from "#kernel/library/shapes.ts";
import { filletOrChamferWithHistory } from "#kernel/operations/fillet-chamfer.ts";
import { timeOf } from "#test/support/bench/measure.ts";
import { report } from "#test/support/bench/report.ts";
import { make } from "#test/support/kernel/edited-part.ts";
import { GrowingModel, stepOf } from "#test/support/kernel/growing-model.ts";
import { addBlock, emptyModel } from "#test/support/kernel/kernel-context.ts";
import { primitiveStep } from "#test/support/kernel/shown-model.ts";

import { evaluateFilletChamfer } from "./evaluate-fillet-chamfer.ts";

const FLUTES = Array.from({ length: 8 }, (_, index) => (Math.PI / 4) * index);
/**
 * Each flute has its axis 19 from the middle and a radius of 3, so it cuts in to 16 and breaks the
 * rim of radius 18 into arcs with eight notches.
 */
const knob = () =>
  make.cut(
    make.cylinder(18, 14),
    ...FLUTES.map((angle) => make.cylinder(3, 14, [19 * Math.cos(angle), 19 * Math.sin(angle), 0])),
  );

const face = { surface: "plane", normal: null, centroid: [0, 0, 14], area: 1, adjacentFaces: 1 } as const;
const RIM = { kind: "faceEdges", face: { bodyId: "body:block", key: "top", signature: face } } as const;

it("bevels the rim of a fluted knob sooner than the bare library", async () => {
  const [ours, bare]: [number[], number[]] = [[], []];
  for (let run = 0; run < 9; run += 1) {
    // Each run needs a new model, since the evaluation replaces the body's shape.
    const model = emptyModel();
    const { oc, topologyOf } = model.context;
    const body = addBlock(model, knob());
    const top = body.faces.findIndex(({ key }) => key === "top");
    const rim = topologyOf(body.shape).faces[top];
    // Kept for the bare call, as body.shape is the bevelled one once the evaluation is done.
    const untouched = body.shape;
    const before = performance.now();
    const chamfer = {
      id: "f",
      name: "F",
      kind: "chamfer",
      suppressed: false,
      edges: [],
      rules: [RIM],
      distance: 1,
    } as const;
    // oxlint-disable-next-line no-await-in-loop -- timed one after the other
    await evaluateFilletChamfer(chamfer, model.state, model.context);
    const between = performance.now();
    if (rim) filletOrChamferWithHistory(oc, "chamfer", untouched, edgesOf(oc, rim), 1);
    ours.push(between - before);
    bare.push(performance.now() - between);
  }
  // The least of the nine times is compared, as a pause of the machine can only make a run longer.
  report({
    what: "the rim of a fluted knob bevelled and checked",
    ours: Math.min(...ours),
    reference: Math.min(...bare),
    referenceIs: "the library alone",
    limit: 1,
  });
});

it("rounds the root of a thread in a fraction of the time that looking for each place inside the rod takes", () => {
  const model = new GrowingModel(primitiveStep("rod", "cylinder", { radius: 6, height: 20, center: [0, 0, 0] }));
  const side = model.face("rod", "rod:side");
  model.add(
    stepOf("thread", "thread", { face: side, family: "metric", size: "M12", length: { kind: "full" }, modelled: true }),
  );
  const { oc, topologyOf } = model.context;
  const { shape } = model.body("rod");
  const { edges } = topologyOf(shape);
  const place: Vec3 = [-4.93, 0, 15.02];
  const distances = edges.map((edge) => pointToShapeDistance(oc, place, edge));
  // Takes every edge that shares the least distance, so a tie at the place brings in all of its
  // edges.
  const root = edges.filter((_, index) => distances[index] === Math.min(...distances));
  const fillet = model.filletAt("rod", place, 0.15);
  // The constant shape still refers to the rod from before this step, so the bare call below
  // rounds the same root.
  const ours = timeOf(() => model.add(fillet));
  const bare = timeOf(() => filletOrChamferWithHistory(oc, "fillet", shape, root, 0.15));
  report({
    what: "the root of a thread rounded and checked",
    ours,
    reference: bare,
    referenceIs: "the library alone",
    limit: 30,
  });
});
