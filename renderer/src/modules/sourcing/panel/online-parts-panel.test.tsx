/*
 * Renders the panel against a stubbed fetch and checks that a new search can be sent while an
 * earlier one is pending.
 */
import { render, screen } from "@testing-library/react";
import { userEvent } from "@testing-library/user-event";
import { expect, it, vi } from "vitest";

import { OnlinePartsPanel } from "./online-parts-panel.tsx";

it("lets a second search take the place of the first, which still runs", async () => {
  // The request for the bearing settles only when its signal aborts; the other one answers at
  // once.
  vi.stubGlobal("fetch", (url: string, { signal }: RequestInit) =>
    url.includes("bearing")
      ? new Promise((_, reject) => signal?.addEventListener("abort", () => reject(signal.reason)))
      : Promise.resolve(Response.json({ items: [{ id: "sg90", name: "Servo SG90" }] })),
  );
  render(<OnlinePartsPanel />);
  const field = screen.getByRole("textbox");
  await userEvent.type(field, "bearing{Enter}");
  expect(await screen.findByRole("button", { name: "Searching" })).toBeTruthy();
  await userEvent.clear(field);
  // Submitting has to work while the button still says “Searching”.
  await userEvent.type(field, "servo{Enter}");
  expect(await screen.findByRole("listitem")).toHaveProperty("textContent", expect.stringContaining("Servo SG90"));
});
