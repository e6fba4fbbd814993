/*
 * Drives the keypad through real focus and pointer events, with the keypad and four sample fields
 * rendered on one page. The flag in the input environment store decides whether a field is served
 * on focus or on a second click, so each test sets it through the helper that renders the page.
 * The assertions read what a user would notice: field values, the inputmode attribute, commits and
 * whether the keypad is there.
 */
import { act, cleanup, render, screen, waitFor } from "@testing-library/react";
import { userEvent } from "@testing-library/user-event";
import { afterEach, expect, it, vi } from "vitest";

import { UnitValueField } from "#interface/kit/fields/unit-value-field.tsx";
import { inputEnvironmentStore } from "#store/input-environment-store.ts";

import { NumberKeypad } from "./number-keypad.tsx";

// Unmounting also runs the function that watchNumericFields returned, so listeners and an attached
// field do not reach the next test.
afterEach(cleanup);

const keypad = (): HTMLElement | null => screen.queryByRole("group", { name: "Number keypad" });
const field = (name: string): HTMLInputElement => screen.getByRole("textbox", { name });

/**
 * Goes through the whole pointer sequence, since the keypad relies on its mousedown handler to
 * leave the focus in the field.
 */
async function press(...names: string[]): Promise<void> {
  await userEvent.pointer(names.map((name) => ({ keys: "[MouseLeft]", target: screen.getByRole("button", { name }) })));
}

function show(isEnabled: boolean) {
  inputEnvironmentStore.setState({ keypad: isEnabled });
  const onCommit = vi.fn();
  render(
    <>
      <UnitValueField label="Depth" value={10} unit="mm" onCommit={onCommit} />
      <input aria-label="Count" inputMode="numeric" />
      <input aria-label="Code" inputMode="numeric" data-ov-keypad="off" />
      <input aria-label="Name" />
      <NumberKeypad />
    </>,
  );
  return onCommit;
}

it("types into a field, which reverts and commits as for real keys", async () => {
  const onCommit = show(true);
  await userEvent.click(field("Depth"));
  await press("Clear", "7", "Cancel");
  // Cancel sends Escape and then blurs, and neither may commit the 7.
  expect([field("Depth").value, keypad(), onCommit.mock.calls]).toEqual(["10", null, []]);
  await userEvent.click(field("Depth"));
  await press("Clear", "4", "Multiply", "3");
  // Label and text stand side by side in the display, and Multiply inserts its sign with blanks
  // around it: "Depth" and "4 * 3".
  expect(keypad()?.textContent).toContain("Depth4 * 3");
  await press("Apply");
  expect(onCommit.mock.calls).toEqual([[12]]);
});

it("holds back the system's keyboard in numeric fields only, and gives it back", async () => {
  show(true);
  await userEvent.click(field("Count"));
  expect(field("Count").getAttribute("inputmode")).toBe("none");
  expect(screen.queryByRole("button", { name: "Multiply" })).toBeNull();
  await userEvent.click(field("Code"));
  expect(keypad()).toBeNull();
  await userEvent.click(field("Name"));
  expect(keypad()).toBeNull();
  expect(field("Count").getAttribute("inputmode")).toBe("numeric");
  await userEvent.click(field("Depth"));
  await press("Use the system keyboard");
  expect([keypad(), document.activeElement]).toEqual([null, field("Depth")]);
  // Depth had no inputmode of its own, so detaching removes the attribute instead of leaving
  // "none".
  expect(field("Depth").hasAttribute("inputmode")).toBe(false);
  await userEvent.click(field("Count"));
  act(() => inputEnvironmentStore.setState({ keypad: false }));
  expect(keypad()).toBeNull();
});

it("comes on a second click where it is off, and goes with its field", async () => {
  show(false);
  await userEvent.click(field("Count"));
  // A touch on the focused field is ignored while the keypad is off; the mouse click after it
  // attaches.
  await userEvent.pointer({ keys: "[TouchA]", target: field("Count") });
  expect(keypad()).toBeNull();
  await userEvent.click(field("Count"));
  expect(keypad()).not.toBeNull();
  const input = field("Count");
  const parent = input.parentElement;
  input.remove();
  // Removal fires no event, so only the store's periodic check can notice it.
  await waitFor(() => expect(keypad()).toBeNull(), { timeout: 20_000 });
  // React removes this node itself on unmount, and has to find it in its parent.
  parent?.append(input);
});
