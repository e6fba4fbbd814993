/*
 * Checks that a motion study gives the same pose after parameter names in its formulas have been
 * replaced by values.
 */
import { expect, it } from "vitest";

import { EMPTY_ASSEMBLY } from "#foundation/model/assembly/assembly-document.ts";
import { studyPoseValues } from "#foundation/model/motion/evaluate-study.ts";
import type { MotionStudy } from "#foundation/model/motion/motion-study.ts";
import type { Parameter } from "#foundation/model/parameters/parameter.ts";

import { withParameterValues } from "./study-values.ts";

const parameter = (name: string, value: number): Parameter => ({ id: name, name, unit: "", value });

it("moves a study as before without the variables that it read", () => {
  const parameters = [parameter("speed", 30), parameter("back", -5.25), parameter("t", 99)];
  const tracks = [
    { dof: "a", expr: "2*speed*t - back" },
    { dof: "b", keys: [{ t: 0, value: 7 }] },
  ];
  const study: MotionStudy = { id: "s", name: "Turn", duration: 4, tracks };
  const [kept = study] = withParameterValues([study], parameters);
  // At time 2, "a" is 2*30*2 - (-5.25) = 125.25. The parentheses keep the double minus readable,
  // and `t` stays the time despite the parameter of 99.
  expect(studyPoseValues(kept, 2, new Map(), EMPTY_ASSEMBLY)).toEqual({ values: { a: 125.25, b: 7 } });
});
