import type { Bounds } from "#foundation/model/evaluation/visible-bounds.ts";
import { sectionArrow, sectionTiltRings } from "#foundation/viewing/section/section-plane.ts";
import { EMPTY_HANDLES, type AngleHandle, type ToolHandles, type ToolView } from "#view/handles/tool-view.ts";
import type { PickTarget } from "#view/picking/pick-target.ts";
import type { Rgb } from "#view/render/frame.ts";

import type { SceneHandles, SceneSection } from "../scene-inputs.ts";

/** What the pointer does to the handles now. */
export interface HandleMarks {
  readonly hoveredHandle: PickTarget | null;
  /** A drag is under way in which the gizmo would be in the way. */
  readonly hidesGizmo: boolean;
}

const RING_COLOURS: readonly [Rgb, Rgb] = [
  [0.86, 0.3, 0.27],
  [0.3, 0.68, 0.33],
];
const TILT_STEP_DEG = 5;

const tiltRings = (section: SceneSection, bounds: Bounds | null): readonly AngleHandle[] =>
  sectionTiltRings(section, bounds).map(({ which, center, axis, ref, radius, value }) => ({
    handle: `sectionTilt:${which}`,
    center,
    axis,
    ref,
    radius,
    value,
    ring: true,
    color: RING_COLOURS[which],
    snapDeg: TILT_STEP_DEG,
  }));

/** The handles of the tool, then those of the section plane; the plane is tilted only while no tool runs. */
export function shownHandles(
  { handles = EMPTY_HANDLES }: ToolView,
  section: SceneSection,
  hasTool: boolean,
): ToolHandles {
  if (!section.enabled || section.sectionOnly) return handles;
  return {
    ...handles,
    axis: [...handles.axis, sectionArrow(section, section.bounds)],
    angles: hasTool ? handles.angles : [...handles.angles, ...tiltRings(section, section.bounds)],
  };
}

/** The handles as they are drawn under the pointer. */
export function markedHandles(
  { axis, angles, guides, pivot }: ToolHandles,
  { arrow, gizmo }: ToolView,
  { hoveredHandle, hidesGizmo }: HandleMarks,
): SceneHandles {
  const hoveredName = hoveredHandle?.kind === "toolHandle" ? hoveredHandle.handle : null;
  const withHover = <Handle extends { readonly handle: string }>(handle: Handle) =>
    Object.assign({ hovered: handle.handle === hoveredName }, handle);
  return {
    extrudeHandle: arrow ? { ...arrow, hovered: hoveredHandle?.kind === "extrudeHandle" } : null,
    moveHandle:
      gizmo && !hidesGizmo
        ? {
            ...gizmo,
            hoveredAxis: hoveredHandle?.kind === "moveHandle" ? hoveredHandle.axis : null,
            hoveredTile: hoveredHandle?.kind === "moveTile" ? hoveredHandle.plane : null,
          }
        : null,
    axisHandles: axis.map(withHover),
    angleHandles: hidesGizmo ? [] : angles.map(withHover),
    guides,
    pivot: pivot && { point: pivot, hovered: hidesGizmo || hoveredName === "pivot", pickable: !hidesGizmo },
  };
}
