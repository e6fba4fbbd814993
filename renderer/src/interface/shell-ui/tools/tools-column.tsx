/*
 * Renders the side column as a navigation region whose content follows the UI state: root tools,
 * one opened group, selection commands, the actions of a running tool, or a column supplied by the
 * mode. The opened group is local state tied to the UI state it was opened in. toolColumnContent
 * picks the content from both, and a layout effect then repairs keyboard focus if the change
 * removed the focused button.
 */
import { useLayoutEffect, useRef, useState, type KeyboardEvent, type ReactNode } from "react";

import { useFirstClicks } from "#interface/kit/buttons/first-click.ts";
import { wrappedMove } from "#interface/kit/focus.ts";
import { toolColumnContent } from "#store/commands/chrome-regions.ts";
import { isBarePress } from "#store/commands/key-strings.ts";

import type { Chrome } from "../frame/use-chrome.ts";

import type { ColumnProps, Drill } from "./drill.ts";
import { ToolsColumnDrill, ToolsColumnRoot } from "./group-column.tsx";
import { SelectionCommandsColumn } from "./selection-column.tsx";
import { ToolActions } from "./tool-actions.tsx";

import "./tools-column.css";

function moveFocus(event: KeyboardEvent<HTMLElement>): void {
  if (!isBarePress(event)) return;
  // Disabled buttons are left out, so the index and the length count just the stops that can take
  // focus. With focus elsewhere, findIndex gives -1 and the key passes on untouched.
  const buttons = [...event.currentTarget.querySelectorAll<HTMLElement>("button:enabled")];
  const at = buttons.findIndex((button) => button === event.target);
  const next = at < 0 ? undefined : wrappedMove(event.key, at, buttons.length);
  if (next === undefined) return;
  event.preventDefault();
  event.stopPropagation();
  buttons[next]?.focus();
}

/** The bar at the side: what can be done now, by what is selected or running. */
export function ToolsColumn({ chrome: { ui, mode, labels } }: { readonly chrome: Chrome }): ReactNode {
  // The drill is stored with the ui.state it was opened in, so a group can't reappear after the
  // state has changed.
  const [open, setOpen] = useState<{ readonly drill: Drill; readonly in: string } | null>(null);
  // Setting state during render makes React render again at once, before the stale group reaches
  // the screen. The guard on open ends the loop, since the second pass finds null.
  if (open && open.in !== ui.state) setOpen(null);
  const drill = open?.drill ?? null;
  const content = toolColumnContent(ui, drill);

  // The button that had the keyboard goes with the content, and the focus would fall back to the page.
  const column = useRef<HTMLElement>(null);
  // True while focus inside the column is of the :focus-visible kind, so a pointer user doesn't
  // get focus moved for them.
  const hasKeyboard = useRef(false);
  const shown = useRef({ content, drill });
  useLayoutEffect(() => {
    // The ref still holds the previous content and drill here. It must be read before it is
    // overwritten, because the old drill names the button to return to.
    const before = shown.current;
    shown.current = { content, drill };
    // Focus on the body means that the focused button is gone. Focus that has already moved
    // elsewhere is left alone.
    if (!hasKeyboard.current || document.activeElement !== document.body) return;
    hasKeyboard.current = false;
    // The keys now belong to the tool.
    if (content === "tool") return;
    // Going back from a group lands on the button that opened it; without a match, the first
    // enabled button takes the focus.
    const opener = column.current?.querySelector<HTMLElement>(`[data-drill="${before.drill}"]`);
    (opener ?? column.current?.querySelector<HTMLElement>("button:enabled"))?.focus();
  }, [content, drill]);

  const props: ColumnProps = {
    ui,
    layout: labels ? "row" : "icon",
    // A null drill stays null and so closes the group; any other is stamped with the current
    // state.
    onDrill: (next) => setOpen(next && { drill: next, in: ui.state }),
  };
  return (
    // oxlint-disable-next-line jsx-a11y/no-noninteractive-element-interactions -- leads the focus among its buttons
    <nav
      ref={column}
      aria-label="Tools"
      data-chrome="tools-column"
      data-tooltip-side="right"
      onClickCapture={useFirstClicks()}
      onKeyDown={moveFocus}
      onFocus={({ target }) => (hasKeyboard.current = target.matches(":focus-visible"))}
      onBlur={() => (hasKeyboard.current = false)}
    >
      {content === "roots" && <ToolsColumnRoot {...props} />}
      {content === "group" && drill !== null && <ToolsColumnDrill {...props} drill={drill} />}
      {content === "selection" && <SelectionCommandsColumn {...props} />}
      {content === "tool" && <ToolActions layout={props.layout} />}
      {content === "mode" && mode?.toolColumn && <mode.toolColumn labels={labels} />}
    </nav>
  );
}
