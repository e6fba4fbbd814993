import { dot2 } from "#foundation/basics/math/vec2.ts";
import { curveTangent, FULL_TURN, isClosedCurve, type Curve2D } from "#foundation/geometry/curves/curve.ts";

import { boundaryIds, type ProfileLoop, type ProfilePiece, type SketchProfile } from "../../sketch-profile.ts";

import { withoutBridges } from "./without-bridges.ts";

type Outline = Pick<SketchProfile, "outer" | "holes">;

/**
 * The region with one piece for each stretch of the wanted curves, also where others touch them: a line that ends at the
 * side of an outline would divide the wall above it.
 */
export function withWholeSides(region: Outline, isWanted: (id: string) => boolean): Outline {
  if (![region.outer, ...region.holes].some((loop) => mayBeDivided(loop, isWanted))) return region;
  const { outer, holes } = withoutBridges(region);
  const whole = (loop: ProfileLoop): ProfileLoop => ({ ...loop, pieces: joinedPieces(loop.pieces, isWanted) });
  return { outer: whole(outer), holes: holes.map(whole) };
}

/** The curves along these regions that others touch on their way: without `withWholeSides` they have several sides. */
export const touchedCurves = (regions: readonly Outline[]): ReadonlySet<string> =>
  new Set(
    regions.flatMap((region) => {
      const whole = withWholeSides(region, () => true);
      if (whole === region) return [];
      const kept = new Set(piecesOf(whole));
      return piecesOf(withoutBridges(region)).flatMap((piece) => (kept.has(piece) ? [] : [piece.entityId]));
    }),
  );

/** The curves with one of these regions alone beside them; between two there is no side once they are joined. */
export function curvesAround(regions: readonly Outline[]): ReadonlySet<string> {
  const around = new Set<string>();
  const between = new Set<string>();
  for (const region of regions) {
    for (const id of new Set(boundaryIds(region))) (around.has(id) ? between : around).add(id);
  }
  return new Set([...around].filter((id) => !between.has(id)));
}

const piecesOf = ({ outer, holes }: Outline): readonly ProfilePiece[] =>
  [outer, ...holes].flatMap(({ pieces }) => pieces);

/** Without looking at the curves themselves. */
function mayBeDivided({ pieces }: ProfileLoop, isWanted: (id: string) => boolean): boolean {
  const seen = new Set<string>();
  return pieces.some(({ entityId, curve, start }) => {
    if (!isWanted(entityId)) return false;
    if (seen.has(entityId) || (start && isClosedCurve(curve))) return true;
    seen.add(entityId);
    return false;
  });
}

function joinedPieces(pieces: readonly ProfilePiece[], isWanted: (id: string) => boolean): readonly ProfilePiece[] {
  const goesOn = (before: ProfilePiece | undefined, piece: ProfilePiece | undefined): boolean =>
    before !== undefined && piece !== undefined && isWanted(piece.entityId) && continues(before, piece);
  // The loop begins with the same curve as without the touch.
  let first = 0;
  while (first > -pieces.length && goesOn(pieces.at(first - 1), pieces.at(first))) first -= 1;
  if (first === -pieces.length) return [withoutEnds(pieces.reduce(joined))];
  const stretches: ProfilePiece[] = [];
  for (const piece of [...pieces.slice(first), ...pieces.slice(0, first)]) {
    const last = stretches.at(-1);
    if (last && goesOn(last, piece)) stretches.splice(-1, 1, joined(last, piece));
    else stretches.push(piece);
  }
  return stretches;
}

/** A spline may also meet itself at an angle. */
const continues = (before: ProfilePiece, piece: ProfilePiece): boolean =>
  before.entityId === piece.entityId && dot2(curveTangent(before.curve, 1), curveTangent(piece.curve, 0)) > 1 - 1e-6;

const joined = (before: ProfilePiece, piece: ProfilePiece): ProfilePiece => ({
  ...piece,
  curve: joinedCurves(before.curve, piece.curve),
  ...(before.start && { start: before.start }),
});

function joinedCurves(before: Curve2D, curve: Curve2D): Curve2D {
  if (before.kind === "line" && curve.kind === "line") return { ...before, b: curve.b };
  if (before.kind === "bezier" && curve.kind === "bezier") return { ...before, segs: [...before.segs, ...curve.segs] };
  return "sweep" in before && "sweep" in curve ? { ...before, sweep: before.sweep + curve.sweep } : before;
}

/** A circle or ellipse begins where it does when nothing touches it. */
function withoutEnds(piece: ProfilePiece): ProfilePiece {
  const { entityId, curve, start } = piece;
  if (!start || !("sweep" in curve) || !isClosedCurve(curve)) return piece;
  const isBackward = curve.sweep < 0;
  return { entityId, curve: { ...curve, a0: isBackward ? FULL_TURN : 0, sweep: isBackward ? -FULL_TURN : FULL_TURN } };
}
