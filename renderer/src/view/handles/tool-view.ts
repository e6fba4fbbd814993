import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import type { EvaluatedSketch } from "#foundation/model/evaluation/evaluated-sketch.ts";
import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";
import type { SelectionItem } from "#foundation/model/selection/selection-item.ts";
import type { Rgb } from "#view/render/frame.ts";
import type { BodyTransforms, ExtrudeArrow, MoveGizmo, SceneGuides } from "#view/scene/scene-inputs.ts";
import type { RotationSnap } from "#view/snapping/rotation-targets.ts";
import type { DragAxis } from "#view/snapping/snap-index.ts";

/** An arrow that changes a length. */
export interface AxisHandle {
  readonly handle: string;
  readonly base: Vec3;
  readonly dir: Vec3;
  readonly length: number;
  /** The direction in which the value grows. */
  readonly dragDir: Vec3;
  readonly value: number;
  /** What a drag snaps to; asked when it starts. */
  readonly snap?: () => DragAxis;
}

/** An arc or a ring that changes an angle. */
export interface AngleHandle {
  readonly handle: string;
  readonly center: Vec3;
  readonly axis: Vec3;
  /** Where 0° lies. */
  readonly ref: Vec3;
  readonly radius: number;
  /** In degrees. */
  readonly value: number;
  readonly ring: boolean;
  readonly color: Rgb | null;
  readonly drag?: "lever";
  readonly lever?: number;
  /** The step of a drag in degrees. */
  readonly snapDeg?: number;
  /** What a drag snaps to; asked when it starts. */
  readonly snap?: () => RotationSnap | null;
}

export type ValueUnit = "mm" | "deg" | "count" | "ratio";

interface ShownValue {
  /** What the value is; its accessible name. */
  readonly label: string;
  /** Stands before the number. */
  readonly prefix?: string;
  readonly unit: ValueUnit;
  readonly value: number;
  readonly at: Vec3;
  /** The direction of the arrow whose tip is `at`; the value then stands beyond the tip. */
  readonly pointing?: Vec3;
  /** Where its arc is taken hold of; no value stands there. */
  readonly knob?: Vec3;
}

/** The value of a handle. */
export interface ValueChip extends ShownValue {
  readonly handle: string;
}

/** A value at a place of the model, to be read and typed. */
export interface ViewLabel extends ShownValue {
  /** Unique among the labels that are shown. */
  readonly key: string;
  /** Where the value is measured from; the label may slide towards it when its place is taken. */
  readonly from?: Vec3;
  /** The tool's preview has failed. */
  readonly invalid?: boolean;
  /** Digits typed over the view go here. */
  readonly takesTyping?: boolean;
  /** Takes the value as it was typed. */
  commit(value: number): void;
}

export interface ToolHandles {
  readonly axis: readonly AxisHandle[];
  readonly angles: readonly AngleHandle[];
  readonly chips: readonly ValueChip[];
  readonly guides: SceneGuides | null;
  readonly pivot: Vec3 | null;
}

export const EMPTY_HANDLES: ToolHandles = { axis: [], angles: [], chips: [], guides: null, pivot: null };

/** Takes the place of the bodies that would be shown. */
export interface BodyReplacement {
  readonly bodies: readonly ResultBody[];
  readonly newIds: readonly string[];
  readonly ghosts: readonly ResultBody[];
}

/** What the running tool shows of itself in the view. */
export interface ToolView {
  readonly handles?: ToolHandles;
  /** Takes the place of the selection, from which a tool starts and then goes its own way. */
  readonly highlighted?: readonly SelectionItem[];
  /** Construction planes and axes that are shown as long as the tool runs. */
  readonly datumIds?: readonly string[];
  readonly pickSketchLines?: boolean;
  readonly pickSketchCurves?: boolean;
  /** Typing a digit over the view begins to enter a value, and a minus sign does where it may be negative. */
  readonly typedValue?: { readonly negative: boolean } | null;
  readonly labels?: readonly ViewLabel[];
  readonly previewNewBodyIds?: readonly string[];
  readonly previewAccentBodyIds?: readonly string[];
  readonly previewFaceKeyPrefix?: string;
  readonly ghostBodies?: readonly ResultBody[];
  readonly bodies?: (shown: readonly ResultBody[]) => BodyReplacement;
  /** Where bodies stand while the tool runs. */
  readonly bodyTransforms?: BodyTransforms;
  readonly sketches?: (shown: readonly EvaluatedSketch[]) => readonly EvaluatedSketch[];
  /** Shown although they would be hidden. */
  readonly shownSketchIds?: readonly string[];
  readonly extrudePreviewBodyId?: string | null;
  readonly arrow?: Omit<ExtrudeArrow, "hovered"> | null;
  readonly gizmo?: Omit<MoveGizmo, "hoveredAxis" | "hoveredTile"> | null;
}
