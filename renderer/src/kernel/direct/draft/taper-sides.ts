/*
 * Picks the way in which a prism's walls are leaned and turns down what cannot be. If no round
 * wall closes up before the end, all walls are drafted at once. Otherwise each one that does must
 * be a rounding between walls that meet, and the solid is built past the tips, with the same
 * drafting step passed along for its sharp-cornered prism. Results are checked for validity before
 * they are returned, except for a prism handed back as it came.
 */
import { toRadians } from "#foundation/basics/math/angles.ts";
import { vecDot } from "#foundation/basics/math/vec3.ts";
import { FeatureError } from "#kernel/library/kernel-errors.ts";
import { reworded } from "#kernel/model/failing-as.ts";
import type { KernelContext, NamedShape } from "#kernel/model/kernel-context.ts";
import type { FaceRecord } from "#kernel/topology/face-record.ts";

import { SMALLEST_TILT } from "../tilt-faces.ts";

import { draftFaces, type DraftMessages } from "./draft-faces.ts";
import { roundingAt } from "./rounding.ts";
import { taperPastRoundings, type TaperStep } from "./taper-past-roundings.ts";
import type { Taper } from "./taper.ts";

/**
 * As a cosine this allows about 0.0026 degrees between an end's normal and the pull.
 */
const SAME_DIRECTION = 1 - 1e-9;

const WALLS_MEET = "Taper failed: the walls meet before the end; use a smaller angle or distance";
const MESSAGES: DraftMessages = {
  add: "Taper failed: a side wall cannot be tilted by this angle",
  build: "Taper failed: the tilted walls do not meet; try a smaller angle or distance",
  empty: WALLS_MEET,
  prefix: "Taper failed",
};

/** Leans all walls of a prism; its ends stay in their planes. */
export function taperSides(context: KernelContext, step: TaperStep, prism: NamedShape, taper: Taper): NamedShape {
  const walls = wallsOf(prism, taper);
  const kinds = new Set(walls.map((index) => prism.faces[index]?.surface));
  if ([...kinds].some((kind) => kind !== "plane" && kind !== "cylinder")) {
    throw new FeatureError("Taper works on profiles of lines, arcs and circles (a spline side cannot be tilted)");
  }
  const angle = toRadians(taper.degrees);
  // Round walls can't lean by so little. Over a hundred millimetres that makes a hundredth.
  if (Math.abs(angle) <= SMALLEST_TILT && kinds.has("cylinder")) return prism;
  // Signed: 30 mm at 3 degrees gives about 1.57, at -3 degrees -1.57. Outer round walls close up
  // with the first, those of holes with the second.
  const narrowing = taper.height * Math.tan(angle);
  const closing = walls.filter((index) => closesUp(prism.faces[index], narrowing));
  if (closing.length === 0) return lean(context, prism, taper);
  const roundings = closing.flatMap((index) => roundingAt(context, prism, index, taper) ?? []);
  // One closing wall that is no rounding is enough to refuse. It has to be a FeatureError, on
  // which extrudeTapered tries again with the holes apart.
  if (roundings.length < closing.length) throw new FeatureError(WALLS_MEET);
  const leanCornered = (cornered: NamedShape) => lean(context, cornered, taper);
  const tapered = reworded(context, MESSAGES.prefix, () =>
    taperPastRoundings(context, step, prism, roundings, taper, leanCornered),
  );
  if (!context.isSolidValid(tapered.shape)) throw new FeatureError(WALLS_MEET);
  return tapered;
}

/**
 * Whatever is not an end counts as a wall, also a face without a normal.
 */
const wallsOf = ({ faces }: NamedShape, { pull }: Taper): readonly number[] =>
  faces.flatMap(({ normal }, index) => (normal && Math.abs(vecDot(normal, pull)) > SAME_DIRECTION ? [] : [index]));

function lean(context: KernelContext, prism: NamedShape, taper: Taper): NamedShape {
  const { pull, neutralPoint, degrees } = taper;
  // The walls are looked up anew, as the prism with sharp corners has fewer faces and other
  // indices than the one it came from.
  const items = wallsOf(prism, taper).map((index) => ({ index, pull, neutralPoint, angle: toRadians(degrees) }));
  const leaning = draftFaces(context, prism, items, MESSAGES);
  if (!context.isSolidValid(leaning.shape)) throw new FeatureError(WALLS_MEET);
  return leaning;
}

/** Beyond its tip a cone widens again, and the library takes that for a sound wall. */
const closesUp = (wall: FaceRecord | undefined, narrowing: number): boolean =>
  wall?.id.type === "cylinder" && (wall.id.convex ? narrowing : -narrowing) >= wall.id.radius;
