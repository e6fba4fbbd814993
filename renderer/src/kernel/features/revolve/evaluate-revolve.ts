/*
 * Carries out a revolve step. Numbers are checked first, then axis and profiles are resolved, and
 * each profile becomes a solid of its own, as a coil or a plain turn. The pieces are joined and
 * applied to the model by the step's operation. The plain turns share one record of flat side
 * names, which is noted on the context so that a later edit can keep them.
 */
import { toRadians } from "#foundation/basics/math/angles.ts";
import { vecScale } from "#foundation/basics/math/vec3.ts";
import { MIN_FEATURE_SIZE } from "#foundation/model/document/project-document.ts";
import { MAX_HELIX_TURNS, type RevolveFeature } from "#foundation/model/feature-kinds/modeling/revolve.ts";
import type { AxisLine } from "#foundation/model/references/axis-refs.ts";
import { FeatureError } from "#kernel/library/kernel-errors.ts";
import { drainList } from "#kernel/library/shapes.ts";
import type { EvaluationState } from "#kernel/model/evaluation-state.ts";
import { failingAs } from "#kernel/model/failing-as.ts";
import type { KernelContext, NamedShape } from "#kernel/model/kernel-context.ts";
import { requireClosedSolid } from "#kernel/operations/pieces/closed-solid.ts";
import { joinPieces } from "#kernel/operations/pieces/join-pieces.ts";
import { keyProfileSolid } from "#kernel/operations/pieces/key-profile-solid.ts";
import { turnMaker } from "#kernel/operations/solids/prisms-and-turns.ts";
import { resolveAxis } from "#kernel/references/resolve-axis-and-plane.ts";
import { resolveProfiles, type ResolvedProfile } from "#kernel/sketches/resolve-profiles.ts";

import { applyOperationMode, labelled } from "../apply-operation.ts";

import { checkRevolveAxis } from "./axis-check.ts";
import { coil } from "./coil.ts";
import { FlatSides } from "./flat-sides.ts";
import { roomsAbout } from "./rooms-about.ts";

/** Turns profiles about an axis, by an angle or along a helix. */
export function evaluateRevolve(feature: RevolveFeature, state: EvaluationState, context: KernelContext): void {
  const { id, helix } = feature;
  checkNumbers(feature);
  const axis = resolveAxis(context, state, feature.axis);
  const profiles = resolveProfiles(context, state, feature.profile);
  const sides = new FlatSides(context, feature.sideNames);
  const pieces = profiles.map((profile) =>
    helix
      ? failingAs(context, "Helical revolve", () => coil(context, id, profile, axis, helix))
      : failingAs(context, "Revolve", () => revolution(context, feature, profile, axis, sides)),
  );
  // Has to come after the pieces, since building them fills in the names. A step that already
  // carries names keeps those.
  if (!helix && !feature.sideNames) context.noteMoved({ sideNames: sides.names });
  // In radii and heights, a ring from 4 to 6 lies apart from one from 9 to 11, though their boxes
  // in space overlap. Either all pieces have such a room or none does, so the two kinds of box
  // aren't mixed.
  const rooms = helix ? null : roomsAbout(context.oc, axis, profiles);
  const roomOf = new Map(pieces.map((piece, index) => [piece, rooms?.[index]]));
  const joined = joinPieces(context, state, id, pieces, (piece) => roomOf.get(piece) ?? context.boundsOf(piece.shape));
  applyOperationMode(context, state, feature, joined, labelled(feature, "Revolve"));
}

/**
 * The conditions state what must hold, so that NaN fails them too. With a helix the angle goes
 * unchecked, as a coil doesn't use it.
 */
function checkNumbers({ angle, helix }: RevolveFeature): void {
  if (!helix) {
    if (Math.abs(angle) >= 0.1 && Math.abs(angle) <= 360) return;
    throw new FeatureError("Revolve angle must be between 0.1° and 360°");
  }
  if (!(Number.isFinite(helix.pitch) && Math.abs(helix.pitch) >= MIN_FEATURE_SIZE)) {
    throw new FeatureError(`The helix pitch must be at least ${MIN_FEATURE_SIZE} mm in magnitude`);
  }
  if (!(helix.turns >= 0.01 && helix.turns <= MAX_HELIX_TURNS)) {
    throw new FeatureError(`The number of turns must be between 0.01 and ${MAX_HELIX_TURNS}`);
  }
}

function revolution(
  context: KernelContext,
  { id, angle }: RevolveFeature,
  profile: ResolvedProfile,
  axis: AxisLine,
  sides: FlatSides,
): NamedShape {
  const { oc } = context;
  checkRevolveAxis(oc, axis, profile);
  // −360 counts as full as well. A full turn has no end faces, so none are named below.
  const isFull = Math.abs(angle) >= 360 - 1e-9;
  const radians = isFull ? undefined : toRadians(Math.abs(angle));
  // The sign goes into the axis and the angle stays positive: −90 becomes 90 about the reversed
  // axis.
  const maker = turnMaker(oc, profile.face, axis.point, vecScale(axis.dir, Math.sign(angle)), radians);
  const solid = requireClosedSolid(context, maker.Shape(), "Revolve");
  // Names may change here but the edges stay the same, and by them the maker is asked what they
  // generated.
  const named = { ...profile, segments: sides.withNames(profile) };
  return keyProfileSolid(context, id, solid, named, {
    generated: (edge) => drainList(maker.Generated(edge)),
    // Of a full turn, the library doesn't tell what swept the flat sides.
    nameOf: (side, beside) => sides.nameOf(solid, side, profile.profileIndex, beside),
    ...(!isFull && { first: maker.FirstShape(), last: maker.LastShape() }),
  });
}
