/*
 * Sends values to the handles of the section plane and of a draft, and checks what arrives in the
 * document store. Before each case the section is put back on the Z axis, without a plane of its
 * own, through a box 100 mm high.
 */
import { beforeEach, expect, it } from "vitest";

import { EMPTY_EVALUATION } from "#foundation/model/evaluation/evaluation-result.ts";
import { documentStore } from "#store/document/document-store.ts";
import type { ViewState } from "#store/document/view-state.ts";
import type { FeatureDraft } from "#store/tools/active-tool.ts";
import { defineDraftTool, registerDraftTool } from "#store/tools/draft-tools.ts";
import { boxBody } from "#test/support/view/box-body.ts";

import { applyArrowValue, applyHandleValue } from "./handle-values.ts";

const { getState, setState } = documentStore;
const part = boxBody("part", [0, 0, 0], [20, 20, 100]);
const section = (): ViewState => getState().viewState;

beforeEach(() => {
  setState({ evaluation: { ...EMPTY_EVALUATION, bodies: [part] } });
  getState().setSectionPlane(null);
  getState().setSectionAxis("Z");
});

// The box lets the offset run from -5 to 105, so 500 and -500 end at those limits. NaN is dropped
// before it reaches the section, which stays at 50, the middle of the box.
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
  // Angles wrap into a half turn either way: 190° is kept as -170°.
  applyHandleValue("sectionTilt:0", 190, false);
  expect(section().sectionPlane).toMatchObject({ label: "Z plane (turned)", tilt: [-170, 0], base: [0, 0, 1] });
  applyHandleValue("sectionTilt:1", 30, false);
  // It turns about the same place.
  expect(section().sectionPlane).toMatchObject({ label: "Z plane (turned)", tilt: [-170, 30], origin: [10, 10, 50] });
  // A plane with a label of its own keeps that name and gains the suffix.
  getState().setSectionPlane({ normal: [1, 0, 0], origin: [0, 0, 0], label: "Rim" });
  applyHandleValue("sectionTilt:1", 5, false);
  expect(section().sectionPlane?.label).toBe("Rim (turned)");
});

interface SpringDraft extends FeatureDraft {
  readonly kind: "testSpring";
  readonly rise: number;
}

it("drags an arrow through zero, where it turns round", () => {
  registerDraftTool(
    defineDraftTool<SpringDraft>({
      module: "test",
      kinds: ["testSpring"],
      createDraft: () => ({ ok: false, reason: "" }),
      acceptPick: (draft) => draft,
      toFeature: () => null,
      meta: () => ({ label: "", shortcut: "", prompt: "" }),
      handles: ({ rise }) => [
        {
          id: "height",
          kind: "linear",
          label: "Height",
          unit: "mm",
          value: Math.abs(rise),
          base: [0, 0, 0],
          dir: [0, 0, Math.sign(rise)],
          length: 10,
          // The value counts along the arrow as it points now, so the sign of the present rise
          // turns it back into a signed height.
          apply: (draft, value) => ({ ...draft, rise: Math.sign(rise) * value }),
        },
      ],
    }),
  );
  const spring: SpringDraft = { kind: "testSpring", rise: 10 };
  getState().beginFeatureTool(spring);
  // At -3 the arrow still points up, and the rise turns negative. From then on it points down, so
  // -5 is handed over as 5 and multiplied by -1 again. The 2 goes in as -2 and brings the arrow
  // back up.
  for (const rise of [4, -3, -5, -8, 2, 10]) {
    applyArrowValue({ handle: "feature:height", dragDir: [0, 0, 1] }, rise, false);
    expect(getState().activeTool).toMatchObject({ draft: { rise } });
  }
  getState().cancel();
});
