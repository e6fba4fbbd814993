/*
 * Turns the scene's handles into two outputs: batches to draw, and batches to pick with, whose ids
 * the pick table ties to targets. One HandleDrawing serves a single call and holds both lists and
 * the table. Its add methods work out places and sizes in the world and hand them to private
 * helpers, which append to those lists. Nearly everything is drawn without a depth test, so the
 * order of the calls is the order in which things cover each other. Sizes in pixels are converted
 * at the thing's own distance from the eye, while arrow lengths are in millimetres.
 */
import {
  vecAdd,
  vecDistance,
  vecLength,
  vecNormalize,
  vecScale,
  vecSub,
  WORLD_DIRECTIONS,
  type Vec3,
} from "#foundation/basics/math/vec3.ts";
import { worldPerPixel } from "#foundation/viewing/camera/camera-matrices.ts";
import { shadingEyePoint, type CameraPose } from "#foundation/viewing/camera/camera-pose.ts";
import { arcPoint } from "#view/handles/arc-point.ts";
import { PickTable } from "#view/picking/pick-table.ts";
import type { AxisIndex, PickTarget } from "#view/picking/pick-target.ts";
import type { DrawBatch, PickBatch, Rgb } from "#view/render/frame.ts";

import type { PickPart } from "../pick-part.ts";
import type {
  ExtrudeArrow,
  MoveGizmo,
  SceneAngle,
  SceneArrow,
  SceneColours,
  SceneGuides,
  SceneHandles,
  ScenePivot,
} from "../scene-inputs.ts";
import { polylineSegments } from "../sketches.ts";

import { acrossDirection, facingSquare, quadTriangles } from "./facing-shapes.ts";
import { FlatShape, type Quad } from "./flat-shape.ts";
import { shadedPyramid } from "./shaded-pyramid.ts";

/** In millimetres. */
const MOVE_ARROW_LENGTH = 40;
/**
 * In millimetres. A distance of 3 puts the tip 12 from the origin, -3 puts it 12 the other way,
 * and 0 counts as forwards.
 */
const MIN_EXTRUDE_ARROW = 12;
/**
 * The tile's corners lie at 0.4 and 1 of this along both axes, so its sides are 0.6 × 36 = 21.6
 * pixels when seen face on with axes of unit length.
 */
const MOVE_TILE_PX = 36;

/**
 * Sets the drawn shaft too: at a hit scale of 1 it is 0.14 × 26 = 3.64 pixels wide, against 1.96
 * for the narrower arrows below.
 */
const TOOL_ARROW_PICK_PX = 26;
const ARROW_PICK_PX = 14;
/** The width of an arrow's shaft, as a fraction of the width in which it can be hit. */
const SHAFT_WIDTH = 0.14;

/**
 * Without a depth test, batches pushed later cover earlier ones, whatever their distance.
 */
const OVER_EVERYTHING = { depthTest: false, noClip: true } as const;

export interface HandleView {
  readonly pose: CameraPose;
  /** The height of the view in logical pixels. */
  readonly logicalHeight: number;
  /**
   * Widens what can be hit, and an arrow's drawn shaft with it, as the shaft is a fraction of that
   * width.
   */
  readonly hitScale: number;
  /**
   * Enlarges the drawn knobs and the pivot. Their hit squares are multiples of the drawn size, so
   * these grow as well.
   */
  readonly handleScale: number;
  readonly colors: SceneColours;
}

/** What the user can drag, drawn over the model. */
export function handleBatches(
  handles: SceneHandles,
  view: HandleView,
  firstId: number,
): { readonly batches: readonly DrawBatch[]; readonly picks: PickPart } {
  const drawing = new HandleDrawing(view, firstId);
  const { extrudeHandle, moveHandle, axisHandles, angleHandles, guides, pivot } = handles;
  // A ring can be taken hold of all around, so arrows that it crosses lie over it.
  for (const angle of angleHandles) if (angle.ring) drawing.addAngle(angle);
  if (extrudeHandle) drawing.addExtrudeArrow(extrudeHandle);
  if (moveHandle) drawing.addMoveGizmo(moveHandle);
  for (const arrow of axisHandles) drawing.addToolArrow(arrow);
  if (guides) drawing.addGuides(guides);
  // These come after the arrows and guides, so their knobs lie on top.
  for (const angle of angleHandles) if (!angle.ring) drawing.addAngle(angle);
  if (pivot) drawing.addPivot(pivot);
  return { batches: drawing.batches, picks: { batches: drawing.pickBatches, table: drawing.table } };
}

