import { useRef, useState } from "react";

/** The state of a popover, as properties for it and for the button that opens and closes it. */
export function usePopover() {
  const ref = useRef<HTMLButtonElement>(null);
  const [isOpen, setOpen] = useState(false);
  return {
    isOpen,
    trigger: { ref, "aria-haspopup": "dialog", "aria-expanded": isOpen, onClick: () => setOpen(!isOpen) },
    popover: { triggerRef: ref, align: "end", onClose: () => setOpen(false) },
  } as const;
}
