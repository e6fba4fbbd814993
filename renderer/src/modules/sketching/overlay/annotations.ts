import { add2, dist2, normalize2, sub2, type Box2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import type { DisplayUnit } from "#foundation/basics/text/display-units.ts";
import { boxesOverlap } from "#foundation/geometry/curves/boxes-overlap.ts";
import { curveLength } from "#foundation/geometry/curves/curve-measures.ts";
import { pointInPolygon } from "#foundation/geometry/curves/polygon.ts";
import { polygonBox, regionPolygon } from "#foundation/model/profiles/loop-polygon.ts";
import { sketchProfiles } from "#foundation/model/profiles/sketch-profiles.ts";
import { sharedEnds } from "#foundation/model/sketch/shared-ends.ts";
import {
  pointOf,
  type ConstraintKind,
  type Sketch,
  type SketchConstraint,
  type SketchDimension,
} from "#foundation/model/sketch/sketch.ts";
import { dimensionLayout } from "#foundation/sketch-edit/dimensions/dimension-layout.ts";
import { constraintGlyphAnchor, dimensionLabel } from "#foundation/sketch-edit/item-labels.ts";
import { leftNormal } from "#foundation/sketch-edit/left-normal.ts";
import { sketchIndex } from "#foundation/sketch-edit/sketch-index.ts";

import { curvesNear, nearestCurve, pointTargets } from "../snapping/sketch-targets.ts";

import {
  GLYPH_BOX_PX,
  GLYPH_REACH_PX,
  labelBoxSize,
  layoutDimensionLabels,
  placeGlyph,
  TakenRoom,
  type LabelToPlace,
} from "./label-layout.ts";
import { allToScreen, mmPerPixel, type PlaneView } from "./plane-view.ts";

/** From what it measures to a dimension that nobody has moved. */
const DIMENSION_OFFSET_PX = 22;
/** A leader meets its label from the side, where that reaches further. */
const LEADER_OFFSET_PX = 36;
const POINT_BOX_PX = 6;
/** Beside a shorter curve a glyph hides more than it tells; it shows with the pointer, or from closer by. */
const SHORTEST_MARKED_PX = 32;

/** Other kinds show only with what they hold, since the drawing itself tells of them. */
const ALWAYS_SHOWN_GLYPHS: ReadonlySet<ConstraintKind> = new Set([
  "horizontal",
  "vertical",
  "parallel",
  "perpendicular",
  "tangent",
  "fixed",
  "midpoint",
]);

/** In pixels of the view. */
export interface ShownDimension {
  readonly dimension: SketchDimension;
  readonly anchor: Vec2;
  readonly lines: readonly (readonly Vec2[])[];
  /** Where its label has found room. */
  readonly label: Vec2;
}

type DimensionPlaces = Pick<AnnotationLayout, "onRight" | "labelShifts">;

export function shownDimension(
  sketch: Sketch,
  dimension: SketchDimension,
  view: PlaneView,
  { onRight, labelShifts }: DimensionPlaces,
): ShownDimension | undefined {
  const { id, kind, along } = dimension;
  const offsetPx = kind === "radius" || kind === "diameter" ? LEADER_OFFSET_PX : DIMENSION_OFFSET_PX;
  const layout = dimensionLayout(sketch, dimension, offsetPx * mmPerPixel(view) * (onRight.has(id) ? -1 : 1));
  const anchor = layout && view.toScreen(layout.anchor);
  if (!layout || !anchor) return undefined;
  const lines = layout.lines.map((ends) => allToScreen(view, ends)).filter((line) => line !== null);
  const shift = along === undefined ? labelShifts.get(id) : undefined;
  return { dimension, anchor, lines, label: shift ? add2(anchor, shift) : anchor };
}

/** Distances stand on their left, unless that is inside an outline and their right is not. */
function distancesOnRight(sketch: Sketch, view: PlaneView): ReadonlySet<string> {
  const unplaced = sketch.dimensions.filter(({ offset }) => offset === undefined);
  const outlines = (unplaced.length > 0 ? sketchProfiles(sketch) : []).map(({ outer }) => regionPolygon(outer));
  const boxed = outlines.map((outline) => ({ outline, box: polygonBox(outline) }));
  const depthAt = (dimension: SketchDimension, offset: number): number => {
    const anchor = dimensionLayout(sketch, dimension, offset)?.anchor;
    if (!anchor) return 0;
    const spot: Box2 = [...anchor, ...anchor];
    return boxed.filter(({ outline, box }) => boxesOverlap(box, spot, 0) && pointInPolygon(anchor, outline)).length;
  };
  const step = mmPerPixel(view);
  return new Set(unplaced.filter((one) => depthAt(one, -step) < depthAt(one, step)).map(({ id }) => id));
}

export const labelText = (dimension: SketchDimension, unit: DisplayUnit): string =>
  dimension.driven ? `(${dimensionLabel(dimension, unit)})` : dimensionLabel(dimension, unit);

/** The way from its anchor at which a glyph stands stays while the camera or a drag moves the anchor. */
export interface PlacedGlyph {
  readonly key: string;
  /** Of "equal" there is one glyph for each curve, which is the only one named here. */
  readonly constraint: SketchConstraint;
  readonly shift: Vec2;
}

/** Where labels and glyphs have found room. */
export interface AnnotationLayout {
  readonly sketch: Sketch;
  readonly view: PlaneView;
  /** Ids of dimensions. */
  readonly onRight: ReadonlySet<string>;
  readonly labelShifts: ReadonlyMap<string, Vec2>;
  readonly glyphs: readonly PlacedGlyph[];
  readonly room: TakenRoom;
}

/** Labels first, then the glyphs that always show, clear of each other and of the points. */
export function layOutAnnotations(
  sketch: Sketch,
  view: PlaneView,
  unit: DisplayUnit,
  touch: boolean,
): AnnotationLayout {
  if (sketch.dimensions.length + sketch.constraints.length === 0) {
    return { sketch, view, onRight: new Set(), labelShifts: new Map(), glyphs: [], room: new TakenRoom() };
  }
  const points = new TakenRoom();
  for (const { pos } of pointTargets(sketch)) {
    const centre = view.toScreen(pos);
    if (centre) points.take({ centre, w: POINT_BOX_PX, h: POINT_BOX_PX });
  }
  const toPlace = ({ dimension, anchor, lines }: ShownDimension): LabelToPlace => {
    const [from, to] = lines.at(-1) ?? [];
    const way: Vec2 = from && to && dist2(from, to) > 0 ? normalize2(sub2(to, from)) : [-1, 0];
    return {
      id: dimension.id,
      centre: anchor,
      ...labelBoxSize(labelText(dimension, unit), touch),
      // Along a leader, or across the last witness line and so along the dimension.
      push: lines.length === 1 ? way : leftNormal(way),
      pinned: dimension.along !== undefined,
    };
  };
  const unshifted: DimensionPlaces = { onRight: distancesOnRight(sketch, view), labelShifts: new Map() };
  const shown = sketch.dimensions.flatMap((dimension) => shownDimension(sketch, dimension, view, unshifted) ?? []);
  const room = new TakenRoom(points);
  const labelShifts = layoutDimensionLabels(shown.map(toPlace), room);
  const shortest = SHORTEST_MARKED_PX * mmPerPixel(view);
  const tinyCurves = sketchIndex(sketch)
    .curves()
    .filter(({ curve }) => curveLength(curve) < shortest);
  const tiny = new Set(tinyCurves.map(({ id }) => id));
  const always = sketch.constraints.filter(
    ({ kind, refs }) => ALWAYS_SHOWN_GLYPHS.has(kind) && !refs.every((ref) => tiny.has(ref)),
  );
  return withGlyphs({ ...unshifted, sketch, view, labelShifts, glyphs: [], room }, always);
}

/** Also shows the glyphs of these items, and of the constraints that hold them. Those that show already stay put. */
export function revealGlyphs(layout: AnnotationLayout, ids: readonly string[]): AnnotationLayout {
  const named = new Set(ids);
  const wanted = layout.sketch.constraints.filter(
    ({ id, refs }) => named.has(id) || refs.some((ref) => named.has(ref)),
  );
  if (wanted.length === 0) return layout;
  const shown = new Set(layout.glyphs.map(({ constraint }) => constraint.id));
  const added = wanted.filter(({ id }) => !shown.has(id));
  return withGlyphs(layout, added, named);
}

/** A glyph without room is left out until the view is closer, unless it is asked for by name. */
function withGlyphs(
  layout: AnnotationLayout,
  constraints: readonly SketchConstraint[],
  insistedOn?: ReadonlySet<string>,
): AnnotationLayout {
  const room = new TakenRoom(layout.room);
  const glyphs = [...layout.glyphs];
  for (const whole of constraints) {
    const parts = whole.kind === "equal" ? whole.refs.map((ref) => ({ ...whole, refs: [ref] })) : [whole];
    parts.forEach((constraint, index) => {
      const place = glyphPlace(layout.sketch, layout.view, constraint);
      const shift =
        place &&
        (placeGlyph(place, room, hidesCurveNear(layout, place)) ??
          (insistedOn?.has(whole.id) ? ([12, -12] as const) : null));
      if (shift) glyphs.push({ key: `${whole.id}.${index}`, constraint, shift });
    });
  }
  return { ...layout, glyphs, room };
}

function hidesCurveNear({ sketch, view }: AnnotationLayout, place: Vec2): (centre: Vec2) => boolean {
  const anchor = view.toPlane(place) ?? [0, 0];
  const mmPerPx = mmPerPixel(view, anchor);
  const curves = curvesNear(sketch, anchor, GLYPH_REACH_PX * mmPerPx).filter(({ entity }) => entity.kind !== "text");
  const radius = (GLYPH_BOX_PX / 2 + 2) * mmPerPx;
  return (centre) => nearestCurve(curves, view.toPlane(centre) ?? anchor, radius) !== undefined;
}

export function glyphPlace(
  sketch: Sketch,
  view: PlaneView,
  constraint: SketchConstraint,
  shift: Vec2 = [0, 0],
): Vec2 | null {
  const anchor = jointOf(sketch, constraint) ?? constraintGlyphAnchor(sketch, constraint);
  const place = anchor && view.toScreen(anchor);
  return place ? add2(place, shift) : null;
}

/** Where two curves that are tangent or square meet end to end: halfway between them the glyph would float in the void. */
function jointOf(sketch: Sketch, { kind, refs: [first = "", second = ""] }: SketchConstraint): Vec2 | undefined {
  if (kind !== "tangent" && kind !== "perpendicular") return undefined;
  const { entities } = sketchIndex(sketch);
  const [joint] = sharedEnds(entities.get(first), entities.get(second));
  return joint === undefined ? undefined : pointOf(entities, joint);
}
