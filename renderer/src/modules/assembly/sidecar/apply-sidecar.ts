import type { AssemblyJoint, ComponentRef } from "#foundation/model/assembly/assembly-document.ts";
import { componentRefKey } from "#foundation/model/assembly/component-ref.ts";
import { MAX_NAME } from "#foundation/model/assembly/validate-assembly.ts";
import { commitAssembly, currentAssembly } from "#store/assembly/commit-assembly.ts";
import { currentTransformContext } from "#store/assembly/current-scene.ts";
import { itemsStore } from "#store/items-store.ts";

import { makeComponent } from "../make-component.ts";

import type { SidecarPart } from "./find-part.ts";
import { importSidecar } from "./import-sidecar.ts";
import type { ReadSidecar } from "./read-sidecar.ts";

/** The ids of what was added; of poses the names. */
export interface SidecarImportSummary {
  readonly components: readonly string[];
  readonly joints: readonly string[];
  readonly couplings: readonly string[];
  readonly poses: readonly string[];
  readonly notes: readonly string[];
}

/** Adds the sidecar's kinematics to the open document, as one step of undo. Fails with an `AssemblyEditError`. */
export function applySidecarImport(sidecar: ReadSidecar): SidecarImportSummary {
  const former = currentAssembly();
  const imported = importSidecar(sidecar, { context: currentTransformContext(), names: itemsStore.getState().names });

  let assembly = former;
  const refs = new Map<SidecarPart, ComponentRef>();
  for (const part of imported.parts) {
    const { name, folderId, bodies } = part;
    let { componentId } = part;
    if (componentId === undefined) {
      const source = folderId === undefined ? { bodyIds: bodies.map(({ id }) => id) } : { folder: folderId };
      const made = makeComponent(assembly, { ...source, name: name.slice(0, MAX_NAME) });
      ({ assembly } = made);
      componentId = made.component.id;
    }
    refs.set(part, { kind: "component", componentId });
  }

  const joints: AssemblyJoint[] = [];
  const notes = [...imported.notes];
  const parents = new Map(former.joints.map(({ parent, child }) => [componentRefKey(child), componentRefKey(parent)]));
  for (const { id, name, motion, ...parts } of imported.joints) {
    const [parent, child] = [refs.get(parts.parent), refs.get(parts.child)];
    if (!parent || !child) continue;
    const refusal = treeRefusal(parents, componentRefKey(parent), componentRefKey(child));
    if (refusal) {
      notes.push(`mate "${name}": ${refusal}`);
      continue;
    }
    const { kind, ...details } = motion;
    parents.set(componentRefKey(child), componentRefKey(parent));
    joints.push({ id, name, kind, parent, child, ...details });
  }

  const { couplings, poses } = imported;
  const components = assembly.components.slice(former.components.length);
  if ([components, joints, couplings, poses].some((added) => added.length > 0)) {
    commitAssembly({
      ...assembly,
      joints: [...former.joints, ...joints],
      couplings: [...former.couplings, ...couplings],
      poses: [...former.poses, ...poses],
    });
  }
  return {
    components: components.map(({ id }) => id),
    joints: joints.map(({ id }) => id),
    couplings: couplings.map(({ id }) => id),
    poses: poses.map(({ name }) => name),
    notes,
  };
}

/** `parents` tells by part the one that it moves on. */
function treeRefusal(parents: ReadonlyMap<string, string>, parent: string, child: string): string | null {
  if (parents.has(child)) return "its part already moves on a joint";
  const above = new Set([parent]);
  for (const part of above) above.add(parents.get(part) ?? part);
  return above.has(child) ? "it closes a cycle: a component cannot carry its own parent" : null;
}
