import type { FeatureKindDefinition } from "../../document/feature-kinds.ts";
import type { FeatureRecord } from "../../document/project-document.ts";
import type { EdgeRef, FaceRef } from "../../references/face-and-edge-refs.ts";
import { fieldChecks } from "../field-checks.ts";

/** Throws curves or edges in a straight line onto faces of one body, and splits the faces along them. */
export interface ProjectEdgesFeature extends FeatureRecord {
  readonly kind: "projectEdges";
  readonly source:
    | {
        readonly kind: "sketch";
        readonly featureId: string;
        /** Without them every curve counts but construction geometry. */
        readonly curves?: readonly string[];
      }
    | { readonly kind: "edges"; readonly edges: readonly EdgeRef[] };
  readonly faces: readonly FaceRef[];
}

export const projectEdgesKind: FeatureKindDefinition<ProjectEdgesFeature> = {
  kind: "projectEdges",
  module: "modeling",
  label: "Project",
  validate(feature, path, context) {
    const check = fieldChecks(feature, path, context);
    const source = check.object("source");
    if (source.oneOf("kind", ["sketch", "edges"], 'expected "sketch" or "edges"') === "sketch") {
      source.str("featureId");
      source.optionalNonEmptyStrList("curves", "curve ids");
    } else source.edgeList("edges");
    check.faceList("faces");
  },
};
