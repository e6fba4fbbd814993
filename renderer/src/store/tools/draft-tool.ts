import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";
import type { Ray } from "#foundation/viewing/camera/screen-rays.ts";
import type { DocumentFields } from "#store/document/document-state.ts";

import type { FeatureDraft } from "./active-tool.ts";
import type { DraftPick } from "./draft-pick.ts";

/** What a new draft is made from. */
export type DraftSource = Pick<DocumentFields, "selection" | "evaluation" | "features"> &
  Partial<Pick<DocumentFields, "hiddenBodyIds" | "isolatedBodyIds">>;

export type DraftCreation<Draft extends FeatureDraft = FeatureDraft> =
  | { readonly ok: true; readonly draft: Draft }
  /** One sentence for the user. */
  | { readonly ok: false; readonly reason: string };

export type StepIdentity = Pick<FeatureRecord, "id" | "name">;

export interface DraftMeta {
  /** The title of the tool card. */
  readonly label: string;
  readonly shortcut: string;
  /** What to do next. */
  readonly prompt: string;
  /** What to know of the step before it is made. */
  readonly notes?: readonly string[];
}

/** An option of the tool card. */
export interface DraftBadge<Draft extends FeatureDraft = FeatureDraft> {
  /** Also the badge's identity. */
  readonly ariaLabel: string;
  /** The card shows `ariaLabel` without one. */
  readonly label?: string;
  /** Empty when none of the options applies. */
  readonly value: string;
  readonly options: readonly { readonly value: string; readonly label: string }[];
  /** Shown among the card's further options. */
  readonly advanced?: boolean;
  readonly presentation?: "segmented" | "menu";
  /** Choosing what is chosen does something too. */
  readonly repeats?: boolean;
  /** What counts as untouched. */
  readonly defaultValue?: string;
  apply(draft: Draft, value: string, evaluation: EvaluationResult): Draft;
}

interface HandleFields<Draft extends FeatureDraft> {
  /** Unique among the draft's handles. */
  readonly id: string;
  readonly label: string;
  /** Stands before the number. */
  readonly prefix?: string;
  readonly unit: "mm" | "deg" | "count" | "ratio";
  readonly value: number;
  apply(draft: Draft, value: number): Draft;
}

/** What a dragged value snaps to, beside the grid; the direction is the handle's own. */
export interface HandleSnap {
  /** Where the value is 0. */
  readonly zero: Vec3;
  readonly perUnit?: number;
  /** The outward normal of the moving face. */
  readonly facing?: Vec3;
  readonly movingBodyIds?: readonly string[];
  readonly movingFaces?: { readonly bodyId: string; readonly faceKeys: readonly string[] };
  /** Bodies whose own extents are carried along. */
  readonly moverBodies?: readonly ResultBody[];
  readonly min?: number;
  readonly max?: number;
  /** False: 0 is no target. */
  readonly start?: boolean;
  /** False: no body is a target. */
  readonly bodies?: boolean;
  /** Values that the tool itself proposes. */
  readonly values?: readonly { readonly value: number; readonly label: string; readonly anchor?: Vec3 }[];
}

/** A value that is dragged in the view or typed into its label. */
export type DraftHandle<Draft extends FeatureDraft = FeatureDraft> = HandleFields<Draft> &
  (
    | {
        readonly kind: "linear";
        readonly base: Vec3;
        readonly dir: Vec3;
        /** Of the arrow; a negative one points the other way. */
        readonly length: number;
        readonly snap?: HandleSnap;
        /** The last word on a dragged value that snapped to nothing. */
        readonly snapTo?: (value: number) => number;
      }
    | {
        readonly kind: "angle";
        readonly center: Vec3;
        readonly axis: Vec3;
        /** Where 0° lies. */
        readonly ref: Vec3;
        readonly radius: number;
        /** "lever": the drag follows a lever instead of the arc. */
        readonly drag?: "lever";
        readonly lever?: number;
        /** The step of a drag in degrees. */
        readonly snapDeg?: number;
      }
    /** Only a label. */
    | { readonly kind: "chip"; readonly at: Vec3 }
  );

/** Thin lines and four-cornered planes that explain the draft. */
export interface DraftGuides {
  readonly lines: readonly (readonly [Vec3, Vec3])[];
  readonly planes: readonly (readonly [Vec3, Vec3, Vec3, Vec3])[];
}

export interface DraftSteps<Draft extends FeatureDraft = FeatureDraft> {
  readonly labels: readonly string[];
  readonly current: number;
  go(draft: Draft, step: number): Draft;
}

/**
 * How the user makes steps of some kinds: by picks, options and handles. Drafts are never changed in place; a function
 * that changes nothing answers the very draft it was given.
 */
export interface DraftTool<Draft extends FeatureDraft = FeatureDraft> {
  readonly module: string;
  readonly kinds: readonly Draft["kind"][];
  /** Also decides whether the tool's command is available, so it must be cheap. */
  createDraft(kind: Draft["kind"], source: DraftSource): DraftCreation<Draft>;
  acceptPick(draft: Draft, pick: DraftPick, evaluation: EvaluationResult, features: readonly FeatureRecord[]): Draft;
  /** The last word on a draft that something has changed. */
  settle?(draft: Draft, source: DraftSource): Draft;
  /** Null while the draft is incomplete. */
  toFeature(draft: Draft, identity: StepIdentity): FeatureRecord | null;
  meta(draft: Draft): DraftMeta;
  badges?(draft: Draft, evaluation: EvaluationResult): readonly DraftBadge<Draft>[];
  handles?(
    draft: Draft,
    evaluation: EvaluationResult,
    features: readonly FeatureRecord[],
  ): readonly DraftHandle<Draft>[];
  guides?(draft: Draft, evaluation: EvaluationResult, features: readonly FeatureRecord[]): DraftGuides;
  steps?(draft: Draft): DraftSteps<Draft> | null;
  /** A click on empty space. */
  acceptEmptyClick?(draft: Draft, ray: Ray, evaluation: EvaluationResult, features: readonly FeatureRecord[]): Draft;
  /** It has a use for few of them. */
  readonly mostEmptyClicksFinish?: boolean;
  /** A click on a handle, which may cover what the tool takes clicks on. */
  acceptHandleClick?(draft: Draft, ray: Ray, evaluation: EvaluationResult, features: readonly FeatureRecord[]): Draft;
  modifiedBodyIds?(draft: Draft): readonly string[];
  /** The modified bodies are also shown as they were. */
  ghostsModifiedBodies?(draft: Draft): boolean;
  picksSketchLines?(draft: Draft): boolean;
  picksSketchCurves?(draft: Draft): boolean;
  picksMeshes?(draft: Draft): boolean;
  /** It puts a sketch onto faces: another click on that sketch means the face that it was drawn on. */
  picksFacesUnderSketch?(draft: Draft): boolean;
  /** Its preview stands where the tool began: a click on that means the model behind it. */
  awaitsPlace?(draft: Draft): boolean;
  /** Begins the new step's name; without one its kind's label does. */
  namePrefix?(draft: Draft): string | null;
}
