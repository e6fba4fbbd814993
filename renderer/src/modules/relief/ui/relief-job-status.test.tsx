/*
 * Follows one edit job through the status display: hidden at first, shown after a second of fake
 * time, then updated, cancelled and ended. The job enters through `showJob`, so the store and its
 * delay are tested along with the component.
 */
import { act, cleanup, fireEvent, render, screen } from "@testing-library/react";
import { afterEach, beforeEach, expect, it, vi } from "vitest";

import { reliefOf } from "#test/support/values/reliefs.ts";

import { showJob } from "../worker/shown-job.ts";

import { ReliefJobStatus } from "./relief-job-status.tsx";

beforeEach(() => void vi.useFakeTimers());
afterEach(() => {
  vi.useRealTimers();
  cleanup();
});

it("shows a job that takes long until it ends, and cancels it", () => {
  const relief = reliefOf(2, 2, () => 0);
  const cancel = vi.fn();
  render(<ReliefJobStatus />);
  const job = showJob({ type: "edit", relief, edit: { op: "denoise" } }, cancel);
  job.update(0.4, "Changing the heights");
  // The early update isn't lost: its text is what appears once the second has passed.
  expect(screen.queryByRole("status")).toBeNull();
  act(() => void vi.advanceTimersByTime(1000));
  expect(screen.getByRole("status").textContent).toBe("Denoising relief… Changing the heights");
  act(() => job.update(0.5, "Building the solid"));
  expect(screen.getByRole("progressbar").getAttribute("aria-valuenow")).toBe("50");
  fireEvent.click(screen.getByRole("button", { name: "Cancel" }));
  expect(cancel).toHaveBeenCalledOnce();
  act(() => job.end());
  expect(screen.queryByRole("status")).toBeNull();
});
