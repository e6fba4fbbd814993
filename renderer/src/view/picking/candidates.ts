import type { DisplayUnit } from "#foundation/basics/text/display-units.ts";
import { findBody, findEdge, findFace } from "#foundation/model/evaluation/find-topology.ts";
import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";
import { referenceMeshIdOf } from "#foundation/model/reference-mesh/display-body.ts";
import type { SelectionItem, SelectionItemOf } from "#foundation/model/selection/selection-item.ts";

import type { NearEdge, RayFaceHit } from "./ray-picks.ts";
import { edgeReadout, faceReadout } from "./readouts.ts";
import { selectionKey } from "./selection-key.ts";

type Candidate = SelectionItemOf<"face" | "edge" | "sketchProfile">;

/** One of several things that a click could mean. */
export interface CandidateRow {
  readonly item: SelectionItem;
  readonly kind: Candidate["kind"];
  readonly label: string;
  /** The name of the body or sketch. */
  readonly owner: string;
  /** It lies behind the visible surface. */
  readonly occluded: boolean;
}

export interface CandidateNames {
  readonly bodies: readonly ResultBody[];
  readonly units: DisplayUnit;
  bodyName(bodyId: string): string;
  sketchName(featureId: string): string;
}

function candidateRow(target: Candidate, occluded: boolean, names: CandidateNames): CandidateRow {
  if (target.kind === "sketchProfile") {
    const owner = names.sketchName(target.featureId);
    return { item: target, kind: target.kind, label: "Sketch profile", owner, occluded };
  }
  const owner = names.bodyName(target.bodyId);
  const body = findBody(names, target.bodyId);
  if (target.kind === "edge") {
    const label = edgeReadout(body && findEdge(body, target.edgeKey), names.units);
    return { item: target, kind: target.kind, label, owner, occluded };
  }
  const meshId = referenceMeshIdOf(target.bodyId);
  if (meshId !== null) {
    return { item: { kind: "mesh", meshId }, kind: target.kind, label: "Reference mesh", owner, occluded };
  }
  const label = faceReadout(body && findFace(body, target.faceKey), names.units);
  return { item: target, kind: target.kind, label, owner, occluded };
}

export interface Overlaps {
  /** What is seen near the pointer, the nearest first. */
  readonly visible: readonly Candidate[];
  readonly rayFaces: readonly RayFaceHit[];
  readonly nearEdges: readonly NearEdge[];
  readonly selectThrough: boolean;
  /** Where the ray meets the plane of the profile that is seen; null when that isn't known. */
  readonly profileT: number | null;
}

/** How far a face may lie from a profile that was drawn on it. */
const SAME_PLACE_MM = 0.001;

/** What a click at this place could mean, without repeating anything. */
export function overlapCandidates(overlaps: Overlaps, names: CandidateNames): readonly CandidateRow[] {
  const { visible, rayFaces, nearEdges, selectThrough, profileT } = overlaps;
  const rows = new Map<string, CandidateRow>();
  const add = (target: Candidate, occluded: boolean): void => {
    const row = candidateRow(target, occluded, names);
    const key = selectionKey(row.item);
    if (!rows.has(key)) rows.set(key, row);
  };
  // A face around a profile says nothing: what counts is the one behind it.
  const isOverProfile = visible[0]?.kind === "sketchProfile";
  for (const target of visible) if (!isOverProfile || target.kind !== "face") add(target, false);

  const kinds = new Set([...rows.values()].map(({ kind }) => kind));
  const [support] = rayFaces;
  const isOnSupport = support && (profileT === null || Math.abs(support.t - profileT) <= SAME_PLACE_MM);
  if (isOnSupport && kinds.has("sketchProfile") && !kinds.has("face")) add(faceOf(support), false);

  if (selectThrough) {
    for (const { bodyId, edgeKey } of nearEdges) add({ kind: "edge", bodyId, edgeKey }, true);
    for (const hit of rayFaces) add(faceOf(hit), true);
  }
  return [...rows.values()];
}

const faceOf = ({ bodyId, faceKey }: RayFaceHit): SelectionItemOf<"face"> => ({ kind: "face", bodyId, faceKey });

/** The smallest things are the hardest to hit, so they win. */
const PRIORITY: Readonly<Record<CandidateRow["kind"], number>> = { edge: 3, sketchProfile: 2, face: 1 };

/** Whether the user has to say what was meant; `profileOverFace` also counts a profile and the face below it. */
export function needsChooser(
  rows: readonly CandidateRow[],
  { selectThrough, profileOverFace }: { readonly selectThrough: boolean; readonly profileOverFace: boolean },
): boolean {
  if (rows.length < 2) return false;
  if (selectThrough) return true;
  const highest = Math.max(...rows.map(({ kind }) => PRIORITY[kind]));
  if (rows.filter(({ kind }) => PRIORITY[kind] === highest).length > 1) return true;
  return profileOverFace && ["sketchProfile", "face"].every((kind) => rows.some((row) => row.kind === kind));
}
