/*
 * Fillet and chamfer steps share one way of naming the edges they work on: explicit references,
 * rules, or both together. The two definitions check their own optional fields first, then hand
 * the step to the shared edge check, and test the main size last. The first problem ends
 * validation, because failing through the context throws, so this order decides which message a
 * file with several faults gets. Expression fields are only tested for being strings here; the
 * numbers beside them are checked separately.
 */
import { isRecord } from "#foundation/basics/values/value-tests.ts";

import type { FeatureKindDefinition } from "../../document/feature-kinds.ts";
import type { FeatureRecord } from "../../document/project-document.ts";
import type { ValidationContext } from "../../document/validation-context.ts";
import type { EdgeRef, FaceRef } from "../../references/face-and-edge-refs.ts";
import { fieldChecks } from "../field-checks.ts";

/** Edges by what they are, found anew at every rebuild: all of a face, or all concave or convex ones of a body. */
export type EdgeRule =
  | { readonly kind: "faceEdges"; readonly face: FaceRef }
  | { readonly kind: "concave" | "convex"; readonly bodyId: string };

interface EdgeBlendFeature extends FeatureRecord {
  /** May be empty when there are rules. */
  readonly edges: readonly EdgeRef[];
  readonly rules?: readonly EdgeRule[];
}

/**
 * One tuple gives both the type and the list that validation compares against at run time, so a
 * value added here is accepted by both. The refusal message is built from it too, in this order.
 */
const FILLET_OVERFLOWS = ["smooth", "cliff", "notch"] as const;
export type FilletOverflow = (typeof FILLET_OVERFLOWS)[number];

export interface FilletFeature extends EdgeBlendFeature {
  readonly kind: "fillet";
  readonly radius: number;
  readonly radiusExpression?: string;
  /** The radius at the far end of the edges. */
  readonly radius2?: number;
  readonly radius2Expression?: string;
  /** "chord": the radius is the width of the fillet. */
  readonly sizeMode?: "chord";
  readonly continuity?: "g2";
  readonly corner?: "setback";
  readonly setback?: number;
  readonly overflow?: FilletOverflow;
}

const CHAMFER_MODES = ["equal", "twoDistances", "distanceAngle"] as const;
export type ChamferMode = (typeof CHAMFER_MODES)[number];

export interface ChamferFeature extends EdgeBlendFeature {
  readonly kind: "chamfer";
  readonly distance: number;
  readonly distanceExpression?: string;
  readonly mode?: ChamferMode;
  readonly distance2?: number;
  readonly distance2Expression?: string;
  /** In degrees. */
  readonly angle?: number;
  /** Swaps the two faces of each edge. */
  readonly flip?: boolean;
}

export const filletKind: FeatureKindDefinition<FilletFeature> = {
  kind: "fillet",
  module: "document",
  label: "Fillet",
  expressionFields: ["radius", "radius2"],
  formatCapabilities: [
    { id: "fillet.chordWidth", label: "Fillet by chord width", usedBy: ({ sizeMode }) => sizeMode === "chord" },
    {
      id: "fillet.g2",
      label: "Curvature-continuous (G2) fillet",
      usedBy: ({ continuity }) => continuity === "g2",
    },
    { id: "fillet.setbackCorner", label: "Fillet setback corners", usedBy: ({ corner }) => corner === "setback" },
    { id: "fillet.overflow", label: "Fillet overflow mode", usedBy: ({ overflow }) => overflow !== undefined },
  ],
  validate(feature, path, context) {
    const check = fieldChecks(feature, path, context);
    check.optionalNum("radius2");
    check.optionalStr("radius2Expression");
    check.optionalOneOf("sizeMode", ["chord"]);
    // A field with one allowed value is either absent or exactly that value; null counts as
    // present and is refused.
    check.optionalOneOf("continuity", ["g2"]);
    check.optionalOneOf("corner", ["setback"]);
    check.optionalNum("setback");
    check.optionalOneOf("overflow", FILLET_OVERFLOWS);
    // Edges come before the radius: a step with a broken edge reference and a missing radius is
    // refused at the edge.
    validateBlendedEdges(feature, path, context);
    check.num("radius");
    check.optionalStr("radiusExpression");
  },
};

export const chamferKind: FeatureKindDefinition<ChamferFeature> = {
  kind: "chamfer",
  module: "document",
  label: "Chamfer",
  expressionFields: ["distance", "distance2"],
  validate(feature, path, context) {
    const check = fieldChecks(feature, path, context);
    check.optionalOneOf("mode", CHAMFER_MODES);
    check.optionalNum("distance2");
    check.optionalStr("distance2Expression");
    check.optionalNum("angle");
    check.optionalBool("flip");
    validateBlendedEdges(feature, path, context);
    check.num("distance");
    check.optionalStr("distanceExpression");
  },
};

/**
 * Rules are read first because their count decides whether an empty edge list is acceptable. With
 * `edges: []` and one convex rule the step passes; with `edges: []` and `rules: []`, or no rules
 * at all, it is refused at `edges`. The edge list itself must be an array even where rules do all
 * the selecting.
 */
function validateBlendedEdges(feature: FeatureRecord, path: string, context: ValidationContext): void {
  const rules = fieldChecks(feature, path, context).optionalList("rules");
  for (const [index, rule] of rules.entries()) validateEdgeRule(rule, `${path}.rules[${index}]`, context);

  const { edges } = feature;
  if (!Array.isArray(edges) || (edges.length === 0 && rules.length === 0)) {
    context.fail(`${path}.edges`, "expected a non-empty array");
  }
  for (const [index, edge] of edges.entries()) context.edgeRef(edge, `${path}.edges[${index}]`);
}

function validateEdgeRule(rule: unknown, path: string, context: ValidationContext): void {
  if (!isRecord(rule)) context.fail(path, "expected an object");
  // Each kind of rule has its own payload, so the kind picks the check: a face reference for
  // `faceEdges`, a body id for the other two. Only the form of the body id is tested here, as a
  // string.
  if (rule.kind === "faceEdges") context.faceRef(rule.face, `${path}.face`);
  else if (rule.kind === "concave" || rule.kind === "convex") fieldChecks(rule, path, context).str("bodyId");
  else context.fail(`${path}.kind`, 'expected "faceEdges", "concave" or "convex"');
}
