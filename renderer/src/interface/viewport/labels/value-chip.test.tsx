/*
 * Types into an open ValueField and checks what reaches the label's commit: nothing for text that
 * is no number, nothing for a rounded value left as it was, and otherwise the typed number.
 */
import { cleanup, render } from "@testing-library/react";
import { userEvent } from "@testing-library/user-event";
import { afterEach, expect, it, vi } from "vitest";

import { ValueField } from "./value-chip.tsx";

afterEach(cleanup);

const label = { key: "factor", label: "Factor", unit: "ratio", at: [0, 0, 0] } as const;

it("closes without a word, and leaves the value, when what was typed is none", async () => {
  const [commit, onClose] = [vi.fn<(value: number) => void>(), vi.fn<() => void>()];
  render(
    <ValueField label={{ ...label, value: 2, commit }} x={0} y={0} lengthUnit="mm" typed={null} onClose={onClose} />,
  );
  // The text is selected at first, as typed is null, so the field holds just "5-" when Enter
  // comes.
  await userEvent.keyboard("5-{Enter}");
  expect(onClose).toHaveBeenCalledOnce();
  expect(commit).not.toHaveBeenCalled();
});

it("takes the shown digits for the value once they are typed, though the value has more of them", async () => {
  const commit = vi.fn<(value: number) => void>();
  const open = (): unknown =>
    render(
      <ValueField
        label={{ ...label, value: 4 / 3, commit }}
        x={0}
        y={0}
        lengthUnit="mm"
        typed={null}
        onClose={() => {}}
      />,
    );
  open();
  await userEvent.keyboard("{Enter}");
  expect(commit).not.toHaveBeenCalled();
  cleanup();
  // The same 4/3, shown as 1.33, so only the typing differs from the first round.
  open();
  await userEvent.keyboard("1.33{Enter}");
  expect(commit).toHaveBeenCalledWith(1.33);
});
