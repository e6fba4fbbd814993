import type { Vec3 } from "#foundation/basics/math/vec3.ts";

import type { PlaneFrame } from "../references/plane-frame.ts";
import type { Sketch, SketchEntity, SketchEntityKind } from "../sketch/sketch.ts";

export interface EvaluatedProfile {
  /** The key of the region. */
  readonly key: string;
  readonly outline: readonly Vec3[];
  /** The outline as x y z x y z…, where it is known: a drawing has a hundred thousand points. */
  readonly outlineNumbers?: Float64Array;
  readonly holes: readonly (readonly Vec3[])[];
  /** x y z for each corner, nine numbers a triangle. */
  readonly triangles: ArrayLike<number>;
  /** A point inside the region. */
  readonly center: Vec3;
  readonly area: number;
}

export interface EvaluatedCurve {
  readonly entityId: string;
  readonly kind: SketchEntityKind;
  readonly construction: boolean;
  readonly points: readonly Vec3[];
}

export interface ProjectionStatus {
  readonly id: string;
  readonly status: "ok" | "changed" | "frozen";
  readonly message?: string;
  /** Of an outline from an older file, which doesn't say it: as in the projection's record. */
  readonly edges?: Readonly<Record<string, string>>;
}

/** What changes in a sketch whose projected outlines have got other curves. */
export type RedrawnSketch = Required<Pick<Sketch, "entities" | "constraints" | "projections">>;

export interface EvaluatedSketch {
  readonly featureId: string;
  readonly frame: PlaneFrame;
  readonly profiles: readonly EvaluatedProfile[];
  readonly curves: readonly EvaluatedCurve[];
  readonly projections?: readonly ProjectionStatus[];
  /** The entities of the projections, when a refresh moved some. */
  readonly projectedEntities?: readonly SketchEntity[];
  /** Where sources have got other edges: the sketch with these, before it moved. */
  readonly redrawn?: RedrawnSketch;
}
