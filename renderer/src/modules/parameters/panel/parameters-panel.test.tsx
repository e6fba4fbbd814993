import { render, screen } from "@testing-library/react";
import { userEvent } from "@testing-library/user-event";
import { expect, it } from "vitest";

import { registerDocumentModel } from "#foundation/model/document-model.ts";
import { documentStore } from "#store/document/document-store.ts";
import { installModules } from "#store/modules/install-modules.ts";

import { parametersModule } from "../parameters-module.ts";

import { ParametersPanel } from "./parameters-panel.tsx";

it("forgets why a change was refused once nothing is in its way", async () => {
  registerDocumentModel();
  installModules([parametersModule]);
  const wall = { id: "wall", name: "wall", unit: "mm", value: 3 } as const;
  documentStore.getState().loadDocument([], { parameters: [wall] });
  documentStore.setState({ activeTool: { kind: "any", phase: "preview" } });
  render(<ParametersPanel />);
  await userEvent.type(screen.getByLabelText("wall value or expression"), "4{Enter}");
  expect(await screen.findByText(/active tool/u)).toBeTruthy();
  documentStore.setState({ activeTool: null });
  await expect.poll(() => screen.queryByText(/active tool/u)).toBeNull();
});
