/*
 * Ties the document's checks to the project file: the field validates what is read, and the saver
 * moves the list between the file and the document store.
 */
import type { ProjectFileField } from "#foundation/model/document/project-file-fields.ts";
import {
  checkRecordProblem,
  isCheckRecord,
  MAX_CHECKS,
  normalizeCheckRecord,
  type CheckRecord,
} from "#store/checks/check-record.ts";
import { documentStore } from "#store/document/document-store.ts";
import { fieldSaver } from "#store/project-file/field-saver.ts";

export const CHECKS_FIELD: ProjectFileField<readonly CheckRecord[]> = {
  key: "checks",
  module: "checks",
  order: 120,
  validate(value, { fail }) {
    if (!Array.isArray(value)) return fail("checks", "expected an array");
    // The count is tested first, so an overlong list is refused before its entries are looked at.
    if (value.length > MAX_CHECKS) return fail("checks", `at most ${MAX_CHECKS} checks`);
    const ids = new Set<string>();
    return value.map((entry: unknown, index) => {
      if (!isCheckRecord(entry)) {
        const { path = "", message = "" } = checkRecordProblem(entry) ?? {};
        return fail(`checks[${index}]${path}`, message);
      }
      // Results are looked up by check id, so two checks with one id couldn't be told apart.
      if (ids.has(entry.id)) return fail("checks", `duplicate check id "${entry.id}"`);
      ids.add(entry.id);
      return normalizeCheckRecord(entry);
    });
  },
  // An empty list isn't written. When such a file is opened, the default in `load` clears the
  // checks of the former project.
  include: (checks) => checks.length > 0,
};

export const checksSaver = fieldSaver({
  id: "checks",
  order: 120,
  field: CHECKS_FIELD,
  save: () => documentStore.getState().checks,
  load: (checks = []) => documentStore.setState({ checks }),
  subscribe: (onChange) =>
    documentStore.subscribe(({ checks }, former) => {
      // Compares by identity, so a change is noticed only if the array is replaced, not altered in
      // place.
      if (checks !== former.checks) onChange();
    }),
});
