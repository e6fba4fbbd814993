/** The sketching module on the document store, with the real solver and a kernel that waits to be asked. */

import { beforeAll, beforeEach } from "vitest";

import { registerDocumentModel } from "#foundation/model/document-model.ts";
import type { SketchSession } from "#modules/sketching/session/sketch-session.ts";
import { currentSketchSession, sketchSessionStore } from "#modules/sketching/session/store.ts";
import type { ToolInput } from "#modules/sketching/session/tool-actions.ts";
import { sketchingModule } from "#modules/sketching/sketching-module.ts";
import type { SketchToolName } from "#modules/sketching/tools/sketch-tools.ts";
import { documentStore } from "#store/document/document-store.ts";
import type { CoreModule } from "#store/modules/core-module.ts";
import { installModules } from "#store/modules/install-modules.ts";
import { setSketchSolverFactory } from "#store/sketch-solver.ts";

import { ScriptedKernel } from "../kernel/scripted-kernel.ts";

import { sketchSolver } from "./sketch-solver.ts";
import { click, typed } from "./tool-events.ts";

export const model = documentStore.getState;
export const sketching = sketchSessionStore.getState;

export function withSketching(...others: readonly CoreModule[]): void {
  beforeAll(() => {
    registerDocumentModel();
    installModules([...others, sketchingModule]);
  });
  beforeEach(() => {
    model().attachKernel(new ScriptedKernel());
    model().loadDocument([]);
    setSketchSolverFactory(() => sketchSolver);
  });
}

export function session(): SketchSession {
  const open = currentSketchSession();
  if (!open) throw new Error("No sketch is open");
  return open;
}

/** As fast as a hand never is: no input waits for the one before it. */
export function draw(tool: SketchToolName, ...events: readonly ToolInput[]): Promise<void> {
  sketching().setTool(tool);
  for (const event of events) void sketching().dispatch(event);
  return sketching().whenIdle();
}

/** 40 by 20 at the origin, fully constrained: the corners p1 to p4, the sides l1 to l4, the dimensions d1 and d2. */
export const drawPlate = (): Promise<void> =>
  draw("rectangle", click([0, 0], { pointId: "origin" }), typed("width", 40), typed("height", 20));
