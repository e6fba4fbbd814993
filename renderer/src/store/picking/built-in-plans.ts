/*
 * Describes, for each modelling command, which picks it collects: the steps in order, how many
 * picks each takes and which ones it accepts. A test gets the new pick, the picks so far grouped
 * by step, and a context; it answers null to accept, or the text that tells the user why not. Some
 * steps also normalize a pick, mostly to turn it into its body. Tests that compare with earlier
 * picks address them by step index, so the order of the steps in a plan is part of their logic.
 */
import type { SelectionItem } from "#foundation/model/selection/selection-item.ts";

import type { PickPlan, PickStep } from "./pick-plan.ts";
import {
  acceptAlignReference,
  acceptAxis,
  acceptBody,
  acceptOnOneBody,
  acceptOtherBody,
  acceptPlane,
  acceptProfile,
  bodyIdOf,
  isDatumOfKind,
  pickedBody,
  pickedFace,
  type PickTest,
} from "./pick-tests.ts";

/**
 * Limits on the number of picks, spread into the steps. A minimum of 0 goes with prompts that
 * offer Next without a pick.
 */
const ONE = { min: 1, max: 1 };
const ONE_OR_NONE = { min: 0, max: 1 };
const SOME = { min: 1, max: Infinity };

/**
 * Takes the refusal as a parameter because mirror and pattern word it differently for the same
 * rule.
 */
const acceptBodyOrSketch =
  (refusal: string): PickTest =>
  ({ kind }) =>
    kind === "body" || kind === "sketchProfile" ? null : refusal;

const acceptMovable: PickTest = ({ kind }) =>
  kind === "body" || kind === "face" || kind === "edge" || kind === "sketchProfile"
    ? null
    : "Click a body, a face, an edge or a sketch profile.";

/**
 * A pick for which no face is found gives undefined here and is refused like a curved face.
 */
const acceptPlanarFace: PickTest = (pick, _picks, context) =>
  pickedFace(context, pick)?.surface === "plane" ? null : "Click a planar face.";

/**
 * Index of the path among the steps of "tools.sweep", where the profile is step 0. It has to
 * follow if a step is put before the path.
 */
const PATH_STEP = 1;

/**
 * The first path pick sets the rule for the rest. After an edge, a sketch curve is refused; after
 * a curve of one sketch, a curve with another `featureId` is refused. Comparing with the first is
 * enough, as the others have passed the same test.
 */
const acceptPath: PickTest = (pick, picks) => {
  if (pick.kind !== "edge" && pick.kind !== "sketchCurve") return "Click path edges or sketch curves.";
  const first = picks[PATH_STEP]?.[0];
  if (!first) return null;
  if (first.kind !== pick.kind) return "A path is body edges or sketch curves, not both.";
  const isElsewhere = pick.kind === "sketchCurve" && first.kind === "sketchCurve" && pick.featureId !== first.featureId;
  return isElsewhere ? "Path curves must be in one sketch." : null;
};

/**
 * Has a case for each kind of pick and no default, so a new kind needs a decision here. Edges and
 * construction axes are refused with a hint to the next step, where they serve as the axis.
 */
const acceptRotated: PickTest = (pick, picks, context) => {
  switch (pick.kind) {
    case "sketchProfile":
    case "sketchCurve":
      return null;
    case "face":
      return pickedFace(context, pick) ? null : "That face is not evaluated.";
    case "edge":
      return "An edge is the axis; click it after Next.";
    case "datum":
      return isDatumOfKind(context, pick.featureId, "plane")
        ? null
        : "A construction axis is the axis of the next step; click it after Next.";
    case "body":
    case "feature":
    case "mesh":
    case "worldAxis":
      return acceptBody(pick, picks, context);
  }
};

/**
 * Kinds that the rotate command keeps as they are; a pick of another kind is replaced by its body.
 * An edge stays an edge, which `acceptRotated` answers with its own hint.
 */
const ROTATED_AS_CLICKED: ReadonlySet<SelectionItem["kind"]> = new Set([
  "sketchProfile",
  "sketchCurve",
  "datum",
  "face",
  "edge",
] as const);

