import type { RenderBackground } from "#foundation/viewing/raster/colours.ts";
import type { RenderMode } from "#foundation/viewing/raster/software-render-input.ts";
import type { ApiParams } from "#interface/agent-api/session/handler-context.ts";

/** The parameters `displayMode` and `background`. */
export const pictureStyle = ({
  displayMode,
  background,
}: ApiParams): { readonly mode: RenderMode; readonly background: RenderBackground } => ({
  mode: displayMode === "shaded" || displayMode === "wireframe" || displayMode === "xray" ? displayMode : "shadedEdges",
  background: background === "dark" || background === "transparent" ? background : "light",
});
