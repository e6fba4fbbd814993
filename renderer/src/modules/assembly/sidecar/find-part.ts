import { componentKey } from "#foundation/model/assembly/component-ref.ts";
import { sceneOfContext } from "#foundation/model/assembly/pose-source.ts";
import type { BodyTransformContext } from "#foundation/model/body-transforms/body-transforms.ts";
import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";
import { bodyDisplayName, type ItemsMeta } from "#foundation/model/items/items-meta.ts";

import { sidecarLabelKey } from "./sidecar-names.ts";

/** The open model, on which imported joints stand. */
export interface SidecarModel extends Pick<ItemsMeta, "names"> {
  readonly context: BodyTransformContext;
}

/** What a label names. Without a component, one is made of the folder or else of the bodies. */
export interface SidecarPart {
  readonly name: string;
  readonly componentId?: string | undefined;
  readonly folderId?: string;
  readonly bodies: readonly ResultBody[];
}

/** A component, else an Items folder, else all the bodies of that name. */
export function findPart(model: SidecarModel, label: string): SidecarPart | null {
  const key = sidecarLabelKey(label);
  if (key === "") return null;
  const { context } = model;
  const { assembly, membership } = sceneOfContext(context);
  const isMeant = ({ name }: { readonly name: string }): boolean => sidecarLabelKey(name) === key;
  const bodiesOf = (ids: readonly string[] = []) => context.bodies.filter(({ id }) => ids.includes(id));

  const folder = context.items.folders.find(isMeant);
  // A folder keeps its name when its component is renamed.
  const component =
    assembly.components.find(isMeant) ?? assembly.components.find(({ folderId }) => folderId === folder?.id);
  if (component) {
    const { id: componentId, name } = component;
    const bodyIds = membership.bodies.get(componentKey(componentId));
    return { name, componentId, bodies: bodiesOf(bodyIds) };
  }
  if (folder) return { name: folder.name, folderId: folder.id, bodies: bodiesOf(context.folderBodies.get(folder.id)) };
  const bodies = context.bodies.filter((body) => isMeant({ name: bodyDisplayName(body, model) }));
  return bodies.length > 0 ? { name: label.replace(/^#/u, ""), bodies } : null;
}
