import { fieldsOf } from "#foundation/basics/values/fields-of.ts";
import { addToList } from "#foundation/basics/values/lists-by-key.ts";
import { isString } from "#foundation/basics/values/value-tests.ts";

import { getFeatureKind } from "../document/feature-kinds.ts";
import { featureBodyId, type FeatureRecord } from "../document/project-document.ts";
import type { FastenerFeature } from "../feature-kinds/maker/standard-parts.ts";
import type { ScrewOnFeature } from "../feature-kinds/maker/threads.ts";
import { alignEnds, type AlignFeature } from "../feature-kinds/modeling/align.ts";
import { referenceOwner } from "../references/align-reference.ts";

import type { Assembly } from "./assembly-document.ts";
import type { ComponentBodies } from "./component-bodies.ts";
import { componentKey, componentRefKey } from "./component-ref.ts";

const isFastener = (step: FeatureRecord): step is FastenerFeature => step.kind === "fastener";
const isAlign = (step: FeatureRecord): step is AlignFeature => step.kind === "align";
const isScrewOn = (step: FeatureRecord): step is ScrewOnFeature => step.kind === "screwOn";

/** The body that a step puts on or into another one. */
function putOnto(step: FeatureRecord): { readonly bodyId: string; readonly onto: string } | undefined {
  if (isScrewOn(step)) return { bodyId: step.face.bodyId, onto: step.target.bodyId };
  const { to } = isAlign(step) ? alignEnds(step) : {};
  const owner = to && referenceOwner(to);
  return isAlign(step) && owner?.kind === "body" ? { bodyId: step.bodyId, onto: owner.id } : undefined;
}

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
  const fasteners = new Set<string>();
  for (const step of features.some(isFastener) ? features : []) {
    if (isFastener(step)) {
      const id = featureBodyId(step.id);
      fasteners.add(id);
      if (step.plane.kind === "face" && !step.seat?.isLeft) bodyBelow.set(id, step.plane.face.bodyId);
      continue;
    }
    const put = step.suppressed ? undefined : putOnto(step);
    if (put && fasteners.has(put.bodyId) && put.bodyId !== put.onto) bodyBelow.set(put.bodyId, put.onto);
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
