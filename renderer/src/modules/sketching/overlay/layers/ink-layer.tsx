/*
 * Draws the ink held in the surface's marks, and nothing while there is none. The recognised
 * shape, if any, is a preview with its label beside its end.
 */
import type { ReactNode } from "react";

import { useSelected } from "#store/use-selected.ts";

import type { SketchSurface } from "../sketch-surface.ts";

/** The stroke under the pen, and the shape that it would become. */
export function InkLayer({ surface }: { readonly surface: SketchSurface }): ReactNode {
  const ink = useSelected(surface.marks, (marks) => marks.ink);
  if (!ink) return null;
  // No view takes part here, so these paths and places must already be in screen coordinates.
  const { path, width, shape, switched } = ink;
  return (
    <>
      <path className="kor-sketch-ink" data-sketch-ink d={path} strokeWidth={width} />
      {shape && (
        <g data-sketch-ink-shape={shape.label}>
          <path className="kor-sketch-preview" data-state={switched ? "switched" : ""} d={shape.path} />
          <text className="kor-sketch-hint" x={shape.end[0] + 14} y={shape.end[1] - 14}>
            {shape.label}
          </text>
        </g>
      )}
    </>
  );
}
