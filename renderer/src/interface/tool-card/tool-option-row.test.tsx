/*
 * Clicks the label text of an unticked toggle, which must reach the checkbox and report `true`
 * exactly once.
 */
import { render, screen } from "@testing-library/react";
import userEvent from "@testing-library/user-event";
import { expect, it, vi } from "vitest";

import { ToolOptionRows } from "./tool-option-row.tsx";

it("ticks an option by a click on its label", async () => {
  const onChange = vi.fn();
  render(<ToolOptionRows options={[{ kind: "toggle", id: "copy", label: "Copy", value: false, onChange }]} />);
  await userEvent.click(screen.getByText("Copy"));
  expect(onChange.mock.calls).toEqual([[true]]);
});
