/*
 * Lists the Help menu's items, which open overlays by setting flags in uiStore, plus an update
 * item that follows the update status.
 */
import type { ReactNode } from "react";

import { MenuItem } from "#interface/kit/menus/menu-item.tsx";
import { useSelected } from "#store/use-selected.ts";

import { uiStore } from "../ui-store.ts";
import { describeUpdateStatus } from "../updates/describe-update-status.ts";
import { updateStore } from "../updates/update-store.ts";

export function HelpMenuItems(): ReactNode {
  // The setters are taken once per render without subscribing, since nothing drawn here depends on
  // uiStore's values.
  const { setShortcutOverlay, setSettingsOpen, setAboutOpen } = uiStore.getState();
  return (
    <>
      <MenuItem onSelect={() => setShortcutOverlay(true)}>Keyboard shortcuts</MenuItem>
      <MenuItem onSelect={() => setSettingsOpen(true)}>Settings…</MenuItem>
      <UpdateMenuItem />
      <MenuItem onSelect={() => setAboutOpen(true)}>About Orvane:CAD Korvath</MenuItem>
    </>
  );
}

/**
 * The item is absent without a status. In the unsupported, checking and installing phases it is
 * disabled; in others, such as downloading, it can be chosen and calls installNow. The status text
 * is its title in all phases.
 */
function UpdateMenuItem(): ReactNode {
  const status = useSelected(updateStore, (state) => state.status);
  if (!status) return null;
  const { phase } = status;
  return (
    <MenuItem
      disabled={phase === "unsupported" || phase === "checking" || phase === "installing"}
      title={describeUpdateStatus(status)}
      onSelect={() => void updateStore.getState().installNow()}
    >
      {phase === "ready" ? "Restart to update" : "Update now"}
    </MenuItem>
  );
}
