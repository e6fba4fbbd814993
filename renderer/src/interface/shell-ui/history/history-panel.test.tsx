/*
 * Drives the history panel through the real document store and checks the order of steps, the
 * selection, the rollback marker and what is on screen. Each test starts from the same five steps,
 * with two bodies put into the evaluation by hand. The items panel is rendered beside it inside
 * one Profiler, so that needless renders of either are counted. Drags are made from a start and a
 * drop event that share one data store.
 */
import { act, cleanup, createEvent, fireEvent, render, screen } from "@testing-library/react";
import { userEvent } from "@testing-library/user-event";
import { Profiler } from "react";
import { afterEach, beforeAll, beforeEach, expect, it, vi } from "vitest";

import { registerDocumentModel } from "#foundation/model/document-model.ts";
import { EMPTY_EVALUATION } from "#foundation/model/evaluation/evaluation-result.ts";
import { registerCommands } from "#store/commands/command-registry.ts";
import { ENABLED } from "#store/commands/command.ts";
import { documentStore } from "#store/document/document-store.ts";
import { itemsStore } from "#store/items-store.ts";
import { setNotifier } from "#store/notices.ts";
import { extrudeStep, rectangle, sketchStep } from "#test/support/kernel/solid-steps.ts";
import { boxBody } from "#test/support/view/box-body.ts";
import { registerViewportMode } from "#view/extensions/viewport-modes.ts";

import { SelectionCommandsMenu } from "../context-menu/selection-commands-menu.tsx";
import { ItemsPanel } from "../items/items-panel.tsx";
import { uiStore } from "../ui-store.ts";

import { HistoryPanel } from "./history-panel.tsx";

const state = documentStore.getState;
/**
 * Writes the steps as one line, with suppressed ones in brackets, so that a single comparison
 * covers both order and suppression.
 */
const order = (): string =>
  state()
    .features.map(({ id, suppressed }) => (suppressed ? `(${id})` : id))
    .join(" ");
const card = (name: string): HTMLElement => screen.getByRole("button", { name });
const cardNames = (): unknown[] => [...document.querySelectorAll(".kor-step-title")].map((title) => title.textContent);
const notice = vi.fn();
const rendered = vi.fn();

beforeAll(() => {
  registerDocumentModel();
  setNotifier(notice);
});

// The order is s, e2, t, e20, cut. Each extrusion has its own sketch except `cut`, which shares
// `t` with e20 and cuts that step's body. The ids e2 and e20 begin alike on purpose: matching by
// prefix would mix them up.
beforeEach(() => {
  const square = rectangle([0, 0], 5, 5);
  const cut = extrudeStep("cut", "t", { operation: "cut", targetBodyId: "body:e20" });
  state().loadDocument([
    sketchStep("s", square),
    extrudeStep("e2", "s"),
    sketchStep("t", square),
    extrudeStep("e20", "t"),
    cut,
  ]);
  const bodies = ["e2", "e20"].map((id) => boxBody(`body:${id}`, [0, 0, 0], [5, 5, 5], { createdBy: id }));
  documentStore.setState({ evaluation: { ...EMPTY_EVALUATION, bodies } });
  render(
    <Profiler id="dock" onRender={rendered}>
      <ItemsPanel />
      <HistoryPanel />
    </Profiler>,
  );
  uiStore.getState().setHomeOpen(false);
  // Comes last, so that the renders and notices of the setup don't count in the tests.
  vi.clearAllMocks();
});
afterEach(cleanup);

/**
 * Fires only the start and the drop, with no dragover between them, so the drop handler has to
 * work out the place by itself.
 */
function drag(source: HTMLElement, target: HTMLElement, half: "upper" | "lower"): void {
  const data = new Map<string, string>();
  const dataTransfer = {
    setData: data.set.bind(data),
    getData: data.get.bind(data),
    // A getter, because the types exist only after the start handler has stored its data.
    get types() {
      return [...data.keys()];
    },
  };
  // Relies on a DOM without layout, where a card's rectangle is all zeros. Its middle is then at
  // 0, so -1 falls in the upper half and 1 in the lower.
  const properties = { dataTransfer: { value: dataTransfer }, clientY: { value: half === "upper" ? -1 : 1 } };
  fireEvent(source, Object.defineProperties(createEvent.dragStart(source), properties));
  fireEvent(target, Object.defineProperties(createEvent.drop(target), properties));
}

