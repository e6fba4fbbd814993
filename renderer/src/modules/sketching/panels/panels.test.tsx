/*
 * Renders the tools, the constraints, the card stack and the History side by side on the shared
 * stores, and checks that they agree with each other. Each test starts in a new sketch on the XY
 * plane with a plate already drawn. Steps go through the buttons and fields a user would find by
 * name, or through the session where a drawing or drag is needed. As solving is asynchronous, the
 * helpers wait until the session is idle before anything is read.
 */
import { act, cleanup, render, screen } from "@testing-library/react";
import { userEvent } from "@testing-library/user-event";
import { Profiler } from "react";
import { afterEach, beforeEach, expect, it, vi } from "vitest";

import { EMPTY_EVALUATION } from "#foundation/model/evaluation/evaluation-result.ts";
import { principalPlaneFrame } from "#foundation/model/references/plane-frame.ts";
import { isSketchFeature } from "#foundation/model/sketch/is-sketch-feature.ts";
import { documentStore } from "#store/document/document-store.ts";
import { preferencesStore } from "#store/preferences/preferences-store.ts";
import { useSelected } from "#store/use-selected.ts";
import { draw, drawPlate, model, session, sketching, withSketching } from "#test/support/sketch/open-sketch.ts";
import { click, ENTER } from "#test/support/sketch/tool-events.ts";
import { boxBody } from "#test/support/view/box-body.ts";

import { SketchConstraintsColumn } from "./constraints-column.tsx";
import { SketchHistoryCard } from "./history-card.tsx";
import { SketchCardStack } from "./sketch-card.tsx";
import { SketchToolsColumn } from "./tools-column.tsx";

withSketching();

/**
 * Subscribes to the whole document store, so that the cards follow each change of features,
 * parameters and evaluation.
 */
function History() {
  const state = useSelected(documentStore, (all) => all);
  return state.features
    .filter(isSketchFeature)
    .map((feature) => <SketchHistoryCard key={feature.id} {...{ feature, state }} className="" fullClassName="" />);
}

/**
 * Called by the Profiler on each commit of the panels, which lets a test count their renders.
 */
const onRender = vi.fn<() => void>();
const button = (name: string | RegExp) => screen.getByRole("button", { name });
const card = () => screen.getByRole("status", { name: "Sketch mode" }).textContent;

/**
 * A click may start work in the session, and the wait inside `act` lets the resulting renders
 * finish too.
 */
async function press(name: string | RegExp, role = "button"): Promise<void> {
  await userEvent.click(screen.getByRole(role, { name }));
  await act(sketching().whenIdle);
}

/**
 * Typing alone would add to the text that is there, so the field is emptied first. Enter commits
 * it.
 */
async function enter(field: HTMLElement, text: string): Promise<void> {
  await userEvent.clear(field);
  await userEvent.type(field, `${text}{Enter}`);
  await act(sketching().whenIdle);
}

// The plate is drawn before the first render. The tests rely on its ids and sizes: corner p1 at
// the origin, p3 opposite at (40, 20), and the dimensions d1 and d2.
beforeEach(async () => {
  sketching().begin({ plane: "XY" });
  await drawPlate();
  render(
    <Profiler id="panels" onRender={onRender}>
      <SketchToolsColumn labels />
      <SketchConstraintsColumn labels />
      <SketchCardStack />
      <History />
    </Profiler>,
  );
});
afterEach(cleanup);

it("chooses tools and their options, and tells what comes next", async () => {
  expect(card()).toMatch(/Rectangle.*New sketch.*Fully constrained.*Click the first corner\./);
  await press("More shapes");
  await press("Slot");
  await press("Arc", "radio");
  expect([card(), button("Slot").getAttribute("aria-description")]).toEqual([
    expect.stringContaining("Click the arc centre."),
    "Arc",
  ]);
  // Folding the list must not hide the tool that is running.
  await press("Fewer shapes");
  expect(button("Slot").getAttribute("aria-pressed")).toBe("true");
  await act(() => draw("corner", click([9, 9])));
  expect(card()).toContain("Click a corner point where two curves meet.");
});

