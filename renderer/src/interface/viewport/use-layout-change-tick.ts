/*
 * Watches the page for changes that may move panels, and renders the calling component again when
 * the rounded boxes of those panels differ.
 */
import { useEffect, useState } from "react";

import { panelObstacleBoxes } from "./labels/panel-obstacles.ts";

const WATCHED: MutationObserverInit = {
  subtree: true,
  childList: true,
  attributeFilter: ["class", "style", "hidden", "aria-expanded", "data-chrome"],
};

/**
 * Rounding keeps shifts below a pixel from counting as a move in most cases.
 */
const chromeSignature = (view: Element): string =>
  panelObstacleBoxes(view)
    .map((box) => Object.values(box).map(Math.round).join())
    .join(";");

/** Renders again when what lies over the view has moved: no new picture is drawn for that. */
export function useLayoutChangeTick(view: Element, active: boolean): void {
  // Only the setter is needed: React skips the render when the new signature equals the old one.
  const [, setSignature] = useState("");
  useEffect(() => {
    if (!active) return;
    let frame = 0;
    const check = (): void => {
      frame = 0;
      setSignature(chromeSignature(view));
    };
    // However many changes come in, one check waits per frame.
    const schedule = (): void => void (frame ||= requestAnimationFrame(check));
    const observer = new MutationObserver(schedule);
    observer.observe(document.body, WATCHED);
    const listening = new AbortController();
    // The controller serves as the options object, of which its `signal` is read.
    for (const type of ["resize", "transitionend"]) window.addEventListener(type, schedule, listening);
    schedule();
    return () => {
      observer.disconnect();
      listening.abort();
      cancelAnimationFrame(frame);
    };
  }, [view, active]);
}
