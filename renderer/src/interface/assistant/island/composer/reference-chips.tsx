/*
 * Shows each reference held in the assistant store as a chip with a button to remove it, and
 * nothing when there are none.
 */
import X from "lucide-react/icons/x";
import type { ReactNode } from "react";

import { Tooltip } from "#interface/kit/layers/tooltip.tsx";
import { useSelected } from "#store/use-selected.ts";

import { assistantActions } from "../../runtime/assistant-actions.ts";
import { assistantStore } from "../../runtime/assistant-store.ts";

/** What of the model goes along with the next message. */
export function ReferenceChips(): ReactNode {
  const references = useSelected(assistantStore, (state) => state.references);
  if (references.length === 0) return null;
  // Removal goes by key, not by the label shown. The label may be cut off in the chip, so the
  // tooltip repeats it in full.
  return (
    <div className="kor-chat-chips">
      {references.map(({ key, label }) => (
        <span key={key} className="kor-chat-chip">
          <Tooltip content={label} side="top" contents>
            <span className="ov-truncate">{label}</span>
          </Tooltip>
          <button type="button" aria-label={`Remove ${label}`} onClick={() => assistantActions.removeReference(key)}>
            <X size={12} />
          </button>
        </span>
      ))}
    </div>
  );
}
