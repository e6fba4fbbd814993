/*
 * Builds the solid of one profile swept along its path and picks the way to build it: as one pipe,
 * or as a pipe for each stretch between corners with fillers at the joints. A course of stations
 * measured along the path comes first, since the checks, the search for corners and the volume
 * estimate read from it. Twists and scales that cannot work are refused before either way is
 * tried. A plain sweep round corners may try both ways, and a result counts once its volume falls
 * within the range estimated from the stations.
 */
import { toRadians } from "#foundation/basics/math/angles.ts";
import { vecAngle } from "#foundation/basics/math/vec3.ts";
import type { SweepFeature } from "#foundation/model/feature-kinds/modeling/sweep.ts";
import { endsAttempts } from "#kernel/library/describe-error.ts";
import { isStraightEdge } from "#kernel/library/geometry/edge-geometry.ts";
import { FeatureError } from "#kernel/library/kernel-errors.ts";
import type { Oc, TopoDS_Edge } from "#kernel/library/oc.ts";
import type { EvaluationState } from "#kernel/model/evaluation-state.ts";
import type { KernelContext, NamedShape } from "#kernel/model/kernel-context.ts";
import { requireSoundSolid } from "#kernel/operations/pieces/closed-solid.ts";
import { joinPieces } from "#kernel/operations/pieces/join-pieces.ts";
import { keyNewShapeBy } from "#kernel/operations/pieces/key-new-shape.ts";
import { keyProfileSolid } from "#kernel/operations/pieces/key-profile-solid.ts";

import { edgePath } from "../path/edge-path.ts";
import { forwardEdge } from "../path/forward-edge.ts";

import { checkCourse } from "./check-course.ts";
import { cornerSolids } from "./corner.ts";
import { sweptSolid } from "./pipe.ts";
import { movedProfile, type ProfileOnPath } from "./position.ts";
import { isInside, type Scaling } from "./scale-law.ts";
import { Course, motionBetween, type Station, type Stretch } from "./stations.ts";
import { TWIST_CORNER_ANGLE } from "./twist-spine.ts";
import { volumeRange } from "./volume-range.ts";

/** In radians. What turns by less is no corner to the library. */
const LEAST_CORNER = 0.01;
const CORNER_NOT_JOINED = "Sweep failed: a corner of the path could not be joined";

/** The keyed solid of one profile. */
export function sweepProfile(
  context: KernelContext,
  state: EvaluationState,
  feature: SweepFeature,
  drawn: ProfileOnPath,
): NamedShape {
  const { id, twist = 0, scale = 1, orientation, profilePosition } = feature;
  const [isTwisted, parallel] = [Math.abs(twist) > 1e-9, orientation === "parallel"];
  const isTwistedRing = isTwisted && drawn.path.closed;
  // Halving gives even a path of one closed edge a joint to be cut at: a circle becomes edges 0
  // and 1, and inPieces cuts before edge 1. Path and param change together, so the code below must
  // read both from `placed`.
  const placed = isTwistedRing ? withHalvedEdges(context.oc, drawn) : drawn;
  const { profile, path, param } = placed;
  const course = new Course(path.curve, toRadians(twist));
  const home = course.stationAt(param);
  // Without a position the size is measured from the start, unless the profile is at the other end.
  const scaling = { scale, neutral: profilePosition || !isInside(home.share) ? home.share : 0 };
  checkCourse(context.oc, placed, home, course.stretches(LEAST_CORNER), { scaling, parallel });

  // Even a slight kink is safer as a corner, but corners need an open path with the profile at its end.
  const passesKinks = isTwisted && (path.closed || isInside(home.share));
  // About half a degree makes a corner in the usual case, ten degrees where a twisted sweep has to
  // take kinks in its stride.
  const stretches = course.stretches(passesKinks ? TWIST_CORNER_ANGLE : LEAST_CORNER);
  const stations = stretches.flatMap((stretch) => stretch.stations);
  const [start = home, end = home] = [stations[0], stations.at(-1)];
  // Stretches are cut between neighbouring edges from first to last, so the turn from the last
  // edge back to the first has to be measured here. A square path has corners by the first test, a
  // teardrop of one smooth edge by the second.
  const hasCorners = stretches.length > 1 || (path.closed && vecAngle(start.tangent, end.tangent) > TWIST_CORNER_ANGLE);
  if (isTwisted && hasCorners) requireTwistAroundCorners(path.closed, home);
  if (scale !== 1 && path.closed) {
    throw new FeatureError("A scaled sweep along a closed path cannot close; remove the end scale");
  }
  const inPieces = (): NamedShape => {
    // The library can't twist round a closed path, but it can along its halves.
    const parts = isTwistedRing ? course.stretches(TWIST_CORNER_ANGLE, path.edges.length / 2) : stretches;
    const pieces = stretchesAndCorners(context, feature, placed, { home, stretches: parts, scaling, isTwisted });
    const joined = joinPieces(context, state, id, pieces);
    requireSoundSolid(context, joined.shape, "Sweep");
    return joined;
  };
  const inOne = (): NamedShape => {
    const pipe = { profile, ...path, param, stations, scaling, steered: isTwisted };
    const { shape, history } = sweptSolid(context, feature, pipe);
    return keyProfileSolid(context, id, shape, profile, history);
  };
  // Sharp corners have been refused by now, so what is left is a smooth ring cut in two, built
  // without the volume test.
  if (isTwistedRing) return inPieces();
  if (!hasCorners || parallel) return inOne();

  // Where curved faces meet at a corner, either way may give a solid that passes as valid and is quite wrong.
  const [least, most] = volumeRange(context, placed, feature, { home, stretches, scaling });
  // A volume out of range fails just as a build that throws. With an estimate of 1000 and 50
  // allowed for corners, the slack of 2 percent lets 930 to 1070 pass.
  const checked = (build: () => NamedShape): NamedShape => {
    const piece = build();
    const volume = context.volumeOf(piece.shape);
    if (volume < least || volume > most) throw new FeatureError(CORNER_NOT_JOINED);
    return piece;
  };
  if (isTwisted || scale !== 1) return checked(inPieces);
  const [likelier, other] = bendsBothWays(context.oc, placed, feature) ? [inPieces, inOne] : [inOne, inPieces];
  try {
    return checked(likelier);
  } catch (error) {
    // An error that endsAttempts picks out stops the sweep at once. After any other, the second
    // way is built, and its own failure is the one the caller sees.
    if (endsAttempts(context.oc, error)) throw error;
    return checked(other);
  }
}

