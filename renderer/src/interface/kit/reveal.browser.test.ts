/*
 * Lays out a scrolling panel inside a scrolling dock and checks which of the two moves.
 */
import { expect, it } from "vitest";

import { revealInPanel } from "./reveal.ts";

it("scrolls a row's own panel, and leaves the others where the pointer is", () => {
  document.body.innerHTML = `
    <div id="dock" style="height: 200px; overflow: auto">
      <div style="height: 180px"></div>
      <div id="panel" style="height: 100px; overflow: auto">
        <div style="height: 300px"></div>
        <div id="row" style="height: 20px"></div>
      </div>
    </div>`;
  revealInPanel(document.querySelector("#row"));
  // The panel holds 320 px and shows 100, so its last row needs 220; the dock could scroll by 80
  // but must not.
  const scrolled = ["#panel", "#dock"].map((part) => document.querySelector(part)?.scrollTop);
  expect(scrolled).toEqual([220, 0]);
});
