/*
 * Shows a modal that lists the known slicers and opens the current bodies in one of them, or
 * offers a 3MF download where slicers can't be opened. All of its state comes from slicersStore,
 * so the buttons only call store actions and drop the promises, and the next render follows from
 * what the store then holds. The rows are drawn by SlicerRow, which calls the store directly
 * instead of handing events up to the dialog.
 */
import Star from "lucide-react/icons/star";
import Trash from "lucide-react/icons/trash-2";
import { type ReactNode, useEffect } from "react";

import type { SlicerList } from "#interface/host/slicer-bridge.ts";
import { Button } from "#interface/kit/buttons/button.tsx";
import { IconButton } from "#interface/kit/buttons/icon-button.tsx";
import { ModalDialog } from "#interface/kit/layers/modal-dialog.tsx";
import { Tooltip } from "#interface/kit/layers/tooltip.tsx";
import { rightStackClasses } from "#interface/kit/panels/panel-classes.ts";
import { Callout } from "#interface/kit/status/callout.tsx";
import { documentStore } from "#store/document/document-store.ts";
import { useSelected } from "#store/use-selected.ts";

import { slicersStore } from "../slicers-store.ts";

import "./printers.css";

/**
 * Taken once, when the module loads, which is fine for actions. State values have to come through
 * useSelected instead, or the dialog would keep showing old ones.
 */
const { setDialogOpen, refresh, add, remove, setDefault, open } = slicersStore.getState();
const close = (): void => setDialogOpen(false);

export function SlicersDialog(): ReactNode {
  // A defaultId of null blocks the primary button only while available is true, since a download
  // needs no slicer. The loaded flag holds back the hint that no slicer was found until the list
  // has really been read.
  const { dialogOpen, available, slicers, defaultId, loaded, busy, message } = useSelected(slicersStore, (all) => all);
  // With no bodies there is nothing to open or download, so the primary button is disabled in both
  // cases.
  const hasBodies = useSelected(documentStore, ({ evaluation }) => evaluation.bodies.length > 0);
  // Reads the list anew at each opening; closing runs the effect too, but does nothing.
  useEffect(() => {
    if (dialogOpen) void refresh();
  }, [dialogOpen]);
  return (
    <ModalDialog
      open={dialogOpen}
      title="Slicers"
      className="kor-printers-dialog"
      onClose={close}
      actions={
        <>
          <Button variant="quiet" onClick={close}>
            Close
          </Button>
          <Button
            variant="primary"
            disabled={!hasBodies || (available && defaultId === null)}
            loading={busy}
            loadingLabel="Opening"
            onClick={() => void open().then(close)}
          >
            {available ? "Open in Slicer" : "Download 3MF"}
          </Button>
        </>
      }
    >
      {available ? (
        <>
          <ul aria-label="Slicers">
            {slicers.map((slicer) => (
              <SlicerRow key={slicer.id} slicer={slicer} isDefault={slicer.id === defaultId} />
            ))}
          </ul>
          {loaded && slicers.length === 0 && <p className="ov-hint">No slicer found.</p>}
          <Button size="small" onClick={() => void add()}>
            Add slicer…
          </Button>
        </>
      ) : (
        <p className="ov-hint">Opening a slicer needs the desktop app.</p>
      )}
      {message?.tone === "warning" && <Callout tone="warning">{message.text}</Callout>}
      {message?.tone === "info" && <p className="ov-hint">{message.text}</p>}
    </ModalDialog>
  );
}

interface SlicerRowProps {
  /**
   * Taken from the element type of the bridge's list, so a change there reaches the row without a
   * second declaration.
   */
  readonly slicer: SlicerList["slicers"][number];
  /**
   * The dialog compares ids for this, so no row is the default while defaultId is null.
   */
  readonly isDefault: boolean;
}

function SlicerRow({ slicer: { id, name, path, source, available }, isDefault }: SlicerRowProps): ReactNode {
  // Any source other than "user" counts as detected, and such a row gets no Remove button.
  const origin = source === "user" ? "Added" : "Detected";
  // React would write a false data attribute as the text "false", which a selector for the bare
  // attribute still matches; undefined leaves it out.
  return (
    <li className={rightStackClasses.row} data-selected={isDefault || undefined}>
      <span className={rightStackClasses.rowLines}>
        {name}
        <Tooltip content={path} contents>
          <small className="ov-truncate ov-hint">{path}</small>
        </Tooltip>
      </span>
      <span className={rightStackClasses.rowDetail}>
        {available ? origin : <span data-state-tone="warning">Missing</span>}
      </span>
      <IconButton
        icon={Star}
        className="kor-default-slicer"
        label={`Make ${name} the default slicer`}
        tip={isDefault ? "Default slicer" : "Make default"}
        pressed={isDefault}
        onClick={() => void setDefault(id)}
      />
      {source === "user" && (
        <IconButton icon={Trash} label={`Remove ${name}`} tip="Remove" onClick={() => void remove(id)} />
      )}
    </li>
  );
}
