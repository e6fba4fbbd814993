/*
 * Checks that an unknown value has the form of a list of motion studies, working inwards from the
 * list to each study, its tracks and their keys. Each level extends the path it was given, so that
 * a failure names the exact field, such as `motionStudies[0].tracks[1].dof`. The checks run in
 * order and stop at the first failure. Later lines count on `context.fail` not returning: they use
 * the value as the type just tested.
 */
import { isFiniteNumber, isRecord, isString } from "#foundation/basics/values/value-tests.ts";

import { isMotionId } from "../assembly/element-ids.ts";
import { checkDistinct, checkedList, elementFields } from "../assembly/validate-assembly.ts";
import type { ValidationContext } from "../document/validation-context.ts";
import { fieldChecks } from "../feature-kinds/field-checks.ts";

import { EASE_KINDS, MOTION_LIMITS, type MotionStudy, type MotionTrack } from "./motion-study.ts";

/** Checks the form only: a formula without a value is a problem of the study, not of the file. */
export function validateMotionStudies(value: unknown, context: ValidationContext): readonly MotionStudy[] {
  const limit = { most: MOTION_LIMITS.studies, noun: "studies" };
  const studies = checkedList(value, "motionStudies", limit, checkStudy, context);
  // Compares studies with one another, so it needs the list whose items have passed.
  checkDistinct(studies, "motionStudies", context);
  return studies;
}

function checkStudy(value: unknown, path: string, context: ValidationContext): asserts value is MotionStudy {
  const study = elementFields(value, path, context);
  const { duration, tracks } = study;
  if (!isFiniteNumber(duration) || duration <= 0) context.fail(`${path}.duration`, "expected a time > 0");
  fieldChecks(study, path, context).optionalBool("loop");
  if (!Array.isArray(tracks)) context.fail(`${path}.tracks`, "expected an array");
  if (tracks.length > MOTION_LIMITS.tracks) context.fail(`${path}.tracks`, `at most ${MOTION_LIMITS.tracks} tracks`);
  // The DOF ids seen so far in this study; two studies may drive the same one.
  const driven = new Set<string>();
  tracks.forEach((track: unknown, index) => {
    const trackPath = `${path}.tracks[${index}]`;
    checkTrack(track, trackPath, context);
    // Comes after `checkTrack`, which establishes that `dof` is a string. The failure points at
    // the later of the two tracks.
    if (driven.has(track.dof)) context.fail(`${trackPath}.dof`, `second track of "${track.dof}"`);
    driven.add(track.dof);
  });
}

function checkTrack(value: unknown, path: string, context: ValidationContext): asserts value is MotionTrack {
  if (!isRecord(value)) context.fail(path, "expected an object");
  const { dof, keys, expr } = value;
  if (!isString(dof) || !isMotionId(dof)) context.fail(`${path}.dof`, "expected a joint or coupling DOF id");
  // Refuses both and neither. Presence counts, not the value: `{ dof, keys: undefined, expr: "t"
  // }` has both and fails.
  if ("keys" in value === "expr" in value) context.fail(path, 'expected either "keys" or "expr"');
  if ("keys" in value) checkKeys(keys, `${path}.keys`, context);
  else if (!isString(expr) || expr.trim() === "" || expr.length > MOTION_LIMITS.formulaLength) {
    // One message covers a text that is missing, blank or too long; blanks around the formula
    // count towards its length.
    context.fail(`${path}.expr`, `expected a formula of at most ${MOTION_LIMITS.formulaLength} characters`);
  }
}

const EASE_MESSAGE = `expected ${EASE_KINDS.map((kind) => `"${kind}"`).join(", ")}`;

function checkKeys(keys: unknown, path: string, context: ValidationContext): void {
  if (!Array.isArray(keys) || keys.length === 0) context.fail(path, "expected keys");
  if (keys.length > MOTION_LIMITS.keys) context.fail(path, `at most ${MOTION_LIMITS.keys}`);
  // Starting from 0 lets the first key have any permitted time. Equal times pass, since a pair of
  // keys at one time makes a jump: 0, 1, 1, 2 is good, while 1, 0 fails at the second key.
  let before = 0;
  keys.forEach((key: unknown, index) => {
    const keyPath = `${path}[${index}]`;
    if (!isRecord(key)) context.fail(keyPath, "expected an object");
    if (!isFiniteNumber(key.t) || key.t < 0) context.fail(`${keyPath}.t`, "expected a time ≥ 0");
    if (key.t < before) context.fail(`${keyPath}.t`, "expected keys sorted by time");
    before = key.t;
    if (!isFiniteNumber(key.value)) context.fail(`${keyPath}.value`, "expected a number");
    fieldChecks(key, keyPath, context).optionalOneOf("ease", EASE_KINDS, EASE_MESSAGE);
  });
}
