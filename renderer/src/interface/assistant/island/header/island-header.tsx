/*
 * Draws the top of the island: the session title with its menu, or a plain heading when the
 * assistant is not available, followed by the settings and hide buttons. The title has two forms,
 * a button that opens the menu and a field for renaming. A shared store picks between them, so the
 * menu and a typed command can both start a rename.
 */
import ChevronDown from "lucide-react/icons/chevron-down";
import PanelLeftClose from "lucide-react/icons/panel-left-close";
import Settings from "lucide-react/icons/settings";
import { useRef, useState, type ReactNode } from "react";

import { Button } from "#interface/kit/buttons/button.tsx";
import { IconButton } from "#interface/kit/buttons/icon-button.tsx";
import { RenameField } from "#interface/kit/fields/rename-field.tsx";
import { Tooltip } from "#interface/kit/layers/tooltip.tsx";
import { rightStackClasses } from "#interface/kit/panels/panel-classes.ts";
import { spokenName } from "#interface/kit/spoken-name.ts";
import { useSelected } from "#store/use-selected.ts";

import { assistantActions } from "../../runtime/assistant-actions.ts";
import { assistantStore } from "../../runtime/assistant-store.ts";
import { MAX_SESSION_NAME } from "../../runtime/conversation-actions.ts";
import { useActiveSession } from "../use-active-session.ts";

import { renamingStore } from "./renaming-store.ts";
import { SessionMenu } from "./session-menu.tsx";

/**
 * The hook inside the markup is called on each render, outside both branches, so the order of
 * hooks holds.
 */
export const IslandHeader = (): ReactNode => (
  <header className={rightStackClasses.header}>
    {useSelected(assistantStore, ({ available }) => available) ? (
      <SessionTitle />
    ) : (
      <span className="kor-panel-title">Assistant</span>
    )}
    <span className={rightStackClasses.headerSpacer} />
    <IconButton icon={Settings} label="Assistant settings" onClick={() => assistantActions.openSettings("general")} />
    <IconButton
      icon={PanelLeftClose}
      label="Hide assistant"
      tip="Hide (a running turn continues)"
      onClick={() => assistantActions.setOpen(false)}
    />
  </header>
);

function SessionTitle(): ReactNode {
  const session = useActiveSession();
  const isRenaming = useSelected(renamingStore, ({ renaming }) => renaming);
  // Kept here and not in the store, as the title button and the menu it opens are alone in using
  // it.
  const [isOpen, setIsOpen] = useState(false);
  const button = useRef<HTMLButtonElement>(null);
  // Without an active session there is no name to edit, so the flag has no effect and the button
  // stays.
  if (isRenaming && session) {
    // Closing the field must reset the shared flag, or the title would remain a field.
    return (
      <RenameField
        name={session.name}
        ariaLabel="Session name"
        maxLength={MAX_SESSION_NAME}
        onRename={(name) => assistantActions.renameSession(session.id, name)}
        onClose={() => renamingStore.setState({ renaming: false })}
      />
    );
  }
  const title = session?.name ?? "New session";
  // The tooltip gets no content while the menu is open, so the two don't overlap. The menu
  // receives the button's ref, as it is placed against that button.
  return (
    <>
      <Tooltip content={isOpen ? null : title} contents>
        <Button
          ref={button}
          variant="quiet"
          className="kor-panel-fold"
          aria-label={spokenName(title, "Session menu")}
          aria-haspopup="menu"
          aria-expanded={isOpen}
          onClick={() => setIsOpen(!isOpen)}
        >
          <span className="ov-truncate">{title}</span>
          <ChevronDown size={14} />
        </Button>
      </Tooltip>
      {isOpen && <SessionMenu triggerRef={button} onClose={() => setIsOpen(false)} />}
    </>
  );
}
