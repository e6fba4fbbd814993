/*
 * Builds the commands that choose how the model is drawn: its display mode, what is shown around
 * it, the grid plane, the render quality and the export of an image. The lists are made once at
 * load, so labels that depend on the present state are getters that read a store when asked.
 * Ticks, refusals and changes of the view work on the document state handed to them, while the
 * quality lives in the preferences.
 */
import type { PrincipalPlane } from "#foundation/model/references/plane-frame.ts";
import { availableIf } from "#interface/shell-ui/commands/available-if.ts";
import { viewDialogStore } from "#interface/shell-ui/view-dialogs.ts";
import { ENABLED, type Command } from "#store/commands/command.ts";
import { DISPLAY_MODES, displayModeId } from "#store/document/display-modes.ts";
import { documentStore } from "#store/document/document-store.ts";
import type { ViewState } from "#store/document/view-state.ts";
import { preferencesStore } from "#store/preferences/preferences-store.ts";

const view = (): ViewState => documentStore.getState().viewState;

/**
 * Every entry of `DISPLAY_MODES` becomes a command, so a mode added there needs nothing here. A
 * hint, where there is one, also serves as a search word.
 */
const MODE_COMMANDS: readonly Command[] = DISPLAY_MODES.map(({ id, label, mode, edges, shortcut, hint }) => ({
  id: `display.${id}`,
  label,
  group: "display",
  shortcut,
  keywords: ["display mode", "render", "shading", ...(hint === undefined ? [] : [hint.toLowerCase()])],
  adaptive: false,
  // Compares ids and not `mode`, because the edges count too: with `display.shadedEdges` in force,
  // `display.shaded` is not ticked.
  checked: ({ viewState }) => displayModeId(viewState) === id,
  availability: ({ viewState }) => ({ enabled: true, recommended: displayModeId(viewState) === id }),
  // `edges` is undefined for a mode that doesn't decide about them; the user's own choice then
  // outlives the change of mode.
  run(state) {
    state.setDisplayMode(mode);
    if (edges !== undefined) state.setViewToggle("edgesVisible", edges);
  },
}));

type Toggle = "edgesVisible" | "hiddenEdgesVisible" | "gridVisible" | "axesVisible";

/**
 * Makes a show/hide command for one flag of the view state. `refusal` returns the reason as text,
 * or null when the flag can be switched, which is also the default.
 */
const toggleCommand = (
  toggle: Toggle,
  thing: string,
  command: Pick<Command, "id" | "keywords"> & Partial<Pick<Command, "shortcut">>,
  /** Why it can't be switched now. */
  refusal: (view: ViewState) => string | null = () => null,
): Command => ({
  ...command,
  // Must stay a getter: a plain string, or a spread of the finished command into another object,
  // would freeze the word at the value of that moment.
  get label() {
    return `${view()[toggle] ? "Hide" : "Show"} ${thing}`;
  },
  group: "display",
  adaptive: false,
  // `recommended` follows the flag, so it marks what is shown now, while the label names the
  // opposite action.
  availability({ viewState }) {
    const reason = refusal(viewState);
    return reason === null ? { enabled: true, recommended: viewState[toggle] } : { enabled: false, reason };
  },
  run: (state) => state.setViewToggle(toggle, !state.viewState[toggle]),
});

/**
 * A closed cycle: XY, XZ, YZ and XY again. Both the label and `run` of the grid plane command read
 * it, so the plane that is announced is the plane that gets set.
 */
const NEXT_GRID_PLANE: Readonly<Record<PrincipalPlane, PrincipalPlane>> = { XY: "XZ", XZ: "YZ", YZ: "XY" };

const isHighQuality = (): boolean => preferencesStore.getState().renderQuality === "high";

/** How the model is drawn. */
export const DISPLAY_COMMANDS: readonly Command[] = [
  ...MODE_COMMANDS,
  toggleCommand(
    "edgesVisible",
    "edges",
    { id: "display.edges", keywords: ["edges", "lines", "outline", "display"] },
    ({ displayMode }) => (displayMode === "wireframe" ? "Wireframe always shows edges." : null),
  ),
  toggleCommand(
    "hiddenEdgesVisible",
    "hidden edges",
    {
      id: "display.hiddenEdges",
      shortcut: "Alt+H",
      keywords: ["hidden lines", "dashed", "occluded edges", "display"],
    },
    ({ displayMode }) =>
      displayMode === "xray" || displayMode === "wireframe" ? "X-Ray and Wireframe show every edge already." : null,
  ),
  toggleCommand("gridVisible", "grid", {
    id: "display.grid",
    shortcut: "Alt+G",
    keywords: ["grid", "floor", "plane", "display"],
  }),
  {
    id: "display.gridPlane",
    get label() {
      const { gridPlane } = view();
      return `Grid Plane: ${gridPlane} (next: ${NEXT_GRID_PLANE[gridPlane]})`;
    },
    group: "display",
    keywords: ["grid", "plane", "xy", "xz", "yz", "zx", "floor", "wall", "display"],
    adaptive: false,
    availability: ({ viewState }) => availableIf(viewState.gridVisible, "The grid is hidden (Alt+G shows it)."),
    run: (state) => state.setGridPlane(NEXT_GRID_PLANE[state.viewState.gridPlane]),
  },
  toggleCommand("axesVisible", "axes", { id: "display.axes", keywords: ["axes", "origin", "xyz", "display"] }),
  {
    id: "display.quality",
    get label() {
      return `${isHighQuality() ? "Standard" : "High"} quality rendering`;
    },
    group: "display",
    keywords: ["ambient occlusion", "shadow", "performance", "quality", "gpu"],
    adaptive: false,
    // With "high" stored this is true and the label offers "Standard quality rendering"; any other
    // stored value counts as standard.
    availability: () => ({ enabled: true, recommended: isHighQuality() }),
    run: () => preferencesStore.getState().setPreference("renderQuality", isHighQuality() ? "standard" : "high"),
  },
  {
    id: "file.exportImage",
    label: "Export image…",
    group: "file",
    separatorBefore: true,
    shortcut: "Ctrl+Shift+E",
    effect: "view",
    keywords: ["screenshot", "png", "render", "picture", "snapshot", "image"],
    adaptive: false,
    availability: () => ENABLED,
    // Leaves out the second argument, for which `display.capture` passes true to get capture mode.
    run: () => viewDialogStore.getState().setExportImageOpen(true),
  },
];
