import { fieldsOf } from "#foundation/basics/values/fields-of.ts";
import { addToList } from "#foundation/basics/values/lists-by-key.ts";
import { isString } from "#foundation/basics/values/value-tests.ts";

import { getFeatureKind } from "../document/feature-kinds.ts";
import { featureBodyId, type FeatureRecord } from "../document/project-document.ts";
import type { FastenerFeature } from "../feature-kinds/maker/standard-parts.ts";

import type { Assembly } from "./assembly-document.ts";
import type { ComponentBodies } from "./component-bodies.ts";
import { componentKey, componentRefKey } from "./component-ref.ts";

const isFastener = (step: FeatureRecord): step is FastenerFeature => step.kind === "fastener";

/**
 * By part the loose screws, nuts and washers that were put on it, and their copies: they belong to no part, and yet go
 * where it goes. So do those that are parts of their own, as steps of exploded views need them, until a joint moves them.
 */
export function ridingFasteners(
  { components, joints }: Assembly,
  { ownerOf, bodies: owned, carriedBy }: ComponentBodies,
  bodies: readonly { readonly id: string }[],
  features: readonly FeatureRecord[],
): ReadonlyMap<string, readonly string[]> {
  const bodyBelow = new Map<string, string>();
  for (const step of features.some(isFastener) ? features : []) {
    if (isFastener(step)) {
      if (step.plane.kind === "face") bodyBelow.set(featureBodyId(step.id), step.plane.face.bodyId);
      continue;
    }
    const { ids = [], copyIds } = getFeatureKind(step.kind)?.bodyList?.(step) ?? {};
    const seats = fieldsOf(step["copySeats"]);
    for (const [place, id] of ids.entries()) {
      const below = bodyBelow.get(id);
      if (below === undefined || !copyIds) continue;
      // A copy that stands in a hole of its own goes with that one's body.
      for (const copyId of copyIds(id, place)) {
        const own = fieldsOf(fieldsOf(seats[copyId])["face"])["bodyId"];
        bodyBelow.set(copyId, isString(own) ? own : below);
      }
    }
  }
  const joined = new Set(joints.flatMap(({ parent, child }) => [parent, child].map(componentRefKey)));
  const free = new Set(
    components
      .filter(({ grounded }) => !grounded)
      .map(({ id }) => componentKey(id))
      .filter((part) => !joined.has(part) && !carriedBy.has(part) && owned.get(part)?.every((id) => bodyBelow.has(id))),
  );
  const partOf = (bodyId: string): string | undefined => {
    const part = ownerOf.get(bodyId);
    return part !== undefined && free.has(part) ? undefined : part;
  };
  const riders = new Map<string, string[]>();
  for (const { id } of bodies) {
    if (partOf(id) !== undefined || !bodyBelow.has(id)) continue;
    // A nut may lie on a washer. It grows while it is gone through, down to the part.
    const below = new Set([id]);
    for (const body of below) below.add(partOf(body) === undefined ? (bodyBelow.get(body) ?? body) : body);
    const part = partOf([...below].at(-1) ?? "");
    if (part !== undefined) addToList(riders, part, id);
  }
  return riders;
}
