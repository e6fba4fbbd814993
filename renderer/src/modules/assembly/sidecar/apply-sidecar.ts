/*
 * Adds the contents of a sidecar to the open assembly in two phases. `importSidecar` first decides
 * what can be taken and changes nothing; then parts without a component get one, joints are
 * pointed at the components, and the result is committed at once. The summary names what was
 * added, and its notes tell what was left out.
 */
import type { AssemblyJoint, ComponentRef } from "#foundation/model/assembly/assembly-document.ts";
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

  // Grows with each component made, so that the next one is made with the former in place. The
  // store stays untouched until the commit.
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
    // Keyed by identity: the joints hold the same part objects as `imported.parts`.
    refs.set(part, { kind: "component", componentId });
  }

  const joints = imported.joints.flatMap(({ id, name, motion, ...parts }): readonly AssemblyJoint[] => {
    const [parent, child] = [refs.get(parts.parent), refs.get(parts.child)];
    const { kind, ...details } = motion;
    return parent && child ? [{ id, name, kind, parent, child, ...details }] : [];
  });

  const { couplings, poses, notes } = imported;
  // Relies on new components standing after the former ones: with 3 before and 5 now, the last 2
  // are new.
  const components = assembly.components.slice(former.components.length);
  // When nothing was added there is no commit, and so no empty step of undo. A component alone is
  // enough for one, even if its mate was dropped.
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
