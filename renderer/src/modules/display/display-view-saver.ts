/*
 * Carries the way the model is shown, meaning display mode, edges, axes, grid plane, section and
 * environment, into the project file and back. On save, the view state of documentStore and the
 * environment of environmentStore become one `viewState` record, with some values left out while
 * they equal the default. On load, the environment is replaced as a whole, while the view state is
 * merged field by field over what is shown now. File contents are untyped, so a value is tested
 * before it reaches a store.
 */
import { roundTo } from "#foundation/basics/math/round-to.ts";
import { isBoolean, isRecord } from "#foundation/basics/values/value-tests.ts";
import { registerViewStatePart } from "#foundation/model/document/view-state-parts.ts";
import { isPrincipalPlane } from "#foundation/model/references/plane-refs.ts";
import { readSectionPlane } from "#foundation/viewing/section/section-plane.ts";
import { savedViewStateOf } from "#interface/shell-ui/view-state/view-state-parts.ts";
import { isDisplayMode } from "#store/document/display-modes.ts";
import { documentStore } from "#store/document/document-store.ts";
import { clampXrayOpacity, DEFAULT_VIEW_STATE, type ViewState } from "#store/document/view-state.ts";
import type { ProjectFileSaver } from "#store/project-file/saver-registry.ts";
import { environmentStore } from "#view/scene/surroundings/environment-store.ts";
import { DEFAULT_ENVIRONMENT } from "#view/scene/surroundings/environment.ts";

import { replaceEnvironment } from "./environment/environment-actions.ts";
import { normalizeEnvironment } from "./environment/normalize-environment.ts";

type Saved = Readonly<Record<string, unknown>>;

export function registerDisplayParts(): void {
  // These keys are the field names under which the saver below writes, so a key renamed here has
  // to be renamed there too.
  registerViewStatePart({ key: "displayMode", module: "display", order: 100 });
  registerViewStatePart({ key: "display", module: "display", order: 110 });
  registerViewStatePart({ key: "visualization", module: "display", order: 120 });
}

/**
 * The counterpart of viewStateFromFile: the short names given here, such as `edges` for
 * edgesVisible, are the ones read back there.
 */
function viewStateToFile(view: ViewState): Saved {
  const { xrayOpacity, gridPlane } = view;
  // Compared with a tolerance, so that rounding noise in the last digits doesn't count as an
  // opacity of its own.
  const isOwnOpacity = Math.abs(xrayOpacity - DEFAULT_VIEW_STATE.xrayOpacity) > 1e-9;
  // Spreading `false`, `null` or `undefined` adds no key, which is how the optional fields drop
  // out of the file.
  return {
    displayMode: view.displayMode,
    display: {
      edges: view.edgesVisible,
      hiddenEdges: view.hiddenEdgesVisible,
      axes: view.axesVisible,
      ...(isOwnOpacity && { xrayOpacity: roundTo(xrayOpacity, 2) }),
      ...(gridPlane !== DEFAULT_VIEW_STATE.gridPlane && { gridPlane }),
    },
    section: {
      ...(view.sectionPlane && { plane: view.sectionPlane }),
      sectionOnly: view.sectionOnly,
      ...(view.sectionBackground && { background: true }),
    },
  };
}

/** Only what the file holds, and holds rightly; the rest stays as it is shown. */
function viewStateFromFile(saved: Saved): Partial<ViewState> {
  // A field that fails its test gets no key at all. A key holding `undefined` would overwrite the
  // shown value when `load` spreads this result.
  const { displayMode } = saved;
  const display = isRecord(saved.display) ? saved.display : {};
  const section = isRecord(saved.section) ? saved.section : {};
  const xrayOpacity = clampXrayOpacity(display.xrayOpacity);
  // An offset along an axis means nothing on the free plane of another project.
  const hasPlane = "plane" in section || "axis" in section;
  // Booleans are tested by type and not by truth, so a saved `edges: false` still turns the edges
  // off.
  return {
    ...(isDisplayMode(displayMode) && { displayMode }),
    ...(isBoolean(display.edges) && { edgesVisible: display.edges }),
    ...(isBoolean(display.hiddenEdges) && { hiddenEdgesVisible: display.hiddenEdges }),
    ...(isBoolean(display.axes) && { axesVisible: display.axes }),
    ...(xrayOpacity !== null && { xrayOpacity }),
    ...(isPrincipalPlane(display.gridPlane) && { gridPlane: display.gridPlane }),
    ...(hasPlane && { sectionPlane: readSectionPlane(section.plane) }),
    ...(isBoolean(section.sectionOnly) && { sectionOnly: section.sectionOnly }),
    ...(isBoolean(section.background) && { sectionBackground: section.background }),
  };
}

/** How the model is shown is kept with the project, but changing it leaves nothing unsaved. */
export const displayViewSaver: ProjectFileSaver = {
  id: "display.view",
  order: 200,
  save() {
    const visualization = environmentStore.getState();
    // Comparing the text covers the nested `dof` as well, but it depends on the order of the keys:
    // equal values in another order count as changed.
    const isDefault = JSON.stringify(visualization) === JSON.stringify(DEFAULT_ENVIRONMENT);
    const viewState = viewStateToFile(documentStore.getState().viewState);
    // Without `visualization` in the file, `load` normalizes `undefined`, which yields the default
    // environment again.
    return { viewState: { ...viewState, ...(!isDefault && { visualization }) } };
  },
  load(project) {
    const saved = savedViewStateOf(project);
    replaceEnvironment(normalizeEnvironment(saved.visualization));
    const { viewState } = documentStore.getState();
    // The order of the spreads matters: fields from the file win, and those it lacks keep their
    // current value.
    documentStore.setState({ viewState: { ...viewState, ...viewStateFromFile(saved) } });
  },
};
