/*
 * Builds the one-line names by which people recognise faces and edges, from the step, the shape,
 * the place and the size. They are for reading only: rounding can give two items the same name, so
 * requests go by body id and key.
 */
import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import { isWholeCircleEdge } from "#foundation/model/evaluation/circle-centre.ts";
import type { ResultEdge, ResultFace } from "#foundation/model/evaluation/result-body.ts";

import { roundDecimals, roundVec } from "./rounding.ts";

type StepNames = ReadonlyMap<string, string>;

/**
 * Keyed by the list itself, so naming many faces builds the map once. A list changed in place
 * would keep its old names; a change has to come as a new list. Weak keys let the maps of
 * discarded lists go.
 */
const namesByList = new WeakMap<readonly FeatureRecord[], StepNames>();

/** What the History calls a step; one that is gone keeps its id. */
export function stepNameOf(features: readonly FeatureRecord[], id: string): string {
  let names = namesByList.get(features);
  if (!names) {
    names = new Map(features.map((feature) => [feature.id, feature.name]));
    namesByList.set(features, names);
  }
  return names.get(id) ?? id;
}

/** Says by which step a face was made, what it is and where, such as "Extrude 1 end · plane +Z at 0, 0, 5 · 40 mm²". */
export function faceDisplayName(
  { key, surface, normal, centroid, area }: ResultFace,
  features: readonly FeatureRecord[],
): string {
  // A key "f1:end:2" gives "f1" and "end", the rest being dropped; without a colon there is no
  // role, and the step stands alone.
  const [featureId = "", role] = key.split(":", 2);
  const step = stepNameOf(features, featureId);
  const shape = normal ? `${surface} ${directionLabel(normal)}` : surface;
  return `${role === undefined ? step : `${step} ${role}`} · ${shape} at ${placeLabel(centroid)} · ${roundDecimals(area)} mm²`;
}

export function edgeDisplayName(edge: ResultEdge): string {
  const { curve, radius, length, midpoint, direction } = edge;
  const place = `at ${placeLabel(midpoint)}`;
  // Without a usable radius a circle falls through to the general form, which gives its length.
  if (curve === "circle" && radius !== null && radius !== 0) {
    return isWholeCircleEdge(edge)
      ? `Circle Ø${roundDecimals(2 * radius)} ${place}`
      : `Arc R${roundDecimals(radius)} ${place}`;
  }
  const size = `${roundDecimals(length)} mm`;
  return curve === "line" ? `Line ${directionLabel(direction)} ${size} ${place}` : `${curve} ${size} ${place}`;
}

const placeLabel = (point: Vec3): string => roundVec(point, 2).join(", ");

const AXES = ["X", "Y", "Z"] as const;

function directionLabel(direction: Vec3 | null): string {
  if (!direction) return "";
  for (const [index, axis] of AXES.entries()) {
    const component = direction[index] ?? 0;
    // Expects a unit vector: a component within a millionth of 1 or -1 names the axis, so (0, 0,
    // -1) becomes "-Z" while (0.6, 0, 0.8) is written out.
    if (Math.abs(Math.abs(component) - 1) < 1e-6) return `${component > 0 ? "+" : "-"}${axis}`;
  }
  return `(${roundVec(direction, 3).join(", ")})`;
}
