/** How near to the window's border the pointer has to be to change its size. */
const BORDER_PX = 4;
const BUTTON_LEFT = 0;

interface SmallestSize {
  readonly minWidth: number;
  readonly minHeight: number;
}

/**
 * Moves the window by what the page marks with the style "app-region: drag", and resizes it by its borders: without
 * the system's frame nothing else does.
 */
export function dragWindow(smallest: SmallestSize, isMaximized: () => boolean): void {
  addEventListener(
    "pointerdown",
    (event) => {
      if (event.button !== BUTTON_LEFT || isMaximized()) return;
      const border = borderAt(event);
      if (border === "" && !isDragRegion(event.target)) return;
      followPointer(event, border, smallest);
      if (border !== "") event.stopPropagation();
    },
    { capture: true },
  );
}

/** The window's sides near the pointer, as letters of a resize cursor. */
function borderAt({ clientX, clientY }: PointerEvent): string {
  const vertical = clientY < BORDER_PX ? "n" : clientY >= innerHeight - BORDER_PX ? "s" : "";
  const horizontal = clientX < BORDER_PX ? "w" : clientX >= innerWidth - BORDER_PX ? "e" : "";
  return vertical + horizontal;
}

function isDragRegion(target: EventTarget | null): boolean {
  // The value isn't inherited, but it holds for what lies inside.
  for (let element = target instanceof Element ? target : null; element; element = element.parentElement) {
    const region = getComputedStyle(element).getPropertyValue("app-region");
    if (region === "drag" || region === "no-drag") return region === "drag";
  }
  return false;
}

function followPointer(start: PointerEvent, border: string, { minWidth, minHeight }: SmallestSize): void {
  const page = document.documentElement;
  const [left, top, width, height] = [screenX, screenY, outerWidth, outerHeight];
  const move = (event: PointerEvent): void => {
    const x = event.screenX - start.screenX;
    const y = event.screenY - start.screenY;
    if (border === "") {
      moveTo(left + x, top + y);
      return;
    }
    const newWidth = Math.max(minWidth, width + (border.includes("e") ? x : border.includes("w") ? -x : 0));
    const newHeight = Math.max(minHeight, height + (border.includes("s") ? y : border.includes("n") ? -y : 0));
    resizeTo(newWidth, newHeight);
    if (border.includes("w") || border.includes("n")) {
      moveTo(
        border.includes("w") ? left + width - newWidth : left,
        border.includes("n") ? top + height - newHeight : top,
      );
    }
  };
  page.setPointerCapture(start.pointerId);
  page.addEventListener("pointermove", move);
  page.addEventListener("lostpointercapture", () => page.removeEventListener("pointermove", move), { once: true });
}
