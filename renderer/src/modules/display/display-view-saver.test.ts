/*
 * Checks that the way a model is shown goes into a project and comes back, and that unusable saved
 * values don't get through. Two stores take part: the view state of the document and the
 * environment of the scene. Opening has two steps, first `applyViewState` and then the registered
 * savers, and the tests go through both. Each test starts with both stores at their defaults.
 */
import { beforeAll, beforeEach, expect, it } from "vitest";

import type { ProjectDocument } from "#foundation/model/document/project-document.ts";
import { documentStore } from "#store/document/document-store.ts";
import { DEFAULT_VIEW_STATE, type ViewState } from "#store/document/view-state.ts";
import { CORE_SAVERS } from "#store/project-file/core-savers.ts";
import { collectSavedState, loadSavedState, registerProjectFileSaver } from "#store/project-file/saver-registry.ts";
import { environmentStore } from "#view/scene/surroundings/environment-store.ts";
import { DEFAULT_ENVIRONMENT } from "#view/scene/surroundings/environment.ts";

import { displayViewSaver } from "./display-view-saver.ts";
import { setDepthOfField } from "./environment/environment-actions.ts";

/**
 * A plane that is accepted as it stands. The table below replaces its normal by [0, 0, 0], which
 * has no direction, and then expects no plane.
 */
const turned = {
  normal: [0, 0, 1],
  origin: [1, 2, 3],
  label: "Face of Lid (turned)",
  base: [1, 0, 0],
  tilt: [0, 90],
} as const;

/**
 * Lays the fields over the defaults and not over the present view, so `show({})` is a full reset.
 */
const show = (view: Partial<ViewState>): void =>
  documentStore.setState({ viewState: { ...DEFAULT_VIEW_STATE, ...view } });
const shown = (): ViewState => documentStore.getState().viewState;

/**
 * Takes any object as the view state, so that values of the wrong type can be put in.
 */
const projectWith = (viewState: object): ProjectDocument => ({
  format: "vovarovad-korvath",
  schemaVersion: 3,
  appVersion: "1",
  units: "mm",
  projectName: "Box",
  features: [],
  parameters: [],
  createdAt: "",
  modifiedAt: "",
  viewState,
});

/** As the program does it. */
function open(viewState: Readonly<Record<string, unknown>>): void {
  documentStore.getState().applyViewState(viewState);
  loadSavedState(projectWith(viewState));
}

beforeAll(() => {
  for (const saver of [...CORE_SAVERS, displayViewSaver]) registerProjectFileSaver(saver);
});
beforeEach(() => {
  show({});
  environmentStore.setState(DEFAULT_ENVIRONMENT);
});

it("finds a model again as it was shown", () => {
  const view = {
    displayMode: "xray",
    edgesVisible: false,
    hiddenEdgesVisible: true,
    axesVisible: false,
    xrayOpacity: 0.5,
    gridPlane: "YZ",
    sectionEnabled: true,
    sectionOffset: 7,
    sectionPlane: turned,
    sectionOnly: true,
    sectionBackground: true,
  } as const;
  show(view);
  setDepthOfField({ enabled: true });
  const { viewState } = collectSavedState();
  // Without these two resets the stores would still hold the values from before saving, and the
  // test would pass even if nothing were loaded.
  show({});
  environmentStore.setState(DEFAULT_ENVIRONMENT);

  // Goes through text and back as a file would, which drops undefined fields and leaves plain data
  // only.
  open(JSON.parse(JSON.stringify(viewState)));
  expect(shown()).toMatchObject(view);
  expect(environmentStore.getState().dof.enabled).toBe(true);
});

it("writes nothing of what most projects leave as it is", () => {
  // X-ray opacity, grid plane, section plane and environment are at their defaults and don't
  // appear. `toEqual` would overlook a key whose value is undefined.
  expect(displayViewSaver.save()).toEqual({
    viewState: {
      displayMode: "shaded",
      display: { edges: true, hiddenEdges: false, axes: true },
      section: { sectionOnly: false },
    },
  });
});

// The second object holds just what differs from the view before opening. In the first row that is
// nothing: 1 is no boolean, "0.5" is a string and "xy" is in lower case. A number out of range is
// limited instead of dropped, so an opacity of 2 becomes 0.95.
it.each<[saved: object, taken: Partial<ViewState>]>([
  [{ displayMode: "shadedEdges", display: { edges: 1, xrayOpacity: "0.5", gridPlane: "xy" }, section: [] }, {}],
  [
    { displayMode: "zebra", display: { xrayOpacity: 2 } },
    { displayMode: "zebra", xrayOpacity: 0.95 },
  ],
  [{ section: { plane: { ...turned, normal: [0, 0, 0] } } }, { sectionPlane: null }],
  [{ section: { sectionOnly: true } }, { sectionOnly: true }],
  // Its offset would lie somewhere else on the plane of the project before.
  [{ section: { enabled: true, axis: "X", offset: 4 } }, { sectionPlane: null, sectionAxis: "X", sectionOffset: 4 }],
])("takes of %j only what is right", (saved, taken) => {
  // Both values differ from the defaults, so a row can tell a field that was kept from one that
  // was reset.
  const before = { sectionPlane: turned, gridPlane: "XZ" } as const;
  show(before);
  open({ ...saved });
  // Later spreads win: defaults, then the view before, then what was taken. `expect.anything()`
  // accepts true as well as false, so no row says whether the section ends up on.
  expect(shown()).toMatchObject({ ...DEFAULT_VIEW_STATE, ...before, ...taken, sectionEnabled: expect.anything() });
});

it("starts a new project in plain light, but shown as the last one", () => {
  show({ displayMode: "wireframe" });
  setDepthOfField({ fStop: 2 });
  // Null stands for a new project: the environment returns to its defaults, while the display mode
  // stays at wireframe.
  loadSavedState(null);
  expect([shown().displayMode, environmentStore.getState()]).toEqual(["wireframe", DEFAULT_ENVIRONMENT]);
});