it("offers the constraints that fit the selection, and stands still during a drag", async () => {
  // Adds l5, which starts at the corner p3 and ends in a free point, p5. That end has two degrees
  // of freedom, and Horizontal takes one, which leaves the 1 expected below.
  await act(() => draw("line", click([40, 20], { pointId: "p3" }), click([50, 23]), ENTER));
  act(() => sketching().select(["l5"]));
  expect(button("Parallel")).toHaveProperty("disabled", true);
  await press("Horizontal");
  expect(card()).toContain("1 degree of freedom");
  // Its tooltip would come up in the middle of the drag.
  act(() => button("Horizontal").blur());
  // Forgets the renders so far, so that only those caused by the drag are counted.
  onRender.mockClear();
  sketching().beginDrag(["p5"]);
  sketching().drag([[60, 20]]);
  await act(sketching().whenIdle);
  // The preview shows that the drag is under way, while zero renders show that no panel followed
  // it.
  expect([session().dragPreview === null, onRender.mock.calls.length]).toEqual([false, 0]);
});

it("takes a refused dimension as a reference, which the History then only shows", async () => {
  // The plate is already fully constrained, so a dimension across its diagonal is refused and
  // offered as a reference. Its length is √(40² + 20²) ≈ 44.721, the value read in the History
  // below.
  await act(() => draw("dimension", click([0, 0], { pointId: "p1" }), click([40, 20], { pointId: "p3" })));
  await press("Add as reference");
  expect(screen.queryByRole("alert")).toBeNull();
  await press(/Finish sketch/);
  expect(screen.getByRole("textbox", { name: "d3 · Length, reference dimension" })).toMatchObject({
    readOnly: true,
    value: "(44.721)",
  });
  await press("Edit sketch (4 curves, 5 constraints)");
  // Once the sketch is open again its History card is only a hint, hence no field with suggestions
  // is left.
  expect([card(), screen.queryByRole("combobox")]).toEqual([expect.stringContaining("Sketch 1"), null]);
});

/**
 * Projects the top face of the box, which must be in the evaluation by then.
 */
const project = () => act(() => sketching().projectItem({ kind: "face", bodyId: "box", key: "+z" }));

it("warns of a projection that is astray until its source is projected again", async () => {
  const evaluation = { ...EMPTY_EVALUATION, bodies: [boxBody("box", [0, 0, 0], [30, 20, 10])] };
  act(() => documentStore.setState({ evaluation }));
  await project();
  const { featureId } = session();
  await press(/Finish sketch/);
  const projections = [{ id: "j1", status: "changed", message: "It changed" }] as const;
  // Stands in for an evaluation that found the source of j1 altered. The stored sketch itself is
  // untouched, so the warning can come only from this status.
  const sketches = [{ featureId, frame: principalPlaneFrame("XY", 0), profiles: [], curves: [], projections }];
  act(() => documentStore.setState({ evaluation: { ...evaluation, sketches } }));
  await press(/^Edit sketch/);
  expect(screen.getByText("It changed")).toBeTruthy();
  await press("Unlink");
  expect(await project()).toBeNull();
  // The new projection has taken over the freed id j1 while the evaluation still calls j1
  // "changed". The warning must stay away all the same, because that status belongs to the former
  // curves.
  expect(session().sketch.projections).toMatchObject([{ id: "j1" }]);
  expect(screen.queryByText("It changed")).toBeNull();
});

it("changes a selected pattern", async () => {
  act(() => sketching().select(["l2"]));
  await act(() => draw("pattern", click([60, 0])));
  // The card lists the numbers of a pattern only while the select tool runs.
  await press("Select");
  await enter(screen.getByLabelText("Pattern count"), "4");
  expect(session().sketch.patterns).toMatchObject([{ count: 4 }]);
});

it("changes and renames dimensions in the History, in the user's unit", async () => {
  await press(/Finish sketch/);
  act(() => preferencesStore.getState().setPreference("units", "in"));
  await enter(screen.getByRole("combobox", { name: "d1 · Length" }), "2");
  // A formula with an unknown name is refused, so d2 must keep its 20 mm to the end of the test.
  await enter(screen.getByRole("combobox", { name: "d2 · Length" }), "2 * nothing");
  expect((await screen.findByRole("alert")).textContent).toContain("The last valid sketch is kept.");
  await press("Rename dimension d1");
  // The name is taken, so the field stays open with the refusal and can be found again for the
  // second try.
  await enter(screen.getByLabelText("New name of dimension d1"), "d2");
  // `getByText` throws when nothing matches, so this line is a check even without `expect`. The
  // same holds for the renamed button below.
  screen.getByText('Another dimension of this sketch is already named "d2"');
  await enter(screen.getByLabelText("New name of dimension d1"), "width");
  button("Rename dimension width");
  // Values are stored in mm whatever the user's unit: 2 in × 25.4 = 50.8.
  expect(model().features).toMatchObject([{ dimensions: [{ name: "width", value: 50.8 }, { value: 20 }] }]);
});
