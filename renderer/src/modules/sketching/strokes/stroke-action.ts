/*
 * Decides what a stroke does to the sketch: erase curves, create a shape, or nothing but a notice.
 * A shape isn't built here; it becomes a list of clicks for one of the sketch tools, so that
 * snapping and constraints come about as they do for clicks by hand. Each click is a function,
 * because its place may depend on what the earlier ones made. The clicks must therefore be run in
 * order, each with the sketch and tool that the one before it left.
 */
import { DEGREE } from "#foundation/basics/math/angles.ts";
import { rotate2 } from "#foundation/basics/math/direction.ts";
import { add2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { pointOf, type Sketch } from "#foundation/model/sketch/sketch.ts";
import { singleLineAt } from "#foundation/sketch-edit/shapes/arc.ts";
import { sketchIndex } from "#foundation/sketch-edit/sketch-index.ts";

import type { SketchPreferences } from "../sketch-preferences-store.ts";
import { hitTestSketch } from "../snapping/hit-test.ts";
import { unsnapped, type SketchSnap } from "../snapping/sketch-snap.ts";
import { snapSketchPoint, type SnapOptions } from "../snapping/snap-point.ts";
import type { SketchToolEvent } from "../tools/sketch-tool-event.ts";
import type { SketchToolOption } from "../tools/sketch-tool-kind.ts";
import { toolAnchorPoint, type SketchTool, type SketchToolName } from "../tools/sketch-tools.ts";

import { curvesUnderStroke } from "./curves-under-stroke.ts";
import { recognizeStrokeAs, type SegmentKind } from "./force-shape.ts";
import { recognizeStroke } from "./recognize.ts";
import { angleBetween, type Stroke } from "./stroke-geometry.ts";
import { STROKE_SHAPE_LABELS, type DrawnShape, type StrokeShape } from "./stroke-shape.ts";

/** The tools in which a pen or finger leaves ink, and the shape that each takes. */
export const INK_TOOLS: Readonly<Partial<Record<SketchToolName, DrawnShape["kind"] | "any">>> = {
  select: "any",
  line: "any",
  arc: "arc",
  circle: "circle",
  rectangle: "rectangle",
};

/**
 * Reach on the screen, whatever the zoom: at 0.3 mm per pixel it is 2.4 mm. A scribble covers its
 * target with many passes and gets by with less.
 */
const ERASER_PX = 8;
const SCRIBBLE_PX = 3;
/** An arc that leaves the end of a line within this angle runs on from it. */
const TANGENT_DEG = 20;
/** The hand misses the centre of a large circle by more than that of a small one. */
const CENTRE_MM_PER_RADIUS = 0.012;

export interface StrokeContext extends Pick<SnapOptions, "mmPerPx" | "gridStep" | "snaps" | "body"> {
  readonly toolKind: SketchToolName;
  /**
   * When off, shapes are refused, but erasing goes on working.
   */
  readonly penShapes: boolean;
  /**
   * Concerns scribbles only; the eraser end doesn't ask for it.
   */
  readonly scribbleErase: boolean;
  /** What a stroke of the line tool becomes. */
  readonly lineType: SketchPreferences["penLineType"];
  /** Drawn with the pen's other end. */
  readonly eraser?: boolean;
}

/** A click, worked out from what the clicks before it have made. */
type Click = (sketch: Sketch, tool: SketchTool) => SketchToolEvent;

interface Creation {
  readonly label: string;
  readonly tool: SketchToolName;
  readonly options?: SketchToolOption;
  readonly inputs: readonly Click[];
}

export type StrokeAction =
  | ({ readonly kind: "create" } & Creation)
  | { readonly kind: "erase"; readonly ids: readonly string[] }
  | { readonly kind: "none"; readonly notice: string };

const none = (notice: string): StrokeAction => ({ kind: "none", notice });

/** A scribble erases even while strokes are forced to be lines or arcs. */
export function strokeShapeAs(stroke: Stroke, kind: SegmentKind | "auto", unitPerPx = 1): StrokeShape {
  // Recognition runs even when the kind is forced, since only it can tell a scribble. Its other
  // results, a refusal included, are then replaced by the forced one.
  const shape = recognizeStroke(stroke, unitPerPx);
  return kind === "auto" || shape.kind === "scribble" ? shape : recognizeStrokeAs(stroke, kind, unitPerPx);
}

/** What a stroke over the sketch does: it erases, or becomes the clicks that would draw its shape. */
export function strokeToToolAction(sketch: Sketch, stroke: Stroke, context: StrokeContext): StrokeAction {
  const { mmPerPx, toolKind } = context;
  const erase = (points: Stroke, tolerancePx: number, otherwise: string): StrokeAction => {
    const ids = curvesUnderStroke(sketch, points, tolerancePx * mmPerPx);
    return ids.length > 0 ? { kind: "erase", ids } : none(otherwise);
  };
  // This comes before recognition, so the eraser takes a stroke of any form, even one too short to
  // be a shape.
  if (context.eraser) return erase(stroke, ERASER_PX, "Nothing to erase here.");
  const shape = strokeShapeAs(stroke, toolKind === "line" ? context.lineType : "auto", mmPerPx);
  if (shape.kind === "none") return none(shape.reason);
  if (shape.kind === "scribble") {
    if (!context.scribbleErase) return none("Scribble to erase is off (Settings).");
    return erase(shape.points, SCRIBBLE_PX, "Scribble over a curve to erase it.");
  }
  // Checked only after the scribble, so that turning shapes off leaves scribbling to erase alone.
  if (!context.penShapes) return none("Pen shapes are off (Settings).");
  const taken = INK_TOOLS[toolKind] ?? "any";
  if (taken !== "any" && taken !== shape.kind) {
    const drawn = STROKE_SHAPE_LABELS[shape.kind].toLowerCase();
    return none(`That looks like a ${drawn}; the ${toolKind} tool takes a ${taken}.`);
  }
  return { kind: "create", ...creationOf(shape, sketch, context) };
}

function creationOf(shape: DrawnShape, sketch: Sketch, context: StrokeContext): Creation {
  // Snapping and hit test both wait until the click is run, so a click can land on a point that an
  // earlier click has just added.
  const clickAt = (snapIn: (soFar: Sketch, tool: SketchTool) => SketchSnap): Click => {
    return (soFar, tool) => {
      const snap = snapIn(soFar, tool);
      return { type: "click", snap, hit: hitTestSketch(soFar, snap.pos, context.mmPerPx), raw: snap.pos };
    };
  };
  const exactly = (pos: Vec2): Click => clickAt(() => unsnapped(pos));
  const snapped = (pos: Vec2): Click =>
    clickAt((soFar, tool) => snapSketchPoint(soFar, pos, { ...context, from: toolAnchorPoint(soFar, tool) }));
  const label = STROKE_SHAPE_LABELS[shape.kind];
  switch (shape.kind) {
    case "line": {
      const { a, b, axis } = shape;
      const { pos } = snapSketchPoint(sketch, a, context);
      // The end takes over the coordinate of the snapped start. If a level line drawn at y 31
      // starts on a point at y 30, its end is sent to y 30 too; otherwise the snap would tilt the
      // line.
      const end: Vec2 = [axis === "vertical" ? pos[0] : b[0], axis === "horizontal" ? pos[1] : b[1]];
      return { label, tool: "line", inputs: [snapped(a), snapped(end)] };
    }
    case "polyline": {
      const { points, closed } = shape;
      // Where the first vertex has snapped to, so that the last line finds it whatever the grid did.
      const first = points.slice(0, closed ? 1 : 0).map((pos) => snapSketchPoint(sketch, pos, context).pos);
      return { label, tool: "line", inputs: [...points, ...first].map(snapped) };
    }
    case "arc": {
      const { start, through, end, sweep } = shape;
      // `through` is halfway along the arc, and the chord to it is turned from the starting
      // direction by a quarter of the sweep. For a sweep of 80 degrees that is 20, which is turned
      // back here to get the direction in which the arc sets off.
      const heading = rotate2(sub2(through, start), (-sweep * DEGREE) / 4);
      const away = lineEndDirection(sketch, snapSketchPoint(sketch, start, context));
      if (away && angleBetween(away, heading) <= TANGENT_DEG) {
        // The bulge is left out on purpose: the line's direction and the two ends settle a tangent
        // arc. The arc tool finds the line itself when the start snaps to its end.
        return { label: "Tangent arc", tool: "arc", options: { mode: "endsBulge" }, inputs: [start, end].map(snapped) };
      }
      return {
        label,
        tool: "arc",
        options: { mode: "threePoint" },
        inputs: [snapped(start), exactly(through), snapped(end)],
      };
    }
    case "circle": {
      // The larger scale takes over from a radius of 25 mm when a pixel is 0.3 mm; at 80 mm it is
      // 0.96.
      const mmPerPx = Math.max(context.mmPerPx, CENTRE_MM_PER_RADIUS * shape.radius);
      const centre = snapSketchPoint(sketch, shape.center, { ...context, mmPerPx });
      // The rim moves along with the snapped centre, which keeps the radius as drawn.
      const rim = add2(centre.pos, sub2(shape.start, shape.center));
      return { label, tool: "circle", inputs: [clickAt(() => centre), exactly(rim)] };
    }
    case "rectangle": {
      // The corners run round the rectangle, so the first and third are opposite and enough for an
      // upright one. A turned one needs the first side and then a point for its depth, which stays
      // exact.
      const [first, second, third] = shape.corners;
      if (shape.axisAligned) {
        return { label, tool: "rectangle", options: { mode: "corner" }, inputs: [first, third].map(snapped) };
      }
      const inputs = [snapped(first), snapped(second), exactly(third)];
      return { label: "Rotated rectangle", tool: "rectangle", options: { mode: "threePoint" }, inputs };
    }
  }
}

/** Onwards from the free end of a line. */
function lineEndDirection(sketch: Sketch, { pos, pointId }: SketchSnap): Vec2 | undefined {
  const line = pointId === undefined ? undefined : singleLineAt(sketch, pointId);
  const otherEnd = line && pointOf(sketchIndex(sketch).entities, line.a === pointId ? line.b : line.a);
  return otherEnd && sub2(pos, otherEnd);
}
