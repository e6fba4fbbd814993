/*
 * Reads, creates, changes and deletes the components of an assembly, and places linked copies of a
 * component or of loose bodies. The component edits look up their target in the current assembly,
 * derive a new assembly from it and commit that, then answer with what was stored. Placing copies
 * takes another road: it appends a feature to the document through `context.write`, so its answer
 * is put together inside the write callback.
 */
import { isString } from "#foundation/basics/values/value-tests.ts";
import { buildAssemblyScene } from "#foundation/model/assembly/assembly-scene.ts";
import { refuseEdit } from "#foundation/model/assembly/edit-error.ts";
import { removeComponent, updateComponent } from "#foundation/model/assembly/edits/components.ts";
import { findComponent } from "#foundation/model/assembly/find-element.ts";
import { copyBodyId, type FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { componentInstanceKind } from "#foundation/model/feature-kinds/assembly/component-instance.ts";
import { validateStored } from "#interface/agent-api/features/validate-stored.ts";
import type { ApiHandler, ApiHandlerContext, ApiParams } from "#interface/agent-api/session/handler-context.ts";
import { commitAssembly, currentAssembly } from "#store/assembly/commit-assembly.ts";
import { currentAssemblyScene } from "#store/assembly/current-scene.ts";
import { getPose } from "#store/assembly/live-pose.ts";
import { nextFeatureName } from "#store/document/feature-ids.ts";
import { itemsStore } from "#store/items-store.ts";

import { makeComponent } from "../make-component.ts";

import { assemblyEdit, committedAssemblyScene } from "./assembly-edit.ts";
import { readName } from "./read-params.ts";
import { assemblySummary, componentBodyIds } from "./summaries.ts";

/**
 * Anything but an array counts as an empty list, and entries become strings: `[7, "a"]` gives
 * `["7", "a"]`.
 */
const readIds = (ids: unknown): readonly string[] => (Array.isArray(ids) ? ids.map(String) : []);

/**
 * A string `componentId` wins over `bodyIds`, which are then not read. Both routes end with at
 * least one body or a refusal.
 */
function instanceSource(params: ApiParams, features: readonly FeatureRecord[], evaluation: EvaluationResult) {
  const { componentId } = params;
  if (!isString(componentId)) {
    const bodyIds = readIds(params.bodyIds);
    return bodyIds.length > 0 ? { kind: "bodies", bodyIds } : refuseEdit("Give componentId or bodyIds");
  }
  // Uses the features and evaluation handed in by the write, so the bodies belong to the state
  // that the new feature is appended to.
  const scene = buildAssemblyScene(currentAssembly(), features, evaluation, itemsStore.getState());
  const component = findComponent(scene.assembly, componentId);
  const bodyIds = componentBodyIds(scene, component);
  if (bodyIds.length === 0) refuseEdit(`Component "${componentId}" has no bodies`);
  // Stores the id of the component that was found, not the text the client looked it up by.
  return { kind: "component", componentId: component.id, bodyIds };
}

const addInstance = (context: ApiHandlerContext, params: ApiParams, method: string) =>
  context.write(method, (features, evaluation) => {
    const { kind, label } = componentInstanceKind;
    const source = instanceSource(params, features, evaluation);
    const placements = Array.isArray(params.placements) ? params.placements : [];
    // The default is worked out only when no string name was given; an empty string counts as
    // given.
    const { name = nextFeatureName(label, features) } = readName(params);
    // Comes after the source has been resolved, so a refused source takes no id.
    const featureId = context.allocateFeatureId(kind);
    // Copied bodies are numbered through all placements: with 3 source bodies, placement 0 gets 0
    // to 2 and placement 1 gets 3 to 5. The order of bodies and placements therefore decides the
    // ids.
    const copies = placements.map((_, index) => ({
      ref: { kind: "instance", featureId, index },
      bodyIds: source.bodyIds.map((_id, place, all) => copyBodyId(featureId, index * all.length + place)),
    }));
    return {
      features: [...features, validateStored({ id: featureId, name, suppressed: false, kind, source, placements })],
      touched: [featureId],
      selection: [{ kind: "feature", featureId }],
      result: { featureId, kind, name, copies },
    };
  });

export const COMPONENT_HANDLERS = {
  async "assembly.get"(context) {
    const scene = await committedAssemblyScene(context);
    // The revision is read after the wait above, so it is the one current when the answer is made.
    return { revision: context.revision(), ...assemblySummary(scene, getPose().values) };
  },
  "assembly.components.create": assemblyEdit(async (params, context) => {
    const { assembly: former } = await committedAssemblyScene(context);
    const { assembly, component } = makeComponent(former, {
      ...(isString(params.folderId) && { folder: params.folderId }),
      bodyIds: readIds(params.bodyIds),
      ...readName(params),
      grounded: params.grounded === true,
    });
    // Must come before the answer is built: `currentAssemblyScene()` knows the new component only
    // once it is committed.
    commitAssembly(assembly);
    return { component: { ...component, bodyIds: componentBodyIds(currentAssemblyScene(), component) } };
  }),
  "assembly.components.update": assemblyEdit((params) => {
    const { componentId, grounded, print } = params;
    // The id is kept because the same call may change the name; looking the component up again by
    // its old name could then fail.
    const { id } = findComponent(currentAssembly(), String(componentId));
    commitAssembly(
      updateComponent(currentAssembly(), id, {
        ...readName(params),
        ...(typeof grounded === "boolean" && { grounded }),
        ...((print === "inPlace" || print === "separate") && { print }),
      }),
    );
    return { component: findComponent(currentAssembly(), id) };
  }),
  "assembly.components.delete": assemblyEdit(({ componentId, keepFolder }) => {
    const former = currentAssembly();
    // The folder has to be noted now, as the component is gone from the next assembly.
    const { id, folderId } = findComponent(former, String(componentId));
    const assembly = removeComponent(former, id);
    commitAssembly(assembly);
    // Only an explicit `false` deletes the folder; leaving `keepFolder` out keeps it.
    if (keepFolder === false) itemsStore.getState().deleteFolder(folderId);
    // Joints that went with the component are counted by difference: 5 before and 3 after gives 2.
    return { deleted: id, removedJoints: former.joints.length - assembly.joints.length };
  }),
  "assembly.instance": addInstance,
} satisfies Record<string, ApiHandler>;
