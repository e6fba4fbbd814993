/*
 * Helps the measuring checks deal with their targets, which are stored as plain data of unknown
 * shape. Each function therefore tests the shape before reading it and falls back to an empty
 * list, a question mark or null. Some work on the stored target, others on the reference it was
 * resolved to, and `otherPieceProblem` compares the two.
 */
import { roundTo } from "#foundation/basics/math/round-to.ts";
import { fieldsOf } from "#foundation/basics/values/fields-of.ts";
import { isRecord, isString, isVec3 } from "#foundation/basics/values/value-tests.ts";
import { stripDuplicateSuffix, stripEdgeSuffix } from "#foundation/model/references/topology-keys.ts";
import type { SelectionItem } from "#foundation/model/selection/selection-item.ts";
import type { BodyNames } from "#store/checks/check-kinds.ts";
import type { CheckLocation } from "#store/checks/check-outcome.ts";

import { measureRefToTarget } from "../api/measure-target.ts";
import type { KernelRef } from "../exact-distance.ts";
import { selectionMeasureRefs } from "../measurement/measure-ref.ts";
import type { Measurement } from "../measurement/measurement.ts";

/** None for a point. */
export function targetBodyIds(target: unknown): readonly string[] {
  if (!isRecord(target)) return [];
  // A face or edge target keeps its body id one level down, a body target holds it directly.
  const owner = target.face ?? target.edge ?? target;
  return isRecord(owner) && isString(owner.bodyId) ? [owner.bodyId] : [];
}

export function describeTarget(target: unknown, bodyName: BodyNames): string {
  const { kind, point } = fieldsOf(target);
  // Coordinates are rounded to two places: [1.234, 0, 5] becomes (1.23, 0, 5).
  if (kind === "point" && isVec3(point)) return `(${point.map((part) => roundTo(part, 2)).join(", ")})`;
  const [name] = targetBodyIds(target).map(bodyName);
  if (name === undefined) return "?";
  return kind === "face" || kind === "edge" ? `${name} ${kind}` : name;
}

/**
 * A key whose counter has come or gone leads to some piece of the same surface or curve, which need not be the one
 * that was meant. Null while the target is what it was.
 */
export function otherPieceProblem(target: unknown, found: KernelRef): string | null {
  // Bodies and points have no such key, so there is nothing to compare.
  if (!isRecord(target) || (found.kind !== "face" && found.kind !== "edge")) return null;
  const named = target[found.kind];
  const [key, stem] = found.kind === "face" ? [found.faceKey, stripDuplicateSuffix] : [found.edgeKey, stripEdgeSuffix];
  // Only keys that differ while their stems agree are a problem. The same key is the same piece,
  // and a key with another stem is not what this function reports.
  if (!isRecord(named) || !isString(named.key) || named.key === key || stem(named.key) !== stem(key)) return null;
  return `The ${found.kind} it refers to has been split, joined or removed.`;
}

/**
 * References that have no target form drop out, so the result can be shorter than the selection.
 */
export const selectedTargets = (selection: readonly SelectionItem[]): readonly object[] =>
  selectionMeasureRefs(selection).flatMap((ref) => measureRefToTarget(ref) ?? []);

function locationOf(ref: KernelRef): CheckLocation {
  if (ref.kind === "point") return { bodyIds: [], point: ref.point };
  const { bodyId } = ref;
  return {
    bodyIds: [bodyId],
    ...(ref.kind === "face" && { faces: [{ bodyId, faceKey: ref.faceKey }] }),
    ...(ref.kind === "edge" && { edges: [{ bodyId, edgeKey: ref.edgeKey }] }),
  };
}

/** One for each thing; the first also has the line along which was measured. */
export function measureLocations(refs: readonly KernelRef[], { graphics }: Measurement): readonly CheckLocation[] {
  const [first, ...others] = refs.map(locationOf);
  const line = graphics.find((graphic) => graphic.kind === "segment");
  // Only the first location gets the segment, so the line is not repeated for the second item.
  // Without references the list is empty, even if there is a line.
  return first ? [{ ...first, ...(line && { segment: [line.a, line.b] }) }, ...others] : [];
}
