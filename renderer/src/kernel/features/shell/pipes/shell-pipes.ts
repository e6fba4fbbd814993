/*
 * Rebuilds each round face of a body as a thinner core, joins the cores and cuts them out of the
 * body in one go. A pipe is read from the face, an end is sought for it on either side, and the
 * core between those ends becomes one room. A single face without a room gives up the whole
 * attempt. So does a FeatureError from the joining, the cutting or the checks after it, while
 * other errors pass through.
 */
import {
  vecAdd,
  vecCross,
  vecDistance,
  vecDot,
  vecNormalize,
  vecScale,
  vecSub,
  type Vec3,
} from "#foundation/basics/math/vec3.ts";
import { FeatureError } from "#kernel/library/kernel-errors.ts";
import type { BodyRecord } from "#kernel/model/evaluation-state.ts";
import type { KernelContext, NamedShape } from "#kernel/model/kernel-context.ts";
import { joinPieces } from "#kernel/operations/pieces/join-pieces.ts";
import { keyNewShapeBy } from "#kernel/operations/pieces/key-new-shape.ts";
import { adjacentFaceIndices } from "#kernel/topology/adjacent-faces.ts";

import { requireSoundWalls } from "../checks/require-sound-walls.ts";
import { keepsAway } from "../checks/room-for-walls.ts";
import { requireHollow } from "../hollow-solid.ts";
import type { Hollowing } from "../read-shell.ts";
import type { ShellJob, WallOptions } from "../shell-job.ts";
import { wallOrOpeningKey } from "../wall-key.ts";

import { pipeOf, type Pipe } from "./pipe.ts";

/** In millimetres. */
const SAME_PLACE = 1e-4;
/**
 * How far the cosine between the normal of a flat end and the direction of the pipe may fall short
 * of 1.
 */
const SQUARE = 1e-6;
/** In tenths of its radius: how far a pipe is followed into another. */
const MOST_STEPS = 40;
const RIM_PLACES = 12;

/**
 * Hollows pipes that run into each other, as a fork of bends: the library can't find where their walls meet, but the room
 * is what the pipes would be if they were thinner by a wall. Null for other bodies, and where that fails.
 */
export function shellPipes({ context, state, body, request, options }: ShellJob): BodyRecord | null {
  const { solid, thicknesses } = request;
  const { featureId, outward } = options;
  const { faces } = context.topologyOf(solid.shape);
  const round = [...faces.keys()].filter((face) => !solid.faces[face]?.normal);
  // A core has one radius, the pipe's less one thickness, so walls with a thickness of their own
  // can't be shown by it. A single round face has no other pipe to run into.
  if (outward || thicknesses.size > 0 || round.length < 2) return null;
  const rooms: NamedShape[] = [];
  try {
    for (const index of round) {
      const face = faces[index];
      const pipe = face && pipeOf(context, face);
      const room = pipe && roomIn(context, request, index, pipe, options);
      if (!room) return null;
      rooms.push(room);
    }
    // The cut goes to a copy of the record, so that `body` keeps its own shape and faces when a
    // later check fails and null is returned.
    const shell = { ...body };
    // Cut one by one, those that start at one opening would leave an edge between them.
    context.combine(shell, joinPieces(context, state, featureId, rooms), "cut", featureId, state.featureOrder);
    requireHollow(context, solid, shell.shape, options);
    requireSoundWalls(context, request, shell, options);
    return shell;
  } catch (error) {
    if (!(error instanceof FeatureError)) throw error;
    return null;
  }
}

/** Null where the pipe ends neither flat nor in another one. */
function roomIn(
  context: KernelContext,
  request: Hollowing,
  index: number,
  pipe: Pipe,
  { featureId, thickness }: WallOptions,
): NamedShape | null {
  const { solid, openFaces } = request;
  const radius = pipe.radius - thickness;
  if (radius <= 0) return null;
  const beside = adjacentFaceIndices(context.topologyOf(solid.shape), index);
  // Finds where the core ends on one side, and which face the wall there belongs to. `out` is -1
  // at the start and 1 at the end, so that adding `out` times a length leads out of the pipe.
  const endAt = (way: number, out: 1 | -1): { readonly way: number; readonly face: number } | null => {
    const { centre, along } = pipe.placeAt(way);
    const cap = beside.find((face) => {
      const { normal, centroid } = solid.faces[face] ?? {};
      if (!normal || !centroid || vecDot(normal, along) * out < 1 - SQUARE) return false;
      // The middle of the pipe's end has to lie in the plane of the flat face; the centroid of
      // that face may be elsewhere in it.
      return Math.abs(vecDot(vecSub(centroid, centre), normal)) < SAME_PLACE;
    });
    if (cap !== undefined && openFaces.has(cap)) return { way, face: cap };
    // Behind a closed end the core stops one wall short: from a start at 0 with walls of 2, it
    // begins at 0 + 2 = 2.
    if (cap !== undefined) return pipe.isFree ? null : { way: way - out * thickness, face: cap };
    // Without a flat end, the pipe is followed outwards from its own end. At a radius of 8 the
    // steps are 0.8 long, and the last of the 40 lies 31.2 away. A free pipe is only tried at its
    // own end.
    const steps = Array.from(
      { length: pipe.isFree ? 1 : MOST_STEPS },
      (_, step) => way + out * step * 0.1 * pipe.radius,
    );
    const inside = steps.find((step) => keepsAway(context, request, rimAt(pipe, step, radius), thickness));
    return inside === undefined ? null : { way: inside, face: index };
  };
  const [start, end] = [endAt(pipe.from, -1), endAt(pipe.to, 1)];
  // Two closed ends can use up a short pipe: at a length of 3 with walls of 2, the core would run
  // from 2 to 1.
  if (!start || !end || start.way >= end.way) return null;
  const { centre } = pipe.placeAt(start.way);
  return keyNewShapeBy(context, pipe.coreOf(radius, start.way, end.way), ({ normal, centroid }) => {
    // Of the core's flat faces, the one centred on the start takes the key of the face found
    // there, and any other that of the end. Round faces go by the pipe itself.
    const nearest = vecDistance(centroid, centre) < SAME_PLACE ? start.face : end.face;
    const face = normal ? nearest : index;
    return wallOrOpeningKey(featureId, solid.faces[face]?.key ?? "", openFaces.has(face));
  });
}

function rimAt({ placeAt }: Pipe, way: number, radius: number): readonly Vec3[] {
  const { centre, along, out } = placeAt(way);
  const [ahead, aside] = [vecNormalize(out), vecNormalize(vecCross(along, out))];
  return Array.from({ length: RIM_PLACES }, (_, place) => {
    const angle = (2 * Math.PI * place) / RIM_PLACES;
    const arm = vecAdd(vecScale(ahead, Math.cos(angle)), vecScale(aside, Math.sin(angle)));
    return vecAdd(centre, vecScale(arm, radius));
  });
}
