import { toRadians } from "#foundation/basics/math/angles.ts";
import { vecDot, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { FeatureError } from "#kernel/library/kernel-errors.ts";
import type { KernelContext, NamedShape } from "#kernel/model/kernel-context.ts";
import type { FaceRecord } from "#kernel/topology/face-record.ts";

import { SMALLEST_TILT } from "../tilt-faces.ts";

import { draftFaces, type DraftMessages } from "./draft-faces.ts";

const SAME_DIRECTION = 1 - 1e-9;

const WALLS_MEET = "Taper failed: the walls meet before the end; use a smaller angle or distance";
const MESSAGES: DraftMessages = {
  add: "Taper failed: a side wall cannot be tilted by this angle",
  build: "Taper failed: the tilted walls do not meet; try a smaller angle or distance",
  empty: WALLS_MEET,
  prefix: "Taper failed",
};

export interface Taper {
  /** Away from the plane in which the walls stay where they are. */
  readonly pull: Vec3;
  readonly neutralPoint: Vec3;
  readonly height: number;
  /** In degrees; a positive one narrows the piece in the pull direction. */
  readonly degrees: number;
}

/** Leans all walls of a prism; its ends stay in their planes. */
export function taperSides(
  context: KernelContext,
  prism: NamedShape,
  { pull, neutralPoint, height, degrees }: Taper,
): NamedShape {
  const angle = toRadians(degrees);
  const items = prism.faces.flatMap((face, index) =>
    face.normal && Math.abs(vecDot(face.normal, pull)) > SAME_DIRECTION ? [] : [{ index, pull, neutralPoint, angle }],
  );
  const walls = items.flatMap(({ index }) => prism.faces[index] ?? []);
  if (walls.some(({ surface }) => surface !== "plane" && surface !== "cylinder")) {
    throw new FeatureError("Taper works on profiles of lines, arcs and circles (a spline side cannot be tilted)");
  }
  // Round walls can't lean by so little. Over a hundred millimetres that makes a hundredth.
  if (Math.abs(angle) <= SMALLEST_TILT && walls.some(({ surface }) => surface !== "plane")) return prism;
  const narrowing = height * Math.tan(angle);
  if (walls.some((wall) => closesUp(wall, narrowing))) throw new FeatureError(WALLS_MEET);
  const tapered = draftFaces(context, prism, items, MESSAGES);
  if (!context.isSolidValid(tapered.shape)) throw new FeatureError(WALLS_MEET);
  return tapered;
}

/** Beyond its tip a cone widens again, and the library takes that for a sound wall. */
const closesUp = ({ id }: FaceRecord, narrowing: number): boolean =>
  id.type === "cylinder" && (id.convex ? narrowing : -narrowing) >= id.radius;
