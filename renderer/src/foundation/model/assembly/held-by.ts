import { composePlacements, type RigidTransform } from "#foundation/geometry/placement.ts";

import type { FeatureRecord } from "../document/project-document.ts";
import type { ResultBody } from "../evaluation/result-body.ts";
import { isMotion, movedBodies, placementSteps } from "../feature-kinds/maker/motions-away.ts";
import type { HoldsParts } from "../references/part-hold.ts";

import { importedBodies } from "./imported-bodies.ts";
import { partHoldOf } from "./part-hold-of.ts";

interface PresentModel {
  readonly evaluation: { readonly bodies: readonly ResultBody[] };
  readonly features: readonly FeatureRecord[];
}

/** For a step that moves bodies so: imported parts then follow the hole or the side on which it puts them. */
export function heldBy(
  bodyIds: readonly string[],
  placement: RigidTransform,
  { evaluation: { bodies }, features }: PresentModel,
): HoldsParts {
  const imported = importedBodies(bodies, features);
  if (!bodyIds.every((id) => imported.has(id))) return {};
  const isMoved = ({ id }: { readonly id: string }): boolean => bodyIds.includes(id);
  const hold = partHoldOf(
    bodies.filter(isMoved),
    placement,
    bodies.filter((body) => !isMoved(body)),
  );
  return hold ? { heldBy: hold } : {};
}

/** The step, if it moves imported parts, with what holds these afterwards. A model that has the step moves no further. */
export function withHold(step: FeatureRecord, model: PresentModel, further?: RigidTransform): FeatureRecord {
  if (!isMotion(step) || step["copy"] === true || step["sketchIds"] !== undefined) return step;
  const { heldBy: _former, ...free } = step;
  return { ...free, ...heldBy(movedBodies(step), further ?? composePlacements(placementSteps(step)), model) };
}
