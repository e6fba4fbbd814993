/*
 * Puts the canvas on the page and hands the browser's input to a ViewSession, which the effect
 * creates on mounting and disposes of on unmounting. Pointer events come through React's handlers,
 * while the wheel and the keys have listeners of their own that live as long as the session. The
 * session is kept as state, so the layers over the canvas appear with a second render; until then
 * the pointer handlers do nothing.
 */
import { useEffect, useEffectEvent, useRef, useState, type PointerEvent, type ReactNode } from "react";

import { ignoreSecondHalves } from "./ignore-second-halves.ts";
import { listenToKeys } from "./listen-to-keys.ts";
import { samplePointer } from "./pointer-sample.ts";
import { ViewLayers } from "./view-layers.tsx";
import { ViewSession, type ViewMenuRequest } from "./view-session.ts";

import "./model-viewport.css";

interface ModelViewportProps {
  /** What the menu is about is selected already. */
  readonly onContextMenu?: (request: ViewMenuRequest) => void;
}

/** The model in 3D, to be turned, picked and dragged; it fills the element around it. */
export function ModelViewport({ onContextMenu }: ModelViewportProps): ReactNode {
  const host = useRef<HTMLDivElement>(null);
  const canvas = useRef<HTMLCanvasElement>(null);
  const [session, setSession] = useState<ViewSession | null>(null);
  // The session is made once, yet this calls the onContextMenu of the latest render.
  const openMenu = useEffectEvent((request: ViewMenuRequest) => onContextMenu?.(request));
  useEffect(() => {
    const element = host.current;
    if (!element || !canvas.current) return;
    const current = new ViewSession(element, canvas.current, openMenu);
    setSession(current);
    const turnWheel = (event: WheelEvent): void => {
      // Whatever scrolls over the view keeps the wheel, with the browser's default.
      if (scrolls(event.target, element)) return;
      event.preventDefault();
      current.input.turnWheel(event, [event.clientX, event.clientY], event.timeStamp);
    };
    // React listens passively, which would let the page scroll.
    element.addEventListener("wheel", turnWheel, { passive: false });
    const stopKeys = listenToKeys(current);
    const stopIgnoring = ignoreSecondHalves(element);
    // Input is cut off first, so no wheel or key event reaches a session that is disposed of.
    return () => {
      element.removeEventListener("wheel", turnWheel);
      stopKeys();
      stopIgnoring();
      current.dispose();
    };
  }, []);

  const press = (event: PointerEvent): void => {
    // Otherwise the page scrolls by itself.
    if (event.button === 1) event.preventDefault();
    // The longer side of the contact stands for its size.
    session?.input.press(samplePointer(event), Math.max(event.width, event.height));
    // Last, as it fails for a pointer that is gone already.
    event.currentTarget.setPointerCapture(event.pointerId);
  };
  return (
    <div
      ref={host}
      className="kor-view"
      onPointerDownCapture={(event) => event.pointerType === "pen" && session?.input.makeWayForPen(event.timeStamp)}
      onPointerDown={press}
      onPointerMove={(event) => session?.input.move(samplePointer(event))}
      onPointerUp={(event) => session?.input.release(samplePointer(event))}
      onPointerCancel={(event) => session?.input.cancel(samplePointer(event))}
      onPointerLeave={() => {
        // Ends what was pointed at as well, since the pointer may have gone on to a control over
        // the canvas.
        session?.clicks.endHover();
        session?.input.leave();
      }}
      onContextMenu={(event) => event.preventDefault()}
    >
      {/* oxlint-disable-next-line jsx-a11y/no-interactive-element-to-noninteractive-role -- it takes the keys itself */}
      <canvas ref={canvas} role="application" aria-label="3D modeling viewport" />
      {session && <ViewLayers session={session} />}
    </div>
  );
}

/**
 * These keep the wheel even when they have nothing to scroll.
 */
const OWN_WHEEL = "input, textarea, select, [role=menu], [role=listbox], [role=dialog], dialog";

/** The wheel belongs to something over the view. */
function scrolls(target: EventTarget | null, host: Element): boolean {
  // Climbs from the target to the host, which isn't looked at itself. A target that is no element
  // ends the loop at once.
  for (let element = target instanceof Element ? target : null; element && element !== host;) {
    // Both heights are rounded to whole pixels, so a difference of one may be no overflow: 101
    // over 100 doesn't count, 102 does.
    const canScroll = element.scrollHeight > element.clientHeight + 1;
    if (element.matches(OWN_WHEEL)) return true;
    if (canScroll && /auto|scroll/u.test(getComputedStyle(element).overflowY)) return true;
    element = element.parentElement;
  }
  return false;
}
