import { vecDot, vecSub } from "#foundation/basics/math/vec3.ts";
import { transformDirectionBy, transformPointBy, type RigidTransform } from "#foundation/geometry/placement.ts";
import type { AxisLine } from "#foundation/model/references/axis-refs.ts";
import { failingAs } from "#kernel/model/failing-as.ts";
import type { NamedShape } from "#kernel/model/kernel-context.ts";

import { positionAlong } from "../axis-line.ts";
import type { BodyEdit } from "../body-edit.ts";
import { defeature } from "../defeature.ts";
import { putFilletsBack } from "../fillets/put-back.ts";
import { takeFilletsOff } from "../fillets/take-off.ts";

import { detectRoundFeature, type Opening, type ProfilePoint, type RoundFeature } from "./detect-round-feature.ts";
import { holesInEnds, withMovedMouth, type HoleInEnd } from "./holes-in-ends.ts";
import { roundFeatureSolid, type ProfileSegment } from "./round-feature-solid.ts";
import { roundWallAt } from "./round-wall.ts";

const OPERATION = "Moving the round feature";
/** How far, in millimetres, an open end reaches past its plane. */
const OVERLAP = 0.05;
/** Parts of the body's size by which an end that opens in a curved face grows, until it is through. */
const REACHES = [1 / 64, 1 / 16, 1 / 4, 1];

export interface RoundMove {
  readonly placement: RigidTransform;
  /** The holes in the top of a boss or the floor of a recess go along. */
  readonly withHoles?: boolean | undefined;
  readonly isWanted?: (feature: RoundFeature) => boolean;
}

/**
 * Moves the hole or boss that the wall belongs to, with the fillets at its ends, and answers the base keys of its
 * faces. Null, with the body as it was, when there is none, or none that is wanted.
 */
export async function moveRoundFeatureAt(
  edit: BodyEdit,
  index: number,
  { placement, withHoles, isWanted = () => true }: RoundMove,
): Promise<readonly string[] | null> {
  const wall = roundWallAt(edit, index);
  if (!wall) return null;
  const trial = edit.branch();
  const fillets = await takeFilletsOff(trial, wall.faces);
  const detect = () => detectRoundFeature(trial, trial.find(edit.keyAt(index)).index);
  let feature = detect();
  let holes: readonly HoleInEnd[] = [];
  if (!feature && withHoles) {
    holes = await fillHolesInEnds(trial, trial.find(edit.keyAt(index)).index);
    feature = holes.length > 0 ? detect() : null;
    // The outside of a ring moves alone.
    if (!feature?.openings.some((opening) => opening)) return null;
  }
  if (!feature || !isWanted(feature)) return null;

  const faces = feature.segments.flatMap((segment) => segment.faces);
  const moved = ({ axis: { point, dir } }: RoundFeature): AxisLine => ({
    point: transformPointBy(placement, point),
    dir: transformDirectionBy(placement, dir),
  });
  if (faces.length === trial.body.faces.length) trial.take(solidAt(trial, feature, moved(feature), 0));
  else if (await takeAway(trial, feature, faces)) makeAgain(trial, feature, moved(feature));
  else return null;
  for (const inside of holes) makeAgain(trial, withMovedMouth(inside, placement), moved(inside.hole));
  putFilletsBack(trial, fillets);
  edit.take(trial.body);
  return [feature, ...holes.map(({ hole }) => hole)].flatMap(({ segments }) =>
    segments.flatMap(({ name }) => [name.key].concat(name.aliases)),
  );
}

/** Answers none when one of them can't be filled. */
async function fillHolesInEnds(edit: BodyEdit, index: number): Promise<readonly HoleInEnd[]> {
  const wall = roundWallAt(edit, index);
  const holes = wall ? holesInEnds(edit, wall) : [];
  for (const { key } of holes) {
    const current = detectRoundFeature(edit, edit.find(key).index);
    const faces = current?.segments.flatMap((segment) => segment.faces);
    // oxlint-disable-next-line no-await-in-loop -- each is filled on the shape that the one before left
    if (!current || !faces || !(await takeAway(edit, current, faces))) return [];
  }
  return holes;
}

