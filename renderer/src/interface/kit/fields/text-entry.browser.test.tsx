/*
 * Checks in a real browser, where layout and clicks are genuine, that a refused number's message
 * doesn't push a dialog's button away from under the pointer.
 */
import { cleanup, render, screen } from "@testing-library/react";
import { afterEach, expect, it, vi } from "vitest";
import { userEvent } from "vitest/browser";

import "../../theme.css";

import { Button } from "../buttons/button.tsx";
import { ModalDialog } from "../layers/modal-dialog.tsx";

import { NumberField } from "./number-field.tsx";

afterEach(cleanup);

// The first case is refused by the click's own blur, the second by Enter before it.
it.each([
  ["comes only after the click that leaves the field", ""],
  ["of Enter stays for that click", "{Enter}"],
])("the message %s, which would miss its button otherwise", async (_, keys) => {
  const press = vi.fn<() => void>();
  render(
    <ModalDialog open title="Picture" onClose={press} actions={<Button onClick={press}>Cancel</Button>}>
      <NumberField aria-label="Width" value={100} min={16} invalidMessage={"Much too narrow. ".repeat(40)} />
    </ModalDialog>,
  );
  // 8 is below the minimum of 16, and the message is long enough to shift the layout.
  await userEvent.fill(screen.getByRole("spinbutton"), "8");
  if (keys) await userEvent.keyboard(keys);
  await userEvent.click(screen.getByText("Cancel"));
  expect(press).toHaveBeenCalledOnce();
  // Waits, since a message held back by the press appears only after the mouse is released.
  expect(await screen.findByRole("alert")).toBeTruthy();
});
