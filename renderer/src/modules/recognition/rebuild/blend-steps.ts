/*
 * Turns a recognized fillet or chamfer back into steps on the rebuilt body. The sharp edges that
 * the blend replaced are looked up among the body's present edges by position and shape, so the
 * body must already have those edges when this runs. For a chamfer with two distances it is also
 * worked out which side the first one belongs to. The edges found are then grouped into as few
 * steps as their flip settings allow and added in one go.
 */
import { vecDistance, vecDot, vecNormalize, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { groupAlike } from "#foundation/basics/values/group-alike.ts";
import { edgeRefOf } from "#foundation/model/evaluation/find-topology.ts";
import type { ResultBody, ResultEdge, ResultFace } from "#foundation/model/evaluation/result-body.ts";
import type { ChamferFeature, FilletFeature } from "#foundation/model/feature-kinds/document/blends.ts";
import { compareText, stripDuplicateSuffix } from "#foundation/model/references/topology-keys.ts";

import { blendName, hasTwoDistances } from "../finders/blend-features.ts";
import type { BlendData, RecognizedFeature, SharpEdge } from "../finders/recognized-feature.ts";
import { distanceToLine, heightAlong, isNear, isParallel } from "../geometry/axes.ts";
import { stepSize } from "../new-steps.ts";

import { Refusal, type GrowingHistory } from "./growing-history.ts";

/**
 * The slack for lengths and positions when an edge is compared with a sharp edge.
 */
const REACH = 0.001;

function matchSharpEdges({ edges }: ResultBody, sharp: SharpEdge): ResultEdge[] {
  // The midpoint must lie in the circle's plane and on its radius, so arcs of the circle match as
  // well as the whole. An edge that gives no radius is judged by its midpoint alone.
  if (sharp.kind === "circle") {
    const axis = { origin: sharp.center, dir: sharp.axis };
    return edges.filter(
      ({ curve, radius, midpoint }) =>
        curve === "circle" &&
        isNear(radius ?? sharp.radius, sharp.radius, REACH) &&
        isNear(heightAlong(midpoint, axis), 0, REACH) &&
        isNear(distanceToLine(midpoint, axis), sharp.radius, REACH),
    );
  }
  const line = { origin: sharp.a, dir: vecNormalize(vecSub(sharp.b, sharp.a)) };
  const half = vecDistance(sharp.a, sharp.b) / 2;
  // The midpoint may lie anywhere along the sharp edge, so all pieces of a split edge are found.
  // For a length of 20 the half is 10, which allows heights from -0.001 to 20.001.
  return edges.filter(
    ({ curve, direction, midpoint }) =>
      curve === "line" &&
      direction !== null &&
      isParallel(direction, line.dir) &&
      distanceToLine(midpoint, line) <= REACH &&
      isNear(heightAlong(midpoint, line), half, half + REACH),
  );
}

const flatNormal = (face?: ResultFace) => (face?.surface === "plane" ? face.normal : null);

/** The kernel measures a chamfer's first distance on the face with the lower key, unless it is flipped. */
function chamferFlip({ faces }: ResultBody, { faceIndices }: ResultEdge, wanted: Vec3): boolean {
  const nameOf = (face: number): string => stripDuplicateSuffix(faces[face]?.key ?? "");
  // Equal names are ordered by face index, so the choice does not depend on the order in which the
  // edge lists its faces.
  const [first, second] = faceIndices
    .toSorted((a, b) => compareText(nameOf(a), nameOf(b)) || a - b)
    .map((face) => faces[face]);
  // A face that is missing or not flat counts as a zero vector and so never matches. The normal
  // may point either way.
  const matches = (face?: ResultFace): boolean => Math.abs(vecDot(flatNormal(face) ?? [0, 0, 0], wanted)) > 0.999;
  // No flip when the first face already fits. If neither fits but only the second is not flat,
  // that one is taken as the wanted side.
  return !matches(first) && (matches(second) || (flatNormal(first) !== null && flatNormal(second) === null));
}

export async function addBlend(
  history: GrowingHistory,
  bodyId: string,
  feature: RecognizedFeature<BlendData>,
): Promise<void> {
  const body = history.body(bodyId);
  const { size } = feature.data;
  const isUneven = hasTwoDistances(size);
  // Keyed by edge, so an edge that two sharp edges lead to is blended once, with the flip found
  // first.
  const flips = new Map<ResultEdge, boolean>();
  for (const sharp of feature.data.edges) {
    const found = matchSharpEdges(body, sharp);
    // Stops before any step is made, so the history does not receive part of a blend.
    if (found.length === 0) throw new Refusal(`An edge of "${feature.label}" is not on the rebuilt body`);
    for (const edge of found) {
      if (!flips.has(edge))
        flips.set(edge, isUneven && sharp.first !== undefined && chamferFlip(body, edge, sharp.first));
    }
  }
  const stepOf = (flip: boolean, found: readonly ResultEdge[]): FilletFeature | ChamferFeature => {
    const edges = found.map((edge) => edgeRefOf(bodyId, edge));
    if (size.kind === "fillet")
      return { ...history.header("fillet", blendName(size)), edges, radius: stepSize(size.radius) };
    return {
      ...history.header("chamfer", blendName(size)),
      edges,
      distance: stepSize(size.distance),
      ...(isUneven && { mode: "twoDistances", distance2: stepSize(size.distance2) }),
      ...(flip && { flip }),
    };
  };
  // A step has one flip for all its edges, so edges with different flips need separate steps.
  const groups = groupAlike([...flips.keys()], (a, b) => flips.get(a) === flips.get(b));
  await history.add([feature], ...groups.map((edges) => stepOf(flips.get(edges[0]) === true, edges)));
}
