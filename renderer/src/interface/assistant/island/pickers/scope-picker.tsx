import ShieldCheck from "lucide-react/icons/shield-check";
import type { ReactNode } from "react";

import { MenuItem } from "#interface/kit/menus/menu-item.tsx";
import { MenuHeading, MenuSeparator } from "#interface/kit/menus/menu.tsx";

import { assistantActions } from "../../runtime/assistant-actions.ts";

import { MenuNote, PickerButton } from "./picker-button.tsx";
import { SCOPE_LINES } from "./scope-lines.ts";

/** Only tells what the assistant may do: there is nothing to choose. */
export const ScopePicker = (): ReactNode => (
  <PickerButton
    label="What the assistant may do: this project only, asks before deleting your work"
    tip="This project only · asks before deleting your work"
    icon={<ShieldCheck size={14} />}
    menuLabel="What the assistant may do"
  >
    <MenuHeading>
      <ShieldCheck size={14} /> This project only
    </MenuHeading>
    {SCOPE_LINES.map((line) => (
      <MenuNote key={line}>• {line}</MenuNote>
    ))}
    <MenuSeparator />
    <MenuItem onSelect={() => assistantActions.openSettings("general")}>Assistant settings…</MenuItem>
  </PickerButton>
);
