/*
 * Follows measurements of a box and a lid from the selection or a pin to the text that is shown,
 * and pins through a project file and back. The stores outlive a test, so the pins are emptied and
 * the steps opened anew before each one, and the subscription and the spies are removed after it.
 * Distances arrive later than the pins, so the tests poll the text instead of reading it once.
 */
import { afterEach, beforeEach, expect, it, vi } from "vitest";

import { parseProjectFile } from "#foundation/model/project-file/read-project.ts";
import { serializeProject } from "#foundation/model/project-file/write-project.ts";
import { bodyTarget, kernel, openSteps, state } from "#test/support/program/measured-document.ts";
import { BOX_AND_LID, LID_PARAMETER } from "#test/support/values/box-and-lid.ts";

import { measureStore } from "./measure-store.ts";
import type { MeasureRef } from "./measurement/measure-ref.ts";
import { measurementSummary } from "./panel/format-value.ts";
import { pinsSaver } from "./saved-pins.ts";
import { shownMeasurements, subscribeMeasurements } from "./shown-measurements.ts";

const [box, lid] = [bodyTarget("box"), bodyTarget("lid")];
const pinned = () => measureStore.getState().pins.map(({ refs, showInViewport }) => ({ refs, showInViewport }));
const firstPin = () => shownMeasurements().pinned.map(({ measurement }) => measurementSummary(measurement, "mm"))[0];
const shows = (text: string) => expect.poll(firstPin, { timeout: 60_000, interval: 10 }).toContain(text);
let stop: () => void;

beforeEach(async () => {
  pinsSaver.load(null);
  // A copy, or the evaluation and its distances would be those of the test before.
  await openSteps([...BOX_AND_LID], { parameters: [LID_PARAMETER] });
  // As the panel does.
  stop = subscribeMeasurements(shownMeasurements);
});
afterEach(() => {
  stop();
  vi.restoreAllMocks();
});

it("asks the kernel once for each pair and model, and knows the answer again after undo", async () => {
  const query = vi.spyOn(kernel, "measureClearance");
  state().setSelection([box, lid]);
  // The record is there before the kernel has answered, marked as pending and without values.
  expect(shownMeasurements().current?.measurement).toMatchObject({ pending: true, values: [] });
  measureStore.getState().pin([box, lid]);
  await shows("Clearance (Box → Lid): Minimum distance: 2 mm; ΔX: 0 mm");
  // The gap of 2 mm under the lid closes when the box grows from 20 to 23, and the two overlap by
  // 1 mm: 1200 mm³ over 1200 mm².
  state().editFeatureParams("box", { height: 23 });
  await shows("Bodies overlap (Box → Lid): Overlap volume: 1200 mm³");
  state().undo();
  await shows("Minimum distance: 2 mm");
  // One query is for the box at 20 and one for it at 23. The selection and the pin share the
  // first, and undo reuses its answer.
  expect(query).toHaveBeenCalledTimes(2);
});

it("never keeps the distance of one model for another", async () => {
  measureStore.getState().pin([box, lid]);
  // The box shrinks by 5 before the first distance is awaited, so 2 + 5 = 7 mm must show.
  state().editFeatureParams("box", { height: 15 });
  await shows("Minimum distance: 7 mm");
  state().undo();
  await shows("Minimum distance: 2 mm");
});

it("marks the estimate that stands in for a failed query, and tells when a body is gone", async () => {
  vi.spyOn(kernel, "measureClearance").mockRejectedValue(new Error("Broken"));
  measureStore.getState().pin([box, lid]);
  await shows("Minimum distance (Box → Lid): Minimum distance: ≈ 2 mm");
  state().deleteFeature("lid");
  await state().whenSettled();
  expect(shownMeasurements().pinned[0]?.measurement.note).toBe("A referenced item no longer exists.");
});

it("saves pins of any size, each once, and leaves out what it can't read", () => {
  const points = Array.from({ length: 17 }, (_, x): MeasureRef => ({
    kind: "point",
    point: [x, 0, 0],
    label: "Vertex",
  }));
  const { pin, toggleOverlay } = measureStore.getState();
  // Five calls leave three pins: the repeat and the empty list add none, while the same bodies in
  // the other order make a pin of their own.
  for (const refs of [[box, lid], [box, lid], [lid, box], [], points]) pin(refs);
  toggleOverlay(measureStore.getState().pins[1]?.id ?? "");
  const before = pinned();
  expect(before.map(({ showInViewport }) => showInViewport)).toEqual([true, false, true]);

  const reopen = (viewState: Readonly<Record<string, unknown>> = {}) => {
    const head = { appVersion: "1", projectName: "Box", createdAt: "2026-01-01T00:00:00.000Z" };
    pinsSaver.load(parseProjectFile(serializeProject({ ...head, features: [], viewState })));
    return pinned();
  };
  // Taken before the first reopen, which empties the store.
  const saved = pinsSaver.save().viewState;
  expect([reopen(), pinsSaver.save()]).toEqual([[], {}]);
  expect(reopen(saved)).toEqual(before);
  // Only the last entry is whole. The second fails for its point of two numbers, though its box
  // could be read.
  const measurements = [{ refs: [] }, { refs: [box, { kind: "point", point: [1, 2] }] }, null, { refs: [lid] }];
  expect(reopen({ measurements })).toEqual([{ refs: [lid], showInViewport: true }]);
});
