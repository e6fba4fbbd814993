/*
 * Checks the sketch import and the source-and-licence dialogs by working their controls as a user
 * would and reading the stores afterwards. Each test loads a document and puts the pending drawing
 * or target straight into interopStore, so no file has to be imported. The stores outlive a test
 * and cleanup only removes what was rendered, which is why the document is loaded anew every time.
 */
import { act, cleanup, render, screen } from "@testing-library/react";
import { userEvent } from "@testing-library/user-event";
import { afterEach, expect, it } from "vitest";

import { readDxfBytes } from "#foundation/formats/dxf/read-dxf.ts";
import type { FaceRef } from "#foundation/model/references/face-and-edge-refs.ts";
import { documentStore } from "#store/document/document-store.ts";
import { PLATE_DXF, utf8 } from "#test/support/files/sample-meshes.ts";
import { choose, list, press } from "#test/support/program/rendered-form.ts";

import { interopStore } from "../interop-store.ts";

import { ImportAsSketchDialog } from "./import-as-sketch-dialog.tsx";
import { SourceAndLicenceDialog } from "./source-and-licence-dialog.tsx";

afterEach(cleanup);

const FACE: FaceRef = {
  bodyId: "body:a",
  key: "top",
  signature: { surface: "plane", normal: [0, 0, 1], centroid: [0, 0, 0], area: 1, adjacentFaces: 4 },
};

/**
 * The dialog is already rendered when the store changes, so act is needed for React to show the
 * drawing before the next query.
 */
const offerDrawing = (face: FaceRef | null) =>
  act(() => interopStore.setState({ dxfPending: { fileName: "a.dxf", drawing: readDxfBytes(utf8(PLATE_DXF)), face } }));

it("keeps the plane from one drawing to the next, but neither the face nor the unit", async () => {
  documentStore.getState().loadDocument([]);
  render(<ImportAsSketchDialog />);
  offerDrawing(FACE);
  expect(list("Sketch placement").textContent).toBe("Selected face");
  await choose("Sketch placement", "YZ plane (right)");
  await choose("Drawing units", "Inches");
  await press("Cancel");

  // The file name is the same as before, so the form's key does not change. The unit is fresh
  // because Cancel took the first form away, and the plane survives because it is held above the
  // form.
  offerDrawing(null);
  expect(list("Drawing units").textContent).toBe("File: millimetres");
  await userEvent.tripleClick(screen.getByLabelText("Plane offset"));
  // The first Enter takes the number, the second imports.
  await userEvent.keyboard("7{Enter}");
  expect(interopStore.getState().dxfPending).not.toBeNull();
  await userEvent.keyboard("{Enter}");
  // The dialog does not wait for the import it starts, so the new feature is polled for.
  await expect
    .poll(() => documentStore.getState().features)
    .toMatchObject([{ plane: { kind: "plane", plane: "YZ", offset: 7 } }]);
});

it("places no drawing while the offset is no length", async () => {
  documentStore.getState().loadDocument([]);
  render(<ImportAsSketchDialog />);
  offerDrawing(null);
  const offset = screen.getByLabelText("Plane offset");
  await userEvent.tripleClick(offset);
  await userEvent.keyboard("high");
  await press("Import as sketch");
  expect(interopStore.getState().dxfPending).not.toBeNull();
  // The refused field gets the focus, which shows the user what held the import back.
  expect(document.activeElement).toBe(offset);
  await press("Cancel");
});

const FROM_FILE = { origin: "file", author: "Ada", partId: "m3" };

// An untouched source saves the step as it was. A web address makes the origin "user" and adds
// sourceUrl, while author and partId remain. The ftp address is refused, so the step is unchanged,
// and Clear removes the provenance altogether.
it.each([
  ["", "Save", FROM_FILE],
  ["https://a.example", "Save", { ...FROM_FILE, origin: "user", sourceUrl: "https://a.example" }],
  ["ftp://a.example", "Save", FROM_FILE],
  ["", "Clear", undefined],
])('with the source "%s", %s leaves a step with %o', async (source, button, provenance) => {
  const step = { id: "a", name: "Import 1", kind: "importStep", suppressed: false, provenance: FROM_FILE };
  documentStore.getState().loadDocument([step]);
  interopStore.setState({ provenanceTarget: { kind: "feature", featureId: "a" } });
  render(<SourceAndLicenceDialog />);
  if (source) await userEvent.type(screen.getByLabelText("Source"), source);
  await press(button);
  expect(documentStore.getState().features[0]?.provenance).toEqual(provenance);
  // Only the refused address keeps the dialog open; the other cases close it.
  expect(screen.queryAllByRole("dialog")).toHaveLength(source.startsWith("ftp") ? 1 : 0);
});
