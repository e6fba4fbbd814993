/*
 * Shows one check as a row with its state, message and measured value, and with buttons to edit
 * and delete it. The look is worked out from three things: whether the check is on, its last
 * result if there is one, and whether the results are out of date. Clicks go out through the
 * results store, the focus helper or the document's checks; the row keeps no state of its own.
 */
import CircleCheck from "lucide-react/icons/circle-check";
import CircleDashed from "lucide-react/icons/circle-dashed";
import CircleQuestionMark from "lucide-react/icons/circle-question-mark";
import CircleSlash from "lucide-react/icons/circle-slash";
import CircleX from "lucide-react/icons/circle-x";
import Pencil from "lucide-react/icons/pencil";
import TriangleAlert from "lucide-react/icons/triangle-alert";
import { memo, type ReactNode } from "react";

import { ArmedDeleteButton } from "#interface/kit/buttons/armed-delete-button.tsx";
import { IconButton } from "#interface/kit/buttons/icon-button.tsx";
import { rightStackClasses } from "#interface/kit/panels/panel-classes.ts";
import { FindingRow } from "#interface/kit/status/finding-row.tsx";
import { formatMeasure } from "#store/checks/check-ranges.ts";
import type { CheckRecord } from "#store/checks/check-record.ts";
import { CheckEditError, removeCheck } from "#store/checks/edit-checks.ts";
import type { CheckRunResult } from "#store/checks/run-checks.ts";

import { editCheck } from "../results-store.ts";

import { focusCheck } from "./focus-check.ts";

/**
 * Holds an entry for each state a result can have, plus "pending" for a check without a usable
 * result.
 */
const STATES = {
  pass: { text: "Passes", icon: CircleCheck, tone: "success" },
  fail: { text: "Fails", icon: CircleX, tone: "error" },
  error: { text: "Could not be evaluated", icon: TriangleAlert, tone: "warning" },
  unsupported: { text: "Unknown check kind", icon: CircleQuestionMark, tone: "muted" },
  disabled: { text: "Off", icon: CircleSlash, tone: "muted" },
  pending: { text: "Not evaluated yet", icon: CircleDashed, tone: "muted" },
} as const;

interface CheckRowProps {
  readonly check: CheckRecord;
  readonly label: string;
  /**
   * Undefined until the check has been evaluated.
   */
  readonly result: CheckRunResult | undefined;
  readonly isStale: boolean;
  readonly isFocused: boolean;
}

function remove(check: CheckRecord): void {
  try {
    removeCheck(check);
  } catch (error) {
    // A refused removal leaves the check and its row in place without a message; other errors are
    // passed on.
    if (!(error instanceof CheckEditError)) throw error;
  }
}

/**
 * Drawn again only when a prop changes, so the panel hands over the label as a finished string and
 * the result as the stored object.
 */
export const CheckRow = memo(function CheckRow({ check, label, result, isStale, isFocused }: CheckRowProps): ReactNode {
  const isOff = check.enabled === false;
  // A "disabled" result dates from when the check was off. After it is switched on again, that
  // result is ignored and the row reads "Not evaluated yet" until the next run.
  const known = result?.state === "disabled" ? undefined : result;
  // Being off wins over any result: a check that failed and was then switched off shows "Off", not
  // "Fails".
  const { text, icon, tone } = STATES[isOff ? "disabled" : (known?.state ?? "pending")];
  const { message, value, unit } = known?.outcome ?? {};
  // A number without a unit is left out, as it could not be formatted.
  const measured = typeof value === "number" && unit !== undefined ? ` · ${formatMeasure(value, unit)}` : "";
  // Clicking the focused row takes the focus away; so does clicking a row without a result, which
  // has no places to mark. An out-of-date row keeps its icon and text but loses its colour.
  return (
    <FindingRow
      icon={icon}
      tone={isStale ? "muted" : tone}
      label={label}
      message={isOff || !message ? undefined : `${message}${isStale ? " · out of date" : ""}`}
      tip={`${text}${isStale && !isOff ? " (out of date)" : ""}${measured}`}
      off={isOff}
      pressed={isFocused}
      onClick={() => focusCheck(isFocused ? null : (result ?? null))}
    >
      <IconButton
        icon={Pencil}
        label={`Edit ${label}`}
        tip="Edit check"
        className={rightStackClasses.rowAction}
        onClick={() => editCheck(check.id)}
      />
      <ArmedDeleteButton
        label={`Delete ${label}`}
        tip="Delete check"
        armedLabel={`Confirm deleting ${label}`}
        armedTip="Click again to delete"
        className={rightStackClasses.rowAction}
        onDelete={() => remove(check)}
      />
    </FindingRow>
  );
});
