import { vecDot, vecNegate, vecNormalize, type Vec3 } from "#foundation/basics/math/vec3.ts";
import type { TurnAndShift } from "#foundation/geometry/placement.ts";
import type { BodyMesh } from "#foundation/model/evaluation/result-body.ts";

import { facetsOf } from "../analysis/facets.ts";
import { isBalancing, scoreAttitude, type AttitudeScore } from "../analysis/overhangs.ts";
import { withoutFacing, type TriangleRange } from "../analysis/thread-teeth.ts";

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

const beyond = (slack: number, difference: number): number => (Math.abs(difference) > slack ? difference : 0);

/** The axes and the largest flat faces: what would fall over last; else least overhang first, then the lowest, then the one that stands best. */
export function rankOrientations(input: OrientationInput, thresholdDeg: number): readonly OrientationCandidate[] {
  const attitudes = [...AXIS_ATTITUDES];
  for (const face of input.planarFaces.toSorted((a, b) => b.area - a.area).slice(0, MAX_FACES)) {
    const down = vecNormalize(face.down);
    if (attitudes.every((known) => vecDot(known.down, down) <= SAME_DIRECTION))
      attitudes.push({ label: face.label, down });
  }
  const facets = withoutFacing(facetsOf(input.mesh), input.selfSupporting);
  const bucket = Math.max(1e-6, OVERHANG_BUCKET * facets.totalArea);
  return attitudes
    .map(({ label, down }) => ({
      label,
      down,
      score: scoreAttitude(input.mesh, facets, vecNegate(down), thresholdDeg),
    }))
    .toSorted(
      ({ score: a }, { score: b }) =>
        Number(isBalancing(a)) - Number(isBalancing(b)) ||
        Math.round(a.overhangAreaMm2 / bucket) - Math.round(b.overhangAreaMm2 / bucket) ||
        beyond(SAME_HEIGHT_MM, a.heightMm - b.heightMm) ||
        beyond(SAME_CONTACT_SHARE * Math.max(a.contactAreaMm2, b.contactAreaMm2), b.contactAreaMm2 - a.contactAreaMm2),
    )
    .map(({ label, down, score: { overhangAreaMm2, heightMm, contactAreaMm2 } }, index) => ({
      rank: index + 1,
      label,
      down,
      overhangAreaMm2,
      heightMm,
      contactAreaMm2,
      transform: placeFaceDown(input, down),
    }));
}
