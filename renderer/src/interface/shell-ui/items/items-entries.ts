import {
  bodyItemKey,
  datumItemKey,
  imageItemKey,
  meshItemKey,
  sketchItemKey,
  type ItemKey,
} from "#foundation/model/items/item-keys.ts";
import { bodyDisplayName, type ItemsMeta } from "#foundation/model/items/items-meta.ts";
import type { SelectionItem } from "#foundation/model/selection/selection-item.ts";
import type { DocumentFields } from "#store/document/document-state.ts";

export type ItemsEntryKind = "body" | "mesh" | "sketch" | "plane" | "axis" | "image";

/** Something that the model holds. */
export interface ItemsEntry {
  readonly key: ItemKey;
  readonly kind: ItemsEntryKind;
  /** Of the body, the mesh or the step. */
  readonly id: string;
  /** What its row selects. */
  readonly item: SelectionItem;
  readonly name: string;
  /** Only bodies have one. */
  readonly color?: string;
}

export function itemsEntries(
  { evaluation, features, referenceMeshes }: Pick<DocumentFields, "evaluation" | "features" | "referenceMeshes">,
  meta: Pick<ItemsMeta, "names">,
): readonly ItemsEntry[] {
  const stepNames = new Map(features.map(({ id, name }) => [id, name]));
  const stepName = (id: string, kind: string): string => stepNames.get(id) ?? copyName(id, kind, stepNames) ?? id;
  return [
    ...evaluation.bodies.map((body): ItemsEntry => {
      const { id, color } = body;
      return {
        key: bodyItemKey(id),
        kind: "body",
        id,
        item: { kind: "body", bodyId: id },
        name: bodyDisplayName(body, meta),
        color,
      };
    }),
    ...referenceMeshes.map(({ id, name }): ItemsEntry => ({
      key: meshItemKey(id),
      kind: "mesh",
      id,
      item: { kind: "mesh", meshId: id },
      name,
    })),
    ...evaluation.sketches.map(({ featureId }): ItemsEntry => ({
      key: sketchItemKey(featureId),
      kind: "sketch",
      item: { kind: "sketchProfile", featureId },
      id: featureId,
      name: stepName(featureId, "sketch"),
    })),
    ...(evaluation.datums ?? []).map(({ featureId, kind }): ItemsEntry => ({
      key: datumItemKey(featureId),
      kind,
      item: { kind: "datum", featureId },
      id: featureId,
      name: stepName(featureId, kind),
    })),
    ...features
      .filter(({ kind }) => kind === "referenceImage")
      .map(({ id, name }): ItemsEntry => ({
        key: imageItemKey(id),
        kind: "image",
        id,
        item: { kind: "feature", featureId: id },
        name,
      })),
  ];
}

/** Of a sketch, plane or axis that a step made by copying another, as agents are told it too. */
function copyName(id: string, kind: string, stepNames: ReadonlyMap<string, string>): string | undefined {
  const [, stepId = "", index] = /^(.*):(?:sketch|datum):(\d+)$/su.exec(id) ?? [];
  const step = stepNames.get(stepId);
  return step && `${step} ${kind} ${Number(index) + 1}`;
}

/** The rows that a selection marks: any profile marks its sketch, but no face, edge or curve marks what it is part of. */
export const selectedRowKeys = (selection: readonly SelectionItem[]): ReadonlySet<ItemKey> =>
  new Set(
    selection.flatMap((item) => {
      if (item.kind === "body") return [bodyItemKey(item.bodyId)];
      if (item.kind === "mesh") return [meshItemKey(item.meshId)];
      if (item.kind === "sketchProfile") return [sketchItemKey(item.featureId)];
      if (item.kind === "datum") return [datumItemKey(item.featureId)];
      return item.kind === "feature" ? [imageItemKey(item.featureId)] : [];
    }),
  );
