/*
 * Shows the product name, the licence notes for the bundled kernel and solver, and where the
 * licence texts are. Its visibility lives in uiStore: the Help menu sets aboutOpen, and closing
 * the dialog clears it. In a browser host it also links to the notices, using paths relative to
 * the page.
 */
import type { ReactNode } from "react";

import { getHost } from "#interface/host/get-host.ts";
import { ModalDialog } from "#interface/kit/layers/modal-dialog.tsx";
import { useSelected } from "#store/use-selected.ts";

import { BrandMark } from "../brand-mark.tsx";
import { PreviewBadge } from "../preview-badge.tsx";
import { uiStore } from "../ui-store.ts";

/**
 * Mounted permanently by its parent or not, it draws nothing until aboutOpen is true, so opening
 * it takes no more than a store change.
 */
export function AboutDialog(): ReactNode {
  // The selector picks out one flag, which is the sole part of uiStore that the dialog's output
  // depends on.
  const isOpen = useSelected(uiStore, (state) => state.aboutOpen);
  // The dialog is unmounted when closed rather than hidden, which is why ModalDialog gets a
  // constant open.
  if (!isOpen) return null;
  return (
    <ModalDialog open title="About Orvane:CAD Korvath" onClose={() => uiStore.getState().setAboutOpen(false)}>
      <p className="kor-about-product">
        <BrandMark size={32} />
        Orvane:CAD Korvath: CAD for 3D printing.
        <PreviewBadge />
      </p>
      <p>
        The modelling kernel is Open CASCADE Technology (LGPL 2.1 with the Open CASCADE exception), as built for the
        page by replicad-opencascadejs and opencascade.js. It is loaded at run time as separate modules, which you may
        replace.
      </p>
      <p>
        PlaneGCS (LGPL 2.0 or later) gives the sketch constraint solver its second opinion. It too is loaded at run time
        as a separate, replaceable module.
      </p>
      <p>
        Licence texts, source locations and replacement instructions ship with the application, in NOTICES.txt of its
        “licenses” folder.
      </p>
      {getHost().kind === "browser" && (
        <p>
          <a href="licenses/NOTICES.txt" target="_blank" rel="noreferrer">
            Licence notices
          </a>
          {" · "}
          <a href="licenses/SOURCE-OFFER.txt" target="_blank" rel="noreferrer">
            LGPL source offer
          </a>
        </p>
      )}
    </ModalDialog>
  );
}
