/*
 * Checks the island through the rendered page: state is put straight into the document store, and
 * text and progress are read back by role. No kernel runs. The store is shared by the tests, so it
 * is emptied after each of them.
 */
import { cleanup, fireEvent, render, screen } from "@testing-library/react";
import { afterEach, expect, it } from "vitest";

import type { KernelProgress } from "#kernel/library/kernel-status.ts";
import { documentStore } from "#store/document/document-store.ts";

import { KernelActivityIsland } from "./kernel-activity-island.tsx";

afterEach(() => {
  cleanup();
  documentStore.setState({ kernelActivity: null, kernelNotice: null });
});

const fillet: KernelProgress = { phase: "model", done: 2, total: 5, featureId: "f3", featureName: "Fillet 1" };

// A null percent means that the bar has no aria-valuenow. The fillet case gives 2 / 5 = 40, and a
// total of 0 gives no value, since there is nothing to divide by.
it.each<[text: string, percent: string | null, progress: KernelProgress | null]>([
  ["Updating model… Starting", null, null],
  ["Updating model… Fillet 1 (3 of 5)", "40", fillet],
  ["Updating model… feature (1 of 0)", null, { ...fillet, done: 0, total: 0, featureName: null }],
  ["Updating model… Building the display mesh", "100", { ...fillet, phase: "tessellate" }],
])("reads %s", (text, percent, progress) => {
  documentStore.setState({ kernelActivity: { jobId: 1, channel: "document", revision: 1, startedAt: 0, progress } });
  render(<KernelActivityIsland />);
  expect(screen.getByRole("status").textContent).toBe(text);
  expect(screen.getByRole("progressbar").getAttribute("aria-valuenow")).toBe(percent);
});

it("shows what the kernel says until it is dismissed", () => {
  documentStore.setState({ kernelNotice: "Computation cancelled." });
  render(<KernelActivityIsland />);
  expect(screen.getByRole("alert").textContent).toContain("Computation cancelled.");
  fireEvent.click(screen.getByRole("button", { name: "Dismiss notice" }));
  // The click must pass through the store's dismissal, as the notice is drawn for as long as the
  // store holds it.
  expect(screen.queryByRole("alert")).toBeNull();
});