// The third row drops a step where it already is: index 2 less the step itself gives 1, its old
// place, so nothing changes and no notice appears. The last two would put a step before one that
// it uses; the order stays and the notice names both steps.
it.each([
  ["Sketch t", "Extrude e2", "upper", "s t e2 e20 cut", undefined],
  ["Extrude e2", "Extrude e20", "lower", "s t e20 e2 cut", undefined],
  ["Extrude e2", "Sketch t", "upper", "s e2 t e20 cut", undefined],
  [
    "Sketch s",
    "Sketch t",
    "lower",
    "s e2 t e20 cut",
    '"Extrude e2" uses "Sketch s", so "Sketch s" must stay before it.',
  ],
  [
    "Extrude cut",
    "Extrude e20",
    "upper",
    "s e2 t e20 cut",
    '"Extrude cut" uses "Extrude e20", so it must stay after it.',
  ],
] as const)("drops %s on %s, %s half", (source, target, half, expected, refusal) => {
  drag(card(source), card(target), half);
  expect([order(), notice.mock.lastCall?.[0]]).toEqual([expected, refusal]);
});

// The sketch lies on a face that e20 made, and `cut` appears only among the neighbours in the
// face's signature. Such a mention is no dependency, so the sketch may go before `cut`.
it("moves a step before one that only made a face beside its own", () => {
  const plane = {
    kind: "face",
    face: { bodyId: "body:e20", key: "e20:end:0", signature: { neighbours: ["cut:side:0"] } },
  };
  act(() => void state().loadDocument([...state().features, { ...sketchStep("u", rectangle([0, 0], 5, 5)), plane }]));
  drag(card("Sketch u"), card("Extrude cut"), "upper");
  expect([order(), notice.mock.lastCall]).toEqual(["s e2 t e20 u cut", undefined]);
});

it("rolls back by the marker and by a breakpoint, and keeps the marker when a step is copied", async () => {
  // The lower half of e20, at index 3, gives index 4, so the marker stands before `cut` and one
  // step is rolled back.
  drag(screen.getByRole("separator"), card("Extrude e20"), "lower");
  screen.getByRole("separator", { name: "Rollback marker: 1 step rolled back" });
  await userEvent.click(card("Extrude e2 options"));
  await userEvent.click(screen.getByRole("menuitem", { name: "Breakpoint after this step" }));
  await userEvent.click(card("Extrude e2 options"));
  await userEvent.click(screen.getByRole("menuitem", { name: "Duplicate" }));
  // The copy of e2 lands at index 2, between e2 and the marker. The marker still names `t`, so the
  // copy is not rolled back.
  expect([state().rollbackBefore, state().features[2]?.kind, state().features.length]).toEqual(["t", "extrude", 6]);
  await userEvent.click(card("Roll forward"));
  expect(state().rollbackBefore).toBeNull();
});

// The marker is stored as the id of the step behind it. If it kept naming `t`, it would jump
// forward with that step and roll back e2 as well; it passes to e20 instead, the next step behind
// the same gap.
it("leaves the marker where it is when the step behind it moves", () => {
  act(() => state().setRollback("t"));
  drag(card("Sketch t"), card("Extrude e2"), "upper");
  expect([order(), state().rollbackBefore]).toEqual(["s t e2 e20 cut", "e20"]);
});

it("selects, suppresses, deletes and renames by keys, and keeps the focus in the list", async () => {
  act(() => card("Sketch s").focus());
  // Enter on e2 sets the anchor, and Shift+Enter on e20 extends the selection over `t`, so Delete
  // suppresses three steps.
  await userEvent.keyboard("{ArrowDown}{Enter}{ArrowDown}{ArrowDown}{Shift>}{Enter}{/Shift}{Delete}");
  expect(order()).toBe("s (e2) (t) (e20) cut");
  // Nothing is focused by hand after the deletion: F2 reaches `cut` only if the focus has moved to
  // a remaining card. The name is stored without the spaces around it.
  await userEvent.keyboard("{Shift>}{Delete}{/Shift}{F2} Slot {Enter}");
  expect(cardNames()).toEqual(["Sketch s", "Slot"]);
  // Works only if the focus has left the name field, as Ctrl+A in an input is not taken for the
  // list.
  await userEvent.keyboard("{Control>}a{/Control}");
  expect(state().selection).toHaveLength(2);
});

it("names the key that deletes a step in the menu of a right click, as Del suppresses it", () => {
  const deletion = { id: "transform.delete", label: "Delete", group: "transform", shortcut: "Del" } as const;
  // Registered here with the plain shortcut, so that "Shift+Del" can come only from the menu's
  // rule for selected steps.
  registerCommands(1, [{ ...deletion, availability: () => ENABLED, run() {} }], "test");
  render(<SelectionCommandsMenu />);
  fireEvent.contextMenu(card("Sketch s"));
  expect(screen.getByRole("menuitem", { name: /^Delete/u }).textContent).toBe("DeleteShift+Del");
});

