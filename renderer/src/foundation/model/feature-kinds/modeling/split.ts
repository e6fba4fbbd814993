import type { FeatureKindDefinition } from "../../document/feature-kinds.ts";
import { copyBodyId, type FeatureRecord } from "../../document/project-document.ts";
import type { ValidationContext } from "../../document/validation-context.ts";
import type { EdgeRef, FaceRef } from "../../references/face-and-edge-refs.ts";
import { validatePlaneRef, type PlaneRef } from "../../references/plane-refs.ts";
import { fieldChecks, objectChecks } from "../field-checks.ts";
import { profileSketchIds, profileUses, validateExtrudeProfileRef, type ExtrudeProfile } from "../profile-ref.ts";

import { bodyIdsOf, listCapability } from "./listed-items.ts";

const SPLIT_ELEMENT_KINDS = ["plane", "profile", "face", "curves", "edges", "image"] as const;

export type SplitElement =
  | { readonly kind: "plane"; readonly plane: PlaneRef }
  | { readonly kind: "profile"; readonly profile: ExtrudeProfile }
  /** Stands for its whole surface. */
  | { readonly kind: "face"; readonly face: FaceRef }
  | { readonly kind: "curves"; readonly featureId: string; readonly curves: readonly string[] }
  | { readonly kind: "edges"; readonly edges: readonly EdgeRef[] }
  /** A reference image, with the plane that it was put on. */
  | { readonly kind: "image"; readonly imageId: string; readonly plane: PlaneRef };

/** Cuts bodies into pieces, by the first there is of `elements`, `profile`, `surface` and `plane`. */
export interface SplitFeature extends FeatureRecord {
  readonly kind: "split";
  readonly bodyId: string;
  readonly bodyIds?: readonly string[];
  readonly plane: PlaneRef;
  readonly profile?: ExtrudeProfile;
  /** A cylindrical face. */
  readonly surface?: FaceRef;
  /** The body stays whole, and every piece is a new one. */
  readonly keepOriginal?: boolean;
  readonly elements?: readonly SplitElement[];
}

/** The body that the piece was cut from: pieces of all but the first have numbers from 100 or 10000 upwards in their ids. */
export function splitSourceOf(split: SplitFeature, pieceId: string): string | undefined {
  const number = Number(pieceId.slice(copyBodyId(split.id, 0).length - 1));
  const place = number >= 10_000 ? (number - 10_000) / 1000 : Math.max(0, (number - 100) / 2);
  return bodyIdsOf(split)[Math.floor(place)];
}

const elementsOf = ({ elements, profile }: SplitFeature): readonly SplitElement[] =>
  elements ?? (profile ? [{ kind: "profile", profile }] : []);

export const splitKind: FeatureKindDefinition<SplitFeature> = {
  kind: "split",
  module: "modeling",
  label: "Split",
  sketchIdsUsedBy: (split) =>
    elementsOf(split).flatMap((element) => {
      if (element.kind === "profile") return profileSketchIds(element.profile);
      return element.kind === "curves" ? element.featureId : [];
    }),
  sketchProfilesUsedBy: (split) =>
    elementsOf(split).flatMap((element) => (element.kind === "profile" ? profileUses(element.profile) : [])),
  formatCapabilities: [
    { id: "split.profile", label: "Split by profile", usedBy: ({ profile }) => profile !== undefined },
    { id: "split.surface", label: "Split by a curved face", usedBy: ({ surface }) => surface !== undefined },
    {
      id: "split.keepOriginal",
      label: "Split keeping the original",
      usedBy: ({ keepOriginal = false }) => keepOriginal,
    },
    { id: "split.bodyIds", label: "Split of several bodies", usedBy: (split) => bodyIdsOf(split).length > 1 },
    listCapability("split", "elements", "Split by several elements, edges, curves, images or any face"),
  ],
  validate(feature, path, context) {
    const check = fieldChecks(feature, path, context);
    check.str("bodyId");
    check.optionalNonEmptyStrList("bodyIds");
    check.value("plane", validatePlaneRef);
    check.optionalValue("profile", validateExtrudeProfileRef);
    check.optionalValue("surface", context.faceRef);
    check.optionalBool("keepOriginal");
    if (check.has("elements")) check.list("elements", validateElement);
  },
};

function validateElement(value: unknown, path: string, context: ValidationContext): void {
  const check = objectChecks(value, path, context);
  switch (check.oneOf("kind", SPLIT_ELEMENT_KINDS, `expected one of ${SPLIT_ELEMENT_KINDS.join(", ")}`)) {
    case "plane":
      return check.value("plane", validatePlaneRef);
    case "profile":
      return check.value("profile", validateExtrudeProfileRef);
    case "face":
      return check.face("face");
    case "curves":
      check.str("featureId");
      return check.nonEmptyStrList("curves", "curve ids");
    case "edges":
      return check.edgeList("edges");
    case "image":
      check.str("imageId");
      return check.value("plane", validatePlaneRef);
  }
}
