/*
 * Supplies the transform context and the assembly scene for the present state of the document and
 * items stores. Both stores feed one remembered context, and the scene is taken from that context,
 * so callers that ask between two changes share the work. An assembly that differs from the
 * document's gets a scene built for it alone.
 */
import { rememberLast } from "#foundation/basics/values/remember-last.ts";
import type { Assembly } from "#foundation/model/assembly/assembly-document.ts";
import { buildAssemblyScene, type AssemblyScene } from "#foundation/model/assembly/assembly-scene.ts";
import { sceneOfContext } from "#foundation/model/assembly/pose-source.ts";
import type { BodyTransformContext } from "#foundation/model/body-transforms/body-transforms.ts";
import { bodyTransformContext } from "#foundation/model/body-transforms/transform-context.ts";
import type { ItemsMeta } from "#foundation/model/items/items-meta.ts";
import type { DocumentState } from "#store/document/document-state.ts";
import { documentStore } from "#store/document/document-store.ts";
import { itemsStore } from "#store/items-store.ts";

/**
 * Takes single fields instead of whole states, so a change to another field of either store does
 * not replace the remembered context.
 */
const contextOf = rememberLast(
  (
    assemblyDocument: DocumentState["assemblyDocument"],
    features: DocumentState["features"],
    parameters: DocumentState["parameters"],
    evaluation: DocumentState["evaluation"],
    names: ItemsMeta["names"],
    folders: ItemsMeta["folders"],
    parent: ItemsMeta["parent"],
  ) =>
    bodyTransformContext({ assemblyDocument, features, parameters, evaluation }, evaluation.bodies, {
      names,
      folders,
      parent,
    }),
);

/** The very same record until something changes that places bodies. */
export function currentTransformContext(state = documentStore.getState()): BodyTransformContext {
  const { assemblyDocument, features, parameters, evaluation } = state;
  const { names, folders, parent } = itemsStore.getState();
  return contextOf(assemblyDocument, features, parameters, evaluation, names, folders, parent);
}

export const currentAssemblyScene = (state = documentStore.getState()): AssemblyScene =>
  sceneOfContext(currentTransformContext(state));

/** For an assembly that is not committed yet. */
export function sceneOfAssembly(assembly: Assembly): AssemblyScene {
  const { features, evaluation, assemblyDocument } = documentStore.getState();
  // Compared by identity: an equal copy of the document's assembly still takes the second branch,
  // which combines it with the features, evaluation and items of this moment.
  return assembly === assemblyDocument.assembly
    ? currentAssemblyScene()
    : buildAssemblyScene(assembly, features, evaluation, itemsStore.getState());
}
