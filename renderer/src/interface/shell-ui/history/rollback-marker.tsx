/*
 * Draws the bar that divides the active steps from those rolled back, as a drag source and, while
 * something is rolled back, with a button that clears the rollback. It keeps no state: the list
 * works out the position and the count, and the button writes to the document store.
 */
import GripHorizontal from "lucide-react/icons/grip-horizontal";
import type { ReactNode } from "react";

import { Button } from "#interface/kit/buttons/button.tsx";
import { Tooltip } from "#interface/kit/layers/tooltip.tsx";
import { documentStore } from "#store/document/document-store.ts";

import { dragMarker } from "./history-drag.ts";

interface RollbackMarkerProps {
  /** Of the step that it stands before. */
  readonly index: number;
  /**
   * How many steps stand behind the marker. With five steps and an index of 3 it is 2; at the end
   * of the history it is 0, and the marker counts as inactive.
   */
  readonly rolledBack: number;
  /**
   * Stops both the drag and the button while a tool runs.
   */
  readonly disabled: boolean;
}

/** Where the model ends, and new steps go. */
export function RollbackMarker({ index, rolledBack, disabled }: RollbackMarkerProps): ReactNode {
  const isActive = rolledBack > 0;
  const label = isActive
    ? `Rollback marker: ${rolledBack} ${rolledBack === 1 ? "step" : "steps"} rolled back`
    : "Rollback marker at the end of the history";
  return (
    <div
      className="kor-rollback"
      data-active={isActive || undefined}
      data-marker=""
      data-drop-index={index}
      draggable={!disabled}
      onDragStart={dragMarker}
    >
      <Tooltip
        content={disabled ? "Finish the running tool first" : "Drag to roll the history back or forward"}
        contents
      >
        <div role="separator" aria-label={label}>
          <GripHorizontal size={14} />
        </div>
      </Tooltip>
      <Tooltip content={isActive && "New steps are inserted here"} contents>
        <span className="kor-rollback-label">{isActive ? `${rolledBack} rolled back` : "End"}</span>
      </Tooltip>
      {isActive && (
        <Button size="small" disabled={disabled} onClick={() => documentStore.getState().setRollback(null)}>
          Roll forward
        </Button>
      )}
    </div>
  );
}
