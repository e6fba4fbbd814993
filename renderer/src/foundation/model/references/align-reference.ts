import type { AxisRef } from "./axis-refs.ts";
import type { FaceRef } from "./face-and-edge-refs.ts";
import type { PlaneRef } from "./plane-refs.ts";

/** What can be aligned to something else. */
export type AlignReference =
  | { readonly kind: "face"; readonly face: FaceRef }
  | { readonly kind: "axis"; readonly axis: AxisRef }
  | { readonly kind: "plane"; readonly plane: PlaneRef }
  /** A profile of a sketch, which stands for the sketch's plane. */
  | { readonly kind: "sketch"; readonly featureId: string; readonly regionKey?: string };

export interface ReferenceOwner {
  readonly kind: "body" | "sketch";
  readonly id: string;
}

/** The body or sketch that a reference moves with; nothing for what stands on its own. */
export function referenceOwner(reference: AlignReference): ReferenceOwner | undefined {
  switch (reference.kind) {
    case "face":
      return { kind: "body", id: reference.face.bodyId };
    case "sketch":
      return { kind: "sketch", id: reference.featureId };
    case "plane": {
      const { plane } = reference;
      return plane.kind === "face" ? { kind: "body", id: plane.face.bodyId } : undefined;
    }
    case "axis": {
      const { axis } = reference;
      if (axis.kind === "edge") return { kind: "body", id: axis.edge.bodyId };
      return axis.kind === "sketchLine" ? { kind: "sketch", id: axis.featureId } : undefined;
    }
  }
}
