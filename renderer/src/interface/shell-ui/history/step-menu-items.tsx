/*
 * Lists the commands for one step, for use inside a menu. Renaming and deleting are left to the
 * card through callbacks; the rest acts on the document state directly, and on this step alone,
 * even when several are selected.
 */
import type { ReactNode } from "react";

import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import { MenuItem } from "#interface/kit/menus/menu-item.tsx";
import { MenuSeparator } from "#interface/kit/menus/menu.tsx";

import { useModelState } from "../dock/use-model-state.ts";

import { duplicateStep, moveStepTo, zoomToStep } from "./step-actions.ts";

interface StepMenuItemsProps {
  readonly step: FeatureRecord;
  readonly onRename: () => void;
  readonly onDelete: () => void;
}

export function StepMenuItems({ step, onRename, onDelete }: StepMenuItemsProps): ReactNode {
  const state = useModelState();
  const index = state.features.findIndex(({ id }) => id === step.id);
  const next = state.features[index + 1];
  // A breakpoint is the rollback marker placed before the next step, so there is at most one, and
  // setting it here takes it from wherever it was. In A, B, C, choosing it on A sets the rollback
  // before B, and A's entry then offers to remove it. On the last step next is undefined, which
  // doesn't equal a null rollback.
  const hasBreakpoint = next?.id === state.rollbackBefore;
  const isBusy = state.activeTool !== null;
  return (
    <>
      <MenuItem onSelect={onRename}>Rename</MenuItem>
      <MenuItem detail="Del" onSelect={() => state.setSuppressed(step.id, !step.suppressed)}>
        {step.suppressed ? "Unsuppress" : "Suppress"}
      </MenuItem>
      <MenuItem
        disabled={isBusy || !next}
        title={next ? undefined : "This is the last step; nothing comes after it."}
        onSelect={() => state.setRollback(next && !hasBreakpoint ? next.id : null)}
      >
        {hasBreakpoint ? "Remove breakpoint" : "Breakpoint after this step"}
      </MenuItem>
      <MenuItem onSelect={() => zoomToStep(state, step)}>Zoom to</MenuItem>
      <MenuItem disabled={isBusy} onSelect={() => duplicateStep(state, step)}>
        Duplicate
      </MenuItem>
      <MenuSeparator />
      <MenuItem disabled={index === 0} onSelect={() => moveStepTo(state, index, index - 1)}>
        Move up
      </MenuItem>
      <MenuItem disabled={!next} onSelect={() => moveStepTo(state, index, index + 1)}>
        Move down
      </MenuItem>
      <MenuSeparator />
      <MenuItem danger detail="Shift+Del" onSelect={onDelete}>
        Delete
      </MenuItem>
    </>
  );
}
