/*
 * Takes the parts of an assembly two by two and works out from their shapes how they could be
 * joined. For nearby pairs it first gathers the bolts they share and their closest round fit.
 * isHeldFast must then judge all these pairs before the first suggestion is made, because a body
 * that holds one pair fast counts as a screw in the others too, where it decides which part is
 * skipped and which stays put. What is not held fast goes to suggestionFor, which tries bolt
 * holes, round fits and flat contacts in that order.
 */
import { round3 } from "#foundation/basics/math/round3.ts";
import { countText } from "#foundation/basics/text/count-text.ts";
import { boxAround, boxDistance, type Box3 } from "#foundation/geometry/box3.ts";
import { bodiesByPart } from "#foundation/model/assembly/component-bodies.ts";
import { componentKey, componentRefKey, parseComponentRefKey } from "#foundation/model/assembly/component-ref.ts";
import { CONTACT, flatContacts, type BodyFace, type FlatContact } from "#foundation/model/assembly/flat-contacts.ts";
import { importedBodies } from "#foundation/model/assembly/imported-bodies.ts";
import { areCoaxial, type ThreadCrest } from "#foundation/model/crests/cylinder-crest.ts";
import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";

import { closestFit, type ClosestFit } from "./closest-fit.ts";
import type { JointPick, JointProposal, ProposalContext } from "./joint-proposal.ts";
import { proposeJoint } from "./propose-joint.ts";
import { shareArea } from "./share-area.ts";
import { pairKey, sharedBolts, type SharedBolt } from "./shared-bolts.ts";
import { contactsStopTurning, pinStopsTurning } from "./stops-turning.ts";

/** A pin in a bore tells its radial gap, and how far it reaches in. */
export interface JointSuggestion extends JointProposal {
  /**
   * Left out for a screw joint, and for a suggestion that rests on no round fit.
   */
  readonly gap?: number;
  readonly overlap?: number;
}

interface Part {
  readonly key: string;
  readonly bodies: readonly ResultBody[];
  readonly box: Box3;
  readonly grounded: boolean;
  /** It goes along with what it is in, until it has a joint. */
  readonly rides: boolean;
}

interface Pair {
  readonly a: Part;
  readonly b: Part;
  readonly bolts: readonly SharedBolt[];
  readonly fit: ClosestFit | null;
}

/** At most one for each pair of parts that no joint connects yet. */
export function suggestJoints(context: ProposalContext, maxGap = 1): readonly JointSuggestion[] {
  const parts = partsOf(context);
  const joined = new Set(
    context.scene.assembly.joints.flatMap(({ parent, child }) => {
      const [a, b] = [componentRefKey(parent), componentRefKey(child)];
      // A joint may name the two parts either way round, so both orders go in. The strings must be
      // spelled as pairKey spells them, since the filter below looks them up by it.
      return [`${a} ${b}`, `${b} ${a}`];
    }),
  );
  const boltsOf = sharedBolts(context.evaluation.bodies, parts);
  const pairs = parts.flatMap((a, index) =>
    parts.slice(index + 1).flatMap((b): Pair | [] => {
      const bolts = boltsOf.get(pairKey(a, b)) ?? [];
      // A shared bolt keeps a pair however far apart the boxes are, as with two plates that have a
      // spacer between them.
      const isNear = bolts.length > 0 || boxDistance(a.box, b.box) <= maxGap + CONTACT;
      return isNear ? { a, b, bolts, fit: closestFit(a.bodies, b.bodies, maxGap) } : [];
    }),
  );
  const fixed = new Set(pairs.filter(isHeldFast));
  // Only bolts of pairs held fast count. A lone bolt about which two parts can still turn is not
  // taken for a screw.
  const screws = new Set([...fixed].flatMap(({ bolts }) => bolts.map(({ body }) => body)));
  const isScrew = ({ bodies }: Part): boolean => bodies.every((body) => screws.has(body));
  // It needs no joint of its own.
  const isCarried = (part: Part): boolean => part.rides && isScrew(part);
  // Pairs with a joint drop out only now, so that their bolts have already been counted among the
  // screws.
  return pairs
    .filter(({ a, b }) => !joined.has(pairKey(a, b)) && !isCarried(a) && !isCarried(b))
    .flatMap((pair) => (fixed.has(pair) ? fixedJoint(pair) : suggestionFor(context, pair, isScrew)) ?? []);
}

/**
 * Screws and nuts go along with their part anyway, and that is not to turn about one of them. So do imported bearings until
 * they have a joint, but parts do turn about these.
 */
