import { DEGREE } from "#foundation/basics/math/angles.ts";
import { vecDot, vecScale, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { axisVector, WORLD_AXES, type WorldAxis } from "#foundation/model/references/axis-refs.ts";
import type { PrincipalPlane } from "#foundation/model/references/plane-frame.ts";
import type { SelectionItem } from "#foundation/model/selection/selection-item.ts";
import { viewHeightAt, worldPerPixel } from "#foundation/viewing/camera/camera-matrices.ts";
import { fovRadians, shadingEyePoint, type CameraPose } from "#foundation/viewing/camera/camera-pose.ts";
import { PickTable } from "#view/picking/pick-table.ts";
import { selectionKey } from "#view/picking/selection-key.ts";
import {
  markStatic,
  type DrawBatch,
  type FlatBatch,
  type LineBatch,
  type PickBatch,
  type Rgb,
} from "#view/render/frame.ts";

import { facingStrip } from "../handles/facing-shapes.ts";
import { highlightLines } from "../highlights.ts";
import type { PickPart } from "../pick-part.ts";
import type { SceneColours } from "../scene-inputs.ts";

/** From how far away a 45° lens shows as much as the camera does now. */
export const framedSize = (pose: CameraPose): number =>
  viewHeightAt(pose, pose.distance) / (2 * Math.tan(fovRadians({ fov: 45 }) / 2));

/** How far the grid goes from the origin: in steps, so that it isn't made anew for every frame of a zoom. */
export const gridReach = (size: number): number => {
  const wanted = Math.min(20_000, Math.max(200, 6 * size));
  return 200 * 2 ** (Math.ceil(2 * Math.log2(wanted / 200)) / 2);
};

const MAX_GRID_STEPS = 400;
const MAJOR_EVERY = 10;
/** At the origin; the lines fade away towards the rim of the grid. */
const MINOR_ALPHA = 0.18;
const MAJOR_ALPHA = 0.36;

/**
 * Where a line is divided between the middle and the end of the grid. It fades from piece to piece, and some graphics
 * drivers leave out a piece that reaches behind the eye.
 */
const LINE_STOPS: readonly number[] = [0.05, 0.1, 0.15, 0.2, 0.3, 0.45, 0.7, 1];

/** How much is left of a line at a place that is given in parts of the grid's reach. */
const fadeAt = (x: number, y: number): number => Math.max(0, 1 - Math.sqrt(x * x + y * y)) ** 3;

const PLANE_AXES: Readonly<Record<PrincipalPlane, readonly [across: number, up: number]>> = {
  XY: [0, 1],
  XZ: [0, 2],
  YZ: [1, 2],
};

/** The thin lines, then every tenth. */
export function gridLines(
  reach: number,
  gridStep: number,
  plane: PrincipalPlane,
  colors: SceneColours,
): readonly FlatBatch[] {
  const step = Math.max(0.001, gridStep);
  const steps = Math.min(MAX_GRID_STEPS, Math.floor(reach / step));
  const offsets = Array.from({ length: 2 * steps + 1 }, (_, index) => index - steps);
  const [across, up] = PLANE_AXES[plane];
  const lines = (isMajor: boolean, color: Rgb, alpha: number): readonly FlatBatch[] => {
    const places = offsets.filter((offset) => (offset % MAJOR_EVERY === 0) === isMajor).map((offset) => offset * step);
    if (places.length === 0) return [];
    const pieces = places.length * 4 * LINE_STOPS.length;
    const positions = new Float32Array(6 * pieces);
    const colours = new Float32Array(8 * pieces);
    const [red, green, blue] = color;
    let vertex = 0;
    const add = (x: number, y: number, strength: number): void => {
      positions[3 * vertex + across] = x;
      positions[3 * vertex + up] = y;
      colours[4 * vertex] = red;
      colours[4 * vertex + 1] = green;
      colours[4 * vertex + 2] = blue;
      colours[4 * vertex + 3] = alpha * strength;
      vertex += 1;
    };
    for (const place of places) {
      let [from, before] = [0, fadeAt(place / reach, 0)];
      for (const stop of LINE_STOPS) {
        const [to, after] = [stop * reach, fadeAt(place / reach, stop)];
        for (const side of [-1, 1]) {
          add(place, side * from, before);
          add(place, side * to, after);
          add(side * from, place, before);
          add(side * to, place, after);
        }
        [from, before] = [to, after];
      }
    }
    return [
      {
        positions: markStatic(positions),
        colors: markStatic(colours),
        mode: "lines",
        plane: PLANE_AXES[plane],
        depthTest: true,
        noClip: true,
      },
    ];
  };
  return [...lines(false, colors.gridMinor, MINOR_ALPHA), ...lines(true, colors.gridMajor, MAJOR_ALPHA)];
}

const axisLength = (size: number): number => Math.max(50, 0.6 * size);

/** All but the one that points at the user who draws on a plane: it would be only a dot. */
export const shownAxes = (areVisible: boolean, sketchNormal: Vec3 | null): readonly WorldAxis[] =>
  WORLD_AXES.filter(
    (axis) => areVisible && (!sketchNormal || Math.abs(vecDot(sketchNormal, axisVector(axis))) <= Math.cos(DEGREE)),
  );

export interface AxisLines {
  readonly lines: readonly LineBatch[];
  readonly highlights: readonly DrawBatch[];
}

export function axisLines(
  axes: readonly WorldAxis[],
  size: number,
  selection: readonly SelectionItem[],
  hover: SelectionItem | null,
  colors: SceneColours,
): AxisLines {
  const colours: Readonly<Record<WorldAxis, Rgb>> = { X: colors.axisX, Y: colors.axisY, Z: colors.axisZ };
  const drawn = axes.map((axis) => ({
    key: selectionKey({ kind: "worldAxis", axis }),
    color: colours[axis],
    segments: markStatic(Float32Array.of(0, 0, 0, ...vecScale(axisVector(axis), axisLength(size)))),
  }));
  return {
    lines: drawn.map(({ color, segments }) => ({
      kind: "lines",
      segments,
      color: [...color, 0.9],
      widthPx: 1.5,
      depthTest: true,
      noClip: true,
    })),
    highlights: drawn.flatMap(({ key, segments }) => {
      const isSelected = selection.some((item) => selectionKey(item) === key);
      if (!isSelected && (!hover || selectionKey(hover) !== key)) return [];
      return highlightLines(segments, { color: isSelected ? colors.selection : colors.hover, widthPx: 3 });
    }),
  };
}

const AXIS_PICK_WIDTH_PX = 10;

/** Whatever else is under the pointer comes before an axis. */
export function axisPicks(
  axes: readonly WorldAxis[],
  pose: CameraPose,
  logicalHeight: number,
  hitScale: number,
  firstId: number,
): PickPart {
  const table = new PickTable(firstId);
  const eye = shadingEyePoint(pose);
  const width = AXIS_PICK_WIDTH_PX * hitScale * worldPerPixel(pose, pose.distance, logicalHeight);
  const batches = axes.map((axis): PickBatch => {
    const tip = vecScale(axisVector(axis), axisLength(framedSize(pose)));
    const id = table.add({ kind: "worldAxis", axis });
    return { positions: facingStrip([0, 0, 0], tip, eye, width), id, mode: "triangles", under: true };
  });
  return { batches, table };
}
