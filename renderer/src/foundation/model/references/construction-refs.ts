import type { Datum } from "../evaluation/datum.ts";

import type { AxisLine, AxisRef } from "./axis-refs.ts";
import type { PlaneRef } from "./plane-refs.ts";

export type ConstructionPlaneRef = Extract<PlaneRef, { readonly kind: "construction" }>;
export type ConstructionAxisRef = Extract<AxisRef, { readonly kind: "construction" }>;

interface EvaluatedDatums {
  readonly datums?: readonly Datum[];
}

const datumOf = ({ datums }: EvaluatedDatums, featureId: string): Datum | undefined =>
  datums?.find((datum) => datum.featureId === featureId);

const lineOf = ({ frame }: Datum): AxisLine => ({ point: frame.origin, dir: frame.normal });

/** The construction plane or axis as a step refers to it; null when it was not evaluated. */
export function constructionRefOf(
  evaluation: EvaluatedDatums,
  featureId: string,
): ConstructionPlaneRef | ConstructionAxisRef | null {
  const datum = datumOf(evaluation, featureId);
  if (!datum) return null;
  const { kind, frame, center, size } = datum;
  return kind === "plane"
    ? { kind: "construction", featureId, frame, shown: { center, size } }
    : { kind: "construction", featureId, line: lineOf(datum) };
}

/** The axis as it is now, or as it was when it was referred to. */
export function axisLineOf({ featureId, line }: ConstructionAxisRef, evaluation: EvaluatedDatums = {}): AxisLine {
  const datum = datumOf(evaluation, featureId);
  return datum?.kind === "axis" ? lineOf(datum) : line;
}
