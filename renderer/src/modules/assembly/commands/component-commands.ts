/*
 * Defines the assembly commands that act on the selected bodies: grouping them into a component,
 * toggling two settings of a component, and starting the Instance tool. Making a component edits
 * the current assembly and commits the result within runAssemblyEdit, while the toggles and the
 * Instance tool hand over to their own modules. Apart from Make Component, the commands find their
 * target through selectedComponent, so the first selected body decides which component is meant.
 * Nothing is cached between calls: availability, checked state and run each work it out again from
 * the state they are given.
 */
import { roundTo } from "#foundation/basics/math/round-to.ts";
import { boxAround, boxSize } from "#foundation/geometry/box3.ts";
import type { AssemblyComponent } from "#foundation/model/assembly/assembly-document.ts";
import { bodyOwnerRef } from "#foundation/model/assembly/assembly-scene.ts";
import { bodyBoxes, partBodyIds } from "#foundation/model/assembly/part-boxes.ts";
import { availableIf } from "#interface/shell-ui/commands/available-if.ts";
import { commitAssembly, currentAssembly } from "#store/assembly/commit-assembly.ts";
import { currentAssemblyScene } from "#store/assembly/current-scene.ts";
import { kernelUnavailable } from "#store/commands/command-availability.ts";
import type { Command } from "#store/commands/command.ts";
import type { DocumentState } from "#store/document/document-state.ts";
import { notify } from "#store/notices.ts";
import { selectedBodyIds, selectedWholeBodyIds } from "#store/tools/selected-references.ts";

import { startInstanceTool } from "../joint-tool-store.ts";
import { makeComponent } from "../make-component.ts";
import { runAssemblyEdit } from "../run-assembly-edit.ts";
import { toggleGrounded, togglePrintInPlace } from "../toggle-component.ts";

/** Between the copies that the Instance tool begins with, in millimetres. */
const COPY_GAP = 5;

/** That of the first selected body; a copy belongs to none. */
function selectedComponent(state: DocumentState): AssemblyComponent | undefined {
  // Later bodies in the selection are ignored, even when they belong to other components.
  const [bodyId] = selectedBodyIds(state.selection);
  if (bodyId === undefined) return undefined;
  const scene = currentAssemblyScene(state);
  const owner = bodyOwnerRef(scene, bodyId);
  // An owner of another kind, or no owner, matches no component, so the result is undefined just
  // as for an empty selection.
  return scene.assembly.components.find(({ id }) => owner?.kind === "component" && id === owner.componentId);
}

export const makeComponentCommand: Command = {
  id: "assembly.makeComponent",
  label: "Make Component",
  group: "tools",
  keywords: ["component", "part", "rigid group", "assembly", "sub-assembly", "group bodies"],
  when: { states: ["selection"], selectionKinds: ["body"] },
  availability(state) {
    const bodyIds = selectedWholeBodyIds(state);
    // This has to come before the ownership test: every() is true for an empty list, which would
    // give the wrong reason.
    if (bodyIds.length === 0) return { enabled: false, reason: "Select the bodies that move together." };
    // One body without an owner is enough to enable the command. With three bodies selected and
    // two already owned it stays available; with all three owned it is disabled.
    return bodyIds.every((id) => bodyOwnerRef(currentAssemblyScene(state), id))
      ? { enabled: false, reason: "The selected bodies already are in a component." }
      : { enabled: true, recommended: true, priority: 40 };
  },
  run: (state) =>
    void runAssemblyEdit(() => {
      const { assembly, component } = makeComponent(currentAssembly(), { bodyIds: selectedBodyIds(state.selection) });
      commitAssembly(assembly);
      notify(`Component "${component.name}" made: its bodies move as one.`);
    }),
};

/**
 * Shared part of the on/off commands; each adds its own id, label and keywords. The same lookup
 * serves availability, checked and run, so all three agree on the component.
 */
const switchOfComponent = (
  isOn: (component: AssemblyComponent) => boolean,
  toggle: (component: AssemblyComponent) => void,
): Omit<Command, "id" | "label"> => ({
  group: "tools",
  when: { states: ["selection"], selectionKinds: ["body", "face", "edge"] },
  availability: (state) => availableIf(selectedComponent(state) !== undefined, "Select a body of a component."),
  checked(state) {
    const component = selectedComponent(state);
    return component !== undefined && isOn(component);
  },
  run(state) {
    const component = selectedComponent(state);
    // Without a component the run does nothing, so a call that bypasses availability is harmless.
    if (component) toggle(component);
  },
});

export const groundCommand: Command = {
  id: "assembly.ground",
  label: "Ground Component",
  keywords: ["fix", "ground", "anchor", "fixed to world"],
  ...switchOfComponent(({ grounded }) => grounded === true, toggleGrounded),
};

/**
 * The check mark shows only for the print value "inPlace"; any other value, or none, reads as off.
 */
export const printInPlaceCommand: Command = {
  id: "assembly.printInPlace",
  label: "Print in Place",
  keywords: ["print in place", "printed together", "separately", "clearance", "assembly", "hinge"],
  ...switchOfComponent(({ print }) => print === "inPlace", togglePrintInPlace),
};

export const instanceCommand: Command = {
  id: "assembly.instance",
  label: "Instance",
  group: "tools",
  keywords: ["instance", "linked copy", "copy component", "repeat part", "occurrence"],
  when: { states: ["selection"], selectionKinds: ["body"] },
  // A reason from the kernel check takes precedence; the selection is tested only when that check
  // returns null or undefined.
  availability: (state) =>
    kernelUnavailable(state) ??
    availableIf(selectedComponent(state) !== undefined, "Select a body of a component (Make Component first)."),
  run(state) {
    const componentId = selectedComponent(state)?.id;
    if (componentId === undefined) return;
    // The width is taken over all bodies of the component, not just the selected one, so that the
    // first copy clears the whole part.
    const bodyIds = partBodyIds(currentAssemblyScene(state), { kind: "component", componentId });
    // The selected body is one of them.
    const [width] = boxSize(boxAround(bodyBoxes(state.evaluation, bodyIds).flat()));
    // The starting offset runs along the first axis only: a component 40 mm wide gives [45, 0, 0],
    // which leaves the 5 mm gap.
    startInstanceTool(componentId, [roundTo(width + COPY_GAP, 2), 0, 0]);
  },
};
