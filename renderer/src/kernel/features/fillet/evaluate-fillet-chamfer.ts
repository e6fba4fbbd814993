/*
 * Carries out one fillet or chamfer on a body. A single operation of the library comes first; if
 * it gives a reason instead of a shape, other ways are gone through in order until one yields a
 * result. When none does, a chain of explanations ends the step with an error, the most general
 * one last. The body gets its new shape and faces only after a success, so the attempts take their
 * input from sparingBody and leave the storing to the end.
 */
import { FeatureError } from "#kernel/library/kernel-errors.ts";
import type { EvaluationState } from "#kernel/model/evaluation-state.ts";
import type { KernelContext, NamedShape } from "#kernel/model/kernel-context.ts";

import { requireEnd } from "../require-minimum.ts";

import { blendAroundHoles } from "./around-holes/blend-around-holes.ts";
import { isPlainFillet, SMALLEST_BLEND } from "./blend-options.ts";
import {
  failAtBends,
  failAtRounding,
  failIfFlippedFits,
  failUnsound,
  failWithEdges,
  refuseOnScan,
} from "./explain-failure.ts";
import { blendApart } from "./inner-corners/blend-apart.ts";
import { blendInnerCorners } from "./inner-corners/blend-inner-corners.ts";
import { blendOuterEdgesFirst } from "./inner-corners/blend-outer-edges-first.ts";
import { chamferInTwoGoes } from "./inner-corners/chamfer-in-two-goes.ts";
import { filletFromCorners } from "./inner-corners/fillet-from-corners.ts";
import { nameOverflowedFaces } from "./name-blended-faces.ts";
import { filletWithOverflow, type OverflowedFillet } from "./overflow/fillet-with-overflow.ts";
import { needsOverflow } from "./overflow/needs-overflow.ts";
import { reachesFar } from "./overflow/reaches-far.ts";
import { blendPastBevels } from "./past-corners/blend-past-bevels.ts";
import { chamferPastCorners } from "./past-corners/chamfer-past-corners.ts";
import { blendOnce, finerFillet, libraryBlend, plainBlend, sizeOf, type BlendFeature } from "./plain-blend.ts";
import { blendPostsInWalls } from "./posts-in-walls/blend-posts-in-walls.ts";
import { blendDrawnAnew } from "./redrawn/blend-drawn-anew.ts";
import { sparingBody } from "./redrawn/copy-of-body.ts";
import { drawBorders } from "./redrawn/draw-borders.ts";
import { blendPastEnds } from "./run-out/blend-past-ends.ts";
import { selectEdges, type SelectedEdges } from "./select-edges.ts";
import { stuckEdges } from "./stuck-edges.ts";
import { blendUnderFillets } from "./under-fillets/blend-under-fillets.ts";
import { blendUsingUpFaces } from "./used-up/blend-using-up.ts";

/** Rounds or bevels edges of one body. */
export async function evaluateFilletChamfer(
  feature: BlendFeature,
  state: EvaluationState,
  context: KernelContext,
): Promise<void> {
  const { kind } = feature;
  const [size, subject] = [sizeOf(feature), kind === "fillet" ? "Radius" : "Distance"];
  requireEnd(size, subject);
  // A size below SMALLEST_BLEND counts as none, so a distance of 0.009 gets the same message as 0.
  if (size < SMALLEST_BLEND) context.fail(`${subject} must be positive`);
  const chosen = selectEdges(feature, state, context);
  const { body } = chosen;
  const selected = drawBorders(context, chosen);

  // Each attempt calls spare() for its own input, so that none starts from what a failed one was
  // given.
  const spare = sparingBody(context, selected);
  const first = spare();
  // A string is the reason for a failure, such as gaping, unsound or failed; otherwise this is the
  // finished shape with its named faces.
  const plain = plainBlend(feature, state.featureOrder, context, first);
  // The scan and the check for bends come before the other ways, so a refusal here saves that long
  // search.
  if (typeof plain === "string") refuseOnScan(feature, context, selected);
  if (plain === "gaping") failAtBends(feature, context, selected);
  // Null means that the whole selection is worked on and blamed.
  const stuck = typeof plain === "string" ? stuckEdges(feature, state.featureOrder, context, selected, spare) : null;
  const blended =
    typeof plain === "string" ? await blendOtherwise(feature, state, context, { selected, stuck, plain }) : plain;
  if (!blended) {
    // The flipped feature gets one plain operation only, which is enough to tell whether flipping
    // would help.
    const fits = (flipped: BlendFeature) =>
      typeof blendOnce(flipped, state.featureOrder, context, spare()) !== "string";
    failIfFlippedFits(feature, context, selected, fits);
    failAtRounding(feature, context, selected);
    if (plain === "unsound") failUnsound(feature, context, stuck ?? selected);
    // The explanations before this one return when they don't apply. This one always throws, which
    // is why blended is known to be a shape after the block.
    failWithEdges(feature, context, spare(), stuck?.edges ?? selected.edges, (as, on) =>
      libraryBlend(as, context, on)(on.edges),
    );
  }
  // Shape and faces are replaced together, as the names belong to the faces of this very shape.
  body.shape = blended.shape;
  body.faces = blended.faces;
  state.touch(body.id);
}

