/*
 * Defines how ignored finding ids are kept in the project file and connects that field to the
 * print store. Reading rejects a malformed list, whereas saving drops what wouldn't pass; both use
 * the same id test and the same maximum.
 */
import { isString } from "#foundation/basics/values/value-tests.ts";
import type { ProjectFileField } from "#foundation/model/document/project-file-fields.ts";
import { fieldSaver } from "#store/project-file/field-saver.ts";

import { printStore } from "./print-store.ts";

const MAX_IGNORED_FINDINGS = 5000;

const isFindingId = (value: unknown): value is string => isString(value) && value !== "" && value.length <= 500;

export const IGNORED_FIELD: ProjectFileField<readonly string[]> = {
  key: "printIgnored",
  module: "print",
  order: 130,
  validate(value, { fail }) {
    if (!Array.isArray(value)) return fail("printIgnored", "expected an array of finding ids");
    if (value.length > MAX_IGNORED_FINDINGS) return fail("printIgnored", `at most ${MAX_IGNORED_FINDINGS} entries`);
    const ids = value.map((id: unknown, at) =>
      isFindingId(id) ? id : fail(`printIgnored[${at}]`, "expected a finding id"),
    );
    // Repeated ids collapse to their first place: a, b, a becomes a, b.
    return [...new Set(ids)];
  },
  include: (ids) => ids.length > 0,
};

/**
 * `ignoreFinding` appends, so saving the tail keeps the latest ids: of 5001, the first is left
 * out.
 */
export const ignoredSaver = fieldSaver({
  id: "print.ignored",
  order: 160,
  field: IGNORED_FIELD,
  // What a file can't hold must not keep the project from being saved.
  save: (): readonly string[] => printStore.getState().ignored.filter(isFindingId).slice(-MAX_IGNORED_FINDINGS),
  // An undefined value empties the list, so earlier ids don't linger.
  load: (ignored = []) => printStore.setState({ ignored }),
  subscribe: (onChange) =>
    printStore.subscribe(({ ignored }, former) => {
      // The print store also changes with status and progress; only a new `ignored` array counts
      // here.
      if (ignored !== former.ignored) onChange();
    }),
});
