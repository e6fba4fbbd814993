import type { SmallestSize } from "./smallest-size.ts";

/** How near to the window's border the pointer has to be to change its size. */
const BORDER_PX = 4;
/** A press that moves less is a click, and two of them are a double click. */
const DRAG_START_PX = 4;
const BUTTON_LEFT = 0;

interface WindowState {
  readonly isMaximized: () => boolean;
  readonly restore: () => Promise<void>;
}

/**
 * Moves the window by what the page marks with the style "app-region: drag", and resizes it by its borders: without
 * the system's frame nothing else does.
 */
export function dragWindow(smallest: SmallestSize, state: WindowState): void {
  const borderUnder = (event: PointerEvent): string => (state.isMaximized() ? "" : borderAt(event));
  showResizeCursors(borderUnder);
  addEventListener(
    "pointerdown",
    (event) => {
      if (event.button !== BUTTON_LEFT) return;
      const border = borderUnder(event);
      if (border !== "") {
        event.stopPropagation();
        followPointer(event, resizing(event, border, smallest));
      } else if (isDragRegion(event.target)) {
        followPointer(event, state.isMaximized() ? draggingOff(event, state) : moving(event));
      }
    },
    { capture: true },
  );
}

function showResizeCursors(borderUnder: (event: PointerEvent) => string): void {
  const sheet = new CSSStyleSheet();
  document.adoptedStyleSheets.push(sheet);
  let shown = "";
  addEventListener(
    "pointermove",
    (event) => {
      const border = event.buttons === 0 ? borderUnder(event) : shown;
      if (border === shown) return;
      shown = border;
      sheet.replaceSync(border === "" ? "" : `* { cursor: ${border}-resize !important; }`);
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

type Follower = (event: PointerEvent) => void;

function followPointer(start: PointerEvent, follow: Follower): void {
  const page = document.documentElement;
  const pressed = new AbortController();
  const options = { capture: true, signal: pressed.signal };
  const move = (event: PointerEvent): void => {
    if (event.pointerId !== start.pointerId) return;
    if (event.buttons === 0) return pressed.abort();
    if (!page.hasPointerCapture(start.pointerId)) {
      if (Math.hypot(event.screenX - start.screenX, event.screenY - start.screenY) < DRAG_START_PX) return;
      page.setPointerCapture(start.pointerId);
    }
    follow(event);
  };
  addEventListener("pointermove", move, options);
  for (const end of ["pointerup", "pointercancel"]) addEventListener(end, () => pressed.abort(), options);
}

function moving(start: PointerEvent): Follower {
  const [x, y] = [start.screenX - screenX, start.screenY - screenY];
  return (event) => moveTo(event.screenX - x, event.screenY - y);
}

/** The window gets its former size, and hangs on the pointer by the same part of its bar. */
function draggingOff(start: PointerEvent, { restore }: WindowState): Follower {
  const part = start.clientX / innerWidth;
  let last: PointerEvent | null = null;
  let isRestored = false;
  const place = (): void => {
    if (last && isRestored) moveTo(last.screenX - part * innerWidth, last.screenY - start.clientY);
  };
  return (event) => {
    if (!last) {
      const onRestored = (): void => {
        isRestored = true;
        place();
      };
      addEventListener("resize", onRestored, { once: true });
      void restore();
    }
    last = event;
    place();
  };
}

function resizing(start: PointerEvent, border: string, { minWidth, minHeight }: SmallestSize): Follower {
  const [left, top, width, height] = [screenX, screenY, outerWidth, outerHeight];
  return (event) => {
    const x = event.screenX - start.screenX;
    const y = event.screenY - start.screenY;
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
}
