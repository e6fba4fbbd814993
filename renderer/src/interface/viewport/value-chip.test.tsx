/*
 * Opens the field of a ratio of 4/3 twice, first pressing Enter alone and then typing 1.33, and
 * looks at what reaches `commit`.
 */
import { cleanup, render } from "@testing-library/react";
import { userEvent } from "@testing-library/user-event";
import { afterEach, expect, it, vi } from "vitest";

import { ValueField } from "./value-chip.tsx";

afterEach(cleanup);

it("takes the shown digits for the value once they are typed, though the value has more of them", async () => {
  const commit = vi.fn<(value: number) => void>();
  const label = { key: "factor", label: "Factor", unit: "ratio", value: 4 / 3, at: [0, 0, 0], commit } as const;
  // No click is needed before the keys, as the field takes the focus when it is mounted.
  const open = (): unknown =>
    render(<ValueField label={label} x={0} y={0} lengthUnit="mm" typed={null} onClose={() => {}} />);
  open();
  await userEvent.keyboard("{Enter}");
  expect(commit).not.toHaveBeenCalled();
  cleanup();
  open();
  await userEvent.keyboard("1.33{Enter}");
  expect(commit).toHaveBeenCalledWith(1.33);
});
