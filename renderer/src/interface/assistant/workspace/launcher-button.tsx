/*
 * Draws the button that toggles the chat: pressed while the chat is open, with a dot while the
 * assistant is busy, and absent where no assistant can be reached.
 */
import Bot from "lucide-react/icons/bot";
import type { ReactNode } from "react";

import { ChromeButton, type ChromeLayout } from "#interface/kit/buttons/chrome-button.tsx";
import { useSelected } from "#store/use-selected.ts";

import { assistantActions } from "../runtime/assistant-actions.ts";
import { assistantStore } from "../runtime/assistant-store.ts";

import { hasAssistant } from "./assistant-available.ts";

/** Shows and hides the chat. */
export function AssistantLauncherButton({ layout }: { readonly layout: ChromeLayout }): ReactNode {
  // The hooks run before `hasAssistant` is asked, since React needs them in the same order at each
  // render.
  const isOpen = useSelected(assistantStore, ({ open }) => open);
  const isBusy = useSelected(assistantStore, ({ busy }) => busy);
  return (
    hasAssistant() && (
      <ChromeButton
        icon={<Bot size={18} />}
        label="Assistant"
        aria-label={isBusy ? "Assistant (working)" : "Assistant"}
        tip="Assistant: describe a part, get an editable model"
        dot={isBusy ? "success" : undefined}
        layout={layout}
        pressed={isOpen}
        onClick={() => assistantActions.setOpen(!isOpen)}
      />
    )
  );
}
