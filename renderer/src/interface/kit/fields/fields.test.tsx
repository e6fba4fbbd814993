/*
 * Types into number, formula and rename fields as a user would and checks what they report.
 * Further tests check what happens to open fields and menus when another document is loaded, and
 * who hears Escape when dialogs and tools are both waiting for it. The preferences live in a
 * shared store, so tests that depend on the unit set it before they render.
 */
import { act, cleanup, render, screen } from "@testing-library/react";
import { userEvent } from "@testing-library/user-event";
import { cloneElement } from "react";
import { afterEach, expect, it, vi } from "vitest";

import { ToolNumberInput } from "#interface/tool-card/tool-number-input.tsx";
import { documentStore } from "#store/document/document-store.ts";
import { preferencesStore } from "#store/preferences/preferences-store.ts";

import { registerEscapeHandler, useEscapeHandler } from "../layers/escape-chain.ts";
import { ModalDialog } from "../layers/modal-dialog.tsx";
import { Menu } from "../menus/menu.tsx";

import { ExpressionField } from "./expression-field.tsx";
import { NumberField } from "./number-field.tsx";
import { RenameField } from "./rename-field.tsx";

// Removes the rendered tree, so that Tab and role queries in the next test meet only its own
// fields.
afterEach(cleanup);

/**
 * Both callbacks of the formula field go to the same `tell`, so a number told is a value and a
 * string a formula. `nameProblem` objects to each name it is asked about, which makes the alert
 * show the name that was blamed.
 */
const FIELDS = {
  expression: (tell: (value: unknown) => void) => (
    <ExpressionField
      label="Depth"
      unit="mm"
      value={10}
      parameters={["width", "pin"].map((name) => ({ name, value: 8, unit: "mm" }))}
      paramValues={new Map([["width", 8]])}
      sketchDimensions={[]}
      nameProblem={(name) => `no ${name}`}
      onCommitValue={tell}
      onCommitExpression={tell}
    />
  ),
  // 10 / 3 has no exact decimal form, so committing the untouched, rounded text would show up as a
  // false change.
  count: (tell: (value: unknown) => void) => <ToolNumberInput unit="" value={10 / 3} integer min={1} onCommit={tell} />,
  number: (tell: (value: unknown) => void) => <NumberField value={10 / 3} precision={2} max={10} onCommit={tell} />,
};

// After the keys come the reports in order and the alert, if one is due. In "wi{Enter}/2{Enter}"
// the first Enter takes the suggestion `width` and the second commits. In the rows with
// "wi{Escape}" the first Escape only drops the suggestions, so Enter then tries "wi" itself, while
// a second Escape reverts the text. A count of 0.4 is raised to its minimum of 1, but 12 is
// refused above the maximum of 10. ArrowUp after 12 steps from the held 10 / 3, which gives 4.33.
it.each<[keyof typeof FIELDS, "mm" | "in", keys: string, told: unknown[], alert?: string]>([
  ["expression", "in", "{Enter}", []],
  ["expression", "in", "2{Enter}", [50.8]],
  ["expression", "mm", "2*3{Tab}", ["2*3"]],
  ["expression", "mm", "wi{Enter}/2{Enter}", ["width/2"]],
  ["expression", "mm", "1/2 in{Enter}", ["1 in/2"]],
  ["expression", "mm", "wi{Escape}{Enter}", [], "Cannot read it: no wi."],
  ["expression", "mm", "wi{Escape}{Escape}{Tab}", []],
  ["count", "in", "{Tab}", []],
  ["count", "in", "0.4{Enter}", [1]],
  ["count", "mm", "3.333{Enter}", [3]],
  ["count", "mm", "x{Enter}{Escape}7{Escape}{Tab}", []],
  ["number", "mm", "{Enter}{Tab}", []],
  ["number", "mm", "1,256{Enter}{Tab}", [1.26]],
  ["number", "mm", "12{Enter}", [], "Enter a valid number."],
  ["number", "mm", "12{ArrowUp}{Enter}", [4.33]],
])("%s field in %s: %s", async (field, units, keys, told, alert) => {
  preferencesStore.getState().setPreference("units", units);
  const tell = vi.fn();
  render(FIELDS[field](tell));
  await userEvent.tab();
  await userEvent.keyboard(keys);
  // The arguments of all calls form one list, so a second report at the blur after Enter would
  // fail the row.
  expect(tell.mock.calls.flat()).toEqual(told);
  // A row without `alert` also checks that none is shown, since both sides are undefined then.
  expect(screen.queryByRole("alert")?.textContent).toBe(alert);
});

/**
 * The inner `void` gives `act` nothing to wait for, so it stays synchronous.
 */
