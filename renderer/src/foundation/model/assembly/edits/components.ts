/*
 * Adds, changes and removes the components of an assembly, each time returning a new assembly and
 * leaving the given one untouched. Two rules are kept across the edits: a folder is a component at
 * most once, and grounding one component releases the others. Edits that would break a rule are
 * refused with an error before anything is built.
 */
import type { Assembly, AssemblyComponent, ComponentRef } from "../assembly-document.ts";
import { refuseEdit } from "../edit-error.ts";
import { assemblyElementIds, nextSuffixedId } from "../element-ids.ts";
import { findComponent } from "../find-element.ts";

import { removeJoint } from "./joints.ts";

export type ComponentPatch = Partial<Pick<AssemblyComponent, "name" | "grounded" | "print">>;

/**
 * Drops the field altogether instead of setting it to false, and hands back the same object when
 * there is nothing to release.
 */
function ungrounded(component: AssemblyComponent): AssemblyComponent {
  const { grounded, ...others } = component;
  return grounded ? others : component;
}

const refersTo = (ref: ComponentRef, { id }: AssemblyComponent): boolean =>
  ref.kind === "component" && ref.componentId === id;

/** Only one component is grounded at a time. */
export function addComponent(
  assembly: Assembly,
  folderId: string,
  name: string,
  grounded = false,
): { readonly assembly: Assembly; readonly component: AssemblyComponent } {
  const { components } = assembly;
  if (components.some((other) => other.folderId === folderId))
    refuseEdit("That folder already is a component", "conflict");
  const id = nextSuffixedId("comp", assemblyElementIds(assembly));
  const component = { id, name: name.trim() || "Component", folderId, ...(grounded && { grounded }) };
  const others = grounded ? components.map(ungrounded) : components;
  return { assembly: { ...assembly, components: [...others, component] }, component };
}

export function updateComponent(assembly: Assembly, key: string, patch: ComponentPatch): Assembly {
  const former = findComponent(assembly, key);
  // Only active joints that move this component stand in the way; being the parent of a joint, or
  // the child of a suppressed one, does not.
  const mover =
    patch.grounded && assembly.joints.find(({ child, suppressed }) => !suppressed && refersTo(child, former));
  if (mover) {
    const why = "a grounded component cannot be a joint's moving part";
    refuseEdit(`"${former.name}" moves on joint "${mover.name}": ${why}`, "conflict");
  }
  // Fields missing from the patch keep their former value, and a blank name does too. A false
  // grounded, or a print other than "inPlace", leaves the field out of the result.
  const { name = "", grounded = former.grounded, print = former.print } = patch;
  const component: AssemblyComponent = {
    id: former.id,
    name: name.trim() || former.name,
    folderId: former.folderId,
    ...(grounded && { grounded }),
    ...(print === "inPlace" && { print }),
  };
  // Releasing the others keeps their order, so the index of the former component in the old list
  // still fits the new one.
  const others = patch.grounded ? assembly.components.map(ungrounded) : assembly.components;
  return { ...assembly, components: others.with(assembly.components.indexOf(former), component) };
}

/** With its joints; its folder and its bodies stay. */
export function removeComponent(assembly: Assembly, key: string): Assembly {
  const component = findComponent(assembly, key);
  // Joints go through removeJoint one at a time, so that what depends on them goes as well, such
  // as couplings geared to them and values in poses.
  const rest = assembly.joints
    .filter(({ parent, child }) => refersTo(parent, component) || refersTo(child, component))
    .reduce((left, { id }) => removeJoint(left, id), assembly);
  return { ...rest, components: rest.components.filter((other) => other !== component) };
}
