import { fieldsOf } from "#foundation/basics/values/fields-of.ts";
import { addToList } from "#foundation/basics/values/lists-by-key.ts";
import { isString } from "#foundation/basics/values/value-tests.ts";
import { boxDistance } from "#foundation/geometry/box3.ts";

import { getFeatureKind } from "../document/feature-kinds.ts";
import { copyBodyId, featureBodyId, type FeatureRecord } from "../document/project-document.ts";
import type { ResultBody } from "../evaluation/result-body.ts";
import { instanceSourceBodyIds, isComponentInstance } from "../feature-kinds/assembly/component-instance.ts";
import { isFastener } from "../feature-kinds/maker/standard-parts.ts";
import { isScrewOn } from "../feature-kinds/maker/threads.ts";
import { alignEnds, type AlignFeature } from "../feature-kinds/modeling/align.ts";
import { referenceOwner } from "../references/align-reference.ts";

import type { Assembly } from "./assembly-document.ts";
import type { ComponentBodies } from "./component-bodies.ts";
import { componentKey, componentRefKey } from "./component-ref.ts";
import { importedBodies } from "./imported-bodies.ts";
import { jointTree } from "./kinematics/joint-tree.ts";
import { holdWholeBearings } from "./whole-bearings.ts";

const isAlign = (step: FeatureRecord): step is AlignFeature => step.kind === "align";

/** The body that a step puts on or into another one. */
function putOnto(step: FeatureRecord): { readonly bodyId: string; readonly onto: string } | undefined {
  if (isScrewOn(step)) return { bodyId: step.face.bodyId, onto: step.target.bodyId };
  const { to } = isAlign(step) ? alignEnds(step) : {};
  const owner = to && referenceOwner(to);
  return isAlign(step) && owner?.kind === "body" ? { bodyId: step.bodyId, onto: owner.id } : undefined;
}

type PlacedBody = Pick<ResultBody, "id" | "createdBy" | "min" | "max">;

const touch = (a: PlacedBody, b: PlacedBody): boolean => boxDistance([a.min, a.max], [b.min, b.max]) < 0.01;

interface SeatedFasteners {
  /** By body what it was put on. */
  readonly bodyBelow: Map<string, string>;
  /** By linked copy what its original was put on. */
  readonly linked: ReadonlyMap<string, string>;
}

/** What the steps tell of where fasteners and their copies are. */
function seatsBySteps(features: readonly FeatureRecord[]): SeatedFasteners {
  const bodyBelow = new Map<string, string>();
  const fasteners = new Set<string>();
  const linked = new Map<string, string>();
  for (const step of features.some(isFastener) ? features : []) {
    if (isFastener(step)) {
      const id = featureBodyId(step.id);
      fasteners.add(id);
      if (step.plane.kind === "face" && !step.seat?.isLeft) bodyBelow.set(id, step.plane.face.bodyId);
      continue;
    }
    if (isComponentInstance(step)) {
      const sources = instanceSourceBodyIds(step);
      for (const [place, source] of step.placements.flatMap(() => sources).entries()) {
        const below = bodyBelow.get(source);
        if (below !== undefined) linked.set(copyBodyId(step.id, place), below);
      }
      continue;
    }
    const put = step.suppressed ? undefined : putOnto(step);
    if (put && fasteners.has(put.bodyId) && put.bodyId !== put.onto) bodyBelow.set(put.bodyId, put.onto);
    const { ids = [], copyIds } = getFeatureKind(step.kind)?.bodyList?.(step) ?? {};
    const seats = fieldsOf(step["copySeats"]);
    for (const [place, id] of ids.entries()) {
      const below = bodyBelow.get(id);
      if (below === undefined || !copyIds) continue;
      const copiesBelow = ids.includes(below) ? copyIds(below, ids.indexOf(below)) : [];
      // A copy that stands in a hole of its own goes with that one's body, and one that was copied with its part with the
      // copied part.
      for (const [copy, copyId] of copyIds(id, place).entries()) {
        const own = fieldsOf(fieldsOf(seats[copyId])["face"])["bodyId"];
        bodyBelow.set(copyId, isString(own) ? own : (copiesBelow[copy] ?? below));
      }
    }
  }
  return { bodyBelow, linked };
}

/**
 * By part the loose screws, nuts and washers that were put on it, and their copies: they belong to no part, and yet go
 * where it goes. So do those that are parts of their own, as steps of exploded views need them, until a joint moves them.
 * Of imported bearings, and of linked and unlinked copies, no step says what they were put on; `holdersOf` sees it.
 */
export function ridingFasteners<Body extends PlacedBody>(
  { components, joints }: Assembly,
  { ownerOf, bodies: owned, carriedBy }: ComponentBodies,
  bodies: readonly Body[],
  features: readonly FeatureRecord[],
  holdersOf: (body: Body, bodies: readonly Body[]) => readonly Body[],
): ReadonlyMap<string, readonly string[]> {
  const { bodyBelow, linked } = seatsBySteps(features);
  const imported = importedBodies(bodies, features);
  const bound = new Set([
    ...joints.flatMap(({ parent, child }) => [parent, child].map(componentRefKey)),
    ...components.filter(({ grounded }) => grounded).map(({ id }) => componentKey(id)),
    ...carriedBy.keys(),
  ]);
  const seen = new Map<string, readonly Body[]>();
  for (const body of owned.size > 0 ? bodies : []) {
    const isSeen = imported.has(body.id) || linked.has(body.id);
    if (isSeen && !bound.has(ownerOf.get(body.id) ?? "")) seen.set(body.id, holdersOf(body, bodies));
  }
  const holders = holdWholeBearings(
    seen,
    bodies.filter(({ id }) => imported.has(id)),
  );
  const isHeld = (id: string): boolean => imported.has(id) && (holders.get(id) ?? []).length > 0;
  const free = new Set(
    [...owned]
      .filter(([part, ids]) => !bound.has(part) && ids.every((id) => bodyBelow.has(id) || linked.has(id) || isHeld(id)))
      .map(([part]) => part),
  );
  const partOf = (bodyId: string): string | undefined => {
    const part = ownerOf.get(bodyId);
    return part !== undefined && free.has(part) ? undefined : part;
  };
  const tree = jointTree(joints);
  /** How many parts take it along. What is loose itself comes last. */
  const mobility = ({ id }: Body): number => {
    let part = partOf(id);
    if (part === undefined && (imported.has(id) || linked.has(id))) return Infinity;
    const met = new Set<string>();
    while (part !== undefined && !met.has(part)) {
      met.add(part);
      part = tree.get(part)?.parent ?? carriedBy.get(part);
    }
    return met.size;
  };
  for (const body of bodies) {
    const held = holders.get(body.id);
    if (!held || partOf(body.id) !== undefined || bodyBelow.has(body.id)) continue;
    // A rod through a carriage and its frame stays with the frame.
    const [holder] = held.toSorted((a, b) => mobility(a) - mobility(b));
    const below = holder ?? bodies.find((other) => other.id === linked.get(body.id) && touch(other, body));
    if (below) bodyBelow.set(body.id, below.id);
  }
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
