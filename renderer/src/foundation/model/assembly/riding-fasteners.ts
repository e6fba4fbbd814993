import { addToList } from "#foundation/basics/values/lists-by-key.ts";

import type { FeatureRecord } from "../document/project-document.ts";
import type { FastenerFeature } from "../feature-kinds/maker/standard-parts.ts";

import type { ComponentBodies } from "./component-bodies.ts";

const isFastener = (step: FeatureRecord): step is FastenerFeature => step.kind === "fastener";

/**
 * By part the loose screws, nuts and washers that were put on it: they belong to no part, and yet go where it goes. Once
 * the user makes one a part of its own, or of another one, that alone moves it.
 */
export function ridingFasteners(
  { ownerOf }: ComponentBodies,
  bodies: readonly { readonly id: string; readonly createdBy: string }[],
  features: readonly FeatureRecord[],
): ReadonlyMap<string, readonly string[]> {
  const planes = new Map(features.filter(isFastener).map(({ id, plane }) => [id, plane]));
  const bodyBelow = new Map(
    bodies.flatMap(({ id, createdBy }) => {
      const plane = ownerOf.has(id) ? undefined : planes.get(createdBy);
      return plane?.kind === "face" ? [[id, plane.face.bodyId]] : [];
    }),
  );
  const riders = new Map<string, string[]>();
  for (const id of bodyBelow.keys()) {
    // A nut may lie on a washer. It grows while it is gone through, down to the part.
    const below = new Set([id]);
    for (const body of below) below.add(bodyBelow.get(body) ?? body);
    const part = ownerOf.get([...below].at(-1) ?? "");
    if (part !== undefined) addToList(riders, part, id);
  }
  return riders;
}
