import { useRef, type MouseEvent } from "react";

function consume(event: MouseEvent): void {
  event.preventDefault();
  event.stopPropagation();
}

/**
 * A card that opens at the first click may slide from under the pointer. The second one counts for it all the same, and
 * not for the field that has come there.
 */
export function useSteadyDoubleClick(onDoubleClick: (stepId: string) => void) {
  const clicked = useRef<HTMLElement | null>(null);
  const slidAway = ({ detail, target }: MouseEvent): boolean =>
    detail === 2 && clicked.current !== null && target instanceof Node && !clicked.current.contains(target);
  return {
    onMouseDownCapture(event: MouseEvent): void {
      if (slidAway(event)) consume(event);
    },
    onClickCapture(event: MouseEvent): void {
      if (event.detail === 1) {
        clicked.current = event.target instanceof Element ? event.target.closest("[data-row-key]") : null;
      } else if (slidAway(event)) {
        consume(event);
        onDoubleClick(clicked.current?.dataset["rowKey"] ?? "");
      }
    },
  };
}
