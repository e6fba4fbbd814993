/*
 * Checks the parameters panel by its layout: whether any input's text is wider than its box, and
 * how much height the panel body keeps. Each test loads its own parameters into the shared
 * document store, then renders the panel in a flex column 288 pixels wide.
 */
import { cleanup, render, screen } from "@testing-library/react";
import { afterEach, beforeAll, expect, it } from "vitest";
import { userEvent } from "vitest/browser";

import { registerDocumentModel } from "#foundation/model/document-model.ts";
import { documentStore } from "#store/document/document-store.ts";
import { installModules } from "#store/modules/install-modules.ts";

import "#interface/theme.css";

import { parametersModule } from "../parameters-module.ts";

import { ParametersPanel } from "./parameters-panel.tsx";

/**
 * The expression key is absent, not undefined, for a parameter without a formula.
 */
const named = (name: string, value: number, expression?: string) =>
  ({ id: name, name, unit: "mm", value, ...(expression !== undefined && { expression }) }) as const;

beforeAll(() => {
  registerDocumentModel();
  installModules([parametersModule]);
});

afterEach(cleanup);

it("shows names and values whole, which share a line where they fit", () => {
  const parameters = [
    named("thick", 13.95),
    named("output_ratio", 3),
    named("wall", 120.255),
    named("shaft_distance_outer", 70, "2*33+output_ratio"),
  ];
  documentStore.getState().loadDocument([], { parameters });
  const { container } = render(
    <div style={{ display: "flex", flexDirection: "column", width: 288 }}>
      <ParametersPanel />
    </div>,
  );
  const fields = [...container.querySelectorAll("input")];
  // An input whose text doesn't fit has a scrollWidth above its clientWidth. Comparing the values
  // of such inputs with an empty list makes a failure print the very texts that were cut off.
  expect(fields.filter(({ scrollWidth, clientWidth }) => scrollWidth > clientWidth).map(({ value }) => value)).toEqual(
    [],
  );
  // One input for the name and one for the value of each parameter. Without this count, the check
  // above would also pass if no input were there.
  expect(fields).toHaveLength(2 * parameters.length);
});

it("keeps a row in sight above the long list of what uses a parameter", async () => {
  const wall = { id: "wall", name: "wall", unit: "mm", value: 3 } as const;
  // Twelve formulas read wall, so the refusal to delete it has plenty to list.
  const users = Array.from({ length: 12 }, (_, k) => ({ ...wall, id: `u${k}`, name: `user${k}`, expression: "wall" }));
  documentStore.getState().loadDocument([], { parameters: [wall, ...users] });
  // As low as the dock makes a panel.
  render(
    <div style={{ display: "flex", flexDirection: "column", width: 288, height: 160 }}>
      <ParametersPanel />
    </div>,
  );
  await userEvent.dblClick(screen.getByLabelText("Delete wall"));
  await screen.findByRole("alert");
  const row = screen.getByLabelText("wall value or expression");
  expect(row.closest(".kor-panel-body")?.clientHeight).toBeGreaterThan(row.offsetHeight);
});
