import { sameContent } from "#foundation/basics/values/same-content.ts";

import type { FeatureRecord } from "../../document/project-document.ts";
import type { Datum } from "../../evaluation/datum.ts";
import type { FaceRef } from "../../references/face-and-edge-refs.ts";
import { countAsWritten } from "../../references/follow-references.ts";
import type { PlaneFrame } from "../../references/plane-frame.ts";

import type { ConstructionPlaneFeature } from "./construction-plane.ts";

const isConstructionPlane = (step: FeatureRecord): step is ConstructionPlaneFeature =>
  step.kind === "constructionPlane";

/** A plane beside a face runs on with the axes that its reference to the face records. */
export const faceBeside = ({ definition, flip }: ConstructionPlaneFeature): FaceRef | undefined =>
  definition.kind === "offset" && definition.base.kind === "face" && !flip ? definition.base.face : undefined;

/** While a value is dragged, the same steps come again and again, and the kernel knows a step by its record. */
const known = new WeakMap<FeatureRecord, { readonly frame: PlaneFrame; readonly changed: FeatureRecord }>();

/** Has a construction plane remember how it lay, so that the coming edit doesn't turn what is drawn on it. */
export function withDrawnPlane(step: FeatureRecord, datums: readonly Datum[] = []): FeatureRecord {
  if (!isConstructionPlane(step) || faceBeside(step)) return step;
  const frame = datums.find(({ featureId }) => featureId === step.id)?.frame;
  if (!frame) return step;
  const former = known.get(step);
  if (former?.frame === frame) return former.changed;
  const { normal, u, v } = frame;
  const drawn = { normal, axes: { u, v } };
  const changed = sameContent(step.drawn, drawn) ? step : { ...step, drawn };
  known.set(step, { frame, changed });
  if (changed !== step) countAsWritten(changed, step);
  return changed;
}
