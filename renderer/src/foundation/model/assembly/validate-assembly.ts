/*
 * Checks an unknown value piece by piece and hands it back typed as an assembly, or fails at the
 * first mismatch with the path of the offending field. The four lists take the same road: a limit
 * on the length, then one check function per element, which starts with the fields that elements
 * have in common. Once all elements have passed, ids are compared across the lists. The code
 * relies on `context.fail` not returning: the lines after a failed test use the value as if the
 * test had held.
 */
import { isFiniteNumber, isRecord, isString, isVec3 } from "#foundation/basics/values/value-tests.ts";

import type { ValidationContext } from "../document/validation-context.ts";
import { fieldChecks } from "../feature-kinds/field-checks.ts";
import { validateAxisRef } from "../references/axis-refs.ts";

import {
  JOINT_KINDS,
  type Assembly,
  type AssemblyComponent,
  type AssemblyCoupling,
  type AssemblyJoint,
  type AssemblyPose,
} from "./assembly-document.ts";
import { validateComponentRef } from "./component-ref.ts";
import { checkElementId, isMotionId } from "./element-ids.ts";

/**
 * Counts UTF-16 code units, and also bounds the folder id of a component.
 */
export const MAX_NAME = 200;
/**
 * Looked up by the name of the list, so a further list in `Assembly` needs a limit here too.
 */
export const MAX_ELEMENTS = { components: 2000, joints: 2000, couplings: 500, poses: 500 } as const;

type Fields = Readonly<Record<string, unknown>>;
/**
 * Being an assertion, a check that returns normally narrows the value, which lets `checkedList`
 * return it as an `Element` without a cast.
 */
type Check<Element> = (value: unknown, path: string, context: ValidationContext) => asserts value is Element;

/** Checks the form only: what names a part or a joint that is gone stays, and is shown to the user as a problem. */
export function validateAssembly(value: unknown, context: ValidationContext): Assembly {
  if (!isRecord(value)) context.fail("assembly", "expected an object");
  const assembly = {
    components: elements(value, "components", checkComponent, context),
    joints: elements(value, "joints", checkJoint, context),
    couplings: elements(value, "couplings", checkCoupling, context),
    poses: elements(value, "poses", checkPose, context),
  };
  // Comes after the lists are built, because `checkDistinct` reads ids that `elementFields` must
  // have checked first.
  checkDistinct(assembly.components, "assembly.components", context);
  // Joints and couplings share one space of ids, since gears and pose values name either by id
  // alone. A joint and a coupling with the same id fail even if each list is distinct in itself.
  checkDistinct([...assembly.joints, ...assembly.couplings], "assembly.joints/couplings", context);
  checkDistinct(assembly.poses, "assembly.poses", context);
  return assembly;
}

function elements<Element>(
  assembly: Fields,
  name: keyof Assembly,
  check: Check<Element>,
  context: ValidationContext,
): readonly Element[] {
  const list = fieldChecks(assembly, "assembly", context).optionalList(name);
  return checkedList(list, `assembly.${name}`, { most: MAX_ELEMENTS[name], noun: "entries" }, check, context);
}

export function checkedList<Element>(
  list: unknown,
  path: string,
  { most, noun }: { readonly most: number; readonly noun: string },
  check: Check<Element>,
  context: ValidationContext,
): readonly Element[] {
  if (!Array.isArray(list)) context.fail(path, "expected an array");
  // Tested before the elements, so an overlong list costs no further work. The limit itself is
  // allowed: 2000 components pass, 2001 don't.
  if (list.length > most) context.fail(path, `at most ${most} ${noun}`);
  return list.map((value: unknown, index) => {
    // The element is returned as the same object, so fields that its check doesn't look at are
    // kept.
    check(value, `${path}[${index}]`, context);
    return value;
  });
}

export function checkDistinct(
  list: readonly { readonly id: string }[],
  path: string,
  context: ValidationContext,
): void {
  const known = new Set<string>();
  for (const { id } of list) {
    // Fails at the second occurrence: with the ids a, b, a it is the third entry. The path is that
    // of the whole list, so the message has to carry the id.
    if (known.has(id)) context.fail(path, `duplicate id "${id}"`);
    known.add(id);
  }
}

/** Checks what all elements have. */
export function elementFields(value: unknown, path: string, context: ValidationContext): Fields {
  if (!isRecord(value)) context.fail(path, "expected an object");
  checkElementId(value.id, `${path}.id`, context);
  // An empty name passes, whereas an empty `folderId` doesn't.
  if (!isString(value.name) || value.name.length > MAX_NAME) {
    context.fail(`${path}.name`, `expected a string of at most ${MAX_NAME} characters`);
  }
  return value;
}

