/*
 * Checks through the rendered card that the Face choice reacts to a second click, although its
 * value is "face" both times.
 */
import { cleanup, render, screen } from "@testing-library/react";
import { userEvent } from "@testing-library/user-event";
import { afterEach, expect, it } from "vitest";

import { documentStore } from "#store/document/document-store.ts";

import { SectionViewPanel } from "./section-panel.tsx";

const HINT = "Click a planar face in the view.";

afterEach(cleanup);

it("waits for another face when one is cut at already, and stops waiting", async () => {
  // With a plane set, the radio is already checked, so an ordinary change event would not come
  // from clicking it.
  documentStore.getState().setSectionPlane({ normal: [0, 0, 1], origin: [0, 0, 0], label: "Face of lid" });
  render(<SectionViewPanel />);
  const face = screen.getByRole("radio", { name: "Face" });
  await userEvent.click(face);
  expect(screen.queryByText(HINT)).toBeTruthy();
  await userEvent.click(face);
  expect(screen.queryByText(HINT)).toBeNull();
});
