import type { RenderMode } from "#store/document/display-modes.ts";
import type { Rgb } from "#view/render/frame.ts";

import type { SceneColours, SceneSection } from "../scene-inputs.ts";

/** Without a section, or with one that shows the bodies: "all"; else only the cut, or faint lines behind it too. */
export type BodyParts = "all" | "cut" | "cutAndBackground";

export const bodyParts = ({ enabled, sectionOnly, background }: SceneSection): BodyParts => {
  if (!enabled || !sectionOnly) return "all";
  return background ? "cutAndBackground" : "cut";
};

/** How all bodies are drawn. */
export interface BodyLook {
  readonly mode: RenderMode;
  readonly colors: SceneColours;
  readonly edges: boolean;
  readonly hiddenEdges: boolean;
  readonly xrayOpacity: number;
  readonly parts: BodyParts;
  readonly forExport: boolean;
}

export const EDGE_WIDTH_PX = 1.25;

/** In the two modes that look through surfaces dark lines would get lost. */
export const edgeColour = ({ mode, colors }: Pick<BodyLook, "mode" | "colors">): Rgb =>
  mode === "wireframe" || mode === "xray" ? colors.wire : colors.bodyEdge;

export const bodyLook = (
  mode: RenderMode,
  colors: SceneColours,
  edges: boolean,
  hiddenEdges: boolean,
  xrayOpacity: number,
  parts: BodyParts,
  forExport: boolean,
): BodyLook => ({ mode, colors, edges, hiddenEdges, xrayOpacity, parts, forExport });
