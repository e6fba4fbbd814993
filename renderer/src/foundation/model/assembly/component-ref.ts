/*
 * Converts references to the parts of an assembly between their forms: the object, the string key
 * used in maps, and the label that people read. A part is either a component, known by its id, or
 * one copy made by a step, known by the step's id and an index from 0. The key format is written
 * and parsed here, so both sides must change together. Validation narrows an unknown value to such
 * a reference and reports the path of the field that is wrong.
 */
import { nameById } from "#foundation/basics/values/by-id-or-name.ts";
import { isRecord, isString } from "#foundation/basics/values/value-tests.ts";

import type { ValidationContext } from "../document/validation-context.ts";

import type { Assembly, ComponentRef } from "./assembly-document.ts";
import { checkElementId } from "./element-ids.ts";

/** Names the part in maps; `parseComponentRefKey` reads it back. */
export const componentRefKey = (ref: ComponentRef): string =>
  ref.kind === "component" ? `component:${ref.componentId}` : `instance:${ref.featureId}:${ref.index}`;

export const componentKey = (componentId: string): string => componentRefKey({ kind: "component", componentId });

export function parseComponentRefKey(key: string): ComponentRef | null {
  // The s flag lets an id contain line breaks. In the second pattern the greedy group runs to the
  // last colon, so "instance:a:b:3" gives the step "a:b" and the index 3.
  const [, componentId] = /^component:(.*)$/su.exec(key) ?? [];
  if (componentId !== undefined) return { kind: "component", componentId };
  // The id of a step may hold colons too.
  const [, featureId, index] = /^instance:(.*):(\d+)$/su.exec(key) ?? [];
  return featureId === undefined ? null : { kind: "instance", featureId, index: Number(index) };
}

/** What people call the part; the names are those of the steps. */
export function componentRefLabel(
  { components }: Pick<Assembly, "components">,
  ref: ComponentRef,
  names?: ReadonlyMap<string, string>,
): string {
  // Indexes start at 0 but labels at 1, so index 0 reads "#1"; a step without a known name shows
  // its id.
  if (ref.kind === "instance") return `${names?.get(ref.featureId) ?? ref.featureId} #${ref.index + 1}`;
  return nameById(components, ref.componentId);
}

export function validateComponentRef(value: unknown, path: string, context: ValidationContext): ComponentRef {
  checkComponentRef(value, path, context);
  return value;
}

function checkComponentRef(value: unknown, path: string, context: ValidationContext): asserts value is ComponentRef {
  if (!isRecord(value)) context.fail(path, "expected an object");
  const { kind, componentId, featureId, index } = value;
  if (kind === "component") return checkElementId(componentId, `${path}.componentId`, context);
  if (kind !== "instance") context.fail(`${path}.kind`, 'expected "component" or "instance"');
  if (!isString(featureId) || featureId === "") context.fail(`${path}.featureId`, "expected a non-empty string");
  if (!Number.isInteger(index) || Number(index) < 0) context.fail(`${path}.index`, "expected an integer ≥ 0");
}
