import type { ReactNode, SyntheticEvent } from "react";
import { createPortal } from "react-dom";

/** React hands events on to whatever rendered the popup, such as a row or the 3D view, whose business they are not. */
export const keepToItself = (event: SyntheticEvent): void => event.stopPropagation();

const OWN_EVENTS = {
  onPointerDown: keepToItself,
  onClick: keepToItself,
  onDoubleClick: keepToItself,
  onContextMenu: keepToItself,
};

/** Shows popups and dialogs at the end of the page, where no zone clips them or makes them inert. */
export const OverlayLayer = ({ children }: { readonly children: ReactNode }): ReactNode =>
  createPortal(
    <div data-overlay-layer="" {...OWN_EVENTS}>
      {children}
    </div>,
    document.body,
  );
