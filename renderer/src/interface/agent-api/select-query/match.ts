/*
 * Describes one found item as a union told apart by `kind`. Faces and edges carry their body too,
 * because they refer to its lists by index.
 */
import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import type { AssemblyComponent } from "#foundation/model/assembly/assembly-document.ts";
import type { ResultBody, ResultEdge, ResultFace } from "#foundation/model/evaluation/result-body.ts";

/** Something that a query found; `position` is where it counts as being. */
export type Match = { readonly position: Vec3 } & (
  | { readonly kind: "face"; readonly body: ResultBody; readonly face: ResultFace }
  | { readonly kind: "edge"; readonly body: ResultBody; readonly edge: ResultEdge }
  | { readonly kind: "body"; readonly body: ResultBody }
  | {
      readonly kind: "component";
      readonly component: AssemblyComponent;
      readonly bodyIds: readonly string[];
      /**
       * Kept from matching, so that ordering by volume need not add up the bodies again.
       */
      readonly volume: number;
    }
);