function requireTwistAroundCorners(isClosed: boolean, home: Station): void {
  if (isClosed) {
    throw new FeatureError(
      "A twisted sweep along a closed path with sharp corners cannot close; round the corners or remove the twist",
    );
  }
  if (isInside(home.share)) {
    throw new FeatureError(
      "A twisted sweep around sharp corners needs the profile at the start of the path (Profile position: Closest endpoint)",
    );
  }
}

/** Whether some of the faces are curved across the path as well as along it. */
function bendsBothWays(oc: Oc, { profile, path }: ProfileOnPath, { corner }: SweepFeature): boolean {
  const isCurved = (edge: TopoDS_Edge) => !isStraightEdge(oc, edge);
  // A circle along a rectangle gives false with mitred corners, so one pipe is tried first; with
  // round corners it gives true, and the pieces go first.
  return profile.segments.some(({ edge }) => isCurved(edge)) && (corner === "round" || path.edges.some(isCurved));
}

function withHalvedEdges(oc: Oc, { profile, path, param }: ProfileOnPath): ProfileOnPath {
  // The halves stay in path order, so edge 1 becomes edges 2 and 3, and position 1.5, the middle
  // of edge 1, becomes 3, the start of edge 3.
  const halves = path.edges.flatMap((edge) => [forwardEdge(oc, edge, 0, 0.5), forwardEdge(oc, edge, 0.5, 1)]);
  return { profile, path: edgePath(oc, halves), param: 2 * param };
}

interface Plan {
  readonly home: Station;
  /**
   * Their `from` and `to` index the edges of the path handed over beside the plan, so both must
   * come from the same placed profile.
   */
  readonly stretches: readonly Stretch[];
  readonly scaling: Scaling;
  readonly isTwisted: boolean;
}

/** The library can neither twist nor scale round a corner, and often fails at one beside a bend. */
function stretchesAndCorners(
  context: KernelContext,
  feature: SweepFeature,
  { profile, path }: ProfileOnPath,
  { home, stretches, scaling, isTwisted }: Plan,
): readonly NamedShape[] {
  const { id, corner } = feature;
  // The pipes are built before the first is keyed, because a joint needs the last cap of one and
  // the first cap of the next.
  const pipes = stretches.map(({ from, to, stations, start, end }) => {
    // The profile is drawn at home, so it is carried to the start of the stretch, turned by the
    // twist gathered between the two.
    const moved = movedProfile(context.oc, profile, motionBetween(home, start, false));
    const edges = path.edges.slice(from, to);
    // Even a part of a closed path is an open pipe that starts at its own profile, hence position
    // 0.
    const pipe = { profile: moved, edges, closed: false, param: 0, stations, scaling, steered: isTwisted };
    return { start, end, moved, solid: sweptSolid(context, feature, pipe) };
  });
  return pipes.flatMap(({ end, moved, solid: { shape, history } }, index) => {
    // With three stretches, the last one meets stretch 0 on a closed path and nothing on an open
    // one.
    const next = pipes[path.closed ? (index + 1) % pipes.length : index + 1];
    const isFirst = index === 0 && !path.closed;
    // Caps at a joint stay out of the keyed history, which leaves the two free ends of an open
    // path.
    const caps = { first: isFirst ? history.first : undefined, last: next ? undefined : history.last };
    const piece = keyProfileSolid(context, id, shape, moved, { ...history, ...caps });
    // Where the directions agree, as in the middle of a halved circle, the pieces meet face to
    // face and there is no wedge to fill.
    if (!next || vecAngle(end.tangent, next.start.tangent) < 1e-6) return [piece];
    const [before, after] = [history.last, next.solid.history.first];
    if (!before || !after) throw new FeatureError(CORNER_NOT_JOINED);
    const joint = { point: end.point, arriving: end.tangent, leaving: next.start.tangent, before, after };
    const fillers = cornerSolids(context, joint, corner === "round");
    // The number is that of the stretch arriving at the joint, so the fillers of one corner share
    // a key.
    return [piece].concat(fillers.map((filler) => keyNewShapeBy(context, filler, () => `${id}:corner:${index}`)));
  });
}
