import { round3 } from "#foundation/basics/math/round3.ts";
import { vecDot, vecSub } from "#foundation/basics/math/vec3.ts";
import { boxAround, boxDistance, type Box3 } from "#foundation/geometry/box3.ts";
import { bodiesByPart } from "#foundation/model/assembly/component-bodies.ts";
import { componentKey, componentRefKey } from "#foundation/model/assembly/component-ref.ts";
import { importedBodies } from "#foundation/model/assembly/imported-bodies.ts";
import {
  areCoaxial,
  axialOverlap,
  cylinderCrests,
  PARALLEL_COSINE,
  type ThreadCrest,
} from "#foundation/model/crests/cylinder-crest.ts";
import type { ResultBody, ResultFace } from "#foundation/model/evaluation/result-body.ts";

import type { JointPick, JointProposal, ProposalContext } from "./joint-proposal.ts";
import { proposeJoint } from "./propose-joint.ts";

/** A pin in a bore tells its radial gap, and how far it reaches in. */
export interface JointSuggestion extends JointProposal {
  readonly gap?: number;
  readonly overlap?: number;
}

interface Part {
  readonly key: string;
  readonly bodies: readonly ResultBody[];
  readonly box: Box3;
  readonly grounded: boolean;
}

interface BodyFace {
  readonly body: ResultBody;
  readonly face: ResultFace;
}

/** Faces this close touch. */
const CONTACT = 0.01;

/** At most one for each pair of parts that no joint connects yet. */
export function suggestJoints(context: ProposalContext, maxGap = 1): readonly JointSuggestion[] {
  const parts = partsOf(context);
  const joined = new Set(
    context.scene.assembly.joints.flatMap(({ parent, child }) => {
      const [a, b] = [componentRefKey(parent), componentRefKey(child)];
      return [`${a} ${b}`, `${b} ${a}`];
    }),
  );
  return parts.flatMap((a, index) =>
    parts
      .slice(index + 1)
      .filter((b) => boxDistance(a.box, b.box) <= maxGap + CONTACT && !joined.has(`${a.key} ${b.key}`))
      .flatMap((b) => suggestionFor(context, a, b, maxGap) ?? []),
  );
}

/**
 * Screws and nuts go along with their part anyway, and that is not to turn about one of them. So do imported bearings until
 * they have a joint, but parts do turn about these.
 */
function partsOf({ scene: { assembly, membership, riders }, evaluation, features }: ProposalContext): readonly Part[] {
  const imported = importedBodies(evaluation.bodies, features);
  const riding = new Set([...riders.values()].flat().filter((id) => !imported.has(id)));
  const groundedKeys = new Set(
    assembly.components.filter(({ grounded }) => grounded).map(({ id }) => componentKey(id)),
  );
  return [...bodiesByPart(membership, evaluation.bodies)].flatMap(([key, bodies]) => {
    if (bodies.every(({ id }) => riding.has(id))) return [];
    const box = boxAround(bodies.flatMap(({ min, max }) => [min, max]));
    return { key, bodies, box, grounded: groundedKeys.has(key) };
  });
}

const pickOf = ({ body, face }: BodyFace): JointPick => ({ kind: "face", bodyId: body.id, key: face.key });

function suggestionFor(context: ProposalContext, a: Part, b: Part, maxGap: number): JointSuggestion | null {
  const fit = closestFit(a, b, maxGap);
  if (fit) {
    const { onA, onB, gap, overlap } = fit;
    const staysA = onA.internal ? a.grounded : !b.grounded;
    const proposal = proposeJoint(context, pickOf(staysA ? onB : onA), pickOf(staysA ? onA : onB));
    return "problem" in proposal ? null : { ...proposal, gap: round3(gap), overlap: round3(overlap) };
  }
  const contact = findSlidingContact(a.bodies, b.bodies);
  if (!contact) return null;
  const proposal = b.grounded
    ? proposeJoint(context, contact.a, contact.b)
    : proposeJoint(context, contact.b, contact.a);
  return "problem" in proposal || proposal.kind !== "slider" ? null : proposal;
}

/** The pin and bore with the smallest gap; among equals those that overlap most. */
function closestFit(a: Part, b: Part, maxGap: number) {
  let best: { onA: ThreadCrest; onB: ThreadCrest; gap: number; overlap: number } | null = null;
  const crestsOfB = b.bodies.flatMap(cylinderCrests);
  for (const onA of a.bodies.flatMap(cylinderCrests)) {
    for (const onB of crestsOfB) {
      const gap = onA.internal ? onA.radius - onB.radius : onB.radius - onA.radius;
      if (onA.internal === onB.internal || gap < -1e-6 || gap > maxGap + 1e-9 || !areCoaxial(onA, onB)) continue;
      if (best && gap > best.gap + 1e-9) continue;
      const overlap = axialOverlap(onA, onB);
      if (overlap <= 0.001) continue;
      if (!best || gap < best.gap - 1e-9 || overlap > best.overlap) best = { onA, onB, gap, overlap };
    }
  }
  return best;
}

const boxesTouch = (a: ResultBody, b: ResultBody): boolean =>
  ([0, 1, 2] as const).every((axis) => a.min[axis] <= b.max[axis] + CONTACT && b.min[axis] <= a.max[axis] + CONTACT);

const lieOnEachOther = (a: ResultFace, b: ResultFace): boolean =>
  a.normal !== null &&
  b.normal !== null &&
  vecDot(a.normal, b.normal) <= -PARALLEL_COSINE &&
  Math.abs(vecDot(vecSub(b.centroid, a.centroid), a.normal)) <= CONTACT;

/** The two flat faces in contact whose smaller one is the largest. */
function findSlidingContact(first: readonly ResultBody[], second: readonly ResultBody[]) {
  let best: { a: JointPick; b: JointPick; area: number } | null = null;
  for (const bodyA of first) {
    for (const bodyB of second.filter((body) => boxesTouch(bodyA, body))) {
      const flatsOfB = bodyB.faces.filter(({ normal }) => normal);
      for (const a of bodyA.faces.filter(({ normal }) => normal)) {
        for (const b of flatsOfB) {
          const area = Math.min(a.area, b.area);
          if ((best && area <= best.area) || !lieOnEachOther(a, b)) continue;
          best = { a: pickOf({ body: bodyA, face: a }), b: pickOf({ body: bodyB, face: b }), area };
        }
      }
    }
  }
  return best;
}