/** Null where it doesn't help. */
type Way = (
  feature: BlendFeature,
  state: EvaluationState,
  context: KernelContext,
  selected: SelectedEdges,
) => NamedShape | null | Promise<NamedShape | null>;

/** As the library finds it when it looks more closely. */
const finer: Way = (feature, { featureOrder }, context, selected) =>
  finerFillet(feature, featureOrder, context, sparingBody(context, selected));

/** What to try, in this order, where one operation of the library isn't enough. */
function otherWays(isWiderThanFace: boolean, plain: string): readonly Way[] {
  const holesAndOverflow = [blendAroundHoles, overflow];
  // The finer look stands last and is added only when the plain operation failed outright, not
  // when its result was gaping or unsound.
  return [
    blendOuterEdgesFirst,
    blendUsingUpFaces,
    // Where a fillet is wider than a face as well, its overflow comes first, as it does without holes.
    ...(isWiderThanFace ? holesAndOverflow.toReversed() : holesAndOverflow),
    chamferPastCorners,
    blendPastEnds,
    blendPostsInWalls,
    blendUnderFillets,
    chamferInTwoGoes,
    blendInnerCorners,
    blendPastBevels,
    filletFromCorners,
    blendApart,
    blendDrawnAnew,
    ...(plain === "failed" ? [finer] : []),
  ];
}

interface Trouble {
  readonly selected: SelectedEdges;
  /**
   * When null, the ways are tried on the whole selection alone.
   */
  readonly stuck: SelectedEdges | null;
  /** What has come of one operation of the library. */
  readonly plain: string;
}

/** Null where none of these ways helps. */
async function blendOtherwise(
  feature: BlendFeature,
  state: EvaluationState,
  context: KernelContext,
  { selected, stuck, plain }: Trouble,
): Promise<NamedShape | null> {
  // The stuck edges come first, if there are some, and the whole selection last.
  const spares = [stuck, selected].flatMap((edges) => (edges ? sparingBody(context, edges) : []));
  for (const way of otherWays(runsOverFace(feature, context, selected), plain)) {
    let blended: NamedShape | null = null;
    // A way has to manage the stuck edges before it is tried on all. The result for the stuck ones
    // is then overwritten, so what remains belongs to the whole selection.
    for (const spare of spares) {
      // oxlint-disable-next-line no-await-in-loop -- a way is tried only when the one before has failed
      blended = await way(feature, state, context, spare());
      // Failing on the stuck edges rules the way out without the longer try on the whole
      // selection.
      if (!blended) break;
    }
    if (blended) return blended;
  }
  return null;
}

/**
 * Only the starting radius is looked at, and a chamfer never counts as running over a face.
 */
const runsOverFace = (
  feature: BlendFeature,
  { oc }: KernelContext,
  { body, topology, edges }: SelectedEdges,
): boolean =>
  feature.kind === "fillet" && needsOverflow({ oc, faces: body.faces, topology, radius: feature.radius }, edges);

/** Finds room for a fillet that is wider than a face beside it; null when that is not what is wrong with it. */
async function overflow(
  feature: BlendFeature,
  { featureOrder }: EvaluationState,
  context: KernelContext,
  selected: SelectedEdges,
): Promise<NamedShape | null> {
  if (feature.kind !== "fillet" || !isPlainFillet(feature)) return null;
  const { id, radius, overflow: mode } = feature;
  // A chosen mode is carried out even if the fillet isn't wider than a face; without one there has
  // to be such a face.
  if (!mode && !runsOverFace(feature, context, selected)) return null;
  let overflowed: OverflowedFillet;
  try {
    overflowed = await filletWithOverflow(context, selected, radius, mode);
  } catch (error) {
    // Nobody asked for it, so the plain failure says more.
    if (!mode && error instanceof FeatureError) return null;
    // Reached with a chosen mode, whose own message the user should see, and by errors of other
    // kinds in either case.
    throw error;
  }
  const rounded = nameOverflowedFaces(context, featureOrder, overflowed, selected, id);
  // A result that reaches far is dropped if no mode was chosen, and the next way gets its turn; a
  // chosen mode keeps it.
  return !mode && reachesFar(context, selected, rounded, { id, radius }) ? null : rounded;
}
