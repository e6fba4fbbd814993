/*
 * Runs one long scenario against the real preference, document and input stores, with matchMedia
 * replaced by a stub whose conditions the test edits. Results are read from the root element's
 * classes, inline style and data attributes, and from the stores. The steps build on each other:
 * each expectation relies on the preferences and device conditions left by the steps before it.
 */
import { afterEach, expect, it, vi } from "vitest";

import { documentStore } from "#store/document/document-store.ts";
import { inputEnvironmentStore } from "#store/input-environment-store.ts";
import { preferencesStore } from "#store/preferences/preferences-store.ts";

import { followPreferences } from "./follow-preferences.ts";

// The stores are module-wide and outlive a test, so the preferences have to be put back by hand.
afterEach(() => {
  preferencesStore.getState().resetPreferences();
  vi.unstubAllGlobals();
});

/** A device whose media conditions can change. */
function stubDevice(conditions: ReadonlySet<string>): () => void {
  // One set serves all queries, so telling a change calls every listener, whichever condition it
  // was registered for.
  const listeners = new Set<() => void>();
  // Whether a condition matches is settled when the query is made; code that reacts to a change
  // sees the new answer only by querying again.
  vi.stubGlobal("matchMedia", (condition: string) => ({
    matches: conditions.has(condition),
    addEventListener: (_: string, listener: () => void) => listeners.add(listener),
    removeEventListener: (_: string, listener: () => void) => listeners.delete(listener),
  }));
  return () => {
    for (const listener of listeners) listener();
  };
}

it("gives the page the colours, grid and sizes that the user and the device ask for", () => {
  const conditions = new Set(["(prefers-color-scheme: dark)", "(pointer: fine)", "(hover: hover)"]);
  const tellChange = stubDevice(conditions);
  const preferences = preferencesStore.getState();
  const { classList, style, dataset } = document.documentElement;
  preferences.setPreference("theme", "system");
  const stop = followPreferences();
  expect([...classList]).toEqual(["ov-theme-dark"]);

  preferences.setPreference("accent", "teal");
  expect(style.getPropertyValue("--ov-accent-hover")).toBe("#2dd4bf");
  conditions.delete("(prefers-color-scheme: dark)");
  tellChange();
  expect([...classList]).toEqual(["ov-theme-light"]);
  expect(style.getPropertyValue("--ov-accent-hover")).toBe("#0f9488");
  preferences.setPreference("accent", "blue");
  // Blue needs no inline properties, so this also proves that those of teal were removed.
  expect(style.length).toBe(0);

  preferences.setPreference("gridStep", 2);
  // The step of 10 is set past the preferences, which still say 2. Switching the grid off must
  // leave it alone; only the preference's own change to 1 replaces it.
  documentStore.getState().setGridStep(10); // locked in the Snap menu
  preferences.setPreference("gridVisible", false);
  expect(documentStore.getState().viewState).toMatchObject({ gridStep: 10, gridVisible: false });
  preferences.setPreference("gridStep", 1);
  expect(documentStore.getState().viewState.gridStep).toBe(1);

  expect(dataset["ovTouch"]).toBeUndefined();
  conditions.add("(pointer: coarse)");
  tellChange();
  expect(dataset["ovTouch"]).toBe("");
  expect(inputEnvironmentStore.getState()).toMatchObject({
    tablet: true,
    keypad: true,
    environment: { minTargetPx: 44 },
  });
  preferences.setPreference("tabletLayout", "off");
  preferences.setPreference("handedness", "left");
  expect([dataset["ovTouch"], dataset["ovHand"]]).toEqual([undefined, "left"]);

  // After stopping, the dark theme is still stored as a preference, but the page keeps its light
  // class.
  stop();
  preferences.setPreference("theme", "dark");
  expect([...classList]).toEqual(["ov-theme-light"]);
});
