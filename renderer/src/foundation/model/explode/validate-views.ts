/*
 * Checks unknown data for the form of exploded views, from the list down to each view, its steps,
 * and their components and directions. Each level extends the path, so that a failure names the
 * exact spot. The checks count on `fail` not returning, since the lines after it use the value as
 * if it had passed.
 */
import { vecLength } from "#foundation/basics/math/vec3.ts";
import { isFiniteNumber, isRecord, isVec3 } from "#foundation/basics/values/value-tests.ts";

import { validateComponentRef } from "../assembly/component-ref.ts";
import { checkDistinct, checkedList, elementFields } from "../assembly/validate-assembly.ts";
import type { ValidationContext } from "../document/validation-context.ts";
import { fieldChecks } from "../feature-kinds/field-checks.ts";

import { EXPLODE_LIMITS, type ExplodeStep, type ExplodeView } from "./explode-view.ts";

/**
 * Anything shorter counts as zero, because it gives no direction to move or turn along.
 */
const SHORTEST_DIRECTION = 1e-12;

/** Checks the form only: a part that a step names may have left the assembly. */
export function validateExplodeViews(value: unknown, context: ValidationContext): readonly ExplodeView[] {
  const limit = { most: EXPLODE_LIMITS.views, noun: "views" };
  const views = checkedList(value, "explodeViews", limit, checkView, context);
  checkDistinct(views, "explodeViews", context);
  return views;
}

function checkView(value: unknown, path: string, context: ValidationContext): asserts value is ExplodeView {
  const view = elementFields(value, path, context);
  const { auto, steps } = view;
  // An `auto` that is no record yields undefined here and so fails the same test as a bad amount.
  // A view without `auto` passes.
  const amount = isRecord(auto) ? auto.amount : undefined;
  if (auto !== undefined && !(isFiniteNumber(amount) && amount >= 0 && amount <= 1)) {
    context.fail(`${path}.auto`, "expected {amount} with 0 ≤ amount ≤ 1");
  }
  const limit = { most: EXPLODE_LIMITS.steps, noun: "steps" };
  // Steps are compared within their own view, not across views.
  checkDistinct(checkedList(steps, `${path}.steps`, limit, checkStep, context), `${path}.steps`, context);
  fieldChecks(view, path, context).optionalBool("trails");
}

function checkStep(value: unknown, path: string, context: ValidationContext): asserts value is ExplodeStep {
  const { components, direction, distance, rotate } = elementFields(value, path, context);
  if (!Array.isArray(components) || components.length === 0) {
    context.fail(`${path}.components`, "expected at least one component");
  }
  if (components.length > EXPLODE_LIMITS.components) {
    context.fail(`${path}.components`, `at most ${EXPLODE_LIMITS.components}`);
  }
  components.forEach((ref: unknown, index) => validateComponentRef(ref, `${path}.components[${index}]`, context));
  checkDirection(direction, `${path}.direction`, context);
  // Zero is allowed, so a step may turn its parts without moving them.
  if (!isFiniteNumber(distance) || distance < 0) context.fail(`${path}.distance`, "expected mm ≥ 0");
  // Leaves early, so a check for another field of the step belongs above this line.
  if (rotate === undefined) return;
  if (!isRecord(rotate)) context.fail(`${path}.rotate`, "expected {axis, angle}");
  checkDirection(rotate.axis, `${path}.rotate.axis`, context);
  if (!isFiniteNumber(rotate.angle)) context.fail(`${path}.rotate.angle`, "expected degrees");
}

function checkDirection(value: unknown, path: string, context: ValidationContext): void {
  // The axis of a rotation comes through here as well and may also be "auto".
  if (value === "auto" || (isVec3(value) && vecLength(value) >= SHORTEST_DIRECTION)) return;
  context.fail(path, 'expected "auto" or a non-zero [x, y, z]');
}
