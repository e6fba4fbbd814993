import type { AxisRef } from "./axis-refs.ts";
import { isStraightOrRound, type FaceRef, type FaceSignature } from "./face-and-edge-refs.ts";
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

/** What a reference stands for when it is aligned. */
export type ShapeKind = "plane" | "line" | "point";

export function referenceShapeKind(reference: AlignReference): ShapeKind | undefined {
  if (reference.kind === "face") return faceShapeKind(reference.face.signature);
  if (reference.kind !== "axis") return "plane";
  const { axis } = reference;
  return axis.kind !== "edge" || isStraightOrRound(axis.edge.signature) ? "line" : undefined;
}

export function faceShapeKind({ surface, normal }: Pick<FaceSignature, "surface" | "normal">): ShapeKind | undefined {
  if (surface === "plane") return normal ? "plane" : undefined;
  if (surface === "sphere") return "point";
  return surface === "cylinder" || surface === "cone" ? "line" : undefined;
}

/** Says why the one can't be laid on the other; nothing when it can. */
export function alignCompatibility(from: AlignReference, to: AlignReference): string | undefined {
  const [moved, target] = [referenceShapeKind(from), referenceShapeKind(to)];
  if (!moved || !target) {
    return "Align takes planar, cylindrical, conical or spherical faces, straight or round edges, planes and axes.";
  }
  return (moved === "plane") === (target === "plane")
    ? undefined
    : "Align a plane to a plane, an axis to an axis, or a centre to a centre or an axis.";
}

/** The kind that both ends have, if they have one in common. */
export function commonShapeKind(from: AlignReference, to: AlignReference): ShapeKind | undefined {
  const kind = referenceShapeKind(from);
  return kind === referenceShapeKind(to) ? kind : undefined;
}
