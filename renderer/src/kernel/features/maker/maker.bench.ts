/*
 * Times two kernel jobs against a reference. The first cuts an M6 thread into a rod and compares
 * that with cutting a groove, built here straight from library calls, into a plain cylinder. The
 * second times a gear of 100 teeth against one of 20 in a full kernel session. Both hand their
 * times to the report together with a limit on the ratio.
 */
import { expect, it } from "vitest";

import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { withArena } from "#kernel/library/arena.ts";
import type { Oc, TopoDS_Shape } from "#kernel/library/oc.ts";
import { facesOf } from "#kernel/library/shapes.ts";
import { polygonFace } from "#kernel/operations/solids/prisms-and-turns.ts";
import { closeSolid, sewShell } from "#kernel/operations/solids/sew-faces.ts";
import { compare } from "#test/support/bench/measure.ts";
import { report } from "#test/support/bench/report.ts";
import { GrowingModel } from "#test/support/kernel/growing-model.ts";
import { openKernelSession } from "#test/support/kernel/kernel-session.ts";
import { solidMaker } from "#test/support/kernel/kernel-solids.ts";
import { partStep, threadStep } from "#test/support/kernel/maker-steps.ts";
import { circles, extrudeStep, sketchStep } from "#test/support/kernel/solid-steps.ts";

/** The groove of an M6 from height −1 to 21, as a solid of ruled bands. */
function groove(oc: Oc): TopoDS_Shape {
  const profile = [
    [2.2366, -0.0833],
    [2.9236, -0.48],
    [3.45, -0.48],
    [3.45, 0.48],
    [2.9236, 0.48],
    [2.2366, 0.0833],
  ] as const;
  // A straight line in the cylinder's (angle, height) plane is a helix in space. Each edge covers
  // one turn and climbs 1 mm, the pitch, so the loop makes 22 edges from −1 to 21.
  const helix = ([radius, offset]: (typeof profile)[number]) => {
    const cylinder = new oc.Geom_CylindricalSurface(new oc.gp_Ax3(), radius);
    const wire = new oc.BRepBuilderAPI_MakeWire();
    for (let turn = -1; turn < 21; turn++) {
      const line = new oc.GC_MakeSegment2d(
        new oc.gp_Pnt2d(0, turn + offset),
        new oc.gp_Pnt2d(2 * Math.PI, turn + 1 + offset),
      );
      const edge = new oc.BRepBuilderAPI_MakeEdge(line.Value(), cylinder).Edge();
      // An edge made from a 2D curve on a surface has no 3D curve yet, and the later steps need
      // one.
      oc.BRepLib.BuildCurves3d(edge);
      wire.Add(edge);
    }
    return wire.Wire();
  };
  const bands = new oc.BRepOffsetAPI_ThruSections(false, true, 1e-6);
  bands.CheckCompatibility(false);
  // The first helix comes again at the end, so that the bands close around the profile.
  for (const point of [...profile, profile[0]]) bands.AddWire(helix(point));
  // The helices start and end at angle 0, where these two flat hexagons close the tube.
  const caps = [-1, 21].map((height) =>
    polygonFace(
      oc,
      profile.map(([radius, offset]): Vec3 => [radius, 0, height + offset]),
    ),
  );
  return closeSolid(oc, [sewShell(oc, [...facesOf(oc, bands.Shape()), ...caps], 1e-5, "open").shape], "no solid");
}

it("makes an M6 × 20 thread in 0.6 of the time of cutting its groove with the bare library", () => {
  const model = new GrowingModel(sketchStep("disc", circles([0, 0, 3])), extrudeStep("rod", "disc", { distance: 20 }));
  const { oc } = model.context;
  const { cut, cylinder } = solidMaker(oc);
  // Each run threads the same body record, so its fields are put back from this copy first;
  // otherwise the second run would meet a threaded rod.
  const rod = { ...model.body("rod") };
  const step = threadStep(model, "rod", "rod:side");
  let bareFaces = 0;
  const [ours, bare] = compare(
    () =>
      withArena(() => {
        Object.assign(model.body("rod"), rod);
        return model.add(step);
      }),
    () => withArena(() => (bareFaces = facesOf(oc, cut(cylinder(2.85, 20, [0, 0, 0]), groove(oc))).length)),
    5,
  );
  // Guards the timing: a cut that did nothing would be fast, but would leave few faces.
  expect(Math.min(bareFaces, model.body("rod").faces.length)).toBeGreaterThan(75);
  report({
    what: "M6 × 20 with chamfers",
    ours: ours.median,
    reference: bare.median,
    referenceIs: "its groove alone",
    limit: 0.6,
  });
});

it("takes a gear of 100 teeth from step to mesh at no more for each tooth than one of 20", async () => {
  const session = await openKernelSession();
  const timeOf = async (teeth: number): Promise<number> => {
    const times: number[] = [];
    for (let run = 0; run < 6; run++) {
      // The face width differs in each run, from 6 to 11, so no run repeats the input of an
      // earlier one.
      const start = performance.now();
      // oxlint-disable-next-line no-await-in-loop -- one after the other
      const { bodies } = await session.evaluate([partStep("gear", { teeth, faceWidth: 6 + run })]);
      times.push(performance.now() - start);
      expect(bodies).toMatchObject([{ valid: true }]);
    }
    // The fourth of six sorted times, the upper of the middle two.
    return times.toSorted((a, b) => a - b)[3] ?? NaN;
  };
  const reference = await timeOf(20);
  // A limit of 5 is 100 / 20, which means equal time for each tooth.
  report({
    what: "gear of 100 teeth",
    ours: await timeOf(100),
    reference,
    referenceIs: "one of 20",
    limit: 5,
    aim: 1000,
  });
});
