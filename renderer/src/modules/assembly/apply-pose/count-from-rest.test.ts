/*
 * Runs one document through `countFromRest` and compares limits, saved poses and motion tracks
 * with figures worked out by hand. The document has a hinge, a cylindrical joint with two values,
 * a joint without limits and a coupling without limits, so that both shifted and untouched records
 * occur.
 */
import { expect, it } from "vitest";

import { EMPTY_ASSEMBLY_DOCUMENT } from "#foundation/model/assembly/assembly-document.ts";
import { assemblyOf, jointOf } from "#test/support/values/assemblies.ts";
import { studyOf } from "#test/support/values/mechanisms.ts";

import { countFromRest } from "./count-from-rest.ts";

it("keeps limits, poses and studies where they are in space", () => {
  const document = {
    ...EMPTY_ASSEMBLY_DOCUMENT,
    assembly: assemblyOf(
      [
        jointOf("hinge", "base", "a", { limits: { value: [0, 110] } }),
        jointOf("pin", "a", "b", { kind: "cylindrical", limits: { turn: [-90, 90], travel: [0, 5] } }),
        jointOf("free", "b", "c"),
      ],
      {
        couplings: [{ id: "gear", name: "Gear", gears: { free: 360 } }],
        poses: [
          { id: "open", name: "Open", values: { hinge: 90, "pin.travel": 2.5, gear: 0.25, free: 30 } },
          { id: "shut", name: "Shut", values: { "pin.turn": 45 } },
        ],
      },
    ),
    motionStudies: [
      studyOf([
        {
          dof: "hinge",
          keys: [
            { t: 0, value: 0, ease: "easeIn" },
            { t: 4, value: 90 },
          ],
        },
        { dof: "pin.travel", expr: "t" },
        { dof: "gear", expr: "t / 4" },
        { dof: "free", expr: "90 * t" },
      ]),
    ],
  };
  // The rest names three values. `free` and `pin.turn` are not among them, so they go on counting
  // from 0.
  const { assembly, motionStudies } = countFromRest(document, { hinge: 90, "pin.travel": -2.5, gear: 0.25 });
  // The hinge's 0 to 110 less 90 gives -90 to 20. Taking away a travel of -2.5 moves 0 to 5 up to
  // 2.5 to 7.5.
  expect(assembly.joints.map(({ limits }) => limits)).toEqual([
    { value: [-90, 20] },
    { turn: [-90, 90], travel: [2.5, 7.5] },
    undefined,
  ]);
  // The gear has no limits of its own, so its default range is shifted by 0.25 and written out.
  expect(assembly.couplings[0]?.limits).toEqual([-0.25, 0.75]);
  // In the first pose hinge and gear come to 0 and drop out. The second names neither, yet gets
  // -90 and -0.25, since both stood at 0 in it.
  expect(assembly.poses.map(({ values }) => values)).toEqual([
    { "pin.travel": 5, free: 30 },
    { hinge: -90, "pin.turn": 45, "pin.travel": 2.5, gear: -0.25 },
  ]);
  // Keys change their value but keep time and ease, while a formula gets a term at its end.
  expect(motionStudies[0]?.tracks).toEqual([
    {
      dof: "hinge",
      keys: [
        { t: 0, value: -90, ease: "easeIn" },
        { t: 4, value: 0 },
      ],
    },
    { dof: "pin.travel", expr: "t + 2.5" },
    { dof: "gear", expr: "t / 4 - 0.25" },
    { dof: "free", expr: "90 * t" },
  ]);
});
