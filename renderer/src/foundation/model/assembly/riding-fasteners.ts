import { fieldsOf } from "#foundation/basics/values/fields-of.ts";
import { addToList } from "#foundation/basics/values/lists-by-key.ts";
import { isString } from "#foundation/basics/values/value-tests.ts";

import { getFeatureKind } from "../document/feature-kinds.ts";
import { featureBodyId, type FeatureRecord } from "../document/project-document.ts";
import type { FastenerFeature } from "../feature-kinds/maker/standard-parts.ts";

import type { ComponentBodies } from "./component-bodies.ts";

const isFastener = (step: FeatureRecord): step is FastenerFeature => step.kind === "fastener";

/**
 * By part the loose screws, nuts and washers that were put on it, and their copies: they belong to no part, and yet go
 * where it goes. Once the user makes one a part of its own, or of another one, that alone moves it.
 */
export function ridingFasteners(
  { ownerOf }: ComponentBodies,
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
  const riders = new Map<string, string[]>();
  for (const { id } of bodies) {
    if (ownerOf.has(id) || !bodyBelow.has(id)) continue;
    // A nut may lie on a washer. It grows while it is gone through, down to the part.
    const below = new Set([id]);
    for (const body of below) below.add(ownerOf.has(body) ? body : (bodyBelow.get(body) ?? body));
    const part = ownerOf.get([...below].at(-1) ?? "");
    if (part !== undefined) addToList(riders, part, id);
  }
  return riders;
}