/** Closes a hole, or cuts a boss off. Between planes its own solid does that exactly, and without the complete library. */
export async function takeAway(edit: BodyEdit, feature: RoundFeature, faces: readonly number[]): Promise<boolean> {
  const { openings, segments } = feature;
  const hasCircles = openings.every((opening) => !opening || opening.isCircle);
  const isExact = hasCircles && openings.every((opening) => !opening || opening.plane);
  // The faces of imported parts may lie a little beside the solid, which then leaves shreds.
  const withoutShreds = (trial: BodyEdit): boolean => {
    undo(trial, feature);
    const left = [healKey(trial), ...segments.map(({ name }) => name.key)];
    return trial.context.isSolidValid(trial.body.shape) && !left.some((key) => trial.has(key));
  };
  if (isExact && (await edit.attempt(withoutShreds))) return true;
  if (await defeature(edit, faces)) return true;
  if (!hasCircles) return false;
  undo(edit, feature);
  return true;
}

const healKey = ({ featureId }: BodyEdit): string => `${featureId}:heal`;

/** Fills a hole, or cuts a boss off. */
function undo(edit: BodyEdit, { axis, convex, segments }: RoundFeature): void {
  const name = { key: healKey(edit), aliases: [] };
  failingAs(edit.context, OPERATION, () => {
    const unnamed = segments.map((segment) => Object.assign({}, segment, { name }));
    edit.combine(
      roundFeatureSolid(edit.context, axis, unnamed, () => name),
      convex ? "cut" : "join",
    );
  });
}

/** Cuts the hole, or joins the boss, where nothing is left of it. */
export function makeAgain(edit: BodyEdit, feature: RoundFeature, axis: AxisLine): void {
  const loose = ([0, 1] as const).filter((side) => feature.openings[side] && !planeEnd(feature, axis, side));
  for (const part of REACHES) {
    const trial = edit.branch();
    failingAs(edit.context, OPERATION, () =>
      trial.combine(solidAt(edit, feature, axis, part * (edit.diagonal + 10)), feature.convex ? "join" : "cut"),
    );
    if (loose.every((side) => !trial.has(capKey(edit, side)))) return edit.take(trial.body);
  }
  edit.fail(`${OPERATION} failed: it would no longer stand on the body`);
}

const capKey = ({ featureId }: BodyEdit, side: number): string => `${featureId}:round:${side}`;

/** Open ends reach past their planes; those that have none grow by the reach. */
function solidAt(edit: BodyEdit, feature: RoundFeature, axis: AxisLine, reach: number): NamedShape {
  const segments: ProfileSegment[] = [...feature.segments];
  for (const side of [0, 1] as const) {
    const position = side === 0 ? 0 : segments.length - 1;
    const last = segments[position];
    if (!last || !feature.openings[side]) continue;
    const [sign, inner, outer] = side === 0 ? [-1, last.to, last.from] : [1, last.from, last.to];
    const wanted = planeEnd(feature, axis, side)?.t ?? outer.t + sign * reach;
    const span = (near: ProfilePoint, t: number) => {
      const far = { t, radius: near.radius };
      return side === 0 ? { from: far, to: near } : { from: near, to: far };
    };
    if (last.surface === "cylinder" && sign * (wanted - inner.t) > OVERLAP) {
      segments[position] = { ...last, ...span(inner, wanted) };
    } else if (last.surface === "cone") {
      const name = { key: `${edit.featureId}:round:${2 + side}`, aliases: [] };
      const t = outer.t + sign * Math.max(OVERLAP, sign * (wanted - outer.t));
      segments.splice(position + side, 0, { surface: "cylinder", name, ...span(outer, t) });
    }
  }
  const start = segments[0]?.from.t ?? 0;
  return roundFeatureSolid(edit.context, axis, segments, ({ centroid }) => ({
    key: capKey(edit, positionAlong(axis, centroid) - start < 1e-5 ? 0 : 1),
    aliases: [],
  }));
}

/** Where on the moved axis the whole end has passed its plane; null without one, or when the axis runs along it. */
function planeEnd({ segments, openings }: RoundFeature, axis: AxisLine, side: 0 | 1): { readonly t: number } | null {
  const plane: Opening["plane"] = openings[side]?.plane ?? null;
  const cosine = plane ? vecDot(axis.dir, plane.normal) : 0;
  const end = side === 0 ? segments[0]?.from : segments.at(-1)?.to;
  if (!plane || !end || Math.abs(cosine) < 0.05) return null;
  const crossing = vecDot(vecSub(plane.point, axis.point), plane.normal) / cosine;
  const slant = (end.radius * Math.sqrt(Math.max(0, 1 - cosine ** 2))) / Math.abs(cosine);
  return { t: crossing + (side === 0 ? -1 : 1) * (slant + OVERLAP) };
}