it("opens no card of another project for one with its id", async () => {
  await userEvent.click(card("Sketch s"));
  expect(card("Sketch s").getAttribute("aria-expanded")).toBe("true");
  // Loading the very same steps still counts as another project, so the open card must close
  // although its id exists again.
  act(() => void state().loadDocument([...state().features]));
  expect(card("Sketch s").getAttribute("aria-expanded")).toBe("false");
});

it("brings a new step into view, and moves for no other change", () => {
  const scroll = vi.spyOn(HTMLElement.prototype, "scrollIntoView");
  act(() => state().renameFeature("s", "Outline"));
  expect(scroll).not.toHaveBeenCalled();
  act(() => state().addFeature(extrudeStep("new", "s")));
  // The contexts are the elements the method was called on, which shows that the new card alone
  // was scrolled to.
  expect(scroll.mock.contexts).toEqual([card("Extrude new")]);
  scroll.mockClear();
  act(() => void state().loadDocument([sketchStep("s", rectangle([0, 0], 5, 5)), extrudeStep("other", "s")]));
  // With the home screen open, an added step must not scroll the list.
  uiStore.getState().setHomeOpen(true);
  act(() => state().addFeature(extrudeStep("of a template", "s")));
  expect(scroll).not.toHaveBeenCalled();
});

it("brings the parameters of a step that is opened into view", async () => {
  const scroll = vi.spyOn(HTMLElement.prototype, "scrollIntoView");
  await userEvent.click(card("Extrude cut"));
  // The scrolled element is the one around both card and parameters, not the title alone. It may
  // happen after the click has returned, hence the wait.
  await vi.waitFor(() => expect(scroll.mock.contexts).toEqual([card("Extrude cut").closest("[data-expanded]")]));
});

it("shows the sizes of a step at a double click", async () => {
  const title = card("Extrude cut");
  await userEvent.dblClick(title);
  expect(title.getAttribute("aria-expanded")).toBe("true");
  // Two plain toggles would cancel out, so a double click has to end open from either state.
  await userEvent.dblClick(title);
  expect(title.getAttribute("aria-expanded")).toBe("true");
});

it("filters to the steps behind a body, and not to those of a body whose id begins alike", async () => {
  await userEvent.click(card("Filter to selection or isolated objects"));
  // With nothing selected or isolated, the filter is on but hides nothing.
  expect(cardNames()).toHaveLength(5);
  act(() => state().select({ kind: "body", bodyId: "body:e2" }));
  expect(cardNames()).toEqual(["Sketch s", "Extrude e2"]);
  act(() => {
    state().clearSelection();
    state().setIsolatedBodyIds(["body:e20"]);
  });
  // `cut` belongs here because it changes the body that e20 made.
  expect(cardNames()).toEqual(["Sketch t", "Extrude e20", "Extrude cut"]);
});

it("renders no panel while the pointer moves over the model", async () => {
  await userEvent.click(card("Expand all steps"));
  await userEvent.click(card("New folder"));
  // Proves that the Profiler reports at all; without it the check after the hover could pass for
  // nothing.
  expect(rendered).toHaveBeenCalled();
  rendered.mockClear();
  act(() => state().setHover({ kind: "body", bodyId: "body:e2" }));
  expect(rendered).not.toHaveBeenCalled();
});

it("opens a sketch at a double click also when its card slides from under the pointer", () => {
  const open = vi.fn(() => true);
  registerViewportMode({ id: "sketching", openOnDoubleClick: open });
  const title = card("Sketch s");
  fireEvent.click(title, { detail: 1 });
  const other = card("Extrude e2");
  // The first click has opened the card, which moves the next one under the pointer. The second
  // press therefore hits e2, yet it must count for the sketch and leave e2 closed.
  fireEvent.mouseDown(other, { detail: 2 });
  fireEvent.click(other, { detail: 2 });
  expect(open.mock.calls).toEqual([[{ kind: "sketchProfile", featureId: "s" }]]);
  expect([title, other].map((step) => step.getAttribute("aria-expanded"))).toEqual(["true", "false"]);
});

it("names a body in a warning as the user has renamed it", () => {
  const { evaluation } = state();
  const [first] = evaluation.bodies;
  const warnings = { cut: `Cut: the extrusion removes nothing from "${first?.name}"; point it the other way` };
  act(() => {
    // The warning holds the body's first name, while the new one is kept in the items store. The
    // text must be adapted when it is shown.
    documentStore.setState({ evaluation: { ...evaluation, warnings } });
    itemsStore.getState().renameBody(first?.id ?? "", "Lid");
  });
  screen.getByText('Cut: the extrusion removes nothing from "Lid"; point it the other way');
});
