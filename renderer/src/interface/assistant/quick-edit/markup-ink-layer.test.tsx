/*
 * Checks who gets the undo key while markup is drawn: the ink layer as long as strokes are left,
 * the rest of the page after that. It runs against the real store and the registered History
 * commands, as the layer finds out through them whether a key means undo.
 */
import { cleanup, render } from "@testing-library/react";
import { userEvent } from "@testing-library/user-event";
import { afterEach, expect, it, vi } from "vitest";

import { registerCommands } from "#store/commands/command-registry.ts";
import { HISTORY_COMMANDS } from "#store/commands/history-commands.ts";

import { MarkupInkLayer } from "./markup-ink-layer.tsx";
import { quickEditActions, quickEditStore } from "./quick-edit-store.ts";

afterEach(cleanup);

async function strokesAfterUndo(): Promise<number> {
  await userEvent.keyboard("{Control>}z{/Control}");
  return quickEditStore.getState().strokes.length;
}

it("takes back strokes while there are any, and leaves the key to the History then", async () => {
  registerCommands(0, HISTORY_COMMANDS, "any");
  render(<MarkupInkLayer host={{ element: document.body }} />);
  const others = vi.fn();
  // Stands for any other listener of the page. Pressing Control is a keydown too, so only "z" is
  // counted.
  window.addEventListener("keydown", ({ key }) => key === "z" && others());

  quickEditActions.openBox({ drawing: true });
  quickEditActions.beginStroke([0.25, 0.25]);
  quickEditActions.beginStroke([0.5, 0.5]);
  // The two awaits run one after the other, so the counts go from two strokes to 1 and then to 0.
  expect([await strokesAfterUndo(), await strokesAfterUndo()]).toEqual([1, 0]);
  expect(others).not.toHaveBeenCalled();
  await strokesAfterUndo();
  expect(others).toHaveBeenCalledOnce();
});
