/*
 * Turns guides and connectors into contacts, each with one distance along every outline, in the
 * order in which they come on the first outline. Both kinds look for the nearest point of an
 * outline and fail if it is too far off. Without either, a single contact is made by carrying a
 * direction from outline to outline. Contacts made from guides also give points between the
 * profiles, because they remember where along the guide each profile was met.
 */
import { vecAdd, vecDistance, vecNormalize, vecScale, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { FULL_TURN } from "#foundation/geometry/curves/curve.ts";
import { transformDirectionBy, turnBetween } from "#foundation/geometry/placement.ts";
import { FeatureError } from "#kernel/library/kernel-errors.ts";

import type { SampledPath } from "../path/path-samples.ts";

import { wrapped, type Outline } from "./outline.ts";

/** Places on all outlines that the sides join. */
export interface Contact {
  /** For each outline, the distance along it. */
  readonly positions: readonly number[];
  /** The guide's point at a share of its way from the profile with that number to the next. */
  readonly guideAt?: (gap: number, share: number) => Vec3;
}

/** In their order round the outlines; there is one at least. */
export function findContacts(
  outlines: readonly Outline[],
  guides: readonly SampledPath[],
  connectors: readonly (readonly Vec3[])[],
): readonly Contact[] {
  // Sorting by the first outline alone sets the order that the check below demands of the others.
  const contacts = [
    ...guides.map((guide, index) => guideContact(outlines, guide, index + 1)),
    ...connectors.map((points, index) => connectorContact(outlines, points, index + 1)),
  ].toSorted((a, b) => (a.positions[0] ?? 0) - (b.positions[0] ?? 0));
  if (contacts.length === 0) return [carriedContact(outlines)];

  for (const [index, { curve }] of outlines.entries()) {
    // An outline may start between two contacts, so positions are counted from the first contact:
    // on a length of 40, the positions 30, 35 and 5 become 0, 5 and 15, which is in order. Equal
    // positions pass too.
    const [start = 0, ...others] = contacts.map(({ positions }) => positions[index] ?? 0);
    const round = others.map((position) => wrapped(position - start, curve.length));
    if (round.some((position, at) => position < (round[at - 1] ?? 0))) {
      throw new FeatureError(
        `Loft: the guides or connectors run round profile ${index + 1} in another order than round profile 1`,
      );
    }
  }
  return contacts;
}

function nearestOn({ curve }: Outline, point: Vec3): { readonly position: number; readonly gap: number } {
  const param = curve.nearestTo(point);
  return { position: wrapped(curve.distanceAt(param), curve.length), gap: vecDistance(curve.at(param), point) };
}

/**
 * The radius of a circle as long as the outline, but at least 1, so that the tolerances grow with
 * the profile.
 */
const sizeOf = ({ curve }: Outline): number => Math.max(1, curve.length / FULL_TURN);

function guideContact(outlines: readonly Outline[], guide: SampledPath, number: number): Contact {
  const meetings = outlines.map((outline, index) => {
    // A guide that ends a hair before the plane touches the outline all the same.
    const [nearest] = [...guide.crossings(outline.center, outline.normal), 0, guide.legs.length]
      .map((param) => Object.assign({ along: guide.distanceAt(param) }, nearestOn(outline, guide.at(param))))
      .toSorted((a, b) => a.gap - b.gap);
    // Up to a size of 10 the fixed 0.02 decides; at a size of 50 the guide may be 0.1 away.
    if (nearest && nearest.gap <= Math.max(0.02, 0.002 * sizeOf(outline))) return nearest;
    throw new FeatureError(
      `Loft: guide ${number} does not meet profile ${index + 1} (a guide must touch every profile's outline)`,
    );
  });
  return {
    positions: meetings.map(({ position }) => position),
    // The share is one of distance along the guide: between meetings at 10 and 30, a share of 0.25
    // gives the point at 15. If the second meeting comes earlier on the guide, this runs
    // backwards.
    guideAt(gap, share) {
      const [from = 0, to = 0] = meetings.slice(gap, gap + 2).map(({ along }) => along);
      return guide.at(guide.paramAt(from + share * (to - from)));
    },
  };
}

function connectorContact(outlines: readonly Outline[], points: readonly Vec3[], number: number): Contact {
  if (points.length !== outlines.length) {
    throw new FeatureError(`Loft: connector ${number} needs one point on each of the ${outlines.length} profiles`);
  }
  const positions = outlines.map((outline, index) => {
    const { position, gap } = nearestOn(outline, points[index] ?? outline.center);
    // Looser than for guides: an outline of size 5 allows 0.1. The position kept is that of the
    // nearest point on the outline, not the given point.
    if (gap <= Math.max(0.05, 0.02 * sizeOf(outline))) return position;
    throw new FeatureError(`Loft: connector ${number} is not on profile ${index + 1}'s outline`);
  });
  return { positions };
}

/** From where the first outline starts; the direction turns with the profiles, so that a bend gets no twist. */
function carriedContact(outlines: readonly Outline[]): Contact {
  // Each step turns the direction left by the one before, so the outlines must be visited in
  // order.
  let direction: Vec3 = [0, 0, 0];
  const positions = outlines.map((outline, index) => {
    const { curve, center, normal } = outline;
    const before = outlines[index - 1];
    direction = before
      ? transformDirectionBy({ m: turnBetween(before.normal, normal), t: [0, 0, 0] }, direction)
      : vecNormalize(vecSub(curve.start, center));
    // The target lies a whole outline length from the centre, so that the nearest point is one on
    // the side the direction faces.
    return nearestOn(outline, vecAdd(center, vecScale(direction, curve.length))).position;
  });
  return { positions };
}