const openAnother = (): void => act(() => void documentStore.getState().loadDocument([]));

it("takes nothing that was begun in one project to the next", async () => {
  const [tell, close] = [vi.fn(), vi.fn()];
  render(FIELDS.number(tell));
  await userEvent.keyboard("{Tab}5");
  openAnother();
  // Leaving the field is the last moment at which the typed 5 could still be reported.
  await userEvent.tab();
  expect(tell).not.toHaveBeenCalled();

  render(
    <>
      <Menu onClose={() => close("menu")}>Delete</Menu>
      <RenameField name="Box" ariaLabel="Name" onRename={tell} onClose={() => close("name")} />
    </>,
  );
  openAnother();
  // Compared as sets, so neither the order of closing nor a repeated call matters.
  expect(new Set(close.mock.calls.flat())).toEqual(new Set(["menu", "name"]));
});

it("is overtyped as a whole also when its value has changed since it was entered", async () => {
  const tell = vi.fn();
  const field = (value: number) => <ToolNumberInput unit="" value={value} onCommit={tell} />;
  const { rerender } = render(field(10));
  await userEvent.tab();
  // The value changes while the field has the focus; the 12 has to replace all of 11.5, not join
  // it.
  rerender(field(11.5));
  await userEvent.keyboard("12{Enter}");
  expect(tell).toHaveBeenCalledExactlyOnceWith(12);
});

it("says that a formula is in millimetres while numbers are in inches", async () => {
  preferencesStore.getState().setPreference("units", "in");
  const { container, rerender } = render(FIELDS.expression(vi.fn()));
  const unit = () => container.querySelector(".ov-field-unit")?.textContent;
  expect(unit()).toBe("in");
  // "2*5" names no parameter, so it counts as a formula only because it equals the `expression` in
  // force.
  rerender(cloneElement(FIELDS.expression(vi.fn()), { expression: "2*5" }));
  expect(unit()).toBe("mm");
  // The 3 replaces the whole formula and is a plain number again, hence inches. Adding `width`
  // below makes it a formula before anything is committed.
  await userEvent.keyboard("{Tab}3");
  expect(unit()).toBe("in");
  await userEvent.keyboard("*width");
  expect(unit()).toBe("mm");
});

it("replaces a number that was clicked by what is typed", async () => {
  const told: unknown[] = [];
  render(FIELDS.number((value) => told.push(value)));
  // Focuses without the Tab key, which would select the text by itself.
  act(() => screen.getByRole("spinbutton").focus());
  await userEvent.keyboard("7{Enter}");
  expect(told).toEqual([7]);
});

it("gives Escape to the innermost thing only, and keeps a dialog's keys and focus inside it", async () => {
  const told: string[] = [];
  render(
    <ModalDialog open title="Size" onClose={() => told.push("dialog")}>
      <input />
    </ModalDialog>,
  );
  // `push` returns the new length, so this handler answers true. It is registered after the dialog
  // has opened, and is told before it.
  const remove = registerEscapeHandler("tool", () => told.push("tool") > 0);
  // Each keydown that got as far as the window would be noted as "command", so the expected lists
  // also prove that none did.
  window.addEventListener("keydown", () => told.push("command"), { once: true });
  await userEvent.keyboard("{Tab}{Escape}{Delete}");
  expect(told).toEqual([]);
  await userEvent.keyboard("{Tab}{Escape}");
  // With the tool's handler gone, the next Escape goes to the dialog.
  remove();
  await userEvent.keyboard("{Escape}");
  expect(told).toEqual(["tool", "dialog"]);
  // `onClose` only takes a note and `open` stays true, so the dialog is still there and has to
  // hold the focus.
  expect(document.activeElement).toBe(screen.getByRole("button", { name: "Close dialog" }));
});

it("closes a dialog at Escape before it ends the mode of a card beneath", async () => {
  const told: string[] = [];
  const Card = () => {
    // Registered in the same render as the open dialog, unlike the handler in the test before, and
    // here the dialog has to come first.
    useEscapeHandler("tool", () => void told.push("card"));
    return null;
  };
  const withDialog = (open: boolean) => (
    <>
      <Card />
      <ModalDialog open={open} title="Settings" onClose={() => told.push("dialog")}>
        Units
      </ModalDialog>
    </>
  );
  const { rerender } = render(withDialog(true));
  await userEvent.keyboard("{Escape}");
  // The dialog closes only when its parent says so; after that, Escape reaches the card.
  rerender(withDialog(false));
  await userEvent.keyboard("{Escape}");
  expect(told).toEqual(["dialog", "card"]);
});
