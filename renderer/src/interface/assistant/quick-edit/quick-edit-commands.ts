/*
 * Offers the quick edit card and its drawing mode as commands. The state they report is read from
 * `quickEditStore` when it is asked for, and both act only through `quickEditActions`.
 */
import { ENABLED, type Command } from "#store/commands/command.ts";

import { quickEditActions, quickEditStore } from "./quick-edit-store.ts";

export const QUICK_EDIT_COMMANDS: readonly Command[] = [
  {
    id: "assistant.quickEdit",
    label: "Quick Edit",
    group: "edit",
    effect: "view",
    when: { states: ["selection"] },
    keywords: ["ai", "agent", "assistant", "note", "change this", "markup", "prompt", "references"],
    // With one item selected the priority is -11, with none -100.
    availability: ({ selection }) => ({
      enabled: true,
      priority: selection.length > 0 ? -11 : -100,
      recommended: quickEditStore.getState().open,
    }),
    run: () => quickEditActions.openBox(),
  },
  {
    id: "assistant.markup",
    label: "Markup",
    group: "edit",
    effect: "view",
    adaptive: false,
    keywords: ["draw", "sketch over", "annotate", "pen", "ai", "agent", "quick edit", "mark up"],
    checked: () => quickEditStore.getState().drawing,
    availability: () => ENABLED,
    // Ending the drawing leaves the card open with its strokes; starting it opens the card as
    // well.
    run() {
      if (quickEditStore.getState().drawing) quickEditActions.setDrawing(false);
      else quickEditActions.openBox({ drawing: true });
    },
  },
];
