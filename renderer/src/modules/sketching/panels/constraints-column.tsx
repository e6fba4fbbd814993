/*
 * Shows the constraint commands of the open sketch as a vertical toolbar, with a separate button
 * for disconnecting. Label, shortcut and availability come from the command registry and clicks
 * run the command by its id, so the column has no constraint logic of its own. It renders nothing
 * while no sketch is open.
 */
import "./sketch-panels.css";
import { createElement, type ReactNode } from "react";

import { constraintPalette } from "#foundation/sketch-edit/constraint-palette.ts";
import { ChromeButton, ChromeGroup, ChromeSeparator } from "#interface/kit/buttons/chrome-button.tsx";
import { useCommandState } from "#interface/shell-ui/frame/use-command-state.ts";
import { commandIcon } from "#interface/ui-modules/built-in-icons.ts";
import { findCommand } from "#store/commands/command-registry.ts";
import { runCommandIfEnabled } from "#store/commands/run-command.ts";

import { useSession } from "./use-session.ts";

export function SketchConstraintsColumn({ labels }: { readonly labels: boolean }): ReactNode {
  const state = useCommandState();
  // The commands read both from the session.
  const sketch = useSession((session) => session.sketch);
  const selection = useSession((session) => session.selection);
  // This return has to stay below the hooks, which must run in the same order on every render.
  if (!sketch || !selection) return null;

  function button(id: string, glyph?: string): ReactNode {
    const command = findCommand(id);
    // An id that is not registered leaves a gap in the toolbar instead of an error.
    if (!command) return null;
    const { label, shortcut } = command;
    // Availability is worked out during render, so it is as fresh as the last one. That is why the
    // column subscribes to the sketch and the selection.
    const { enabled, reason } = command.availability(state);
    // With a shortcut H, "Horizontal" becomes "Horizontal (H)"; a disabled button adds the reason
    // after a dash.
    const named = shortcut ? `${label} (${shortcut})` : label;
    return (
      <ChromeButton
        key={id}
        icon={
          glyph ? (
            <span className="kor-constraint-glyph" data-text={glyph} aria-hidden />
          ) : (
            createElement(commandIcon(command), { size: 18 })
          )
        }
        label={label}
        tip={enabled ? named : `${named} — ${reason}`}
        layout={labels ? "row" : "icon"}
        mirrored
        disabled={!enabled}
        onClick={() => runCommandIfEnabled(id)}
      />
    );
  }

  return (
    <ChromeGroup
      vertical
      className="kor-sketch-constraints"
      role="toolbar"
      aria-orientation="vertical"
      aria-label="Constraints"
      data-idle={selection.length === 0 ? "" : undefined}
    >
      {constraintPalette.map(({ kind, glyph }) => button(`sketch.constrain.${kind}`, glyph))}
      <ChromeSeparator />
      {button("sketch.disconnect")}
    </ChromeGroup>
  );
}
