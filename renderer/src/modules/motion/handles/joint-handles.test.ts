/*
 * Checks the placement, outline and drag arithmetic of the handles on plain numbers, without
 * rendering. The scene tests pose small boxes and compare pivots, arms and radii with values
 * worked out by hand; the others vary one fixed ring. Rays fall straight down and the projection
 * looks from above, so a ray at (x, y) meets the model at that X and Y.
 */
import { describe, expect, it } from "vitest";

import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { columnMatrixOf } from "#foundation/geometry/placement.ts";
import type { AssemblyJoint } from "#foundation/model/assembly/assembly-document.ts";
import { buildAssemblyScene, posePartTransforms } from "#foundation/model/assembly/assembly-scene.ts";
import type { DofValues } from "#foundation/model/assembly/kinematics/dof-values.ts";
import { assemblyOf, jointOf } from "#test/support/values/assemblies.ts";
import { near } from "#test/support/values/near.ts";
import { boxBody } from "#test/support/view/box-body.ts";

import { handleOutline } from "./handle-outline.ts";
import { beginJointDrag, snapJointValue } from "./joint-drag.ts";
import { jointHandles, type JointHandle } from "./joint-handles.ts";

/** Two links along X, and a wheel about Z. */
const bodies = [
  boxBody("a", [0, -2, 0], [40, 2, 2]),
  boxBody("b", [40, -2, 0], [60, 2, 2]),
  boxBody("c", [-2, -2, 0], [2, 2, 2]),
];

/**
 * Builds the scene, poses it with `values` and passes the placements on in single precision, so
 * the noise that `ON_AXIS` allows for is part of the test.
 */
function handlesOf(joints: readonly AssemblyJoint[], values: DofValues = {}): readonly JointHandle[] {
  const parent = { "body:a": "a", "body:b": "b", "body:c": "c" };
  const scene = buildAssemblyScene(assemblyOf(joints), [], { bodies, sketches: [], datums: [] }, { parent });
  // The last letter of a part's key is also the id of its one body, and `jointHandles` looks
  // placements up by body id.
  const shown = [...posePartTransforms(scene, values)].map(
    ([key, place]) => [key.slice(-1), Float32Array.from(columnMatrixOf(place))] as const,
  );
  return jointHandles(scene, { bodies }, values, new Map(shown));
}

/**
 * Ten pixels to a millimetre, with Y flipped because screen Y grows downwards.
 */
const fromAbove = ([x, y]: Vec3): Vec2 => [10 * x, -10 * y];
const down = (x: number, y: number) => ({ origin: [x, y, 100], direction: [0, 0, -1] }) as const;

describe("where the handles stand", () => {
  it("carries the ring of an elbow with the upper arm, and turns each knob with its part", () => {
    // The shoulder carries this axis from (40, 0) to (0, 40). The centre of b, 10 mm beyond it,
    // ends at (−10, 40), so the arm points along −X and the radius is 0.85 × 10 = 8.5.
    const elbow = jointOf("elbow", "a", "b", { axis: { kind: "world", axis: "Z", origin: [40, 0, 0] } });
    const joints = [jointOf("shoulder", "base", "a"), elbow, jointOf("wheel", "base", "c")];
    // The wheel's centre lies on its axis, so the box gives its radius: the diagonal √(16 + 16 +
    // 4) = 6, times 0.3, is 1.8. Its knob starts along +Y and a turn of 90° brings it to −X.
    expect(handlesOf(joints, { shoulder: 90, elbow: 90, wheel: 90 })).toMatchObject([
      { pivot: near([0, 0, 1]), arm: near([0, 1, 0]), radius: expect.closeTo(17, 4), value: 90 },
      { pivot: near([0, 40, 1]), arm: near([-1, 0, 0]), radius: expect.closeTo(8.5, 4) },
      { pivot: near([0, 0, 1]), arm: near([-1, 0, 0]), radius: expect.closeTo(1.8, 4) },
    ]);
  });

  it("puts the arrow of a cylindrical joint beside its ring", () => {
    // The arrow's radius is 0.35 × 6 = 2.1, and it stands 0.6 of that along the arm, here +Y.
    expect(handlesOf([jointOf("Pin", "base", "c", { kind: "cylindrical" })])).toMatchObject([
      { dof: "Pin.turn", label: "Pin turn", kind: "revolute", pivot: near([0, 0, 1]) },
      { dof: "Pin.travel", label: "Pin travel", kind: "prismatic", pivot: near([0, 0.6 * 2.1, 1]) },
    ]);
  });

  it("has none for a part without bodies, or while the joints form no tree", () => {
    // The moving part is the base here, which has no bodies.
    expect(handlesOf([jointOf("j", "a", "base")])).toEqual([]);
    // Each part hangs on the other, so neither can be placed.
    expect(handlesOf([jointOf("j", "a", "b"), jointOf("k", "b", "a")])).toEqual([]);
  });
});

