/*
 * Checks, with real layout and pointer events, that a field's error message doesn't cost the user
 * a click.
 */
import { cleanup, render, screen } from "@testing-library/react";
import { afterEach, expect, it, vi } from "vitest";
import { userEvent } from "vitest/browser";

import "../theme.css";

import { Button } from "./button.tsx";
import { ModalDialog } from "./modal-dialog.tsx";
import { NumberField } from "./number-field.tsx";

afterEach(cleanup);

it("says what is wrong only after the click that left the field, which would miss its button otherwise", async () => {
  const press = vi.fn<() => void>();
  render(
    <ModalDialog open title="Picture" onClose={press} actions={<Button onClick={press}>Cancel</Button>}>
      <NumberField aria-label="Width" value={100} min={16} invalidMessage={"Much too narrow. ".repeat(40)} />
    </ModalDialog>,
  );
  await userEvent.fill(screen.getByRole("spinbutton"), "8");
  await userEvent.click(screen.getByText("Cancel"));
  // Pressing the button takes the focus from the field. If the long message appeared then, Cancel
  // would move away before the release, and no click would reach it.
  expect(press).toHaveBeenCalledOnce();
  expect(await screen.findByRole("alert")).toBeTruthy();
});
