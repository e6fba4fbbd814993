/*
 * Turns two picks, one on each of two parts, into a joint proposal or a problem text. The picks
 * are resolved to bodies, faces and edges, then to the components that own them, and a chain of
 * attempts follows: coaxial cylinders, a circular edge, flat contact, and at last a fixed joint.
 * An attempt returns null when its geometry does not fit, so the first that fits wins. The centre
 * of the moving part serves the revolute attempts, which choose the sense of their axis by it.
 */
import { roundTo } from "#foundation/basics/math/round-to.ts";
import {
  vecAdd,
  vecCross,
  vecDot,
  vecLength,
  vecMidpoint,
  vecNegate,
  vecScale,
  vecSub,
  type Vec3,
} from "#foundation/basics/math/vec3.ts";
import type { ResolvedAxis } from "#foundation/model/assembly/assembly-document.ts";
import { bodyOwnerRef } from "#foundation/model/assembly/assembly-scene.ts";
import { componentRefKey } from "#foundation/model/assembly/component-ref.ts";
import type { ComponentRef } from "#foundation/model/assembly/part-ref.ts";
import {
  areCoaxial,
  crestFaceRef,
  cylinderCrest,
  isThreadedCylinder,
  PARALLEL_COSINE,
} from "#foundation/model/crests/cylinder-crest.ts";
import { threadEntry } from "#foundation/model/crests/thread-entry.ts";
import { measureThreadLead } from "#foundation/model/crests/thread-lead.ts";
import { edgeCircle } from "#foundation/model/evaluation/circle-centre.ts";
import { edgeRefOf, findBody, findEdge, findFace } from "#foundation/model/evaluation/find-topology.ts";
import type { ResultBody, ResultEdge, ResultFace } from "#foundation/model/evaluation/result-body.ts";
import type { AxisRef } from "#foundation/model/references/axis-refs.ts";

import { isBetweenWalls } from "./between-walls.ts";
import {
  NOT_COMPONENTS,
  type JointPick,
  type JointProposal,
  type ProposalContext,
  type ProposalProblem,
  type ProposedMotion,
} from "./joint-proposal.ts";
import { pickedCrest, type Picked } from "./picked-crest.ts";
import { screwMotion, threadText } from "./screw-joint.ts";

/** The first pick lies on the part that moves, the second on the part that it moves on. */
export function proposeJoint(
  { scene, evaluation, features }: ProposalContext,
  movingPick: JointPick,
  fixedPick: JointPick,
): JointProposal | ProposalProblem {
  // Keeps the order of the picks, moving then fixed. Only a missing body stops the proposal below;
  // a pick with neither face nor edge still goes on.
  const [moving, fixed] = [movingPick, fixedPick].map(({ kind, bodyId, key }): Picked | undefined => {
    const body = findBody(evaluation, bodyId);
    return (
      body && {
        body,
        face: kind === "face" ? findFace(body, key) : undefined,
        edge: kind === "edge" ? findEdge(body, key) : undefined,
      }
    );
  });
  if (!moving || !fixed) return { problem: "Pick a face or edge on each of the two parts" };
  const bodiesOf = (part: ComponentRef): readonly ResultBody[] =>
    evaluation.bodies.filter(({ id }) => scene.membership.ownerOf.get(id) === componentRefKey(part));
  const [child, parent] = [bodyOwnerRef(scene, moving.body.id), bodyOwnerRef(scene, fixed.body.id)];
  if (!child || !parent) return NOT_COMPONENTS;
  // Compared by key, since two refs to one component need not be the same object.
  if (componentRefKey(child) === componentRefKey(parent)) {
    return { problem: "Both picks are on the same component: pick the other part second" };
  }

  const [movingBodies, fixedBodies] = [bodiesOf(child), bodiesOf(parent)];
  const centre = bodiesCentre(movingBodies);
  const { createdBy } = moving.body;
  // One pin hinge feature made both picked bodies; only then does a revolute joint get its limits
  // of 0 to 180 degrees.
  const isHinge =
    createdBy === fixed.body.createdBy && features.some(({ id, kind }) => id === createdBy && kind === "pinHinge");
  // The order matters: the fixed circle is tried before the moving one, so with two circular edges
  // the axis refers to the parent.
  const motion =
    aboutCylinders(moving, fixed, centre, isHinge) ??
    aboutCircle(fixed, centre) ??
    aboutCircle(moving, centre) ??
    alongContact(moving, fixed, (direction) => isBetweenWalls(movingBodies, fixedBodies, direction)) ??
    withoutMotion(moving, fixed);
  return { parent, child, ...motion };
}

/**
 * The floor keeps the total above zero, so that bodies without volume do not turn the centre into
 * NaN.
 */
const weightOf = ({ volume }: ResultBody): number => Math.max(volume, 1e-9);

/**
 * Averages the middles of the bounding boxes by volume: volumes 3 and 1 with middles at x = 0 and
 * x = 8 give x = 2. The last reduce has no start value and throws on an empty list, so pass at
 * least one body.
 */
function bodiesCentre(bodies: readonly ResultBody[]): Vec3 {
  const total = bodies.reduce((sum, body) => sum + weightOf(body), 0);
  return bodies.map((body) => vecScale(vecMidpoint(body.min, body.max), weightOf(body) / total)).reduce(vecAdd);
}

