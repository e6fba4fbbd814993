import { vecDot, vecNegate, vecNormalize, type Vec3 } from "#foundation/basics/math/vec3.ts";
import type { TurnAndShift } from "#foundation/geometry/placement.ts";
import type { BodyMesh } from "#foundation/model/evaluation/result-body.ts";

import { facetsOf } from "../analysis/facets.ts";
import { PLATE_TOLERANCE_MM, scoreAttitude, type AttitudeScore } from "../analysis/overhangs.ts";
import { withoutFacing, type TriangleRange } from "../analysis/thread-teeth.ts";

import { footWidth } from "./foot-width.ts";
import { placeFaceDown, type PlacedMesh } from "./turn-down.ts";

interface Attitude {
  readonly label: string;
  /** The direction of the model that points at the plate. */
  readonly down: Vec3;
}

export interface OrientationInput extends PlacedMesh {
  readonly mesh: Omit<BodyMesh, "triangleFaces">;
  readonly planarFaces: readonly (Attitude & { readonly area: number })[];
  /** What needs no support in any attitude. */
  readonly selfSupporting: readonly TriangleRange[];
}

export interface OrientationCandidate extends Attitude, AttitudeScore {
  /** 1 is best. */
  readonly rank: number;
  readonly transform: TurnAndShift;
}

const AXIS_ATTITUDES: readonly Attitude[] = [
  { down: [0, 0, -1], label: "−Z down (as modelled)" },
  { down: [0, 0, 1], label: "+Z down (upside down)" },
  { down: [1, 0, 0], label: "+X down" },
  { down: [-1, 0, 0], label: "−X down" },
  { down: [0, 1, 0], label: "+Y down" },
  { down: [0, -1, 0], label: "−Y down" },
];
const MAX_FACES = 8;
const SAME_DIRECTION = Math.cos(Math.PI / 180);
/** Of the whole surface. */
const OVERHANG_BUCKET = 0.005;
// Differences below these are the mesh's, and must not turn a symmetric part over.
const SAME_HEIGHT_MM = 0.001;
const SAME_CONTACT_SHARE = 0.001;

/** Lids and tags on their edge are higher than this for their foot, vases and towers aren't. */
const SAFE_HEIGHT_PER_FOOT = 8;

/** How many candidates people are shown at first. */
export const OFFERED_CANDIDATES = 3;

const beyond = (slack: number, difference: number): number => (Math.abs(difference) > slack ? difference : 0);

/** The flattest way to print a part is often the quickest, so it is always among those that are offered. */
function withFlattestOffered<Ranked extends { readonly score: AttitudeScore }>(
  ranked: readonly Ranked[],
): readonly Ranked[] {
  const least = Math.min(...ranked.map(({ score }) => score.heightMm));
  const at = ranked.findIndex(({ score }) => score.heightMm <= least + SAME_HEIGHT_MM);
  if (at < OFFERED_CANDIDATES) return ranked;
  return ranked.toSpliced(at, 1).toSpliced(OFFERED_CANDIDATES - 1, 0, ...ranked.slice(at, at + 1));
}

/**
 * The axes and the largest flat faces: those that stand safely come first, then what is ever higher on a smaller foot.
 * Among equals, least overhang wins, then the lowest, then the one that stands best.
 */
export function rankOrientations(input: OrientationInput, thresholdDeg: number): readonly OrientationCandidate[] {
  const attitudes = [...AXIS_ATTITUDES];
  for (const face of input.planarFaces.toSorted((a, b) => b.area - a.area).slice(0, MAX_FACES)) {
    const down = vecNormalize(face.down);
    if (attitudes.every((known) => vecDot(known.down, down) <= SAME_DIRECTION))
      attitudes.push({ label: face.label, down });
  }
  const facets = withoutFacing(facetsOf(input.mesh), input.selfSupporting);
  const bucket = Math.max(1e-6, OVERHANG_BUCKET * facets.totalArea);
  const ranked = attitudes
    .map(({ label, down }) => {
      const up = vecNegate(down);
      const score = scoreAttitude(input.mesh, facets, up, thresholdDeg);
      const foot = Math.max(footWidth(input.mesh, up), PLATE_TOLERANCE_MM);
      return { label, down, score, risk: Math.floor(score.heightMm / (SAFE_HEIGHT_PER_FOOT * foot)) };
    })
    .toSorted(
      ({ score: a, risk }, { score: b, risk: otherRisk }) =>
        risk - otherRisk ||
        Math.round(a.overhangAreaMm2 / bucket) - Math.round(b.overhangAreaMm2 / bucket) ||
        beyond(SAME_HEIGHT_MM, a.heightMm - b.heightMm) ||
        beyond(SAME_CONTACT_SHARE * Math.max(a.contactAreaMm2, b.contactAreaMm2), b.contactAreaMm2 - a.contactAreaMm2),
    );
  return withFlattestOffered(ranked).map(
    ({ label, down, score: { overhangAreaMm2, heightMm, contactAreaMm2 } }, index) => ({
      rank: index + 1,
      label,
      down,
      overhangAreaMm2,
      heightMm,
      contactAreaMm2,
      transform: placeFaceDown(input, down),
    }),
  );
}
