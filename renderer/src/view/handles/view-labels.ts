import { vecAdd, vecScale } from "#foundation/basics/math/vec3.ts";
import { sectionArrow, sectionTiltRings } from "#foundation/viewing/section/section-plane.ts";
import type { DocumentState } from "#store/document/document-state.ts";
import { toolOrSketchActive } from "#view/extensions/tool-or-measure-active.ts";
import { activeToolView } from "#view/scene/document-scene.ts";
import type { SceneSection } from "#view/scene/scene-inputs.ts";

import { arcPoint } from "./arc-point.ts";
import { applyHandleValue } from "./handle-values.ts";
import type { ViewLabel } from "./tool-view.ts";

const TILT_LABELS = [
  { label: "Section tilt", prefix: "Tilt" },
  { label: "Section turn", prefix: "Turn" },
] as const;

/** At the angle itself they would lie over the arrow that moves the plane. */
const BESIDE_ARROW_DEG = 45;

function sectionLabels(section: SceneSection, hasTool: boolean): readonly ViewLabel[] {
  if (!section.enabled || section.sectionOnly) return [];
  const { base, dir, length, value } = sectionArrow(section, section.bounds);
  const offset: ViewLabel = {
    key: "section",
    label: "Section offset",
    prefix: section.plane ? "Offset" : `${section.axis} =`,
    unit: "mm",
    value,
    at: vecAdd(base, vecScale(dir, length)),
    pointing: dir,
    // In the steps of a free drag; the section's card takes any offset.
    commit: (typed) => applyHandleValue("section", typed, true),
  };
  if (hasTool) return [offset];
  const tilts = sectionTiltRings(section, section.bounds).map((ring): ViewLabel => {
    const key = `sectionTilt:${ring.which}`;
    const { label, prefix } = TILT_LABELS[ring.which];
    const commit = (typed: number): void => applyHandleValue(key, typed, false);
    return {
      key,
      label,
      prefix,
      unit: "deg",
      value: ring.value,
      at: arcPoint(ring, ring.value + BESIDE_ARROW_DEG),
      commit,
    };
  });
  return [offset, ...tilts];
}

/** The values that can be typed in the view: those of the section plane, then those of the running tool. */
export const viewLabels = (state: DocumentState, section: SceneSection): readonly ViewLabel[] => [
  ...sectionLabels(section, toolOrSketchActive(state)),
  ...(activeToolView(state).labels ?? []),
];
