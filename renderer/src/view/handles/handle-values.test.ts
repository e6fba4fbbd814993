import { beforeEach, expect, it } from "vitest";

import { EMPTY_EVALUATION } from "#foundation/model/evaluation/evaluation-result.ts";
import { documentStore } from "#store/document/document-store.ts";
import type { ViewState } from "#store/document/view-state.ts";
import { boxBody } from "#test/support/view/box-body.ts";

import { applyHandleValue } from "./handle-values.ts";

const { getState, setState } = documentStore;
const part = boxBody("part", [0, 0, 0], [20, 20, 100]);
const section = (): ViewState => getState().viewState;

beforeEach(() => {
  setState({ evaluation: { ...EMPTY_EVALUATION, bodies: [part] } });
  getState().setSectionPlane(null);
  getState().setSectionAxis("Z");
});

it.each([
  [12.345, true, 12.3],
  [12.345, false, 12.345],
  [500, false, 105],
  [-500, true, -5],
  [Number.NaN, false, 50],
])("moves the section to %s mm (from a free drag: %s)", (value, isFree, offset) => {
  applyHandleValue("section", value, isFree);
  expect(section().sectionOffset).toBe(offset);
});

it("tilts the section, and says so once", () => {
  applyHandleValue("sectionTilt:0", 190, false);
  expect(section().sectionPlane).toMatchObject({ label: "Z plane (turned)", tilt: [-170, 0], base: [0, 0, 1] });
  applyHandleValue("sectionTilt:1", 30, false);
  // It turns about the same place.
  expect(section().sectionPlane).toMatchObject({ label: "Z plane (turned)", tilt: [-170, 30], origin: [10, 10, 50] });
  getState().setSectionPlane({ normal: [1, 0, 0], origin: [0, 0, 0], label: "Rim" });
  applyHandleValue("sectionTilt:1", 5, false);
  expect(section().sectionPlane?.label).toBe("Rim (turned)");
});
