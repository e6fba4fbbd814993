/*
 * Tilts chosen faces of one body about a neutral plane and replaces the body's shape with the
 * result. Selection and angle are checked first, then the kernel drafts the faces, and the outcome
 * is tested for crossings and lips. A draft that fails to fit together gets a second try on a copy
 * with smooth edges marked. Errors that remain are traced to the faces to highlight, and the state
 * is changed only after success.
 */
import { toRadians } from "#foundation/basics/math/angles.ts";
import { vecDot, vecNegate, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { MAX_DRAFT_ANGLE, type DraftFeature } from "#foundation/model/feature-kinds/modeling/draft.ts";
import { areParallel } from "#kernel/direct/axis-line.ts";
import { runsThroughOthers } from "#kernel/direct/crossing-faces.ts";
import { draftFaces, type DraftMessages } from "#kernel/direct/draft/draft-faces.ts";
import { leavesLip } from "#kernel/direct/draft/leaves-lip.ts";
import { withWiderCorners } from "#kernel/direct/draft/wider-corners.ts";
import { resolveFacesOfOneBody } from "#kernel/direct/faces-of-one-body.ts";
import { smoothNeighbours } from "#kernel/direct/fillets/smooth-neighbours.ts";
import { tiltFaces, type FaceTilt } from "#kernel/direct/tilt-faces.ts";
import { FeatureError } from "#kernel/library/kernel-errors.ts";
import type { Oc, TopoDS_Shape } from "#kernel/library/oc.ts";
import { copyOf } from "#kernel/library/shapes.ts";
import type { BodyRecord, EvaluationState } from "#kernel/model/evaluation-state.ts";
import type { KernelContext, NamedShape, ResolvedFace } from "#kernel/model/kernel-context.ts";
import { handOnMeshOrigin, replaceShape } from "#kernel/model/replace-shape.ts";
import { resolvePlane } from "#kernel/references/resolve-axis-and-plane.ts";
import type { FaceGeometry } from "#kernel/topology/face-record.ts";

/** In degrees. */
const MIN_ANGLE = 0.05;
/** Between faces that pass smoothly into one another, in radians. */
const SMOOTH = 0.01;

const ROUNDED =
  "Draft failed: the highlighted face passes smoothly into a rounding that cannot lean with it; draft it first, then round its edges";
/**
 * These texts also steer the code: the retry and the search for the blamed face compare error
 * messages with them. They must stay distinct, and an error must keep its text until then.
 */
const MESSAGES: DraftMessages = {
  add: "Draft failed on the highlighted face: OCCT cannot tilt it about the neutral plane (does the plane cross the face's neighbours?)",
  build: "Draft failed: the tilted faces do not meet their neighbours; try a smaller angle",
  empty: "Draft failed: the result is not a closed solid",
  prefix: "Draft failed",
};

export function evaluateDraft(
  { faces: refs, neutral, angle, flip }: DraftFeature,
  state: EvaluationState,
  context: KernelContext,
): void {
  // Written as a negated range so that NaN is refused too.
  if (!(Math.abs(angle) >= MIN_ANGLE && Math.abs(angle) <= MAX_DRAFT_ANGLE)) {
    throw new FeatureError(
      `Draft angle must be between ${MIN_ANGLE}° and ${MAX_DRAFT_ANGLE}° (negative adds material)`,
    );
  }
  const { body, resolved: faces } = resolveFacesOfOneBody(context, state, refs, "Select at least one face to draft");
  // A bottom face has the normal (0, 0, -1); without flip the pull becomes (0, 0, 1), into the
  // body. For a plane reference the unflipped pull is its normal as it stands. Flip reverses
  // either one.
  const { point, normal } = resolvePlane(context, state, neutral);
  // The normal of a face points out of its body.
  const pull = (neutral.kind === "face") === flip ? normal : vecNegate(normal);
  for (const face of faces) {
    const problem = whyNotDraftable(face.geom, pull);
    if (problem) throw failureAt(body, [face], problem);
  }

  const tilt = { pull, neutralPoint: point, angle: toRadians(angle) };
  const items = faces.map(({ index }) => ({ index, ...tilt }));
  // Runs on the body's shape and perhaps again on a marked copy. The face indexes come from the
  // body's shape, so the copy must list its faces in the same order.
  const lean = (shape: TopoDS_Shape): NamedShape => {
    const { shape: leaning, faces: names } = draftFaces(context, { ...body, shape }, items, MESSAGES);
    const drafted = { shape: withWiderCorners(context, leaning), faces: names };
    // Throwing the build message here makes a crossing or a lip count as a failed fit, which is
    // what triggers the second try.
    if (crossesItself(context, body, drafted, faces) || leavesLip(context, body, drafted)) {
      throw new FeatureError(MESSAGES.build);
    }
    return drafted;
  };
  let drafted: NamedShape;
  try {
    drafted = withSmoothNeighbours(context.oc, body.shape, lean);
  } catch (error) {
    throw withBlamedFaces(context, body, faces, tilt, error);
  }
  handOnMeshOrigin(context, body.shape, drafted.shape);
  replaceShape(state, body, drafted);
}

/**
 * Curved faces without a single normal skip the parallel test. For planar ones the limit is about
 * 0.08° from the pull, in either direction.
 */
function whyNotDraftable({ surface, normal }: FaceGeometry, pull: Vec3): string | undefined {
  if (surface !== "plane" && surface !== "cylinder" && surface !== "cone") {
    return "Draft works on planar, cylindrical and conical faces";
  }
  const isParallel = normal && Math.abs(vecDot(normal, pull)) > 1 - 1e-6;
  return isParallel ? "A face parallel to the neutral plane cannot be drafted; pick the side faces" : undefined;
}

/**
 * Faces into which the tilted ones pass smoothly lean with them, but the library only knows those by marks at their
 * edges, which it loses when it joins flush faces. Where a draft fails or leaves a lip, it gets another try with these marks.
 */
function withSmoothNeighbours(oc: Oc, shape: TopoDS_Shape, lean: (shape: TopoDS_Shape) => NamedShape): NamedShape {
  try {
    return lean(shape);
  } catch (error) {
    if (!isApart(error)) throw error;
    // The marks are written into the shape itself, so they go on a copy and the body keeps its own
    // edges.
    const marked = copyOf(oc, shape);
    oc.BRepLib.EncodeRegularity(marked, SMOOTH);
    try {
      return lean(marked);
    } catch (second) {
      // When the second try is refused as well, the first refusal is reported, since it concerns
      // the shape without added marks. Unexpected errors go through unchanged.
      throw second instanceof FeatureError ? error : second;
    }
  }
}

const isApart = (error: unknown): boolean => error instanceof FeatureError && error.message === MESSAGES.build;

/**
 * Returns the error to throw instead of throwing it. Foreign errors and the empty result pass
 * unchanged, because no face can be singled out for them.
 */
function withBlamedFaces(
  context: KernelContext,
  body: BodyRecord,
  faces: readonly ResolvedFace[],
  tilt: Omit<FaceTilt, "face">,
  error: unknown,
): unknown {
  if (!(error instanceof FeatureError) || error.message === MESSAGES.empty) return error;
  const cannotLean = error.message === MESSAGES.add;
  const edited = { context, body, topology: context.topologyOf(body.shape) };
  // A chosen face with a rounding beside it that can't follow is the more helpful answer, so it is
  // looked for before the single faces are tried.
  const rounded = faces.find(({ index }) =>
    smoothNeighbours(edited, index).some((beside) => isStiff(body.faces[beside], tilt.pull)),
  );
  if (rounded && (cannotLean || isApart(error))) return failureAt(body, [rounded], ROUNDED);
  // Tilts each face alone on the unchanged body until one is refused. If none is, the difficulty
  // lies in the combination and all the chosen faces are blamed.
  const isRefused = ({ face }: ResolvedFace) => tiltFaces(context.oc, body.shape, [{ face, ...tilt }]) === "refused";
  const refused = cannotLean ? faces.find(isRefused) : undefined;
  return failureAt(body, refused ? [refused] : faces, error.message);
}

/** Of the round faces, only cones and cylinders that stand along the pull can lean. */
const isStiff = (face: FaceGeometry | undefined, pull: Vec3): boolean =>
  !!face &&
  face.surface !== "plane" &&
  face.surface !== "cone" &&
  !(face.id.type === "cylinder" && areParallel(face.id.axis, pull));

/** The library lets faces run through each other without a word. */
function crossesItself(
  context: KernelContext,
  before: NamedShape,
  { shape, faces }: NamedShape,
  drafted: readonly ResolvedFace[],
): boolean {
  // An invalid result counts as a crossing only if the body was valid before. A body that was
  // already invalid isn't held to it, and the search for crossings is skipped.
  if (!context.isSolidValid(shape)) return context.isSolidValid(before.shape);
  const topology = context.topologyOf(shape);
  // Drafting may renumber the faces, so the tilted ones are found again by key.
  const moved = drafted.map(({ geom }) => faces.findIndex(({ key }) => key === geom.key));
  return runsThroughOthers({ context, topology }, moved);
}

const failureAt = ({ id }: BodyRecord, faces: readonly ResolvedFace[], message: string): FeatureError =>
  new FeatureError(message, { bodyId: id, faceKeys: faces.map(({ geom }) => geom.key) });
