/*
 * Draws a title bar with the window's buttons when the host offers a window bridge, and nothing
 * otherwise. Presses go out through the bridge, while the maximized state comes back through it
 * and picks the name and icon of the middle button. As long as the bar is mounted, it also marks
 * the root element, so that styles can make room for it.
 */
import { useEffect, useLayoutEffect, useState, type MouseEvent, type ReactNode } from "react";

import type { WindowBridge } from "#interface/host/desktop-bridge.ts";

import { BrandMark } from "./brand-mark.tsx";

import "./title-bar.css";

const HEIGHT_PX = 34;

/** The window's frame, where the system draws none. */
export function TitleBar(): ReactNode {
  const frame = window.korvath?.window;
  // The hooks sit in a component of their own, so no space is reserved and nothing is subscribed
  // to without a frame.
  return frame ? <WindowFrame frame={frame} /> : null;
}

function WindowFrame({ frame }: { readonly frame: WindowBridge }): ReactNode {
  useReservedSpace();
  const isMaximized = useMaximized(frame);
  const toggleSize = (): void => void frame.maximizeToggle();
  const toggleSizeByBar = ({ target }: MouseEvent): void => {
    // Double clicks on the buttons bubble up to the header too. The target may be the svg or path
    // inside a button, hence the test for Element and the search upwards with closest.
    if (target instanceof Element && !target.closest("button")) toggleSize();
  };
  return (
    <header className="kor-title-bar" onDoubleClick={toggleSizeByBar}>
      <BrandMark size={15} />
      <span className="kor-title-bar-name">Orvane:CAD Korvath</span>
      <FrameButton name="Minimize" icon="M2 6h8" onPress={() => void frame.minimize()} />
      <FrameButton
        name={isMaximized ? "Restore" : "Maximize"}
        icon={isMaximized ? "M4.500 4.500v-2h5v5h-2M2.500 4.500h5v5h-5z" : "M2.500 2.500h7v7h-7z"}
        onPress={toggleSize}
      />
      <FrameButton name="Close" icon="m2.500 2.500 7 7m0-7-7 7" onPress={() => void frame.close()} />
    </header>
  );
}

interface FrameButtonProps {
  readonly name: string;
  /** An outline on a square of 12 by 12. */
  readonly icon: string;
  readonly onPress: () => void;
}

const FrameButton = ({ name, icon, onPress }: FrameButtonProps): ReactNode => (
  <button type="button" title={name} aria-label={name} data-frame-button={name} onClick={onPress}>
    <svg width="12" height="12" fill="none" stroke="currentColor" aria-hidden>
      <path d={icon} />
    </svg>
  </button>
);

/** While the bar is there, the rest of the page begins below it and does without the program's name. */
function useReservedSpace(): void {
  // A layout effect runs before the browser paints, so the page isn't first shown without the
  // reserved space.
  useLayoutEffect(() => {
    const page = document.documentElement;
    page.style.setProperty("--kor-titlebar-h", `${HEIGHT_PX}px`);
    page.setAttribute("data-kor-titlebar", "");
    return () => {
      page.style.removeProperty("--kor-titlebar-h");
      page.removeAttribute("data-kor-titlebar");
    };
  }, []);
}

function useMaximized(frame: WindowBridge): boolean {
  const [isMaximized, setIsMaximized] = useState(false);
  useEffect(() => {
    let isCurrent = true;
    // Subscribing before asking for the present state means that a change in between isn't missed.
    const stop = frame.onMaximizedChange(setIsMaximized);
    // The answer may come after unmounting or after a change of frame; isCurrent then drops it.
    void frame.isMaximized().then((maximized) => isCurrent && setIsMaximized(maximized));
    return () => {
      isCurrent = false;
      stop();
    };
  }, [frame]);
  return isMaximized;
}
