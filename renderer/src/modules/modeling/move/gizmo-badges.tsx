/*
 * Draws the copy and link buttons beside the pivot of a running move, with a short message after
 * the copy switch. Tool and handedness come from the stores and the place from projecting the
 * moved pivot onto the screen, so the buttons go where the move goes. Presses change the tool in
 * the store through changeTool; only the message is state of the component.
 */
import { useState, type ReactNode } from "react";

import { keepToItself } from "#interface/kit/layers/overlay-layer.tsx";
import { useTimer } from "#interface/kit/use-timer.ts";
import type { ViewportDomOverlay } from "#interface/ui-modules/page-overlays.ts";
import { documentStore } from "#store/document/document-store.ts";
import { preferencesStore } from "#store/preferences/preferences-store.ts";
import { useSelected } from "#store/use-selected.ts";

import { changeTool } from "../active-tools/change-tool.ts";

import { isMoveTool, movedPivot, withCopy, withLinked } from "./state.ts";

import "./gizmo-badges.css";

/**
 * Milliseconds that the message stays after the copy switch.
 */
const STATUS_MS = 1400;
/** From the pivot. */
const OFFSET_PX = { side: 18, below: 34 };

/**
 * Path data for the 16 by 16 viewBox that Badge draws in; another icon has to fit the same square.
 */
const COPY_ICON = "M6 6h7v7H6zM3 10V3h7";
const LINK_ICON = "M7 9.5a2.5 2.5 0 0 0 3.6 0l2-2A2.5 2.5 0 0 0 9 4M9 6.5a2.5 2.5 0 0 0-3.6 0l-2 2A2.5 2.5 0 0 0 7 12";
const BROKEN_LINK_ICON = "M10.6 9.5l2-2A2.5 2.5 0 0 0 9 4M5.4 6.5l-2 2A2.5 2.5 0 0 0 7 12M3 3l10 10";

interface BadgeProps {
  /**
   * The accessible name stays the same whatever the state, so that the button can be found by it;
   * the title and `pressed` tell the state.
   */
  readonly name: string;
  readonly title: string;
  readonly icon: string;
  readonly pressed: boolean;
  readonly disabled: boolean;
  readonly onPress: () => void;
}

const Badge = ({ name, title, icon, pressed, disabled, onPress }: BadgeProps): ReactNode => (
  <button type="button" aria-label={name} title={title} aria-pressed={pressed} disabled={disabled} onClick={onPress}>
    <svg viewBox="0 0 16 16" aria-hidden="true">
      <path d={icon} />
    </svg>
  </button>
);

/** Beside the pivot of a move: whether it makes copies, and whether those follow their originals. */
export const GizmoBadges: ViewportDomOverlay["component"] = ({ host }) => {
  const tool = useSelected(documentStore, ({ activeTool }) => activeTool);
  const isLeft = useSelected(preferencesStore, ({ handedness }) => handedness === "left");
  const [status, setStatus] = useState("");
  const timer = useTimer();

  // Null for a sketch or another tool, and also when the host can't place the pivot on the screen.
  const place = isMoveTool(tool) && !tool.sketch ? host.project(movedPivot(tool)) : null;
  // The hooks stand above this return because React needs the same hooks on each render. The
  // second isMoveTool test is there for the types, as `place` already implies it.
  if (!place || !isMoveTool(tool)) return null;
  // A missing `linked` counts as true, so a copy follows the history until its link is switched
  // off.
  const { copy, linked = true, unlinking = false } = tool;
  const switchCopy = (): void => {
    changeTool(isMoveTool, (current) => withCopy(current, !copy));
    // `copy` is still the value from before the switch, so true means that copying has just been
    // turned off.
    setStatus(copy ? "Copy off" : "Copy on");
    timer.start(() => setStatus(""), STATUS_MS);
    host.redraw();
  };
  // For a pivot at (400, 280) the anchor is at 382 across for the right hand and 418 for the left,
  // and 314 down for both.
  return (
    <div
      className="kor-gizmo-badges"
      data-hand={isLeft ? "left" : "right"}
      style={{ left: place[0] + (isLeft ? OFFSET_PX.side : -OFFSET_PX.side), top: place[1] + OFFSET_PX.below }}
      onPointerDown={keepToItself}
      onPointerMove={keepToItself}
      onPointerUp={keepToItself}
    >
      {status && <output>{status}</output>}
      {copy && (
        <Badge
          name="Link copy to history"
          title={linked ? "Linked copy: follows the history" : "Unlinked copy"}
          icon={linked ? LINK_ICON : BROKEN_LINK_ICON}
          pressed={linked}
          disabled={unlinking}
          onPress={() => changeTool(isMoveTool, (current) => withLinked(current, !linked))}
        />
      )}
      <Badge
        name="Copy"
        title={copy ? "Copy on" : "Copy off"}
        icon={COPY_ICON}
        pressed={copy}
        disabled={unlinking}
        onPress={switchCopy}
      />
    </div>
  );
};
