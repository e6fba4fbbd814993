/*
 * Lays out the checks panel: the status and run buttons on top, then the picker or editor for a
 * new check, then a row for each check. What is being edited, drafted or focused comes from the
 * check results state, so other code can open an editor here by calling editCheck. The row of the
 * check being edited gives way to its editor.
 */
import Play from "lucide-react/icons/play";
import Plus from "lucide-react/icons/plus";
import Square from "lucide-react/icons/square";
import X from "lucide-react/icons/x";
import { useEffect, type ReactNode } from "react";

import { IconButton } from "#interface/kit/buttons/icon-button.tsx";
import { DockPanel } from "#interface/kit/panels/dock-panel.tsx";
import { rightStackClasses } from "#interface/kit/panels/panel-classes.ts";
import { setPanelCollapsed } from "#interface/kit/panels/panel-fold.tsx";
import { DelayedSpinner } from "#interface/kit/status/spinner.tsx";
import { bodyNameResolver } from "#store/checks/body-name-resolver.ts";
import { checkDisplayName } from "#store/checks/check-display-name.ts";
import { getCheckKind } from "#store/checks/check-kinds.ts";
import { documentStore } from "#store/document/document-store.ts";
import { itemsStore } from "#store/items-store.ts";
import { useSelected } from "#store/use-selected.ts";

import { checksSlice } from "../checks-slice.ts";
import { editCheck, NEW_CHECK } from "../results-store.ts";
import { cancelDocumentChecks, runChecksNow } from "../run-in-background.ts";

import { CheckEditor } from "./check-editor.tsx";
import { CheckKindPicker } from "./check-kind-picker.tsx";
import { CheckRow } from "./check-row.tsx";
import { focusCheck } from "./focus-check.ts";
import { useCheckResults } from "./use-check-results.ts";

type Results = ReturnType<typeof useCheckResults>;

/**
 * A run in progress comes first, since what was known before it is about to be replaced.
 */
function statusText({ running, progress, checks, isStale, badge }: Results): string {
  if (running) return progress ? `Checking ${progress.done}/${progress.total}…` : "Checking…";
  if (checks.length === 0) return "";
  // The badge is null when all checks are switched off, which then reads "0/0 pass".
  return isStale ? "Out of date" : `${badge?.text ?? "0/0"} pass`;
}

function startAdding(): void {
  // The picker appears inside the panel, so a folded panel has to be unfolded or the click would
  // seem to do nothing.
  setPanelCollapsed("checks", false);
  editCheck(NEW_CHECK);
}

function close(): void {
  // The overlay hides its markers with the panel anyway, but a focus left behind would bring them
  // back on opening it again.
  focusCheck(null);
  checksSlice.of(documentStore.getState()).setChecksPanelOpen(false);
}

/** The requirements that the model is held to, and how it meets them. */
export function ChecksPanel(): ReactNode {
  const state = useCheckResults();
  const { checks, results, running, editingId, draft, focusedId, isStale } = state;
  const bodyName = bodyNameResolver(useSelected(documentStore, ({ evaluation }) => evaluation));
  // The labels hold the names of bodies.
  useSelected(itemsStore, ({ names }) => names);
  // NEW_CHECK stands in the same place as a check's id, so adding a check and editing one exclude
  // each other.
  const isAdding = editingId === NEW_CHECK;
  const edited = checks.find(({ id }) => id === editingId);
  const draftKind = draft && getCheckKind(draft.kind);
  // The id being edited no longer belongs to any check, for example after the check was deleted.
  const isGone = editingId !== null && !isAdding && !edited;
  // The store is written in an effect because that must not happen while rendering. Otherwise the
  // dead id would stay, and the editor would open by itself if the check came back.
  useEffect(() => {
    if (isGone) editCheck(null);
  }, [isGone]);

  // One button both starts and stops a run, depending on whether one is going on; it is disabled
  // when there is nothing to check.
  const actions = (
    <>
      <span className={rightStackClasses.rowDetail} aria-live="polite">
        {statusText(state)}
      </span>
      {running && <DelayedSpinner size="small" />}
      <IconButton icon={Plus} label="Add a check" onClick={startAdding} />
      <IconButton
        icon={running ? Square : Play}
        label={running ? "Stop checking" : "Run checks now"}
        tip={running ? "Stop checking (results stay out of date)" : undefined}
        disabled={checks.length === 0}
        data-lock-free=""
        onClick={() => (running ? cancelDocumentChecks() : void runChecksNow())}
      />
      <IconButton icon={X} label="Close Checks" data-lock-free="" onClick={close} />
    </>
  );
  // While adding, the picker shows until a draft exists, then the editor. That editor is keyed by
  // the draft's kind, so a draft of another kind starts with fresh fields.
  return (
    <DockPanel panelId="checks" title="Checks" actions={actions} data-roomy="">
      <div className={rightStackClasses.body}>
        {isAdding && !draft && <CheckKindPicker />}
        {isAdding && draftKind && <CheckEditor key={draft.kind} kind={draftKind} params={draft.params} />}
        {checks.length === 0 && !isAdding && <p className={rightStackClasses.empty}>No checks yet</p>}
        {checks.map((check) => {
          // False for every check but the edited one. An edited check of an unknown kind gives no
          // kind either, so it keeps its row and the note below the list explains why no editor
          // opens.
          const kind = check === edited && getCheckKind(check.kind);
          return kind ? (
            <CheckEditor key={check.id} kind={kind} params={check.params} check={check} />
          ) : (
            <CheckRow
              key={check.id}
              check={check}
              label={checkDisplayName(check, bodyName)}
              result={results.get(check.id)}
              isStale={isStale}
              isFocused={check.id === focusedId}
            />
          );
        })}
        {edited && !getCheckKind(edited.kind) && (
          <p className={rightStackClasses.empty}>This app cannot edit a check of this kind.</p>
        )}
      </div>
    </DockPanel>
  );
}
