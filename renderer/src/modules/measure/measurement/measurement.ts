import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import type { NearestPoints } from "#foundation/geometry/triangles/tree/triangle-distance.ts";
import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";
import type { ReferenceMesh } from "#foundation/model/reference-mesh/reference-mesh.ts";
import type { ClearancePair } from "#kernel/protocol/measuring.ts";

import type { MeasureRef } from "./measure-ref.ts";

export interface MeasurementValue {
  /** Callers find a value by it. */
  readonly label: string;
  /** In mm, mm², mm³, grams and degrees. */
  readonly kind: "length" | "area" | "volume" | "mass" | "angle";
  readonly value: number;
  /** A detail, shown below the main values. */
  readonly secondary?: true;
  /** Estimated from triangles. */
  readonly approx?: true;
}

export type MeasureGraphic =
  | { readonly kind: "point"; readonly at: Vec3 }
  /** Between two things, `a` lies on the first. */
  | { readonly kind: "segment"; readonly a: Vec3; readonly b: Vec3 };

export interface Measurement {
  readonly title: string;
  readonly subject: string;
  readonly values: readonly MeasurementValue[];
  readonly graphics: readonly MeasureGraphic[];
  /** Why there are no values. */
  readonly note?: string;
  /** The exact distance is still being computed. */
  readonly pending?: true;
}

/** Only two bodies have a relation. */
export interface PairDistance
  extends NearestPoints, Partial<Pick<ClearancePair, "relation" | "overlapVolume" | "overlapCenter">> {
  readonly approx: boolean;
}

export interface MeasureContext {
  readonly bodies: readonly ResultBody[];
  readonly referenceMeshes?: readonly ReferenceMesh[];
  readonly bodyName?: (body: ResultBody) => string;
  /** The catalogue's materials by body id. */
  readonly materials?: ReadonlyMap<string, string>;
  /** Without an answer the distance is estimated. */
  readonly distance?: (a: MeasureRef, b: MeasureRef) => PairDistance | "pending" | null;
}
