import { isString } from "#foundation/basics/values/value-tests.ts";

import type { ValidationContext } from "../document/validation-context.ts";

import type { Assembly } from "./assembly-document.ts";

/** A joint or coupling, or one of the two motions of a cylindrical joint. */
const MOTION_ID = /^[A-Za-z0-9_-]{1,64}(?:\.(?:turn|travel))?$/u;

export const isMotionId = (id: string): boolean => MOTION_ID.test(id);

export function checkElementId(value: unknown, path: string, context: ValidationContext): void {
  if (!isString(value) || !/^[A-Za-z0-9_-]{1,64}$/u.test(value)) {
    context.fail(path, 'expected an id of letters, digits, "-" or "_"');
  }
}

/** The ids of components, joints, couplings and poses. */
export const assemblyElementIds = ({ components, joints, couplings, poses }: Assembly): readonly string[] =>
  [components, joints, couplings, poses].flatMap((elements) => elements.map(({ id }) => id));

/** The prefix with the smallest number that is free. */
export function nextSuffixedId(prefix: string, ids: readonly string[]): string {
  const taken = new Set(ids);
  let number = 1;
  while (taken.has(`${prefix}-${number}`)) number += 1;
  return `${prefix}-${number}`;
}