function checkComponent(value: unknown, path: string, context: ValidationContext): asserts value is AssemblyComponent {
  const component = elementFields(value, path, context);
  const check = fieldChecks(component, path, context);
  const { folderId } = component;
  if (!isString(folderId) || folderId === "" || folderId.length > MAX_NAME) {
    context.fail(`${path}.folderId`, "expected an Items folder id");
  }
  check.optionalBool("grounded");
  check.optionalOneOf("print", ["separate", "inPlace"], 'expected "separate" or "inPlace"');
}

function checkJoint(value: unknown, path: string, context: ValidationContext): asserts value is AssemblyJoint {
  const joint = elementFields(value, path, context);
  const { kind, axis, lastAxis, limits, lead, screwOnId } = joint;
  const check = fieldChecks(joint, path, context);
  check.oneOf("kind", JOINT_KINDS);
  validateComponentRef(joint.parent, `${path}.parent`, context);
  validateComponentRef(joint.child, `${path}.child`, context);
  // Only a fixed joint may be without an axis, but one that it does have is checked like any
  // other. An axis on a face goes to the context's own check of face references, every other form
  // to `validateAxisRef`.
  if (axis === undefined) {
    if (kind !== "fixed") context.fail(`${path}.axis`, `expected an axis for a ${String(kind)} joint`);
  } else if (isRecord(axis) && axis.kind === "face") context.faceRef(axis.face, `${path}.axis.face`);
  else validateAxisRef(axis, `${path}.axis`, context);
  // Optional, but if it is there, both vectors must be too.
  if (lastAxis !== undefined && !(isRecord(lastAxis) && isVec3(lastAxis.origin) && isVec3(lastAxis.direction))) {
    context.fail(`${path}.lastAxis`, "expected {origin, direction}");
  }
  if (limits !== undefined) {
    if (!isRecord(limits)) context.fail(`${path}.limits`, "expected an object");
    // Each range may be missing, as `checkRange` accepts undefined, so an empty `limits` object
    // passes. Other names in it are not looked at.
    for (const name of ["value", "turn", "travel"]) checkRange(limits[name], `${path}.limits.${name}`, context);
  }
  // Required for a screw joint only. On other kinds it may be there, and then has to be finite and
  // positive as well: 0, -2 and NaN fail.
  if (lead === undefined) {
    if (kind === "screw") context.fail(`${path}.lead`, "expected the lead of a screw joint");
  } else if (!isFiniteNumber(lead) || lead <= 0) context.fail(`${path}.lead`, "expected a number > 0");
  check.optionalOneOf("hand", ["right", "left"], 'expected "right" or "left"');
  if (screwOnId !== undefined && (!isString(screwOnId) || screwOnId === "")) {
    context.fail(`${path}.screwOnId`, "expected a non-empty string");
  }
  check.optionalBool("suppressed");
}

function checkCoupling(value: unknown, path: string, context: ValidationContext): asserts value is AssemblyCoupling {
  const { gears, limits } = elementFields(value, path, context);
  // A ratio may be negative, but not 0. `keyPath` already names the single gear, so the message
  // points at the entry and not at the whole record.
  for (const [keyPath, ratio] of motionValues(gears, `${path}.gears`, context)) {
    if (!isFiniteNumber(ratio) || ratio === 0) context.fail(keyPath, "expected a non-zero number");
  }
  // A coupling has a single range here, not an object of named ranges as a joint has.
  checkRange(limits, `${path}.limits`, context);
}

function checkPose(value: unknown, path: string, context: ValidationContext): asserts value is AssemblyPose {
  const { values } = elementFields(value, path, context);
  for (const [keyPath, position] of motionValues(values, `${path}.values`, context)) {
    // Unlike a gear ratio, a position may be 0.
    if (!isFiniteNumber(position)) context.fail(keyPath, "expected a number");
  }
}

/**
 * Yields the entries of a record keyed by motion ids, each with its path. Being a generator, it
 * checks nothing until it is iterated, and then by turns: one id here, its value in the caller's
 * loop, then the next id. An empty record yields nothing and passes.
 */
function* motionValues(
  value: unknown,
  path: string,
  context: ValidationContext,
): Generator<readonly [path: string, value: unknown], void> {
  if (!isRecord(value)) context.fail(path, "expected an object");
  for (const [id, entry] of Object.entries(value)) {
    if (!isMotionId(id)) context.fail(`${path}.${id}`, "expected a joint or coupling DOF id");
    yield [`${path}.${id}`, entry];
  }
}

/**
 * Accepts a missing range, or exactly two finite numbers in rising order. [0, 5] passes, while [5,
 * 0] and [3, 3] fail, the latter because the comparison is strict.
 */
function checkRange(value: unknown, path: string, context: ValidationContext): void {
  if (value === undefined) return;
  if (!Array.isArray(value) || value.length !== 2 || !value.every(isFiniteNumber)) {
    context.fail(path, "expected [lo, hi]");
  }
  const [lo = 0, hi = 0] = value;
  if (lo >= hi) context.fail(path, "expected lo < hi");
}
