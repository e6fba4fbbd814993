/*
 * Turns the single size of a tool into what the viewport shows: a value label and, where a
 * direction is known, an arrow to drag. Without a place only the typing rule and the preview
 * accents remain; without a direction the label stands at the base. Values that come back from a
 * drag or from typing go through sizeOf, which rounds free ones and enforces the minimum.
 */
import { vecAdd, vecScale, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { MIN_FEATURE_SIZE } from "#foundation/model/document/project-document.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import type { RegisteredTool } from "#store/tools/active-tool.ts";
import { HANDLE_REACH } from "#store/tools/handle-sizes.ts";
import { PREVIEW_FACE_PREFIX } from "#view/handles/feature-tool.ts";
import { roundFreeLength } from "#view/handles/round-to-step.ts";
import { EMPTY_HANDLES, type AxisHandle, type ToolView } from "#view/handles/tool-view.ts";
import type { DragAxis } from "#view/snapping/snap-index.ts";

export type SizeValue = NonNullable<DragAxis["values"]>[number];

/** Where a tool shows its size. */
export interface SizePlace {
  readonly base: Vec3;
  /** Of the arrow; without one the value stands alone. */
  readonly dir?: Vec3;
  /** What the body suggests; asked when a drag starts. */
  readonly snapValues?: (() => readonly SizeValue[]) | undefined;
}

interface Size {
  /**
   * Serves as the key of the label too, so the arrow and its value share one name.
   */
  readonly handle: string;
  readonly label: string;
  readonly prefix: string;
  readonly value: number;
  readonly place: SizePlace | null;
  readonly commit: (typed: number) => void;
}

/** Typed and snapped sizes stay exact. */
export const sizeOf = (value: number, isFree: boolean): number =>
  Math.max(MIN_FEATURE_SIZE, isFree ? roundFreeLength(value) : value);

/** How a tool looks that changes one body by one size. */
export function sizeView(
  tool: RegisteredTool & { readonly bodyId: string },
  preview: EvaluationResult | null,
  { handle, place, ...size }: Size,
): ToolView {
  const shown = {
    typedValue: { negative: false },
    ...(preview && { previewAccentBodyIds: [tool.bodyId], previewFaceKeyPrefix: PREVIEW_FACE_PREFIX }),
  };
  if (!place) return shown;
  const { base, dir, snapValues } = place;
  const label = { ...size, key: handle, unit: "mm", invalid: Boolean(tool.previewError), takesTyping: true } as const;
  if (!dir) return { ...shown, labels: [{ ...label, at: base }] };
  const { value } = size;
  // The arrow grows with the size but never gets shorter than HANDLE_REACH, even for a negative
  // value.
  const arrow: AxisHandle = {
    handle,
    base,
    dir,
    length: HANDLE_REACH + Math.max(0, value),
    dragDir: dir,
    value,
    ...(snapValues && {
      // Sizes are measured from the base along the arrow, and the minimum is the one that sizeOf
      // enforces.
      snap: () => ({ zero: base, dir, bodies: false, start: false, min: MIN_FEATURE_SIZE, values: snapValues() }),
    }),
  };
  // For a unit direction the label lands exactly on the tip of the arrow.
  return {
    ...shown,
    handles: { ...EMPTY_HANDLES, axis: [arrow] },
    labels: [{ ...label, at: vecAdd(base, vecScale(dir, arrow.length)), pointing: dir }],
  };
}
