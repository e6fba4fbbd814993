/*
 * Checks that ITEMS_FIELD refuses malformed items data with a message that names the exact path of
 * the fault.
 */
import { expect, it } from "vitest";

import { FIELD_CONTEXT } from "../document/validation-contexts.ts";

import { ITEMS_FIELD } from "./items-field.ts";

// The second folder with id "f" also lacks a name, so its row shows that the id is checked before
// the name.
it.each<[stored: object, refusal: string]>([
  [{ names: { "body:a": 1 } }, "items.names.body:a: expected a string"],
  [{ folders: {} }, "items.folders: expected an array"],
  [{ folders: [{ id: "f", name: "" }, { id: "f" }] }, 'items.folders[1].id: duplicate folder id "f"'],
  [{ folders: [{ id: "f", name: "", collapsed: 1 }] }, "items.folders[0].collapsed: expected a boolean"],
  [{ folders: [{ id: "f", name: "", featureId: "" }] }, "items.folders[0].featureId: expected a non-empty string"],
  [{ parent: [] }, "items.parent: expected an object"],
])("refuses %j", (stored, refusal) => {
  expect(() => ITEMS_FIELD.validate(stored, FIELD_CONTEXT)).toThrow(`Invalid project file at ${refusal}`);
});
