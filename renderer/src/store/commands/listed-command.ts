import type { DocumentState } from "#store/document/document-state.ts";
import { isSketchSessionOpen } from "#store/document/sketch-session-probe.ts";
import { commandsBlocked, leaseBusyMessage } from "#store/edit-lease.ts";
import { notify } from "#store/notices.ts";
import { PICK_PLANS } from "#store/picking/pick-plans.ts";
import { selectionFitsPickPlan } from "#store/picking/pick-session.ts";

import { kernelUnavailable } from "./command-availability.ts";
import { commandEffect, type Availability, type Command } from "./command.ts";

/** A command as menus, keyboard and agents get it: under the rules that hold for all commands. */
export interface ListedCommand extends Command {
  /** The user may choose another one than it was registered with. */
  shortcut?: string | undefined;
}

/** Below what fits the selection as it is. */
const PICKING_PRIORITY = 20;
/** It can also move what needs no kernel. */
const WORKS_WITHOUT_KERNEL = "transform.moveRotate";

export function listCommand(command: Command): ListedCommand {
  const isBlocked = (): boolean => commandEffect(command) === "document" && commandsBlocked();
  // Copied as it is defined: a label that is a getter may read what its module installs later.
  const listed: ListedCommand = Object.create(Object.prototype, Object.getOwnPropertyDescriptors(command));
  return Object.assign(listed, {
    availability: (state: DocumentState): Availability =>
      isBlocked() ? { enabled: false, reason: leaseBusyMessage() } : availabilityWithPicks(command, state),
    run(state: DocumentState): void {
      if (isBlocked()) notify(leaseBusyMessage(), "warning");
      else if (PICK_PLANS.has(command.id) && !command.availability(state).enabled) state.beginPickSession(command.id);
      else command.run(state);
    },
  });
}

/** A command that collects what it needs can also start with less than that. */
function availabilityWithPicks(command: Command, state: DocumentState): Availability {
  const own = command.availability(state);
  if (own.enabled || !PICK_PLANS.has(command.id) || state.activeTool || isSketchSessionOpen()) return own;
  const unavailable = command.id === WORKS_WITHOUT_KERNEL ? null : kernelUnavailable(state);
  if (unavailable) return unavailable;
  // The step that a tool has just made is selected. It is no pick, and must not keep the next tool from starting.
  const pickable = state.selection.filter(({ kind }) => kind !== "feature");
  return selectionFitsPickPlan(command.id, pickable, state) ? { enabled: true, priority: PICKING_PRIORITY } : own;
}
