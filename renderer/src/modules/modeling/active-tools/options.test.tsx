/*
 * Renders the card of the active tool, clicks its options as a user would, and checks which fields
 * the tool in the document store ends up with. The modeling slice, its UI module and the primitive
 * draft tool are registered once, before the first render. Each test then puts a tool into the
 * store, renders the card and reads the tool back after its clicks.
 */
import { cleanup, render, screen, within } from "@testing-library/react";
import { userEvent } from "@testing-library/user-event";
import { afterEach, expect, it } from "vitest";

import { ActiveToolCard } from "#interface/shell-ui/tools/active-tool-card.tsx";
import { toolCardMoreStore } from "#interface/tool-card/tool-card-more-store.ts";
import { installUiModules } from "#interface/ui-modules/install-ui-modules.ts";
import { documentStore } from "#store/document/document-store.ts";
import { registerDraftTool } from "#store/tools/draft-tools.ts";

import { modelingSlice } from "../modeling-slice.ts";
import { modelingUiModule } from "../modeling-ui-module.ts";
import { createPrimitiveDraft } from "../primitive/draft.ts";
import { primitiveTool } from "../primitive/tool.ts";

documentStore.installStoreSlice("modeling", modelingSlice);
installUiModules([modelingUiModule]);
registerDraftTool(primitiveTool);
// Set before a card renders, because the tests use rows of these cards without expanding anything
// first.
toolCardMoreStore.setState({ open: { fillet: true, extrude: true } });
// Only the rendered card is taken away; the store keeps its state, and the next start replaces the
// active tool as a whole.
afterEach(cleanup);

/**
 * The loose type of the fields allows partial tools, such as one whose edges are empty objects.
 */
function start(kind: string, fields: object): void {
  documentStore.setState({ activeTool: { kind, phase: "preview", ...fields } });
  render(<ActiveToolCard />);
}
const tool = () => documentStore.getState().activeTool;
/**
 * The name is looked up inside its row, so the same words elsewhere on the card do not matter.
 * Both lookups throw on a missing or ambiguous match, which fails the test.
 */
const choose = (row: string, name: string) => userEvent.click(within(screen.getByLabelText(row)).getByText(name));

// The order matters, as each choice clears what the one before it set: cliff ends the continuity,
// chord width ends the cliff, and a variable radius ends the chord width. The second radius comes
// out as 6 for a size of 3.
it("keeps the options of a fillet that exclude each other apart", async () => {
  start("edgeBlend", { blend: "fillet", size: 3, edges: [{}], rules: [{ kind: "concave" }], continuity: "g2" });
  screen.getByText(/type a setback\. Edges by rule \+ 1 edge; click edges to add more\./u);
  await choose("Fillet overflow", "Cliff");
  expect(tool()).toMatchObject({ overflow: "cliff", continuity: undefined });
  await choose("Fillet size", "Chord width");
  expect(tool()).toMatchObject({ overflow: undefined, sizeMode: "chord" });
  await choose("Fillet radius", "Variable");
  expect(tool()).toMatchObject({ radius2: 6, sizeMode: undefined });
  expect(screen.queryByLabelText("Fillet overflow")).toBeNull();
});

// The second side gets 7 from a distance of -7, so the sign is dropped, and a typed taper of 120
// is held at 80.
it("gives an extrusion its second side, limits its taper, and lets a face follow its direction", async () => {
  start("extrude", {
    profile: { kind: "face" },
    distance: -7,
    operation: "intersect",
    extent: "toObject",
    extentTarget: {},
  });
  await choose("Sides", "Two sides");
  await choose("Extent", "Distance");
  await choose("Extrude operation", "Cut");
  await userEvent.clear(screen.getByRole("textbox", { name: "Taper" }));
  await userEvent.keyboard("120{Enter}");
  expect(tool()).toMatchObject({ distance2: 7, extentTarget: undefined, operation: "cut", taper: 80 });
});

// The chosen operation equals the proposed one, so the click must count even though the value does
// not change: only the lock shows the difference.
it("keeps an operation that was only proposed once it is chosen", async () => {
  const chosen = { operation: "new", operationLocked: true };
  start("extrude", { profile: { kind: "sketch" }, distance: 0, operation: "new", operationLocked: false });
  await choose("Extrude operation", "New body");
  expect(tool()).toMatchObject(chosen);
  // The afterEach hook runs when the whole test is over, so without this the second card would be
  // rendered beside the first.
  cleanup();
  start("feature", { draft: createPrimitiveDraft("box", documentStore.getState()) });
  await choose("Operation", "New body");
  expect(tool()).toMatchObject({ draft: chosen });
});

// Inside is stored as an undefined direction, not as a value of its own.
it("drops the clearance of a shell with its outside walls", async () => {
  start("shell", { faces: [{}], thickness: 2 });
  await choose("Shell direction", "Outside");
  await choose("Clearance (mm)", "0.2");
  expect(tool()).toMatchObject({ direction: "outside", clearance: 0.2 });
  await choose("Shell direction", "Inside");
  expect(tool()).toMatchObject({ direction: undefined, clearance: undefined });
});

// Only the first tool body changes places with the target: a and b swap, while c stays second in
// the list.
it("swaps the target of a boolean with its first tool", async () => {
  start("boolean", { targetBodyId: "a", toolBodyIds: ["b", "c"] });
  await userEvent.click(screen.getByText("Swap target and tool"));
  await choose("Tool bodies", "Keep");
  expect(tool()).toMatchObject({ targetBodyId: "b", toolBodyIds: ["a", "c"] });
  screen.getByText(/Changes the target body; 2 tool bodies kept\./u);
});