/** The tip of the arrow, which is never too short to be taken hold of. */
export const extrudeArrowTip = ({ origin, normal, distance }: Omit<ExtrudeArrow, "hovered">): Vec3 =>
  vecAdd(origin, vecScale(normal, (distance < 0 ? -1 : 1) * Math.max(Math.abs(distance), MIN_EXTRUDE_ARROW)));

/**
 * The shift is added along the world axes even when the gizmo has axes of its own. From an origin
 * of 0 with dx = 10, the first default arrow runs from x = 10 to x = 50 if that direction is +x. A
 * hidden axis is dropped, but the others keep their index, by which colour, hover and pick target
 * are chosen.
 */
export function moveArrows({ origin, delta, axes = WORLD_DIRECTIONS, hiddenAxes }: MoveGizmo): readonly MoveArrow[] {
  const base = vecAdd(origin, [delta.dx, delta.dy, delta.dz]);
  return AXIS_INDICES.filter((axis) => !hiddenAxes.includes(axis)).map((axis) => ({
    axis,
    base,
    tip: vecAdd(base, vecScale(axes[axis], MOVE_ARROW_LENGTH)),
  }));
}

interface MoveArrow extends Pick<Arrow, "base" | "tip"> {
  readonly axis: AxisIndex;
}

interface Arrow {
  readonly target: PickTarget;
  readonly base: Vec3;
  readonly tip: Vec3;
  readonly color: Rgb;
  readonly pickPx: number;
}

/**
 * Anything that can be dragged is first added to the table, and the id this returns goes into its
 * pick batches. An instance fits one pose only, since the eye is worked out once.
 */
class HandleDrawing {
  readonly batches: DrawBatch[] = [];
  readonly pickBatches: PickBatch[] = [];
  readonly table: PickTable;
  readonly #view: HandleView;
  readonly #eye: Vec3;

  constructor(view: HandleView, firstId: number) {
    this.table = new PickTable(firstId);
    this.#view = view;
    this.#eye = shadingEyePoint(view.pose);
  }

