/** How surfaces are drawn. */
const RENDER_MODES = ["shaded", "wireframe", "xray", "visualized", "zebra", "curvature"] as const;
/**
 * Derived from the tuple, so a mode added to the list widens this type and the check below
 * together.
 */
export type RenderMode = (typeof RENDER_MODES)[number];

/**
 * Compares strictly and converts nothing: undefined, an object or "Shaded" with a capital all give
 * false.
 */
export const isDisplayMode = (value: unknown): value is RenderMode => RENDER_MODES.some((mode) => mode === value);

interface DisplayMode {
  readonly id: string;
  readonly label: string;
  /**
   * Not unique in the list: "shaded" occurs twice, and there `edges` tells the two entries apart.
   */
  readonly mode: RenderMode;
  /** Choosing it switches the edges on or off; without it, they stay as they are. */
  readonly edges?: boolean;
  readonly shortcut: string;
  readonly hint?: string;
}

/** As people choose from them; the command of each is `display.{id}`. */
export const DISPLAY_MODES: readonly DisplayMode[] = [
  { id: "shadedEdges", label: "Shaded with edges", mode: "shaded", edges: true, shortcut: "Alt+1", hint: "Default" },
  { id: "shaded", label: "Shaded", mode: "shaded", edges: false, shortcut: "Alt+2" },
  { id: "wireframe", label: "Wireframe", mode: "wireframe", shortcut: "Alt+3", hint: "Edges and outlines only" },
  { id: "xray", label: "X-Ray", mode: "xray", shortcut: "Alt+4", hint: "Transparent faces" },
  { id: "visualized", label: "Visualized", mode: "visualized", shortcut: "Alt+5", hint: "Materials (library of 100+)" },
  { id: "zebra", label: "Zebra stripes", mode: "zebra", shortcut: "Alt+6", hint: "Surface continuity" },
  { id: "curvature", label: "Curvature map", mode: "curvature", shortcut: "Alt+7", hint: "Estimated from the mesh" },
];

interface ShownMode {
  readonly displayMode: RenderMode;
  readonly edgesVisible: boolean;
}

/**
 * Relies on the id of an entry being its mode's name, with "shadedEdges" as the exception. Visible
 * edges count in shaded mode alone: wireframe with `edgesVisible` true still gives "wireframe".
 */
export const displayModeId = ({ displayMode, edgesVisible }: ShownMode): string =>
  displayMode === "shaded" && edgesVisible ? "shadedEdges" : displayMode;
