/*
 * Checks that the frame asks its fields before it exports, with a number field whose maximum is
 * 8192.
 */
import { cleanup, render, screen } from "@testing-library/react";
import userEvent from "@testing-library/user-event";
import { afterEach, expect, it, vi } from "vitest";

import { NumberField } from "#interface/kit/fields/number-field.tsx";

import { ExportDialogFrame } from "./export-dialog-frame.tsx";

afterEach(cleanup);

it("exports nothing while a field holds what it can't take", async () => {
  const exportFile = vi.fn<() => Promise<boolean>>().mockResolvedValue(true);
  const close = vi.fn<() => void>();
  render(
    <ExportDialogFrame title="Picture" onExport={exportFile} onClose={close}>
      <NumberField aria-label="Width" defaultValue={100} max={8192} />
    </ExportDialogFrame>,
  );
  const user = userEvent.setup();
  const width = screen.getByRole("spinbutton");
  await user.clear(width);
  await user.type(width, "10000");
  await user.click(screen.getByText("Export"));
  // 10000 is too much, so the click exports nothing and leads the user back to the field.
  expect(document.activeElement).toBe(width);
  expect(exportFile).not.toHaveBeenCalled();

  await user.clear(width);
  await user.type(width, "8000");
  await user.click(screen.getByText("Export"));
  // 8000 fits. The dialog closes some time after the click, as the frame waits for a paint and
  // then for the export to answer true.
  await vi.waitFor(() => expect(close).toHaveBeenCalledOnce());
});
