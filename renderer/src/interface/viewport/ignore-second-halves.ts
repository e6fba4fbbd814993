import { DoubleClicks } from "#view/input/double-click.ts";

/**
 * A click may take away the button that it was made on, as that of a card that closes: the second half of a double
 * click is then no press on the view behind. Answers the function that ends this.
 */
export function ignoreSecondHalves(view: Element): () => void {
  const doubleClicks = new DoubleClicks();
  let wasOutside = false;
  const takePress = (event: PointerEvent): void => {
    const { target, clientX, clientY, timeStamp, pointerType } = event;
    const isOutside = !(target instanceof Node && view.contains(target));
    const type = pointerType === "touch" ? "touch" : "mouse";
    const isSecond = doubleClicks.click([clientX, clientY], timeStamp, type);
    if (isSecond && wasOutside && !isOutside) event.stopPropagation();
    wasOutside = isOutside;
  };
  window.addEventListener("pointerdown", takePress, { capture: true });
  return () => window.removeEventListener("pointerdown", takePress, { capture: true });
}
