import { useRef, type MouseEvent } from "react";

/** For what stands around buttons: the second half of a double click may hit what the first has put in their place. */
export function useFirstClicks(): (event: MouseEvent) => void {
  const clicked = useRef<Element | null>(null);
  return (event) => {
    const button = event.target instanceof Element ? event.target.closest("button") : null;
    if (event.detail > 1 && button !== clicked.current) event.stopPropagation();
    else clicked.current = button;
  };
}