/**
 * Datums and world axes pass at once, without a comparison of bodies. Otherwise the pick must be a
 * valid reference and lie on another body: with a moving face on body A, an edge of A is refused
 * and a face of B goes through.
 */
const acceptAlignTarget: PickTest = (pick, picks, context) => {
  if (pick.kind === "datum" || pick.kind === "worldAxis") return null;
  const refusal = acceptAlignReference(pick, picks, context);
  if (refusal !== null) return refusal;
  // The moving reference, from step 0 of the align plan. Without it there is nothing to compare,
  // and the target is accepted.
  const moving = picks[0]?.[0];
  return moving && bodyIdOf(moving) === bodyIdOf(pick) ? "Pick the target on another body." : null;
};

/**
 * Shared by extrude, revolve and sweep, each with it as step 0.
 */
const PROFILE: PickStep = {
  role: "Profile",
  prompt: "Click a sketch profile or a planar face.",
  ...ONE,
  accept: acceptProfile,
};

/**
 * Fillet and chamfer differ only in the prompt, so the role, the limits and the test are set here
 * once.
 */
const edges = (prompt: string): PickStep => ({
  role: "Edges",
  prompt,
  ...SOME,
  accept: acceptOnOneBody("edge", "edges"),
});

/**
 * The role can be replaced where "Faces" says too little, as shell does with "Faces to open".
 */
const faces = (prompt: string, role = "Faces"): PickStep => ({
  role,
  prompt,
  ...SOME,
  accept: acceptOnOneBody("face", "faces"),
});

/**
 * Steps of union, subtract and intersect alike. Both `acceptOtherBody(0)` and `swap` refer to
 * steps by index: 0 is the target, 1 the tools.
 */
const BOOLEAN: Pick<PickPlan, "steps" | "swap"> = {
  steps: [
    {
      role: "Target",
      prompt: "Click the target body (it is kept).",
      ...ONE,
      accept: acceptBody,
      normalize: pickedBody,
    },
    {
      role: "Tools",
      prompt: "Click the tool bodies, then Next.",
      ...SOME,
      accept: acceptOtherBody(0),
      normalize: pickedBody,
    },
  ],
  swap: [0, 1],
};

