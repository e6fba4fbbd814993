import type { FeatureRecord } from "../../document/project-document.ts";
import { THREAD_FITS, type ThreadFitId } from "../../maker/print-fits.ts";
import { THREAD_FAMILIES, type ThreadDesignation } from "../../maker/thread-sizes.ts";
import type { FaceRef } from "../../references/face-and-edge-refs.ts";
import { fieldChecks } from "../field-checks.ts";

import { makerKind } from "./maker-kind.ts";

/** A screw thread on a boss or in a hole. */
export interface ThreadFeature extends FeatureRecord, ThreadDesignation {
  readonly kind: "thread";
  readonly face: FaceRef;
  readonly length: { readonly kind: "full" } | { readonly kind: "length"; readonly length: number };
  /** Starts at the other end of the face. */
  readonly flip?: boolean;
  readonly leftHanded?: boolean;
  readonly starts?: number;
  readonly fit: ThreadFitId;
  /** Radial, for the fit "custom". */
  readonly allowance?: number;
  /** At the free ends; absent means true. */
  readonly chamfer?: boolean;
  /** False for a thread that is only drawn. */
  readonly modelled: boolean;
  /** A flat face beside the thread, such as the plate under a stud, stays one face. Older steps divide it into rings. */
  readonly keepsFlatFaces?: boolean;
}

export const threadKind = makerKind<ThreadFeature>({
  kind: "thread",
  label: "Thread",
  booleanResult: ({ modelled }) => modelled,
  validate(feature, path, context) {
    const check = fieldChecks(feature, path, context);
    check.face("face");
    check.oneOf(
      "family",
      THREAD_FAMILIES.map(({ id }) => id),
    );
    check.str("size");
    check.optionalNum("diameter");
    check.optionalNum("pitch");
    const length = check.object("length");
    if (length.oneOf("kind", ["full", "length"], 'expected "full" or "length"') === "length") length.num("length");
    check.optionalBool("flip");
    check.optionalBool("leftHanded");
    check.optionalNum("starts");
    check.oneOf(
      "fit",
      THREAD_FITS.map(({ id }) => id),
    );
    check.optionalNum("allowance");
    check.optionalBool("chamfer");
    check.bool("modelled");
    check.optionalBool("keepsFlatFaces");
  },
});

/** Moves a part so that its modelled thread engages that of another body. */
export interface ScrewOnFeature extends FeatureRecord {
  readonly kind: "screwOn";
  /** A crest of the moved part's thread. */
  readonly face: FaceRef;
  /** A crest of the thread that it goes onto. */
  readonly target: FaceRef;
  /** The engaged length, from the entry. */
  readonly advance: number;
  /** The part turned end for end. */
  readonly flip?: boolean;
  /** Enters a thread that is open at both ends from the other one. */
  readonly otherEnd?: boolean;
}

export const isScrewOn = (step: FeatureRecord | undefined): step is ScrewOnFeature => step?.kind === "screwOn";

export const screwOnKind = makerKind<ScrewOnFeature>({
  kind: "screwOn",
  label: "Screw On",
  expressionFields: ["advance"],
  validate(feature, path, context) {
    const check = fieldChecks(feature, path, context);
    check.face("face");
    check.face("target");
    check.num("advance");
    check.optionalBool("flip");
    check.optionalBool("otherEnd");
  },
});
