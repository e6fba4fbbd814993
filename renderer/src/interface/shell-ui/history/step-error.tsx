/*
 * Shows a failed step's message and, if the message speaks of a lost reference, a button that
 * starts the repair for that step.
 */
import type { ReactNode } from "react";

import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import { Button } from "#interface/kit/buttons/button.tsx";
import { Tooltip } from "#interface/kit/layers/tooltip.tsx";
import { Callout } from "#interface/kit/status/callout.tsx";
import { documentStore } from "#store/document/document-store.ts";
import { notify } from "#store/notices.ts";
import { useSelected } from "#store/use-selected.ts";

import { startReferenceRepair } from "../repair/repair-actions.ts";

/**
 * The first two wordings count only at the start of the message, the last one anywhere in it. The
 * button depends on this text alone, so a change to the wording of such errors must be made here
 * too.
 */
const LOST_REFERENCE = /^(?:Missing|Ambiguous) reference|no longer resolve/u;

/** Why a step failed, with the way to mend a lost reference. */
export function StepError({ step, error }: { readonly step: FeatureRecord; readonly error: string }): ReactNode {
  const toolActive = useSelected(documentStore, (state) => state.activeTool !== null);
  const fix = (): void => {
    // Null means that the repair has begun; anything else is the reason why not, and is shown to
    // the user.
    const refusal = startReferenceRepair(step.id);
    if (refusal !== null) notify(refusal, "warning");
  };
  return (
    <Callout>
      {error}
      {LOST_REFERENCE.test(error) && (
        <Tooltip content="Show where the missing reference was and pick a replacement" contents>
          <Button
            size="small"
            aria-label={`Fix ${step.name}: pick a replacement reference`}
            disabled={toolActive}
            onClick={fix}
          >
            Fix…
          </Button>
        </Tooltip>
      )}
    </Callout>
  );
}
