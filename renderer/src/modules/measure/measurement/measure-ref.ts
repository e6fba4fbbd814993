/*
 * Defines what can be measured and turns the selection or the placed points into such refs. Points
 * replace the selection entirely rather than joining it. The refs also yield a text key, by which
 * equal measurements are recognised.
 */
import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { referenceMeshIdOf } from "#foundation/model/reference-mesh/display-body.ts";
import type { SelectionItem, SelectionItemOf } from "#foundation/model/selection/selection-item.ts";

/** A place in the model at rest. */
export interface PointRef {
  readonly kind: "point";
  readonly point: Vec3;
  readonly label: string;
}

/** One thing to measure. */
export type MeasureRef = SelectionItemOf<"body" | "face" | "edge" | "mesh"> | PointRef;

export const selectionMeasureRefs = (selection: readonly SelectionItem[]): readonly MeasureRef[] =>
  selection.flatMap((item): MeasureRef[] => {
    if (item.kind === "mesh") return [item];
    if (!("bodyId" in item)) return [];
    // A mesh can be picked through a body id that stands for it. Even a face or an edge picked
    // that way becomes a ref to the whole mesh.
    const meshId = referenceMeshIdOf(item.bodyId);
    return [meshId === null ? item : { kind: "mesh", meshId }];
  });

/** Placed points come before the selection. */
export const currentMeasureRefs = (
  selection: readonly SelectionItem[],
  points: readonly PointRef[],
): readonly MeasureRef[] => (points.length > 0 ? points : selectionMeasureRefs(selection));

function measureRefKey(ref: MeasureRef): string {
  switch (ref.kind) {
    case "body":
      return `body|${ref.bodyId}`;
    case "face":
      return `face|${ref.bodyId}|${ref.faceKey}`;
    case "edge":
      return `edge|${ref.bodyId}|${ref.edgeKey}`;
    case "mesh":
      return `mesh|${ref.meshId}`;
    case "point":
      // Rounding to six decimals makes 1 and 1.00000004 the same place. The label is left out, so
      // renaming a point does not make it another one.
      return `point|${ref.point.map((part) => part.toFixed(6)).join()}`;
  }
}

/** Equal for the same things in the same order. */
export const measureRefsKey = (refs: readonly MeasureRef[]): string => refs.map(measureRefKey).join("~");
