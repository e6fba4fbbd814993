/*
 * Renders what a running tool shows at the pointer: its preview, the text being written, the snap
 * mark and the chips with values. It subscribes to the pointer itself, asks once per render for
 * the aim, and hands the snap and the preview from that one answer to the layers, so they agree
 * with each other.
 */
import type { ReactNode } from "react";

import { isSeenMirrored } from "#foundation/model/references/viewing-side.ts";
import { useSelected } from "#store/use-selected.ts";

import type { SketchSession } from "../../session/sketch-session.ts";
import { sketchPreferencesStore } from "../../sketch-preferences-store.ts";
import type { SketchToolName } from "../../tools/sketch-tools.ts";
import type { PlaneView } from "../plane-view.ts";
import { drawnSketch, type SketchSurface } from "../sketch-surface.ts";
import { toolAim } from "../tool-aim.ts";
import { ValueChips } from "../value-chips.tsx";

import { PreviewLayer } from "./preview-layer.tsx";
import { SnapLayer } from "./snap-layer.tsx";
import { TextLayer } from "./text-layer.tsx";

/** These take what lies under the pointer itself, so a snap mark would mislead. */
const PICKING_TOOLS: ReadonlySet<SketchToolName> = new Set(["trim", "mirror", "project", "dimension"]);

interface ToolLayerProps {
  readonly session: SketchSession;
  readonly view: PlaneView;
  readonly surface: SketchSurface;
}

/** All that follows the pointer while a tool runs; nothing else is rendered when it moves. */
export function ToolLayer({ session, view, surface }: ToolLayerProps): ReactNode {
  const pointer = useSelected(surface.marks, (marks) => marks.pointer);
  // The value is dropped on purpose: the subscription is there to render the layer again when the
  // preference changes, even while the pointer rests.
  useSelected(sketchPreferencesStore, ({ circleDimension }) => circleDimension);
  const { tool } = session;
  const sketch = drawnSketch(session);
  const { snap, preview } = toolAim(session, view, pointer);
  // A text that has its anchor, or that is an existing one being edited, no longer follows the
  // pointer, so a snap mark would point at nothing that a click decides.
  const isPlaced = tool.kind === "text" && (tool.anchor ?? tool.editing) !== null;
  return (
    <>
      <svg>
        <PreviewLayer preview={preview} sketch={sketch} view={view} />
        {tool.kind === "text" && (
          <TextLayer
            tool={tool}
            isMirrored={isSeenMirrored(session)}
            pointer={snap?.pos ?? null}
            sketch={sketch}
            view={view}
          />
        )}
        {snap && !isPlaced && !PICKING_TOOLS.has(tool.kind) && <SnapLayer snap={snap} view={view} />}
      </svg>
      <ValueChips chips={preview.chips} pointer={pointer && view.toScreen(pointer)} view={view} surface={surface} />
    </>
  );
}