const RING: JointHandle = {
  dof: "j",
  label: "j",
  kind: "revolute",
  pivot: [0, 0, 0],
  axis: [0, 0, 1],
  arm: [1, 0, 0],
  radius: 10,
  value: 0,
  limits: null,
};

it("draws the limits where the knob would meet them, and nothing that reaches behind the eye", () => {
  // The arm stands for the value 30, so the limits lie 90° to either side of +X: −60 at (0, −10),
  // drawn at (0, 100), and 120 at (0, 10), drawn at (0, −100).
  const range = handleOutline({ ...RING, value: 30, limits: [-60, 120] }, fromAbove)?.range;
  expect([range?.[0], range?.at(-1)]).toEqual([near([0, 100]), near([0, -100])]);
  // The ring reaches x = −10, where this projection gives null, and that drops the whole outline.
  expect(handleOutline(RING, (point) => (point[0] < -9 ? null : fromAbove(point)))).toBeNull();
});

describe("a drag", () => {
  it("goes round a ring more than once", () => {
    // Each ray is a quarter turn further on, so 40 grows by 90 a step. The last ray equals the
    // first and yet gives 400, not 40.
    const grab = beginJointDrag({ ...RING, value: 40 }, down(5, 0), [0, 0], fromAbove);
    const values = [down(0, 5), down(-5, 0), down(0, -5), down(5, 0)].map((ray) => grab?.(ray, [0, 0]));
    expect(values).toEqual(near([130, 220, 310, 400]));
  });

  it("follows an arrow along its axis, but the screen when it points at the eye", () => {
    const arrow = { ...RING, kind: "prismatic", value: 1 } as const;
    // From Y = 2 to −3 is 5 mm along the axis, added to the 1 at the start; the 7 mm sideways
    // don't count.
    const across = beginJointDrag({ ...arrow, axis: [0, -1, 0] }, down(0, 2), [0, 0], fromAbove);
    expect(across?.(down(7, -3), [0, 0])).toBeCloseTo(6);
    // Both rays are the same, so the pointer alone tells: 20 px right and 30 px up add 5 mm at 10
    // px to a millimetre.
    expect(beginJointDrag(arrow, down(0, 0), [5, 5], fromAbove)?.(down(0, 0), [25, -25])).toBeCloseTo(6);
  });

  // The values snap to a round angle (360), the saved pose (37), a limit (44) or a round length
  // (2), while 400 and 2.3 have nothing near enough. With free set, 44 stays although a limit is
  // 1° away, but 80 is still cut to 45.
  it.each([
    ["revolute", 358.5, null, false, 360],
    ["revolute", 400, null, false, 400],
    ["revolute", 36, null, false, 37],
    ["revolute", 43, [-45, 44], false, 44],
    ["revolute", 44, [-45, 45], true, 44],
    ["revolute", 80, [-45, 45], true, 45],
    ["prismatic", 2.2, null, false, 2],
    ["prismatic", 2.3, null, false, 2.3],
  ] as const)("of a %s handle to %d, within %j, free %s, gives %d", (kind, value, limits, free, snapped) => {
    expect(snapJointValue({ kind, limits }, value, { free, poses: [37] })).toBe(snapped);
  });
});
