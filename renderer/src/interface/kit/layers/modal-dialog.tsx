/*
 * Shows a titled dialog in an overlay layer, with a Close button and an optional footer. Its hooks
 * live in a component that is mounted only while open is true, so opening registers the Escape
 * handler, notes where the focus was and moves it inside, and unmounting undoes that. Closing is a
 * request: the dialog calls onClose, and stays until its owner sets open to false.
 */
import X from "lucide-react/icons/x";
import { useId, useLayoutEffect, useRef, type ReactNode, type RefObject } from "react";

import { Button } from "../buttons/button.tsx";
import { classNames } from "../class-names.ts";
import { tabStopsIn, trapTab, useFocusReturn } from "../focus.ts";
import { CloseMenuContext } from "../menus/menu-context.ts";

import { useEscapeHandler } from "./escape-chain.ts";
import { OverlayLayer } from "./overlay-layer.tsx";

import "./modal-dialog.css";

interface ModalDialogProps {
  readonly open: boolean;
  readonly onClose: () => void;
  readonly title: string;
  readonly children: ReactNode;
  /** The buttons of the footer, the primary one last. */
  readonly actions?: ReactNode;
  readonly initialFocusRef?: RefObject<HTMLElement | null>;
  readonly closeOnBackdrop?: boolean;
  /** 720 px instead of 480. */
  readonly wide?: boolean;
  readonly className?: string;
}

/** Keys pressed in it reach no command. It is no native modal, which would make title bar and keypad inert. */
export const ModalDialog = (props: ModalDialogProps): ReactNode => props.open && <OpenDialog {...props} />;

function OpenDialog(props: ModalDialogProps): ReactNode {
  const { onClose, title, children, actions, initialFocusRef, closeOnBackdrop = false, wide, className } = props;
  const dialog = useRef<HTMLDivElement>(null);
  const footer = useRef<HTMLDivElement>(null);
  const titleId = useId();
  // The menu layer is asked before this one, so a popup opened from the dialog closes first.
  useEscapeHandler("modal", () => onClose());
  // Has to stand above the effect that moves the focus: if the element focused before is gone,
  // this hook notes the one focused at that moment, which must not be in the dialog yet.
  useFocusReturn(dialog);
  useLayoutEffect(() => {
    // With Cancel and Delete in the footer, Cancel gets the focus. Without a control there, the
    // first one in the dialog does, which is the Close button of the header.
    (initialFocusRef?.current ?? tabStopsIn(footer.current)[0] ?? tabStopsIn(dialog.current)[0])?.focus();
  }, [initialFocusRef]);
  return (
    <OverlayLayer>
      <div
        className="ov-dialog-layer"
        role="none"
        onMouseDown={(event) => {
          // Presses inside the dialog bubble up to here as well.
          if (event.target !== event.currentTarget) return;
          // The focus stays in the dialog, so that keys don't reach what lies behind it.
          event.preventDefault();
          if (closeOnBackdrop) onClose();
        }}
      >
        {/* oxlint-disable-next-line jsx-a11y/no-noninteractive-element-interactions -- keeps Tab inside */}
        <div
          ref={dialog}
          className={classNames("ov-surface ov-dialog", className)}
          role="dialog"
          aria-modal
          aria-labelledby={titleId}
          tabIndex={-1}
          data-wide={wide || undefined}
          onKeyDown={(event) => {
            // Escape still works, because its routing listens on the window in the capture phase,
            // before the key gets here.
            event.stopPropagation();
            trapTab(event);
          }}
        >
          <div className="ov-dialog-header">
            <h2 id={titleId}>{title}</h2>
            <Button
              variant="quiet"
              className="ov-icon-button"
              aria-label="Close dialog"
              icon={<X size={18} />}
              onClick={() => onClose()}
            />
          </div>
          <div className="ov-dialog-body">
            <CloseMenuContext value={null}>{children}</CloseMenuContext>
          </div>
          {Boolean(actions) && (
            <div ref={footer} className="ov-dialog-footer">
              {actions}
            </div>
          )}
        </div>
      </div>
    </OverlayLayer>
  );
}
