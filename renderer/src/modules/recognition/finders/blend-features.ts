/*
 * Gathers single fillets and chamfers into features, each of which can become one step with one
 * size. groupBlends sorts them by kind, size and whether they lie in an inside corner, and
 * blendFeature names a group and brings its edges into a common order. profileBlendFeatures is the
 * way in for corners that were cut from a section, and takes from its caller how such a corner
 * becomes an edge in space.
 */
import { countText } from "#foundation/basics/text/count-text.ts";
import { formatMm } from "#foundation/basics/text/format-mm.ts";
import { groupAlike, type Group } from "#foundation/basics/values/group-alike.ts";

import { isNear } from "../geometry/axes.ts";
import { ascending } from "../geometry/numbers.ts";
import type { BlendSize, CornerBlend } from "../section/corner-blends.ts";

import { measured, type BlendData, type Found, type RecognizedParam, type SharpEdge } from "./recognized-feature.ts";

export interface Blend {
  readonly size: BlendSize;
  /**
   * Keeps inside corners apart from outside ones, even at the same size.
   */
  readonly concave: boolean;
  readonly faces: readonly number[];
  /**
   * The edge as it would be without the blend, with the normals of the two sides that meet there.
   */
  readonly sharp: SharpEdge;
}

/**
 * Compared with a tolerance, so measuring noise doesn't turn a 1 mm chamfer into a label of 1 × 1.
 */
export const hasTwoDistances = (size: BlendSize): boolean =>
  size.kind === "chamfer" && !isNear(size.distance, size.distance2);

export function blendName(size: BlendSize): string {
  if (size.kind === "fillet") return `Fillet R${formatMm(size.radius)}`;
  return `Chamfer ${formatMm(size.distance)}${hasTwoDistances(size) ? ` × ${formatMm(size.distance2)}` : ""} mm`;
}

function sizeParams(size: BlendSize): RecognizedParam[] {
  if (size.kind === "fillet") return [measured("Radius", size.radius)];
  return [
    measured("Distance", size.distance),
    ...(hasTwoDistances(size) ? [measured("Distance 2", size.distance2)] : []),
  ];
}

/**
 * A fillet counts as having two equal legs, so both kinds can be compared in the same way.
 */
const legsOf = (size: BlendSize): readonly [number, number] =>
  size.kind === "fillet" ? [size.radius, size.radius] : [size.distance, size.distance2];

const firstIsLonger = (size: BlendSize): boolean => size.kind === "chamfer" && size.distance > size.distance2;

function blendFeature(group: Group<Blend>, stage: BlendData["stage"]): Found<BlendData> {
  const [{ size, concave }] = group;
  // A member may list its legs the other way round than the first, whose size the step gets.
  const edges = group.map(({ sharp, size: own }) =>
    firstIsLonger(own) === firstIsLonger(size) ? sharp : { ...sharp, first: sharp.second, second: sharp.first },
  );
  return {
    kind: size.kind,
    label: `${blendName(size)} (${countText(edges.length, "edge")})`,
    faces: ascending(group.flatMap(({ faces }) => faces)),
    params: [...sizeParams(size), { name: "Edges", value: edges.length }],
    rebuild: true,
    handle: false,
    ...(concave && size.kind === "fillet" && { note: "Rounds an inside corner (adds material)." }),
    data: { kind: "blend", size, edges, stage },
  };
}

/** Blends of one size become one feature. */
export function groupBlends(
  blends: readonly Blend[],
  stage: BlendData["stage"],
  tolerance: number,
): Found<BlendData>[] {
  // Comparing the smaller legs and the larger legs separately makes 1 × 2 and 2 × 1 alike,
  // whichever side was listed first.
  const isAlike = (a: Blend, b: Blend): boolean =>
    a.size.kind === b.size.kind &&
    a.concave === b.concave &&
    [Math.min, Math.max].every((pick) => isNear(pick(...legsOf(a.size)), pick(...legsOf(b.size)), tolerance));
  return groupAlike(blends, isAlike).map((group) => blendFeature(group, stage));
}

/**
 * The stage "profile" marks blends found as corners of a section.
 */
export const profileBlendFeatures = (corners: readonly CornerBlend[], sharpOf: (corner: CornerBlend) => SharpEdge) =>
  groupBlends(
    corners.map((corner) => ({ ...corner, sharp: sharpOf(corner) })),
    "profile",
    1e-4,
  );
