import { openCheckEditor } from "#store/checks/check-editor.ts";
import type { CheckParams } from "#store/checks/check-kinds.ts";
import { addCheck, CheckEditError } from "#store/checks/edit-checks.ts";
import { notify } from "#store/notices.ts";

/** Its editor opens, so that the user can set the range. */
export function addAndEditCheck(kind: string, params: CheckParams): void {
  try {
    openCheckEditor(addCheck(kind, params).id);
  } catch (error) {
    notify(error instanceof CheckEditError ? error.message : "Could not add the check.", "warning");
  }
}
