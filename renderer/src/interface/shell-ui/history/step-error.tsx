import type { ReactNode } from "react";

import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import { documentStore } from "#store/document/document-store.ts";
import { notify } from "#store/notices.ts";
import { useSelected } from "#store/use-selected.ts";

import { Button } from "../../kit/buttons/button.tsx";
import { Tooltip } from "../../kit/layers/tooltip.tsx";
import { Callout } from "../../kit/status/callout.tsx";
import { startReferenceRepair } from "../repair/repair-actions.ts";

const LOST_REFERENCE = /^(?:Missing|Ambiguous) reference|no longer resolve/u;

/** Why a step failed, with the way to mend a lost reference. */
export function StepError({ step, error }: { readonly step: FeatureRecord; readonly error: string }): ReactNode {
  const toolActive = useSelected(documentStore, (state) => state.activeTool !== null);
  const fix = (): void => {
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
