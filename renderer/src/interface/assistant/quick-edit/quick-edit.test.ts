/*
 * Tests the quick edit card through its actions, against the real document and assistant stores.
 * The view capture, the clipboard and, in one case, the assistant's `send` are replaced, so each
 * test sees what would leave the card. Card and document stores are shared by the tests, which is
 * why card and selection are cleared before each one.
 */
import { beforeAll, beforeEach, expect, it, vi } from "vitest";

import { base64ToBytes } from "#foundation/basics/bytes/base64.ts";
import { decodePng } from "#foundation/formats/heightmap/read-png.ts";
import { registerDocumentModel } from "#foundation/model/document-model.ts";
import { documentStore } from "#store/document/document-store.ts";
import { registerViewCapture } from "#view/capture/view-capture.ts";

import { assistantActions } from "../runtime/assistant-actions.ts";
import { assistantStore } from "../runtime/assistant-store.ts";

import { ATTACHMENT_METHOD } from "./attachment-method.ts";
import { noteViewPointerUp, quickEditActions, quickEditStore } from "./quick-edit-store.ts";

const state = quickEditStore.getState;
const select = (featureId: string): void => documentStore.getState().setSelection([{ kind: "feature", featureId }]);
/**
 * Fetches the picture through the method's own handler, by the id that the copied text names.
 */
const attachment = (id: string) => ATTACHMENT_METHOD.handler?.({}, { id }, "assistant.attachment");

let copied = "";
beforeAll(() => {
  registerDocumentModel();
  vi.stubGlobal("navigator", { clipboard: { writeText: async (text: string) => void (copied = text) } });
});
beforeEach(() => {
  quickEditActions.close();
  documentStore.getState().clearSelection();
});

it("draws the strokes over the view as it was when they were begun", async () => {
  const capture = vi.fn(async ({ width, height }: { readonly width: number; readonly height: number }) => ({
    rgba: new Uint8ClampedArray(4 * width * height).fill(255),
    width,
    height,
  }));
  registerViewCapture({ capture, size: () => ({ width: 1920, height: 1080, dpr: 2 }) });
  quickEditActions.openBox({ drawing: true });
  // Never extended, so this stroke keeps its single point and has to come out as a dot.
  quickEditActions.beginStroke([0.5, 0.5]);
  quickEditActions.beginStroke([0.25, 0.25]);
  // Moves 0.0001, less than the smallest step of 0.002, so this point is dropped; the next one
  // lies 0.5 away and is kept.
  quickEditActions.extendStroke([0.2501, 0.25]);
  quickEditActions.extendStroke([0.75, 0.25]);
  quickEditActions.setNote(" Rounder ");
  await quickEditActions.copyPrompt();

  // The note has lost its outer spaces, and the markup line follows the file line directly because
  // nothing is selected.
  expect(copied).toMatch(/^Rounder\n\nFile: .*\.orvk .*\nMarkup: .*"markup-1"/u);
  // Two strokes and the copying share one picture, though it was still being taken when the
  // copying began.
  expect(capture).toHaveBeenCalledTimes(1);
  const picture = Object(await attachment("markup-1"));
  // 1920×1080 is reduced to 1280×720, so the dot at 0.5, 0.5 lies at pixel 640, 360.
  expect(picture).toMatchObject({ width: 1280, height: 720, strokes: 2 });
  const { values } = await decodePng(base64ToBytes(picture.data));
  // The values lie row by row, and the captured view is all white, so a low value is ink.
  const isInk = (x: number, y: number): boolean => (values[y * 1280 + x] ?? 0) < 0.5;
  // The dot, the middle and the rim of the line, and what lies beside it.
  expect([isInk(640, 360), isInk(640, 180), isInk(640, 182)]).toEqual([true, true, true]);
  // Four pixels below the line, and five to the left of its start at 0.25 × 1280 = 320.
  expect([isInk(640, 184), isInk(315, 180)]).toEqual([false, false]);
});

it("follows what is selected in the view, and nothing else", () => {
  select("a");
  quickEditActions.openBox();
  // No pointer was released in the view before this, so the card stays with "a".
  select("b");
  expect(state().references).toEqual([{ kind: "feature", featureId: "a" }]);
  noteViewPointerUp();
  select("c");
  expect(state().references).toEqual([{ kind: "feature", featureId: "c" }]);
  quickEditActions.setDrawing(true);
  // The release is still recent enough; it is the drawing mode that keeps "d" out.
  select("d");
  expect(state().references).toEqual([{ kind: "feature", featureId: "c" }]);
});

it("keeps the card when a message can't be sent", async () => {
  quickEditActions.openBox();
  quickEditActions.setNote("Thicker");
  await quickEditActions.send();
  // The assistant store starts out unavailable with this reason, which `send` throws and `run`
  // puts on the card.
  expect(state()).toMatchObject({ open: true, note: "Thicker", pending: null, error: "The assistant is starting." });

  vi.spyOn(assistantActions, "send").mockResolvedValue(false);
  assistantStore.setState({ available: true });
  await quickEditActions.send();
  // `send` doesn't wait for the refusal: the card closes first and is then brought back, hence the
  // waiting here.
  await vi.waitFor(() => expect(state()).toMatchObject({ open: true, note: "Thicker", pending: null }));
});

it("says nothing to the next project", () => {
  quickEditActions.setDrawing(true);
  quickEditActions.beginStroke([0.5, 0.5]);
  // Loading a document must close the card through the subscription that `setDrawing` set up.
  documentStore.getState().loadDocument([]);
  expect(state()).toMatchObject({ open: false, drawing: false, strokes: [] });
});
