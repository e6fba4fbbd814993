import type { Vec2 } from "#foundation/basics/math/vec2.ts";

export const ANNOTATION_KINDS = ["faces", "edges", "bodies"] as const;
export type AnnotationKind = (typeof ANNOTATION_KINDS)[number];

/** What a numbered label stands for. */
export interface AnnotatedItem {
  readonly kind: "face" | "edge" | "body";
  readonly bodyId: string;
  /** Of a face or an edge. */
  readonly key?: string;
  /** How much of it is seen, in pixels of the picture: an area, or the length of an edge. */
  readonly visible: number;
}

export interface AnnotationAnchor extends AnnotatedItem {
  /** In pixels from the picture's top left corner. */
  readonly at: Vec2;
}
