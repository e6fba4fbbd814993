/*
 * Builds the preferences store over a small storage held in memory and compares its state with the
 * stored text. Text goes in through `read` when a store is created and comes back through `write`
 * after each setter, so both directions can be checked. The last test uses the shared store
 * instead, whose choice must hold in memory.
 */
import { expect, it } from "vitest";

import type { DeviceStorage } from "#store/device-storage.ts";

import { createSketchPreferencesStore, sketchPreferencesStore } from "./sketch-preferences-store.ts";

function storageWith(text: string | null) {
  const storage: DeviceStorage & { text: string | null } = {
    text,
    read: (key: string) => (key === "orvk.korvath.sketchPreferences" ? storage.text : null),
    write: (_key: string, written: string) => void (storage.text = written),
  };
  return storage;
}

// Each field falls back by itself: "Radius" is no known value and becomes "diameter", while the
// "arc" beside it stays.
it.each([
  [null, "diameter", "auto"],
  ["{", "diameter", "auto"],
  ["[]", "diameter", "auto"],
  ['{"circleDimension":"Radius","penLineType":"arc"}', "diameter", "arc"],
  ['{"circleDimension":"radius","penLineType":7}', "radius", "auto"],
])("takes what is good of %s", (text, circleDimension, penLineType) => {
  const { getState } = createSketchPreferencesStore(storageWith(text));
  expect(getState()).toMatchObject({ circleDimension, penLineType });
});

it("writes both choices with every change", () => {
  const storage = storageWith(null);
  const { getState } = createSketchPreferencesStore(storage);
  getState().setPenLineType("line");
  expect(JSON.parse(storage.text ?? "")).toEqual({ circleDimension: "diameter", penLineType: "line" });
  getState().setCircleDimension("radius");
  // A second store over the same storage reads what the first one wrote, as after a restart.
  expect(createSketchPreferencesStore(storage).getState()).toMatchObject({
    circleDimension: "radius",
    penLineType: "line",
  });
});

it("works where nothing can be stored", () => {
  sketchPreferencesStore.getState().setPenLineType("arc");
  expect(sketchPreferencesStore.getState().penLineType).toBe("arc");
});
