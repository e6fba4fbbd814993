/*
 * Turns the untrusted items value of a project file into a typed ItemsMeta, or fails at the first
 * fault with the path to it. Names and parents go through one check for string records, folders
 * through another that shares a set of the ids met so far. The result is built anew from the known
 * fields, so anything else in the stored value is dropped.
 */
import { isBoolean, isRecord, isString } from "#foundation/basics/values/value-tests.ts";

import type { ProjectFileField } from "../document/project-file-fields.ts";
import type { FieldValidationContext } from "../document/validation-context.ts";

import { isItemsMetaEmpty, type ItemsFolder, type ItemsMeta } from "./items-meta.ts";

export const ITEMS_FIELD: ProjectFileField<ItemsMeta> = {
  key: "items",
  module: "commands",
  order: 300,
  validate(value, context: FieldValidationContext) {
    if (!isRecord(value)) context.fail("items", "expected an object");
    const { names, folders = [], parent } = value;
    const checkedNames = textsByKey(names, "items.names", context);
    // Only the shape is checked: a parent may name a folder that isn't in the list, and the items
    // tree then shows the item at the top.
    const checkedParent = textsByKey(parent, "items.parent", context);
    if (!Array.isArray(folders)) context.fail("items.folders", "expected an array");
    // One set serves the whole list, so of two equal ids the later is refused.
    const known = new Set<string>();
    return {
      names: checkedNames,
      folders: folders.map((folder, index) => readFolder(folder, `items.folders[${index}]`, known, context)),
      parent: checkedParent,
    };
  },
  include: (meta) => !isItemsMetaEmpty(meta),
};

function textsByKey(value: unknown, path: string, context: FieldValidationContext): Readonly<Record<string, string>> {
  if (value === undefined) return {};
  if (!isRecord(value)) context.fail(path, "expected an object");
  const entries = Object.entries(value).map(
    ([key, text]) => [key, isString(text) ? text : context.fail(`${path}.${key}`, "expected a string")] as const,
  );
  return Object.fromEntries(entries);
}

function readFolder(value: unknown, path: string, known: Set<string>, context: FieldValidationContext): ItemsFolder {
  if (!isRecord(value)) context.fail(path, "expected an object");
  // A missing collapsed means open, but null gets no default and is refused below.
  const { id, name, collapsed = false, featureId } = value;
  if (!isString(id) || id === "") context.fail(`${path}.id`, "expected a non-empty string");
  if (known.has(id)) context.fail(`${path}.id`, `duplicate folder id "${id}"`);
  known.add(id);
  if (!isString(name)) context.fail(`${path}.name`, "expected a string");
  if (!isBoolean(collapsed)) context.fail(`${path}.collapsed`, "expected a boolean");
  if (featureId === undefined) return { id, name, collapsed };
  if (!isString(featureId) || featureId === "") context.fail(`${path}.featureId`, "expected a non-empty string");
  return { id, name, collapsed, featureId };
}
