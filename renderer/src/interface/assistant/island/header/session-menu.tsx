/*
 * Offers the project's sessions to switch between, together with starting, renaming and deleting
 * one and opening the settings. What can be chosen depends on whether a turn is running and
 * whether a session is active. Renaming happens elsewhere: the menu just sets a flag in the shared
 * store, and the title turns into a field.
 */
import type { ReactNode, RefObject } from "react";

import { anchorRect } from "#interface/kit/layers/follow-anchor.ts";
import { MenuItem } from "#interface/kit/menus/menu-item.tsx";
import { Menu, MenuHeading, MenuSeparator } from "#interface/kit/menus/menu.tsx";
import { useSelected } from "#store/use-selected.ts";

import { assistantSessionStore } from "../../conversations/session-store.ts";
import { assistantActions } from "../../runtime/assistant-actions.ts";
import { assistantStore } from "../../runtime/assistant-store.ts";

import { renamingStore } from "./renaming-store.ts";

interface SessionMenuProps {
  readonly triggerRef: RefObject<HTMLButtonElement | null>;
  readonly onClose: () => void;
}

export function SessionMenu({ triggerRef, onClose }: SessionMenuProps): ReactNode {
  const isBusy = useSelected(assistantStore, ({ busy }) => busy);
  const { sessions, activeId } = useSelected(assistantSessionStore, (state) => state);
  // Rename and delete act on the active session, so they need one, and they wait for a running
  // turn to end.
  const canChange = activeId !== null && !isBusy;
  // The sessions are listed from last to first through a reversed copy, since reversing in place
  // would alter the store's own array. During a turn the other sessions are disabled, while the
  // active one stays enabled and checked.
  return (
    <Menu
      ariaLabel="Sessions"
      className="kor-chat-menu"
      triggerRef={triggerRef}
      placement={{ anchor: () => anchorRect(triggerRef.current) }}
      onClose={onClose}
    >
      <MenuItem
        disabled={isBusy}
        title={isBusy ? "After the running turn" : undefined}
        onSelect={() => assistantActions.newSession()}
      >
        New session
      </MenuItem>
      {sessions.length > 0 && (
        <>
          <MenuSeparator />
          <MenuHeading>This project</MenuHeading>
        </>
      )}
      {sessions.toReversed().map(({ id, name, state }) => (
        <MenuItem
          key={id}
          radio
          checked={id === activeId}
          aria-current={id === activeId || undefined}
          disabled={isBusy && id !== activeId}
          // A running turn counts as interrupted until it has ended.
          detail={state === "interrupted" && !(isBusy && id === activeId) && " · interrupted"}
          onSelect={() => {
            // Choosing the session that is already active does nothing beyond what the menu itself
            // does.
            if (id !== activeId) assistantActions.selectSession(id);
          }}
        >
          {name}
        </MenuItem>
      ))}
      <MenuSeparator />
      <MenuItem disabled={!canChange} onSelect={() => renamingStore.setState({ renaming: true })}>
        Rename…
      </MenuItem>
      <MenuItem
        disabled={!canChange}
        onSelect={() => {
          // The item is already disabled without an active session; the check also narrows the id
          // from null for the call.
          if (activeId !== null) assistantActions.deleteSession(activeId);
        }}
      >
        Delete this session
      </MenuItem>
      <MenuSeparator />
      <MenuItem onSelect={() => assistantActions.openSettings("skills")}>Skills…</MenuItem>
      <MenuItem onSelect={() => assistantActions.openSettings("general")}>Assistant settings…</MenuItem>
    </Menu>
  );
}
