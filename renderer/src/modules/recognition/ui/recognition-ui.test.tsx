/*
 * Drives the recognition card, the features panel and the face highlights together through the
 * store. A solid built from sketch and extrude steps is loaded as an import and recognised, then
 * handled by pointer, checkbox and key. `open` starts the session after the components are
 * mounted, so the tests see how they react to store changes. `coloured` reduces the highlight
 * batches to one X range per colour, so the expected numbers follow from the coordinates in the
 * step lists.
 */
import { cleanup, fireEvent, render, screen } from "@testing-library/react";
import { afterEach, beforeEach, expect, it, vi } from "vitest";

import { circles, extrudeStep, onXY, rectangle, sketchStep } from "#test/support/kernel/solid-steps.ts";
import { loadAsImport, state } from "#test/support/program/recognizing-document.ts";

import { recognitionHighlights } from "./highlights.ts";
import { RecognitionCardSlot } from "./recognize-features-card.tsx";
import { RecognizedFeaturesPanel } from "./recognized-features-panel.tsx";

const plate = [sketchStep("outline", rectangle([0, 0], 40, 30)), extrudeStep("part", "outline")];
/**
 * The target is `body:` plus the id of the extrude step `part` in `plate`, so the two have to
 * change together.
 */
const onPart = { operation: "cut", targetBodyId: "body:part" } as const;
/**
 * The features keep apart along X, which is how `coloured` tells them from each other: the holes
 * cover 7.5 to 12.5 and 17.5 to 22.5 (centre ± 2.5), the pocket 28 to 34. The pocket is sketched
 * at height 10 and cut by -3, hence the depth 3 in its label.
 */
const drilled = [
  ...plate,
  sketchStep("discs", circles([10, 15, 2.5], [20, 15, 2.5])),
  extrudeStep("holes", "discs", onPart),
  sketchStep("square", rectangle([28, 10], 6, 6), onXY(10)),
  extrudeStep("pocket", "square", { ...onPart, distance: -3 }),
];

const open = async (steps = drilled): Promise<void> => state().startRecognition(await loadAsImport(steps));

beforeEach(() => {
  render(
    <>
      <RecognitionCardSlot />
      <RecognizedFeaturesPanel />
      <input aria-label="Elsewhere" />
    </>,
  );
});
afterEach(cleanup);

/**
 * Matches the start of the name, because the accessible name grows to "Apply: add 6 steps" once
 * there is something to add.
 */
const apply = () => screen.getByRole<HTMLButtonElement>("button", { name: /^Apply/u });
const rowOf = (id: string): HTMLElement => {
  const row = document.querySelector<HTMLElement>(`[data-recognized="${id}"]`);
  if (!row) throw new Error(`No row for ${id}`);
  return row;
};

/** Whether something answers the key. */
const takesEnter = (target: Element): boolean => !fireEvent.keyDown(target, { key: "Enter" });

/** For each colour that faces are drawn in, from where to where they reach along X. */
function coloured(): Record<string, readonly [number, number]> {
  const ranges: Record<string, readonly [number, number]> = {};
  const { bodies } = state().evaluation;
  for (const batch of recognitionHighlights.batches({
    bodies,
    transforms: null,
    hiddenBodyIds: [],
    isolatedBodyIds: null,
  }).surface) {
    if (!("colors" in batch)) throw new Error("Not a batch of coloured faces");
    for (let vertex = 0; vertex < batch.positions.length / 3; vertex += 1) {
      // Positions hold three numbers per vertex and colours four, so vertex 2 has its X at index 6
      // and its colour at 8 to 11. A missing X becomes NaN, which `Math.min` and `Math.max` carry
      // into the range, so the comparison fails instead of passing unnoticed.
      const x = batch.positions[3 * vertex] ?? NaN;
      const colour = [...batch.colors.subarray(4 * vertex, 4 * vertex + 4)].map((part) => part.toFixed(2)).join(" ");
      // The first vertex of a colour opens its range with its own X at both ends.
      const [low, high] = ranges[colour] ?? [x, x];
      ranges[colour] = [Math.min(low, x), Math.max(high, x)];
    }
  }
  return ranges;
}

