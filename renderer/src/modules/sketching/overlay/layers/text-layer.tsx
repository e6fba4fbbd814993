/*
 * Shows the text of the running text tool where it would land, before it is part of the sketch.
 * The font answers with an outline later, so the layout lives in state; from then on each render
 * places the outline at the anchor or the pointer, samples it and projects it to pixels. The gizmo
 * for moving and turning joins in once there is an anchor.
 */
import { useEffect, useMemo, useState, type ReactNode } from "react";

import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import { sampleCurve } from "#foundation/geometry/curves/curve-measures.ts";
import { mirroredOutline, parseOutlinePath, placeOutline } from "#foundation/model/sketch/outline-path.ts";
import type { TextLayout } from "#foundation/sketch-edit/text-layout.ts";

import { layoutSketchText } from "../../fonts/load-font.ts";
import type { TextTool } from "../../tools/text-tool.ts";
import { pathThrough, screenPaths } from "../screen-path.ts";
import { textRotateHandle, textToolAnchor } from "../text-preview.ts";

import type { LayerProps } from "./layer-props.ts";

interface TextLayerProps extends Omit<LayerProps, "stateOf"> {
  readonly tool: TextTool;
  readonly isMirrored: boolean;
  readonly pointer: Vec2 | null;
}

/** Null until the font is there; the tool tells of one that doesn't load when the text is placed. */
function useTextLayout({ font, text, align }: TextTool): TextLayout | null {
  const [layout, setLayout] = useState<TextLayout | null>(null);
  // A slow answer for an earlier text must not replace a newer one, so the cleanup makes the old
  // request deaf. Until the new layout arrives the last one stays on show, which keeps the preview
  // from blinking at every letter.
  useEffect(() => {
    let isCurrent = true;
    const show = (found: TextLayout | null): void => {
      if (isCurrent) setLayout(found);
    };
    layoutSketchText(font, text, align).then(show, () => show(null));
    return () => {
      isCurrent = false;
    };
  }, [font, text, align]);
  return layout;
}

/** The text that is being written, and once it has a place, the handles that move and turn it. */
export function TextLayer({ sketch, view, tool, isMirrored, pointer }: TextLayerProps): ReactNode {
  const layout = useTextLayout(tool);
  const outline = layout?.outline ?? "";
  // Parsing depends on the outline and the mirroring alone, so a moving pointer repeats just the
  // placing below.
  const loops = useMemo(() => parseOutlinePath(isMirrored ? mirroredOutline(outline) : outline), [outline, isMirrored]);
  const anchor = textToolAnchor(sketch, tool);
  const pos = anchor?.pos ?? pointer;
  if (!pos) return null;
  const contours = placeOutline(loops, pos, tool.height, tool.angle).map((segs) =>
    sampleCurve({ kind: "bezier", segs }),
  );
  // Either place is null when it lies behind the eye, and then the gizmo is left out. Without a
  // layout the width counts as 0.
  const [move, rotate] = [
    view.toScreen(pos),
    view.toScreen(textRotateHandle(pos, tool, layout?.width ?? 0, isMirrored)),
  ];
  return (
    <>
      <path className="kor-sketch-preview" data-state="text" d={screenPaths(view, contours, true)} />
      {anchor && move && rotate && (
        <g className="kor-sketch-gizmo" data-text-gizmo>
          <path className="kor-sketch-guide" d={pathThrough([move, rotate])} />
          <rect
            role="button"
            aria-label="Move text"
            data-text-gizmo-move
            x={move[0] - 6}
            y={move[1] - 6}
            width={12}
            height={12}
            rx={2}
          />
          <circle role="button" aria-label="Rotate text" data-text-gizmo-rotate cx={rotate[0]} cy={rotate[1]} r={6.5} />
        </g>
      )}
    </>
  );
}
