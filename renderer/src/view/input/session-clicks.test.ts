/*
 * Checks how clicks reach a command that is still collecting picks, with the real document store
 * behind them. The cases share that store, so each empties the selection before it begins a
 * session. The session is read from the store, handed to a click, and its outcome is read back
 * from the store.
 */
import { expect, it } from "vitest";

import { EMPTY_EVALUATION } from "#foundation/model/evaluation/evaluation-result.ts";
import type { SelectionItem } from "#foundation/model/selection/selection-item.ts";
import { documentStore } from "#store/document/document-store.ts";
import { setPickSessionFinisher } from "#store/picking/pick-session-finisher.ts";
import { isPickTool } from "#store/tools/active-tool.ts";
import { boxBody } from "#test/support/view/box-body.ts";

import { alsoMeant } from "./also-meant.ts";
import { SessionClicks } from "./session-clicks.ts";

const { getState, setState } = documentStore;
const face: SelectionItem = { kind: "face", bodyId: "box", faceKey: "+z" };
const body: SelectionItem = { kind: "body", bodyId: "box" };

setState({ evaluation: { ...EMPTY_EVALUATION, bodies: [boxBody("box", [0, 0, 0], [9, 9, 9])] } });
// Turns a session that has its picks into a started tool, so an expected `on` means finished and
// `picks` means still collecting.
setPickSessionFinisher(({ activeTool }) => {
  if (!isPickTool(activeTool)) return;
  setState({
    selection: activeTool.picks.flat(),
    activeTool: { kind: "started", phase: "preview", on: activeTool.picks },
  });
});

it.each([
  ["transform.mirror", { picks: [[body], []] }],
  ["tools.subtract", { picks: [[body], []], step: 1, problem: null }],
  ["transform.moveRotate", { on: [[body]] }],
  ["tools.extrude", { on: [[face]] }],
])("takes a double click for %s once, and as the body where that will do", (commandId, tool) => {
  getState().clearSelection();
  getState().beginPickSession(commandId);
  const { activeTool } = getState();
  const clicks = new SessionClicks();
  if (isPickTool(activeTool)) clicks.click(activeTool, face);
  // Extrude has no use for a body: the double click still counts as completed, but the face stays.
  expect(clicks.completes(body, true)).toBe(true);
  expect(getState().activeTool).toMatchObject(tool);
  // The first call used up the remembered session, so one double click can't count twice.
  expect(clicks.completes(body, true)).toBe(false);
});

it("takes what lies beside the pointer when the command has no use for what is under it", () => {
  const edge: SelectionItem = { kind: "edge", bodyId: "box", edgeKey: "+x|+z" };
  const click = (near: readonly SelectionItem[]): void => {
    getState().beginPickSession("tools.extrude");
    const { activeTool } = getState();
    if (isPickTool(activeTool)) new SessionClicks().click(activeTool, edge, () => near);
  };
  getState().clearSelection();
  click([edge]);
  // With no usable neighbour the edge itself is tried, which brings up the command's problem.
  expect(getState().activeTool).toMatchObject({ picks: [[]], problem: "Click a sketch profile or a planar face." });
  click([edge, face]);
  expect(getState().activeTool).toMatchObject({ on: [[face]] });
});

it("says what to do with a mesh instead of taking it", () => {
  getState().clearSelection();
  getState().beginPickSession("tools.hole");
  const { activeTool } = getState();
  if (isPickTool(activeTool)) new SessionClicks().click(activeTool, { kind: "mesh", meshId: "bracket" });
  expect(getState().activeTool).toMatchObject({ picks: [[]], problem: expect.stringContaining("convert it") });
});

it("takes the body that ends flush with the target as the tool, whichever of the two the picture shows", () => {
  // Both tops lie at z = 9, so the ray down from z = 50 at (3, 4) meets both bodies at a depth of
  // 41.
  const bodies = [boxBody("box", [0, 0, 0], [9, 9, 9]), boxBody("peg", [2, 2, 4], [5, 5, 9])];
  const view = {
    rayAt: () => ({ origin: [3, 4, 50], direction: [0, 0, -1] }) as const,
    targetsNear: () => [],
    visibleBodies: () => bodies,
  };
  getState().clearSelection();
  getState().beginPickSession("tools.subtract");
  for (let count = 0; count < 2; count++) {
    // Read afresh for each click: judged by the first session, the face would still count as
    // usable and the peg would not be looked for.
    const { activeTool } = getState();
    if (isPickTool(activeTool)) new SessionClicks().click(activeTool, face, () => alsoMeant(view, [0, 0], 8, null));
  }
  expect(getState().activeTool).toMatchObject({ picks: [[body], [{ kind: "body", bodyId: "peg" }]], problem: null });
});