it("colours faces by what they were recognised as, and brings out those of the row under the pointer", async () => {
  await open();
  // `toEqual` also proves that the faces of the base extrude are not drawn while no row is under
  // the pointer.
  expect(coloured()).toEqual({ "0.15 0.50 0.95 0.55": [7.5, 22.5], "0.10 0.68 0.60 0.55": [28, 34] });
  fireEvent.pointerEnter(rowOf("hole-1"));
  expect(coloured()).toEqual({
    "0.15 0.50 0.95 0.90": [7.5, 12.5],
    "0.15 0.50 0.95 0.20": [17.5, 22.5],
    "0.10 0.68 0.60 0.20": [28, 34],
  });
  fireEvent.pointerLeave(rowOf("hole-1"));
  fireEvent.pointerEnter(rowOf("extrude-1"));
  expect(coloured()).toMatchObject({ "0.35 0.55 0.95 0.45": [0, 40] });
});

it("brings out the holes of the pattern under the pointer", async () => {
  // All three holes share one colour, so their ranges merge: from 8 - 2 = 6 to 24 + 2 = 26.
  const row = circles([8, 15, 2], [16, 15, 2], [24, 15, 2]);
  await open([...plate, sketchStep("row", row), extrudeStep("holes", "row", onPart)]);
  fireEvent.pointerEnter(rowOf("pattern-1"));
  expect(coloured()).toEqual({ "0.15 0.50 0.95 0.90": [6, 26] });
});

it("applies only a rebuild of all features, and not while the user types elsewhere", async () => {
  await open();
  const box = screen.getByRole("checkbox", { name: "Use Pocket 6 × 6 × 3" });
  fireEvent.click(box);
  expect([apply().disabled, screen.queryByText("Switch every feature on to rebuild")]).toEqual([
    true,
    expect.anything(),
  ]);
  expect(coloured()).toHaveProperty("0.10 0.68 0.60 0.15");
  fireEvent.click(box);
  expect(screen.getByRole("button", { name: "Apply: add 6 steps" })).toBe(apply());
  // The order matters: Enter in the other input must leave the session open, since Enter on the
  // body then applies it and ends it.
  expect([takesEnter(screen.getByLabelText("Elsewhere")), takesEnter(document.body)]).toEqual([false, true]);
  // The key handler does not hand back the promise of applying, so the test waits for the session
  // to vanish.
  await vi.waitFor(() => expect(state().recognition).toBeNull());
  expect(state().features.at(-1)?.kind).toBe("replaceBody");
  expect(document.querySelector("[data-recognize-panel]")).toBeNull();
});

it("adds the chosen handles also when the History has changed since they were found", async () => {
  await open();
  state().setRecognitionMode("handles");
  // Renaming a step changes the History after the plan was made, and applying must still succeed.
  state().renameFeature(state().features[0]?.id ?? "", "Bracket");
  expect(await state().applyRecognition()).toBe(true);
  expect(state().features.length).toBeGreaterThan(1);
  expect(state().features.map(({ kind }) => kind)).not.toContain("replaceBody");
});

it("says why there is no rebuild, and what has a handle", async () => {
  // The eye is centred at (31, 13), the middle of the square pocket, and so pierces its floor.
  const through = [sketchStep("eye", circles([31, 13, 1])), extrudeStep("pierced", "eye", onPart)];
  await open([...drilled, ...through]);
  expect(document.querySelector("[data-rebuild-reason]")?.textContent).toBe(
    "No exact rebuild: No prismatic or turned base was found.",
  );
  expect(rowOf("unrecognized").textContent).toBe("Imported geometry11 facesKept");
  // The word "Handle" appears outside rebuild mode, so this also shows that the session is in
  // handles mode without the test having chosen it.
  expect(rowOf("hole-1").textContent).toMatch(/Handle$/u);
  expect(apply().disabled).toBe(false);
  for (const box of screen.getAllByRole("checkbox", { name: /^Use Hole/u })) fireEvent.click(box);
  expect([apply().disabled, screen.queryByText("No handles for the features switched on")]).toEqual([
    true,
    expect.anything(),
  ]);
});
