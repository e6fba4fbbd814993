/*
 * Renders the status bar against the real document store and checks that a failed computation is
 * explained and can be started again.
 */
import { cleanup, fireEvent, render, screen } from "@testing-library/react";
import { afterEach, expect, it } from "vitest";

import { documentStore } from "#store/document/document-store.ts";

import { StatusBar } from "./status-bar.tsx";

afterEach(cleanup);

it("says why the model is missing although the kernel is ready, and has it computed again", () => {
  const evaluationError = { code: "cancelled", message: "Computation cancelled." } as const;
  documentStore.setState({
    kernelStatus: "ready",
    kernelMessage: "CAD kernel ready",
    evaluationPending: false,
    evaluationError,
  });
  render(<StatusBar withSelection />);
  expect(screen.getByRole("status").textContent).toContain(evaluationError.message);
  fireEvent.click(screen.getByRole("button", { name: "Compute again" }));
  // The click clears the error and marks the computation as pending at once; with nothing
  // selected, no status line is left.
  expect(documentStore.getState()).toMatchObject({ evaluationPending: true, evaluationError: null });
  expect(screen.queryByRole("status")).toBeNull();
});
