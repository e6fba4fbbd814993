/*
 * Checks that a revolute joint turns about the same line after a merge, whatever becomes of the
 * thing its axis referred to. The scene is built from the old geometry, the joint is followed, and
 * its new axis is then resolved against the merged geometry alone.
 */
import { expect, it } from "vitest";

import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import {
  EMPTY_ASSEMBLY,
  EMPTY_ASSEMBLY_DOCUMENT,
  type AssemblyJoint,
  type JointAxis,
} from "#foundation/model/assembly/assembly-document.ts";
import { buildAssemblyScene } from "#foundation/model/assembly/assembly-scene.ts";
import { resolveJointAxis, type RestGeometry } from "#foundation/model/assembly/axes/resolve-axis.ts";
import { EMPTY_ITEMS_META } from "#foundation/model/items/items-meta.ts";

import { followAssembly } from "./follow-assembly.ts";

const origin: Vec3 = [3, 0, 0];
/**
 * A unit vector, as 0.36 + 0.64 = 1, so it can be compared directly with a resolved direction.
 */
const direction: Vec3 = [0, 0.6, 0.8];
const frame = { origin, u: [1, 0, 0], v: [0, 0.8, -0.6], normal: direction } as const;
/**
 * Runs from [3, 0, 0] to [3, 3, 4], which is [0, 3, 4] of length 5 and thus the direction above.
 */
const curve = { entityId: "l", kind: "line", construction: true, points: [origin, [3, 3, 4]] } as const;
const sketch = { featureId: "s", frame, profiles: [], curves: [curve] };
const axisStep = { featureId: "a", kind: "axis", frame, center: origin, size: 9 } as const;

const part = (componentId: string) => ({ kind: "component", componentId }) as const;
const onSketch: JointAxis = { kind: "sketchLine", featureId: "s", entityId: "l" };
/** The step has moved since it was referred to. */
const onStep: JointAxis = { kind: "construction", featureId: "a", line: { point: [0, 0, 0], dir: direction } };

// The first case keeps its reference to the sketch. The other two find nothing in the merged
// geometry and must rest on the line stored with the axis.
it.each<[what: string, axis: JointAxis, merged: RestGeometry]>([
  ["a sketch that stays", onSketch, { bodies: [], sketches: [sketch] }],
  ["a sketch that goes", onSketch, { bodies: [], sketches: [] }],
  ["a construction axis", onStep, { bodies: [], sketches: [] }],
])("keeps an axis in its place that lay on %s", (_what, axis, merged) => {
  const joint: AssemblyJoint = { id: "j", name: "Hinge", kind: "revolute", parent: part("a"), child: part("b"), axis };
  const assembly = { ...EMPTY_ASSEMBLY, joints: [joint] };
  const geometry = { bodies: [], sketches: [sketch], datums: [axisStep] };
  const {
    assembly: { joints },
  } = followAssembly(
    { ...EMPTY_ASSEMBLY_DOCUMENT, assembly },
    {
      scene: buildAssemblyScene(assembly, [], geometry, EMPTY_ITEMS_META),
      bodies: new Map(),
      keptSketchIds: merged.sketches.map(({ featureId }) => featureId),
      // Both parts of the joint are components already, so the joint brings no copy that needs a
      // folder.
      makeFolder: () => "",
    },
  );
  // For the construction axis, an origin of [3, 0, 0] shows that the line came from the old scene
  // and not from the [0, 0, 0] stored in the joint.
  expect(joints.map((each) => resolveJointAxis(each, merged))).toEqual([{ origin, direction }]);
});
