/*
 * Gathers the snap menu, the display menu and the modes in one sheet that opens upwards from a
 * single button. Each of the two menus has its own popover within the sheet. The modes are drawn
 * only if hasModes finds some for the given state.
 */
import SlidersHorizontal from "lucide-react/icons/sliders-horizontal";
import type { ReactNode } from "react";

import { ChromeButton, ChromeGroup } from "#interface/kit/buttons/chrome-button.tsx";
import { Popover } from "#interface/kit/layers/popover.tsx";
import type { UiState } from "#store/commands/ui-state.ts";

import { hasModes, ModesCluster } from "../bottom/modes-cluster.tsx";

import { DisplayMenu } from "./display-menu.tsx";
import { SnapMenu } from "./snap-menu.tsx";
import { usePopover } from "./use-popover.ts";

import "./view-controls.css";

/** A phone has room for one button: the view controls and the modes are in its sheet. */
export function PhoneViewOptions({ ui }: { readonly ui: UiState }): ReactNode {
  const { isOpen, trigger, popover } = usePopover();
  // The wrapper around the modes catches clicks as they bubble up: one on a button, or on an icon
  // inside it, closes the sheet, and one on the space between does not. The row with the two menus
  // is outside that wrapper, so its clicks do not close the sheet this way.
  return (
    <ChromeGroup data-chrome="view-options" data-tooltip-side="top">
      <ChromeButton
        {...trigger}
        icon={<SlidersHorizontal size={18} />}
        label="View options"
        tip="Snap, grid, display, section, measure, print"
        layout="icon"
        current={isOpen}
      />
      {isOpen && (
        <Popover {...popover} ariaLabel="View options" side="top" className="kor-view-sheet">
          <div className="kor-view-sheet-row">
            <SnapMenu labels gridInLabel />
            <DisplayMenu />
          </div>
          {hasModes(ui) && (
            <div
              className="kor-view-sheet-modes"
              role="presentation"
              onClick={({ target }) => target instanceof Element && target.closest("button") && popover.onClose()}
            >
              <ModesCluster ui={ui} layout="stack" />
            </div>
          )}
        </Popover>
      )}
    </ChromeGroup>
  );
}
