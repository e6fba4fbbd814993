import type { FeatureRecord } from "../../document/project-document.ts";
import type { EdgeRef, FaceRef } from "../../references/face-and-edge-refs.ts";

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