  addExtrudeArrow(arrow: ExtrudeArrow): void {
    const { selection, hover } = this.#view.colors;
    this.#addArrow({
      target: { kind: "extrudeHandle" },
      base: arrow.origin,
      tip: extrudeArrowTip(arrow),
      color: arrow.hovered ? hover : selection,
      pickPx: TOOL_ARROW_PICK_PX,
    });
  }

  addMoveGizmo(gizmo: MoveGizmo): void {
    const { origin, delta, axes = WORLD_DIRECTIONS, tiles, hoveredAxis, hoveredTile } = gizmo;
    const { hover, axisX, axisY, axisZ } = this.#view.colors;
    const colours = [axisX, axisY, axisZ] as const;
    const center = vecAdd(origin, [delta.dx, delta.dy, delta.dz]);
    for (const plane of tiles) {
      const [across, up] = TILE_AXES[plane];
      // Measured at the centre, so the tiles keep their size on screen when zooming, whereas the
      // arrows grow and shrink with the model.
      const size = this.#pixelsAt(center, MOVE_TILE_PX);
      // Maps the tile's own coordinates to the world. Starting at 0.4 rather than 0 leaves room
      // round the centre where the arrows begin.
      const at = (p: number, q: number): Vec3 =>
        vecAdd(center, vecAdd(vecScale(axes[across], p * size), vecScale(axes[up], q * size)));
      const corners: Quad = [at(0.4, 0.4), at(1, 0.4), at(1, 1), at(0.4, 1)];
      const isHovered = plane === hoveredTile;
      // A tile takes the colour of the axis missing from its plane: tile 0 spans axes 1 and 2 and
      // has the colour of axis 0.
      this.#fill([[corners, isHovered ? hover : colours[plane], isHovered ? 0.96 : 0.84]]);
      this.#pickQuad(this.table.add({ kind: "moveTile", plane }), corners);
    }
    for (const { axis, base, tip } of moveArrows(gizmo)) {
      this.#addArrow({
        target: { kind: "moveHandle", axis },
        base,
        tip,
        color: axis === hoveredAxis ? hover : colours[axis],
        pickPx: TOOL_ARROW_PICK_PX,
      });
    }
  }

  addToolArrow({ handle, base, dir, length, hovered }: SceneArrow): void {
    const { selection, hover, sketchOutline } = this.#view.colors;
    const color = handle === "section" ? sketchOutline : selection;
    this.#addArrow({
      target: { kind: "toolHandle", handle },
      base,
      tip: vecAdd(base, vecScale(dir, length)),
      color: hovered ? hover : color,
      pickPx: ARROW_PICK_PX,
    });
  }

  /**
   * Guides get no pick batches, so they can't be dragged. An empty list of lines needs no check,
   * as #line drops it.
   */
  addGuides({ lines, planes }: SceneGuides): void {
    const color = this.#view.colors.sketchOutline;
    this.#line(
      lines.flatMap(([from, to]) => [...from, ...to]),
      1.5,
      color,
      0.9,
    );
    const [fill, border] = [new FlatShape(), new FlatShape()];
    for (const corners of planes) {
      fill.addQuad(corners, color, 0.1);
      border.addLoop(corners, color, 0.85);
    }
    // The fill is hidden by what lies before it, but the border isn't, so the outline of a plane
    // stays visible inside a body.
    this.batches.push(
      ...fill.batches("triangles", { depthTest: true, noClip: true }),
      ...border.batches("lines", OVER_EVERYTHING),
    );
  }

  addAngle(angle: SceneAngle): void {
    const { handle, center, value, ring, hovered } = angle;
    const { colors, hitScale, handleScale } = this.#view;
    const color = hovered ? colors.hover : (angle.color ?? colors.selection);
    // One id serves all pick shapes of the angle, so arc, ring and knob take hold of the same
    // handle.
    const id = this.table.add({ kind: "toolHandle", handle });
    if (ring) {
      const circle = arcSegments(angle, 360);
      this.#line(circle, hovered ? 3.5 : 2.5, color, 0.9);
      // A value of about zero would give segments of no length. Otherwise the thicker arc lies
      // over the circle and shows how far it is turned.
      if (Math.abs(value) > 1e-9) this.#line(arcSegments(angle, value), 5, color, 0.95);
      this.#pickLine(id, circle, 14 * hitScale);
      return;
    }
    const arc = arcSegments(angle, value);
    const knob = arcPoint(angle, value);
    const knobSize = this.#pixelsAt(knob, (hovered ? 7 : 6) * handleScale);
    this.#line(arc, hovered ? 4 : 3, color, 0.95);
    // Two segments, from the centre to the start of the arc and from the centre to the knob;
    // flattening gives the twelve numbers that #line expects.
    this.#line([center, arcPoint(angle, 0), center, knob].flat(), 1.25, color, 0.7);
    this.#fill([[facingSquare(knob, this.#eye, knobSize), color, 0.95]]);
    // With both scales at 1, a knob of 6 pixels gets a hit square of 10.8. Hovering enlarges both.
    this.#pickQuad(id, facingSquare(knob, this.#eye, 1.8 * hitScale * knobSize));
    this.#pickLine(id, arc, 12 * hitScale);
  }

  addPivot({ point, hovered, pickable }: ScenePivot): void {
    const { colors, hitScale, handleScale } = this.#view;
    const size = this.#pixelsAt(point, (hovered ? 8 : 6.5) * handleScale);
    const square = (part: number): Quad => facingSquare(point, this.#eye, part * size);
    // The smaller square comes second and covers the middle of the first, which leaves a frame.
    this.#fill([
      [square(1), hovered ? colors.hover : colors.selection, 1],
      [square(0.45), colors.background, 1],
    ]);
    if (pickable) this.#pickQuad(this.table.add({ kind: "toolHandle", handle: "pivot" }), square(1.6 * hitScale));
  }

  /** A shaft with a pyramid on its end. */
  #addArrow({ target, base, tip, color, pickPx }: Arrow): void {
    const shaft = vecSub(tip, base);
    const length = vecLength(shaft);
    // So short a shaft has no usable direction. Leaving before the table is touched means that no
    // id is taken.
    if (length <= 1e-4) return;
    const direction = vecNormalize(shaft);
    // An arrow of 10 mm has a head of 3.5 mm, one of 40 mm has 6 mm, as 14 is over the limit.
    const headLength = Math.min(0.35 * length, 6);
    const headBase = vecSub(tip, vecScale(direction, headLength));
    const widthPx = pickPx * this.#view.hitScale;
    this.#line([...base, ...headBase], SHAFT_WIDTH * widthPx, color, 0.95);

    const { u, v } = acrossDirection(direction);
    const corner = (side: Vec3, sign: number): Vec3 => vecAdd(headBase, vecScale(side, sign * 0.45 * headLength));
    // The order goes round the base. Both the pyramid and the loop below join neighbouring
    // corners, so another order would cross the sides.
    const corners: Quad = [corner(u, 1), corner(v, 1), corner(u, -1), corner(v, -1)];
    this.batches.push(...shadedPyramid(tip, corners, this.#eye, color).batches("triangles", OVER_EVERYTHING));
    const id = this.table.add(target);
    this.#pickLine(id, [...base, ...tip], widthPx);
    // From close up the head is far wider than the line through it.
    for (const [index, from] of corners.entries()) {
      // The tip stands at both ends, so each quad is really one triangle. After the last corner
      // the index wraps: (3 + 1) % 4 = 0.
      this.#pickQuad(id, [tip, from, corners[(index + 1) % corners.length] ?? from, tip]);
    }
  }

  /** The size in millimetres of so many logical pixels at a place. */
  #pixelsAt(point: Vec3, pixels: number): number {
    // Holds at this point only: nearer or farther parts of the same shape look larger or smaller
    // in perspective.
    const { pose, logicalHeight } = this.#view;
    return pixels * worldPerPixel(pose, vecDistance(this.#eye, point), logicalHeight);
  }

  #line(segments: readonly number[], widthPx: number, color: Rgb, alpha: number): void {
    if (segments.length === 0) return;
    this.batches.push({
      kind: "lines",
      segments: Float32Array.from(segments),
      widthPx,
      color: [...color, alpha],
      ...OVER_EVERYTHING,
    });
  }

  #fill(quads: readonly (readonly [corners: Quad, color: Rgb, alpha: number])[]): void {
    const shape = new FlatShape();
    for (const quad of quads) shape.addQuad(...quad);
    this.batches.push(...shape.batches("triangles", OVER_EVERYTHING));
  }

  #pickLine(baseId: number, numbers: readonly number[], widthPx: number): void {
    const segments = Float32Array.from(numbers);
    // One entry for each segment of six numbers. All stay zero, so the whole line shares one id.
    const localIndex = new Float32Array(segments.length / 6);
    this.pickBatches.push({ kind: "lines", segments, localIndex, baseId, widthPx, onTop: true });
  }

  #pickQuad(id: number, corners: Quad): void {
    this.pickBatches.push({ positions: quadTriangles(corners), id, mode: "triangles", onTop: true });
  }
}

const AXIS_INDICES: readonly AxisIndex[] = [0, 1, 2];
/** The two axes in whose plane each tile lies. */
const TILE_AXES: Readonly<Record<AxisIndex, readonly [AxisIndex, AxisIndex]>> = { 0: [1, 2], 1: [0, 2], 2: [0, 1] };

type Arc = Pick<SceneAngle, "center" | "axis" | "ref" | "radius">;

const DEGREES_PER_SEGMENT = 4;

/** From 0° to the given angle. */
function arcSegments(arc: Arc, degrees: number): number[] {
  // 90° gives 23 segments of about 3.9°. At least two are made, even for 0°, and a negative angle
  // runs the other way with as many.
  const count = Math.max(2, Math.ceil(Math.abs(degrees) / DEGREES_PER_SEGMENT));
  return polylineSegments(Array.from({ length: count + 1 }, (_, step) => arcPoint(arc, (degrees * step) / count)));
}