/** What the commands of the modelling tools collect before they start. */
export const BUILT_IN_PLANS: Readonly<Record<string, PickPlan>> = {
  "tools.extrude": { label: "Extrude", shortcut: "E", steps: [PROFILE] },
  "tools.filletChamfer": {
    label: "Fillet",
    shortcut: "F",
    steps: [edges("Click the edges to round, then Next.")],
    asksForSize: true,
  },
  "tools.chamfer": { label: "Chamfer", steps: [edges("Click the edges to bevel, then Next.")], asksForSize: true },
  "tools.shell": {
    label: "Shell",
    shortcut: "H",
    steps: [faces("Click the faces to open, then Next.", "Faces to open")],
    asksForSize: true,
  },
  "tools.union": { label: "Union", shortcut: "Ctrl+U", ...BOOLEAN },
  "tools.subtract": { label: "Subtract", shortcut: "Ctrl+B", ...BOOLEAN },
  "tools.intersect": { label: "Intersect", shortcut: "Ctrl+I", ...BOOLEAN },
  "tools.revolve": {
    label: "Revolve",
    shortcut: "V",
    steps: [
      PROFILE,
      {
        role: "Axis",
        prompt: "Click the axis (an edge or construction axis), or Next for the default axis.",
        ...ONE_OR_NONE,
        accept: acceptAxis,
      },
    ],
  },
  "tools.sweep": {
    label: "Sweep",
    shortcut: "W",
    needsProfile: true,
    steps: [
      PROFILE,
      {
        role: "Path",
        prompt: "Click the path edges or sketch curves, or Next for a straight path.",
        min: 0,
        max: Infinity,
        accept: acceptPath,
        sketchCurves: true,
      },
    ],
  },
  "tools.loft": {
    label: "Loft",
    needsProfile: true,
    steps: [
      {
        role: "Profiles",
        prompt: "Click two or more profiles in order, then Next.",
        min: 2,
        max: Infinity,
        accept: acceptProfile,
      },
    ],
  },
  "transform.mirror": {
    label: "Mirror",
    steps: [
      {
        role: "Objects",
        prompt: "Click the bodies or sketches to mirror, then Next.",
        ...SOME,
        accept: acceptBodyOrSketch("Click a body (double-click) or a sketch."),
        // Falls back to the pick itself where no body belongs to it, so that a sketch profile
        // survives.
        normalize: (pick) => pickedBody(pick) ?? pick,
      },
      {
        role: "Plane",
        prompt: "Click the mirror plane (a planar face or construction plane) or a world axis, or Next for YZ.",
        ...ONE_OR_NONE,
        // A world axis is let through before `acceptPlane` is asked; the rest of the arguments is
        // passed on because that test may need the earlier picks and the context.
        accept: (pick, ...rest) => (pick.kind === "worldAxis" ? null : acceptPlane(pick, ...rest)),
      },
    ],
  },
  "transform.pattern": {
    label: "Pattern",
    steps: [
      {
        role: "Objects",
        prompt: "Click the bodies or sketches to pattern, then Next.",
        ...SOME,
        accept: acceptBodyOrSketch("Click a body (or a face of it) or a sketch."),
        // Only a sketch profile stays as clicked. Anything else becomes what `pickedBody` finds,
        // without the fallback that mirror has.
        normalize: (pick) => (pick.kind === "sketchProfile" ? pick : pickedBody(pick)),
      },
      {
        role: "Direction",
        prompt: "Click a direction or axis (edge or construction axis), or Next for X.",
        ...ONE_OR_NONE,
        accept: acceptAxis,
      },
    ],
  },
  "tools.split": {
    label: "Split Body",
    steps: [
      {
        role: "Bodies",
        prompt: "Click the bodies to split, then Next.",
        ...SOME,
        accept: acceptBody,
        normalize: pickedBody,
      },
      {
        role: "Plane",
        prompt: "Click the splitting plane (a planar face or construction plane), or Next.",
        ...ONE_OR_NONE,
        accept: acceptPlane,
      },
    ],
  },
  "transform.rotateAxis": {
    label: "Rotate Around Axis",
    steps: [
      {
        role: "Targets",
        prompt:
          "Click the bodies (double-click), faces, profiles, sketches or construction planes to rotate, then Next.",
        ...SOME,
        accept: acceptRotated,
        // Keeps a face or a sketch curve as the target itself; turning it into its body would
        // rotate more than was clicked.
        normalize: (pick) => (ROTATED_AS_CLICKED.has(pick.kind) ? pick : pickedBody(pick)),
        sketchCurves: true,
      },
      {
        role: "Axis",
        prompt: "Click the axis (an edge, a construction or world axis), or Next for Z.",
        ...ONE_OR_NONE,
        accept: acceptAxis,
      },
    ],
  },
  "transform.align": {
    label: "Align",
    steps: [
      {
        role: "Moving reference",
        prompt: "Click a face or an edge on the body to move.",
        ...ONE,
        accept: acceptAlignReference,
      },
      {
        role: "Target",
        prompt: "Click a face or edge on the target body, or a construction plane or axis.",
        ...ONE,
        accept: acceptAlignTarget,
      },
    ],
  },
  "tools.offsetFace": {
    label: "Offset Face",
    steps: [faces("Click the faces to offset, then Next.")],
    asksForSize: true,
  },
  "tools.deleteFace": { label: "Delete Face", steps: [faces("Click the faces to remove, then Next.")] },
  "transform.moveRotate": {
    label: "Move/Rotate",
    shortcut: "M",
    steps: [
      {
        role: "Object",
        prompt: "Click a body (double-click), a face, an edge or a sketch profile to move.",
        ...ONE,
        accept: acceptMovable,
      },
    ],
  },
  "tools.hole": {
    label: "Hole",
    steps: [{ role: "Face", prompt: "Click the planar face to drill.", ...ONE, accept: acceptPlanarFace }],
  },
  "tools.draft": { label: "Draft", steps: [faces("Click the side faces to draft, then Next.")], asksForSize: true },
  "tools.thicken": { label: "Thicken", steps: [faces("Click the faces to thicken, then Next.")], asksForSize: true },
};
