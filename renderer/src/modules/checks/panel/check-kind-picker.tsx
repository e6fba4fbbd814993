/*
 * Lists the kinds of check as buttons and starts a draft from the one that is clicked. The current
 * selection and evaluation are offered to each kind, which answers with params to begin with or
 * with a reason why it does not fit. Storing the draft makes the panel show the editor in place of
 * this picker.
 */
import type { ReactNode } from "react";

import { Button } from "#interface/kit/buttons/button.tsx";
import { InlineForm } from "#interface/kit/fields/inline-form.tsx";
import { Tooltip } from "#interface/kit/layers/tooltip.tsx";
import { rightStackClasses } from "#interface/kit/panels/panel-classes.ts";
import { listCheckKinds } from "#store/checks/check-kinds.ts";
import { documentStore } from "#store/document/document-store.ts";
import { useSelected } from "#store/use-selected.ts";

import { checkResultsStore, editCheck } from "../results-store.ts";

/** The kinds of check, as far as the selection suits them. */
export function CheckKindPicker(): ReactNode {
  const selection = useSelected(documentStore, (state) => state.selection);
  const evaluation = useSelected(documentStore, (state) => state.evaluation);
  return (
    <InlineForm title="Add a check" onCancel={() => editCheck(null)}>
      <div className={rightStackClasses.line} data-wrap="">
        {listCheckKinds().map(({ kind, label, hint, fromSelection }) => {
          // A string is the reason: it disables the button and takes the place of the hint in the
          // tooltip. A kind that does not look at the selection starts with empty params and can
          // be chosen at any time.
          const params = fromSelection?.(selection, evaluation) ?? {};
          return (
            <Tooltip key={kind} content={typeof params === "string" ? params : hint} describeDisabled contents>
              <Button
                disabled={typeof params === "string"}
                onClick={() => typeof params !== "string" && checkResultsStore.setState({ draft: { kind, params } })}
              >
                {label}
              </Button>
            </Tooltip>
          );
        })}
      </div>
    </InlineForm>
  );
}
