/*
 * Checks what the validation of an assembly read from a project file takes and what it refuses.
 * One test passes a full assembly and an empty one; the table after it breaks one field at a time
 * and expects an error that names the path to it.
 */
import { expect, it } from "vitest";

import { FIELD_CONTEXT } from "../document/validation-contexts.ts";

import { validateAssembly } from "./validate-assembly.ts";

const part = { kind: "component", componentId: "a" };
/**
 * Valid without an axis because it is fixed; the cases below that change its kind need one.
 */
const joint = {
  id: "j1",
  name: "",
  kind: "fixed",
  parent: part,
  child: { kind: "instance", featureId: "s", index: 0 },
};
const axis = { kind: "world", axis: "Z" };
const pose = { id: "p", name: "" };

it("takes what an assembly may hold", () => {
  // The pose has the same id as the first joint, which is allowed. A coupling with that id is
  // refused below, as joints and couplings share their ids: the pose's values name both, `j2` and
  // `c`.
  const assembly = {
    components: [{ id: "a", name: "A", folderId: "folder-1", grounded: true, print: "inPlace" }],
    joints: [joint, { ...joint, id: "j2", kind: "revolute", axis, limits: { value: [-90, 90] } }],
    couplings: [{ id: "c", name: "", gears: { j2: -2, "j2.turn": 1 } }],
    poses: [{ id: "j1", name: "", values: { j2: 45, "j2.travel": 0, c: 1 } }],
  };
  expect(validateAssembly(assembly, FIELD_CONTEXT)).toEqual(assembly);
  // Absent lists come back as empty ones, so readers of the result needn't test for them.
  expect(validateAssembly({}, FIELD_CONTEXT)).toEqual({ components: [], joints: [], couplings: [], poses: [] });
});

// The joints name component "a" though these cases list no such component, and still the error
// expected is that of the broken field. The 501 poses even share one id, yet it is their number
// that is refused.
it.each<[assembly: object, refusal: string]>([
  [{ components: [{ id: "a b" }] }, 'components[0].id: expected an id of letters, digits, "-" or "_"'],
  [{ components: [{ id: "a", name: "", folderId: "" }] }, "components[0].folderId: expected an Items folder id"],
  [
    { joints: [{ ...joint, kind: "ball" }] },
    'joints[0].kind: expected "fixed", "revolute", "slider", "cylindrical", "screw"',
  ],
  [{ joints: [{ ...joint, kind: "slider" }] }, "joints[0].axis: expected an axis for a slider joint"],
  [{ joints: [{ ...joint, axis: { kind: "face" } }] }, "joints[0].axis.face: expected an object"],
  [{ joints: [{ ...joint, child: { ...joint.child, index: -1 } }] }, "joints[0].child.index: expected an integer ≥ 0"],
  [{ joints: [{ ...joint, limits: { turn: [5, 5] } }] }, "joints[0].limits.turn: expected lo < hi"],
  [{ joints: [{ ...joint, limits: { turn: [5] } }] }, "joints[0].limits.turn: expected [lo, hi]"],
  [{ joints: [{ ...joint, kind: "screw", axis }] }, "joints[0].lead: expected the lead of a screw joint"],
  [{ joints: [joint], couplings: [{ id: "j1", name: "", gears: {} }] }, 'joints/couplings: duplicate id "j1"'],
  [{ couplings: [{ id: "c", name: "", gears: { j1: 0 } }] }, "couplings[0].gears.j1: expected a non-zero number"],
  [{ poses: [{ ...pose, values: { "j1.spin": 1 } }] }, "poses[0].values.j1.spin: expected a joint or coupling DOF id"],
  [{ poses: [{ ...pose, values: { j1: null } }] }, "poses[0].values.j1: expected a number"],
  [{ poses: Array.from({ length: 501 }, () => pose) }, "poses: at most 500 entries"],
])("refuses %j", (assembly, refusal) => {
  // A string given to `toThrow` only has to occur in the message, so the start of the path is
  // checked here together with the rest.
  expect(() => validateAssembly(assembly, FIELD_CONTEXT)).toThrow(`Invalid project file at assembly.${refusal}`);
});