function partsOf({ scene: { assembly, membership, riders }, evaluation, features }: ProposalContext): readonly Part[] {
  const imported = importedBodies(evaluation.bodies, features);
  const riding = new Set([...riders.values()].flat());
  const groundedKeys = new Set(
    assembly.components.filter(({ grounded }) => grounded).map(({ id }) => componentKey(id)),
  );
  return [...bodiesByPart(membership, evaluation.bodies)].flatMap(([key, bodies]) => {
    if (bodies.every(({ id }) => riding.has(id) && !imported.has(id))) return [];
    const box = boxAround(bodies.flatMap(({ min, max }) => [min, max]));
    // If this is true, at least one body is imported, as parts with nothing but other riding
    // bodies have returned above.
    const rides = bodies.every(({ id }) => riding.has(id));
    return { key, bodies, box, grounded: groundedKeys.has(key), rides };
  });
}

/** One screw leaves a part free to turn, unless a second one, a pin or a wall is in the way. */
function isHeldFast({ a, b, bolts: [bolt, ...others], fit }: Pair): boolean {
  if (!bolt) return false;
  // The first bolt is the axis about which the parts might still turn; a further bolt on the same
  // axis adds no hold.
  const axis = bolt.onA;
  const isAside = (side: ThreadCrest): boolean => !areCoaxial(axis, side);
  return (
    others.some(({ onA }) => isAside(onA)) ||
    (fit !== null && isAside(fit.onA) && pinStopsTurning(fit.onA, axis)) ||
    contactsStopTurning(flatContacts(a.bodies, b.bodies), axis)
  );
}

function fixedJoint({ a, b, bolts }: Pair): JointSuggestion | null {
  // The grounded part becomes the parent. If both or neither are grounded, b goes first in the
  // former case and a in the latter.
  const [parent, child] = (b.grounded ? [b, a] : [a, b]).map(({ key }) => parseComponentRefKey(key));
  const reason = `Held together by ${countText(bolts.length, "screw")}: a fixed joint`;
  return parent && child ? { kind: "fixed", alternatives: [], parent, child, reason } : null;
}

const ALONG_PINS = {
  kind: "slider",
  alternatives: ["fixed"],
  reason: "Round faces that fit side by side: a slider along them",
} as const;

const pickOf = ({ body, face }: BodyFace): JointPick => ({ kind: "face", bodyId: body.id, key: face.key });

function suggestionFor(
  context: ProposalContext,
  { a, b, bolts: [bolt], fit }: Pair,
  isScrew: (part: Part) => boolean,
): JointSuggestion | null {
  // A round fit on the bolt's own axis is left to the branch below, which can also tell its gap
  // and overlap.
  if (bolt && !(fit && areCoaxial(fit.onA, bolt.onA))) {
    const [onA, onB] = [pickOf(bolt.onA), pickOf(bolt.onB)];
    const proposal = b.grounded ? proposeJoint(context, onA, onB) : proposeJoint(context, onB, onA);
    return "problem" in proposal ? null : proposal;
  }
  if (fit) {
    const { onA, onB, gap, overlap, slides } = fit;
    // The part with the pin stays and the one with the bore moves, unless the bore's part is
    // grounded or the pin is a screw. If a has the bore, is not grounded and b is a plain pin,
    // this is false and b stays.
    const staysA = onA.internal ? a.grounded || isScrew(b) : !b.grounded && !isScrew(a);
    const proposal = proposeJoint(context, pickOf(staysA ? onB : onA), pickOf(staysA ? onA : onB));
    if ("problem" in proposal) return null;
    const size = { ...(proposal.kind !== "screw" && { gap: round3(gap) }), overlap: round3(overlap) };
    // The order of the spreads matters: ALONG_PINS replaces kind, alternatives and reason of the
    // revolute proposal, but its parent and child remain.
    return { ...proposal, ...(slides && proposal.kind === "revolute" && ALONG_PINS), ...size };
  }
  const contact = findSlidingContact(a.bodies, b.bodies);
  if (!contact) return null;
  const proposal = b.grounded
    ? proposeJoint(context, contact.a, contact.b)
    : proposeJoint(context, contact.b, contact.a);
  return "problem" in proposal || proposal.kind !== "slider" ? null : proposal;
}

const sizeOf = ({ a, b }: FlatContact): number => Math.min(a.face.area, b.face.area);

/** The two flat faces in contact whose smaller one is the largest. */
function findSlidingContact(first: readonly ResultBody[], second: readonly ResultBody[]) {
  // Faces of 100 and 20 rank below faces of 50 and 40, as 20 is less than 40. Going from the
  // largest down, the first pair that passes shareArea wins.
  const contact = [...flatContacts(first, second)]
    .toSorted((one, other) => sizeOf(other) - sizeOf(one))
    .find(shareArea);
  return contact && { a: pickOf(contact.a), b: pickOf(contact.b) };
}
