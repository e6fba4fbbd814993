/*
 * Describes a step that cuts bodies into pieces, and gives each piece an id that can be worked out
 * from the step alone, without doing the cut. A body's copy number and the piece's side or rank
 * make a number, the number makes an id, and splitSourceOf goes the other way by trying the ids of
 * each body. The definition builds on the same functions to list bodies and pieces, to report the
 * sketches in use and to check the fields. Steps with elements rank their pieces; the others tell
 * inside from outside.
 */
import type { FeatureKindDefinition } from "../../document/feature-kinds.ts";
import { copyBodyId, featureBodyId, type FeatureRecord } from "../../document/project-document.ts";
import type { ValidationContext } from "../../document/validation-context.ts";
import type { EdgeRef, FaceRef } from "../../references/face-and-edge-refs.ts";
import { validatePlaneRef, type PlaneRef } from "../../references/plane-refs.ts";
import { fieldChecks, objectChecks } from "../field-checks.ts";
import { profileSketchIds, profileUses, validateExtrudeProfileRef, type ExtrudeProfile } from "../profile-ref.ts";

import { checkCopyNumbers, copyNumber, withCopyNumbers, type NumbersCopies } from "./copies/copy-numbers.ts";
import { bodyIdsOf, listCapability, withBodyIds } from "./listed-items.ts";
import { isKnownPieces, type KnownPieces } from "./pieces/known-pieces.ts";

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
export interface SplitFeature extends FeatureRecord, Pick<NumbersCopies, "copyNumbers"> {
  readonly kind: "split";
  readonly bodyId: string;
  readonly bodyIds?: readonly string[];
  /**
   * Required even when elements, a profile or a surface does the cutting and the plane isn't used
   * for it.
   */
  readonly plane: PlaneRef;
  readonly profile?: ExtrudeProfile;
  /** A cylindrical face. */
  readonly surface?: FaceRef;
  /** The body stays whole, and every piece is a new one. */
  readonly keepOriginal?: boolean;
  readonly elements?: readonly SplitElement[];
  /** Absent until an edit; the pieces that `elements` leave are ranked by their sizes until then. */
  readonly knownPieces?: KnownPieces;
}

export const isSplit = (step: FeatureRecord | undefined): step is SplitFeature => step?.kind === "split";

/** In the ids of the pieces of a body with this number; null stands for the step's own body. */
export const pieceNumber = (body: number, piece: "inside" | "outside" | { readonly rank: number }): number | null => {
  // Each body has a block of 1000 numbers from 10,000 up, so ranks have to stay below 1000: body 2
  // with rank 3 gives 10,000 + 2000 + 3 = 12,003. Rank 3 of body 1 is 11,003.
  if (typeof piece === "object") return body === 0 && piece.rank === 1 ? null : 10_000 + 1000 * body + piece.rank;
  // Body 0 stands apart from the formula below: its inside goes by the step's own id, and its
  // outside has number 0.
  if (body === 0) return piece === "inside" ? null : 0;
  // Two numbers in a row for each further body: 102 and 103 for body 1, 104 and 105 for body 2.
  // They end up in body ids, so another formula would rename pieces that later steps refer to.
  return 100 + 2 * body + (piece === "inside" ? 0 : 1);
};

/**
 * Null has to be told from 0 here, since 0 is a number like others and leads to a copy's id.
 */
export const pieceBodyId = (splitId: string, number: number | null): string =>
  number === null ? featureBodyId(splitId) : copyBodyId(splitId, number);

/** A body hardly ever comes apart into more, and ids that there are not do no harm. */
const MOST_PIECES = 12;

/**
 * Lists the ids that pieces of this body can have, not those that a cut has really left. With
 * elements, even an empty list of them, these are twelve ranked ids from rank 0 to 11; otherwise
 * there are two, inside first.
 */
function pieceIds(split: SplitFeature, bodyId: string, place: number): readonly string[] {
  const body = copyNumber(split, bodyId, place);
  const pieces = split.elements
    ? Array.from({ length: MOST_PIECES }, (_, rank) => ({ rank }))
    : (["inside", "outside"] as const);
  return pieces.map((piece) => pieceBodyId(split.id, pieceNumber(body, piece)));
}

/** The body that the piece was cut from. */
export const splitSourceOf = (split: SplitFeature, pieceId: string): string | undefined =>
  bodyIdsOf(split).find((bodyId, place) => pieceIds(split, bodyId, place).includes(pieceId));

/**
 * Brings the older-looking single profile into the form of elements, so that sketches are gathered
 * in one way. The profile counts only when elements is absent: an empty list already hides it.
 */
const elementsOf = ({ elements, profile }: SplitFeature): readonly SplitElement[] =>
  elements ?? (profile ? [{ kind: "profile", profile }] : []);

export const splitKind: FeatureKindDefinition<SplitFeature> = {
  kind: "split",
  module: "modeling",
  label: "Split",
  bodyList: (split) => ({
    ids: bodyIdsOf(split),
    // The copy numbers are worked out first, from the old list and the new one, because the old
    // list is gone once withBodyIds has put in the new ids.
    withIds: (ids) => withBodyIds(withCopyNumbers(split, bodyIdsOf(split), ids), ids),
    pieceIds: (bodyId, place) => pieceIds(split, bodyId, place),
  }),
  sketchIdsUsedBy: (split) =>
    elementsOf(split).flatMap((element) => {
      // Profiles that are faces give no sketch ids, so they drop out of the flattened list.
      if (element.kind === "profile") return profileSketchIds(element.profile);
      return element.kind === "curves" ? element.featureId : [];
    }),
  // Curves are left out here although their sketch is reported above: they are single curves and
  // not regions of a profile.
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
    checkCopyNumbers(check);
    check.that("knownPieces", isKnownPieces, "expected what tells the pieces of each body from each other");
    check.str("bodyId");
    check.optionalNonEmptyStrList("bodyIds");
    check.value("plane", validatePlaneRef);
    check.optionalValue("profile", validateExtrudeProfileRef);
    check.optionalValue("surface", context.faceRef);
    check.optionalBool("keepOriginal");
    // Elements are checked one by one, beside the plane, profile and surface, which are checked
    // even where elements win over them.
    if (check.has("elements")) check.list("elements", validateElement);
  },
};

/**
 * The kind is checked first and decides which other fields are looked at. A new kind needs an
 * entry in SPLIT_ELEMENT_KINDS, a member of SplitElement and a case here.
 */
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
