/*
 * Renders the chooser in a browser and measures where its menu lands, both with room to spare and
 * near the right edge.
 */
import { cleanup, render, screen } from "@testing-library/react";
import { afterEach, expect, it } from "vitest";

import type { CandidateRow } from "#view/picking/candidates.ts";

import "../../theme.css";

import { OverlapChooser } from "./overlap-chooser.tsx";

afterEach(cleanup);

const rows = ["top", "side"].map((faceKey): CandidateRow => {
  const item = { kind: "face", bodyId: "part", faceKey } as const;
  return { item, kind: "face", label: faceKey, owner: "Part", occluded: false };
});

// The menu opens 12 pixels from the click, so 100 gives 112. At 150 from the right edge its 260
// pixels don't fit, and it moves left until 8 remain: 260 + 8 = 268.
it.each([
  ["beside the pointer", 100, 112],
  ["no further aside than the view needs", innerWidth - 150, innerWidth - 268],
])("opens %s", (_place, x, left) => {
  render(<OverlapChooser x={x} y={60} candidates={rows} onChoose={() => {}} onHover={() => {}} onClose={() => {}} />);
  const menu = screen.getByRole("menu", { name: "Overlapping items" }).getBoundingClientRect();
  expect([menu.left, menu.top, menu.width]).toEqual([left, 72, 260]);
});
