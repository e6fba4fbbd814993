/*
 * Checks that an answer typed or picked on the extrude step's card changes the document as
 * expected. Each case loads a document with one step, renders its card, answers the labelled
 * control as a user would and compares the stored features.
 */
import { cleanup, render, screen } from "@testing-library/react";
import { userEvent } from "@testing-library/user-event";
import { afterEach, beforeAll, expect, it } from "vitest";

import { registerDocumentModel } from "#foundation/model/document-model.ts";
import type { ExtrudeFeature } from "#foundation/model/feature-kinds/document/extrude.ts";
import { stepCard } from "#interface/history-cards/step-rows.tsx";
import { documentStore } from "#store/document/document-store.ts";
import { extrudeStep } from "#test/support/kernel/solid-steps.ts";

import { extrudeRows } from "./history-card.ts";

type Fields = Partial<ExtrudeFeature>;

const { component: Card } = stepCard(["extrude"], extrudeRows);

beforeAll(() => registerDocumentModel());
afterEach(cleanup);

// The columns are the label, the answer, the fields before and the fields expected after. Refused
// answers leave the step as it was, such as a taper of 95 or the unknown name wal.
it.each<[string, string, Fields, Fields]>([
  ["Distance", "-wall * 3", {}, { distance: -6, distanceExpression: "-wall * 3" }],
  ["Distance", "4", { distance: 2, distanceExpression: "wall" }, { distance: 4 }],
  ["Distance", "wal * 3", {}, {}],
  ["Distance 2", "-1", { distance2: 3 }, { distance2: 0 }],
  ["Start offset", "0", { startOffset: 2 }, {}],
  ["Taper", "-5", {}, { taper: -5 }],
  ["Taper", "95", { taper: 3 }, { taper: 3 }],
  ["Extrude sides", "Two sides", { distance: -7, distance2: 0 }, { distance: -7, distance2: 7 }],
  ["Extrude sides", "Symmetric", { distance2: 3 }, { symmetric: true }],
  ["Extrude extent", "Distance", { extent: { kind: "throughAll" } }, {}],
  ["Extrude operation", "Cut", {}, { operation: "cut" }],
])("takes for %s: %s", async (label, answer, before, after) => {
  const feature = extrudeStep("e", "s", before);
  // The parameter wall is 2, so -wall * 3 must come to -6.
  documentStore.getState().loadDocument([feature], { parameters: [{ id: "w", name: "wall", unit: "mm", value: 2 }] });
  render(<Card feature={feature} state={documentStore.getState()} className="" fullClassName="" />);
  const control = screen.getByLabelText(label);
  if (control instanceof HTMLInputElement) {
    await userEvent.clear(control);
    await userEvent.keyboard(`${answer}{Enter}`);
  } else {
    await userEvent.click(control);
    await userEvent.click(screen.getByRole("option", { name: answer }));
  }
  // toEqual treats an undefined field like an absent one, so a choice may clear a field by setting
  // it to undefined.
  expect(documentStore.getState().features).toEqual([extrudeStep("e", "s", after)]);
});
