/*
 * Drives the hook through a series of renders, with a set that says which modes are on, and
 * records which of them are told to leave.
 */
import { renderHook } from "@testing-library/react";
import { expect, it } from "vitest";

import { installUiModules } from "./install-ui-modules.ts";
import { useLeaveReplacedWorkspaceModes } from "./workspace-modes.ts";

it("tells a mode once when another one or a tool takes over", () => {
  const on = new Set<string>();
  const left: string[] = [];
  installUiModules([
    {
      id: "modes",
      workspaceModes: ["a", "b"].map((id) => ({ id, useActive: () => on.has(id), leave: () => left.push(id) })),
    },
  ]);
  const { rerender } = renderHook(useLeaveReplacedWorkspaceModes, { initialProps: false });
  on.add("a");
  rerender(true);
  // "a" came on in this very render, together with the tool, so no mode was on before that would
  // have to go.
  expect(left).toEqual([]);
  on.add("b");
  rerender(false);
  on.delete("a");
  rerender(true);
  rerender(true);
  // "a" leaves when "b" joins it, "b" when the tool starts again; the last render changes nothing
  // and so adds no second "b".
  expect(left).toEqual(["a", "b"]);
});
