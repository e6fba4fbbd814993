/*
 * Holds the pick plans of two modeling commands under their command ids: what each step asks for
 * and which picks it takes. A test receives the new pick and the picks so far, grouped by step,
 * and returns a message to refuse it or null to accept it.
 */
import type { PickPlan } from "#store/picking/pick-plan.ts";
import { acceptBody, bodyIdOf, pickedBody, type PickTest } from "#store/picking/pick-tests.ts";

const SOME = { min: 1, max: Infinity };

const acceptProjected: PickTest = ({ kind }, [sources]) => {
  if (kind !== "sketchProfile" && kind !== "sketchCurve" && kind !== "edge") {
    return "Click a sketch profile, a sketch curve or an edge.";
  }
  // The first source settles the sort: after an edge only edges pass, after a profile or a curve
  // either of those two.
  const first = sources?.[0];
  return first && (first.kind === "edge") !== (kind === "edge") ? "Project a sketch or body edges, not both." : null;
};

const acceptProjectedOnto: PickTest = (pick, [, faces]) => {
  if (pick.kind !== "face") return "Click a face.";
  // The first face settles the body, and later faces are compared with it.
  const first = faces?.[0];
  return first && bodyIdOf(first) !== pick.bodyId ? "The faces must belong to one body." : null;
};

/** Those of the other commands come with the store. */
export const MODELING_PICK_PLANS: Readonly<Record<string, PickPlan>> = {
  "tools.projectEdges": {
    label: "Project onto Face",
    steps: [
      {
        role: "Source",
        prompt: "Click a sketch profile, sketch curves or edges to project, then Next.",
        ...SOME,
        accept: acceptProjected,
        sketchCurves: true,
      },
      {
        role: "Faces",
        prompt: "Click the faces to project onto (planar or curved), then Next.",
        ...SOME,
        accept: acceptProjectedOnto,
      },
    ],
  },
  "transform.scale": {
    label: "Scale",
    steps: [
      {
        role: "Bodies",
        prompt: "Click the bodies to scale, then Next.",
        ...SOME,
        accept: acceptBody,
        normalize: pickedBody,
      },
    ],
  },
};