/** With the sense in which a positive angle lifts the point, as a lid opens. */
function orientAxisToLift(origin: Vec3, direction: Vec3, point: Vec3): ResolvedAxis {
  // The velocity of the point in a positive turn. For direction (0, 1, 0) and a point 1 along x
  // from the origin it is (0, 0, -1): the point sinks, and the axis is flipped.
  const velocity = vecCross(direction, vecSub(point, origin));
  // The tolerance keeps rounding noise from flipping the axis. With a vertical axis, or a point on
  // the axis, nothing rises or sinks and the direction stays as given.
  const sinks = velocity[2] <= -1e-6 * Math.max(1, vecLength(velocity));
  return { origin, direction: sinks ? vecNegate(direction) : direction };
}

function aboutCylinders(moving: Picked, fixed: Picked, centre: Vec3, isHinge: boolean): ProposedMotion | null {
  const [child, parent] = [moving, fixed].map(pickedCrest);
  if (!child || !parent || !areCoaxial(child, parent)) return null;
  const areThreads = isThreadedCylinder(parent) && isThreadedCylinder(child);
  // The lead is taken from the parent, and from the child only if that yields none. Threads that
  // cannot be measured fall through to the revolute joint.
  const thread = areThreads ? (measureThreadLead(parent) ?? measureThreadLead(child)) : null;
  if (thread) {
    const reason = `Two modelled threads: a screw joint, ${threadText(thread)}`;
    return { ...screwMotion(parent, threadEntry(parent), thread), reason };
  }
  return {
    kind: "revolute",
    alternatives: ["cylindrical"],
    axis: { kind: "face", face: crestFaceRef(parent) },
    lastAxis: orientAxisToLift(parent.origin, parent.dir, centre),
    ...(isHinge && { limits: { value: [0, 180] } }),
    reason: `Coaxial cylinders (Ø${roundTo(2 * parent.radius, 2)} and Ø${roundTo(2 * child.radius, 2)}): a revolute joint`,
  };
}

const edgeAxis = (body: ResultBody, edge: ResultEdge): AxisRef => ({
  kind: "edge",
  edge: edgeRefOf(body.id, edge),
});

function aboutCircle({ body, edge }: Picked, centre: Vec3): ProposedMotion | null {
  const circle = edge && edgeCircle(edge);
  if (!edge || !circle) return null;
  return {
    kind: "revolute",
    alternatives: ["cylindrical"],
    axis: edgeAxis(body, edge),
    lastAxis: orientAxisToLift(circle.center, circle.axis, centre),
    reason: "A circular edge: a revolute joint about its axis",
  };
}

/** Only an edge can tell the direction: a flat face, taken as an axis, would slide the parts apart. */
function alongContact(moving: Picked, fixed: Picked, isBlocked: (direction: Vec3) => boolean): ProposedMotion | null {
  const [child, parent] = [moving.face, fixed.face];
  // The faces must look at each other: opposite normals have a dot product near -1, while faces
  // turned the same way are refused.
  if (!child?.normal || !parent?.normal || vecDot(child.normal, parent.normal) >= -PARALLEL_COSINE) return null;
  // Only the distance along the normal counts. Centroids 30 apart sideways and 0.02 along the
  // normal still pass.
  if (Math.abs(vecDot(vecSub(child.centroid, parent.centroid), parent.normal)) >= 0.05) return null;
  const edges = straightEdges(moving.body, child);
  // The fixed face helps out only when the moving one has no straight edge at all, not when all of
  // its edges are blocked.
  const guides = edges.length > 0 ? edges : straightEdges(fixed.body, parent);
  // The edges come longest first, so this is the longest one that is not blocked. Without one, the
  // chain ends in a fixed joint.
  const guide = guides.find(({ direction }) => !isBlocked(direction));
  if (!guide) return null;
  return {
    kind: "slider",
    alternatives: ["fixed"],
    axis: guide.axis,
    lastAxis: { origin: child.centroid, direction: guide.direction },
    reason: "Planar contact: a slider along the face",
  };
}

/** The axis is for whoever chooses another kind. */
const withoutMotion = (moving: Picked, fixed: Picked): ProposedMotion => ({
  kind: "fixed",
  alternatives: [],
  ...(pickedAxis(fixed) ?? pickedAxis(moving)),
  reason: "No common axis or sliding contact: a fixed joint",
});

/**
 * A cylindrical face goes before a straight edge. Null spreads to nothing in the fixed proposal,
 * which then has no axis.
 */
function pickedAxis({ body, face, edge }: Picked): Pick<ProposedMotion, "axis" | "lastAxis"> | null {
  const crest = face && cylinderCrest(body, face);
  if (crest) {
    return {
      axis: { kind: "face", face: crestFaceRef(crest) },
      lastAxis: { origin: crest.origin, direction: crest.dir },
    };
  }
  if (!edge?.direction) return null;
  return { axis: edgeAxis(body, edge), lastAxis: { origin: edge.midpoint, direction: edge.direction } };
}

/** The longest first. */
const straightEdges = (body: ResultBody, { edgeIndices }: ResultFace) =>
  edgeIndices
    .flatMap((index) => body.edges[index] ?? [])
    .toSorted((a, b) => b.length - a.length)
    .flatMap((edge) => (edge.direction ? { axis: edgeAxis(body, edge), direction: edge.direction } : []));
