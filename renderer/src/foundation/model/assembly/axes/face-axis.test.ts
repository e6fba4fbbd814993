/*
 * Checks faceAxis on real kernel solids: a thin cylinder, and a sphere and a torus that a box has
 * cut down to a piece. Each case builds one body, takes its first face of the named surface, and
 * compares the axis found with the known upright line through CENTRE.
 */
import { expect, it } from "vitest";

import { vecDistance } from "#foundation/basics/math/vec3.ts";
import { openKernelSession } from "#test/support/kernel/kernel-session.ts";
import { shapeSteps, type MakeShape } from "#test/support/kernel/shape-steps.ts";

import { faceAxis } from "./face-axis.ts";
import { alignAxisToLast } from "./resolve-axis.ts";

const CENTRE = [40, -20, 7] as const;
const below = ({ box }: Parameters<MakeShape>[0]) => box([40, 40, 20], [20, -40, -12]);

it.each<[string, MakeShape]>([
  ["cylinder", ({ cylinder }) => cylinder(3, 0.2, CENTRE)],
  [
    "sphere",
    (solids, oc) => solids.cut(new oc.BRepPrimAPI_MakeSphere(new oc.gp_Pnt(...CENTRE), 5).Shape(), below(solids)),
  ],
  [
    "torus",
    (solids, oc) => {
      const place = new oc.gp_Ax2(new oc.gp_Pnt(...CENTRE), new oc.gp_Dir(0, 0, 1));
      return solids.cut(new oc.BRepPrimAPI_MakeTorus(place, 4, 2).Shape(), below(solids));
    },
  ],
])("finds the upright axis of a piece of a %s", async (surface, shape) => {
  const [body] = (await (await openKernelSession()).evaluate(shapeSteps({ shape }))).bodies;
  const face = body?.faces.find((each) => each.surface === surface);
  const axis = body && face && faceAxis(body, face);
  if (!axis) throw new Error("No axis");
  // The former direction points down and slightly askew, so the result must take only its sense:
  // an upward axis [0, 0, 1] has to come out as exactly [0, 0, -1], not tilted.
  const { origin, direction } = alignAxisToLast(axis, { origin: CENTRE, direction: [0, 0.1, -1] });
  expect(vecDistance(origin, CENTRE)).toBeLessThan(1e-3);
  expect(vecDistance(direction, [0, 0, -1])).toBeLessThan(1e-5);
});
