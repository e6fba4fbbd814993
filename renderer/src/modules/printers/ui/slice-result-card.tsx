/*
 * Shows the last slice in a docked panel, with buttons to slice again, change the presets or go on
 * to Bambu Connect. The store opens it after each successful slice. Closing only hides it: the
 * result stays in the store for the dialogs.
 */
import X from "lucide-react/icons/x";
import type { ReactNode } from "react";

import { Button } from "#interface/kit/buttons/button.tsx";
import { IconButton } from "#interface/kit/buttons/icon-button.tsx";
import { DockPanel } from "#interface/kit/panels/dock-panel.tsx";
import { rightStackClasses } from "#interface/kit/panels/panel-classes.ts";
import { useSelected } from "#store/use-selected.ts";

import { sliceStore } from "../slice-store.ts";

import { SliceSummaryCard } from "./slice-summary-card.tsx";

export function SliceResultCard(): ReactNode {
  // Slicing again uses the current choice, which may differ from that of the result shown. The
  // former result stays until the new one succeeds, and a failure comes as a notice while the
  // dialog is closed.
  const { cardOpen, last, slicing, closeCard, slice, setDialogOpen, setBambuOpen } = useSelected(
    sliceStore,
    (all) => all,
  );
  // A change of project clears both, so the panel goes too.
  if (!cardOpen || !last) return null;
  return (
    <DockPanel
      panelId="printers.sliceCard"
      title="OrcaSlicer"
      aria-label="OrcaSlicer slice"
      actions={<IconButton icon={X} label="Close the slice result" tip="Close" onClick={closeCard} />}
    >
      <div className={rightStackClasses.body}>
        <div className={rightStackClasses.stack}>
          <SliceSummaryCard last={last} />
        </div>
      </div>
      <div className={rightStackClasses.bar} data-tight>
        <Button size="small" loading={slicing} loadingLabel="Slicing" onClick={() => void slice()}>
          Slice again
        </Button>
        <Button size="small" onClick={() => setDialogOpen(true)}>
          Presets…
        </Button>
        <Button size="small" variant="primary" onClick={() => setBambuOpen(true)}>
          Send to Bambu Connect…
        </Button>
      </div>
    </DockPanel>
  );
}
