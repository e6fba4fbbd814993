/*
 * Renders the open session as layers over the 3D view and connects its input. One SketchInput per
 * surface gets the pointer events of the root element, while effects register the same surface for
 * keys and for the taps and boxes of the viewport. These effects run even without a session, when
 * nothing is drawn, because they depend only on the surface. The drawing gets both the current
 * view and a resting one that lags behind it.
 */
import { memo, useEffect, useMemo, type ReactNode } from "react";

import { releaseClickedControl } from "#interface/kit/key-for-control.ts";
import { documentStore } from "#store/document/document-store.ts";
import { useSelected } from "#store/use-selected.ts";

import { sketchSessionStore } from "../session/store.ts";
import { toolHasPendingInput } from "../tools/sketch-tools.ts";

import { picksBodies } from "./input/body-picks.ts";
import { pointerHandlers } from "./input/pointer-handlers.ts";
import { SketchInput } from "./input/sketch-input.ts";
import { listenToSketchKeys } from "./input/sketch-keys.ts";
import { BoxLayer } from "./layers/box-layer.tsx";
import { ToolLayer } from "./layers/tool-layer.tsx";
import type { PlaneView } from "./plane-view.ts";
import { SketchDrawing } from "./sketch-drawing.tsx";
import type { SketchSurface } from "./sketch-surface.ts";
import { takeViewportInput } from "./sketch-viewport-mode.ts";
import { useRestingView } from "./use-resting-view.ts";

import "./sketch-overlay.css";

interface SketchOverlayProps {
  readonly view: PlaneView;
  readonly surface: SketchSurface;
}

/** Draws the open sketch over the 3D view, and takes the pointers and keys that are meant for it. */
export const SketchOverlay = memo(function SketchOverlay({ view, surface }: SketchOverlayProps): ReactNode {
  const session = useSelected(sketchSessionStore, (state) => state.session);
  const hasBodies = useSelected(documentStore, ({ evaluation }) => evaluation.bodies.length > 0);
  const restingView = useRestingView(view);
  // Kept across renders, since it tracks fingers between events. A new surface object brings a new
  // input, which starts without them.
  const input = useMemo(() => new SketchInput(surface), [surface]);
  useEffect(() => listenToSketchKeys(surface), [surface]);
  useEffect(releaseClickedControl, []);
  useEffect(() => takeViewportInput(surface), [surface]);
  useEffect(() => {
    const listening = new AbortController();
    // A finger can lift outside the overlay, so the window listens. Capturing lets it hear the
    // event before an element further down can stop it.
    for (const type of ["pointerup", "pointercancel"] as const) {
      const options = { capture: true, signal: listening.signal };
      window.addEventListener(type, ({ pointerId }) => input.forgetFinger(pointerId), options);
    }
    // One abort removes both listeners through their shared signal.
    return () => listening.abort();
  }, [input]);
  // Worked out before the early return because the effect below must run on each render. A closed
  // session counts as false, so leaving the sketch ends the hover too.
  const hoversBodies = session !== null && picksBodies(session);
  useEffect(() => {
    if (!hoversBodies) surface.host.endHover();
  }, [hoversBodies, surface]);
  if (!session) return null;

  const { tool } = session;
  return (
    <div
      className="kor-sketch"
      data-sketch-overlay={view === restingView ? "resting" : "moving"}
      data-plane-to-view={view.rows.join(";")}
      data-over-bodies={hasBodies || undefined}
      data-picks-bodies={hoversBodies || undefined}
      data-tool={tool.kind}
      data-pending={toolHasPendingInput(tool) || undefined}
      aria-busy={session.solving}
      {...pointerHandlers(input)}
    >
      <SketchDrawing session={session} view={view} restingView={restingView} surface={surface} />
      {tool.kind !== "select" && <ToolLayer key={tool.kind} session={session} view={view} surface={surface} />}
      <BoxLayer surface={surface} />
    </div>
  );
});
