import type { ViewState } from "./view-state.ts";

/** As people choose from them; the command of each is `display.{id}`. */
export const DISPLAY_MODES = [
  { id: "shadedEdges", label: "Shaded with edges", hint: "Default" },
  { id: "shaded", label: "Shaded", hint: undefined },
  { id: "wireframe", label: "Wireframe", hint: "Edges and outlines only" },
  { id: "xray", label: "X-Ray", hint: "Transparent faces" },
  { id: "visualized", label: "Visualized", hint: "Materials (library of 100+)" },
  { id: "zebra", label: "Zebra stripes", hint: "Surface continuity" },
  { id: "curvature", label: "Curvature map", hint: "Estimated from the mesh" },
] as const;

export const displayModeId = ({ displayMode, edgesVisible }: Pick<ViewState, "displayMode" | "edgesVisible">): string =>
  displayMode === "shaded" && edgesVisible ? "shadedEdges" : displayMode;
