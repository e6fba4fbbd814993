/*
 * Lays out the pickers for model, effort and scope under the composer, with a button at the far
 * end that attaches the selection. Pressing that button prevents the default of the mouse press,
 * so the focus stays where it was, for instance in the message being typed.
 */
import AtSign from "lucide-react/icons/at-sign";
import type { ReactNode } from "react";

import { IconButton } from "#interface/kit/buttons/icon-button.tsx";
import { useSelected } from "#store/use-selected.ts";

import { assistantActions } from "../../runtime/assistant-actions.ts";
import { assistantStore } from "../../runtime/assistant-store.ts";

import { EffortPicker } from "./effort-picker.tsx";
import { ModelPicker } from "./model-picker.tsx";
import { ScopePicker } from "./scope-picker.tsx";

export function ComposerToolbar(): ReactNode {
  // Changes only the tip: the button works during a turn too.
  const isBusy = useSelected(assistantStore, ({ busy }) => busy);
  return (
    <div className="kor-chat-pickers" data-tooltip-side="top">
      <ModelPicker />
      <EffortPicker />
      <ScopePicker />
      <span className="ov-spacer" />
      <IconButton
        icon={AtSign}
        label="Add selection"
        tip={
          isBusy
            ? "Attach what you selected to your next message (the agent keeps its own selection)"
            : "Attach the selected bodies, faces, edges or steps (@)"
        }
        onMouseDown={(event) => event.preventDefault()}
        onClick={() => assistantActions.addSelection()}
      />
    </div>
  );
}
