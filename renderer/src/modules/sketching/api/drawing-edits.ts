/*
 * Turns loosely typed request parameters into new sketch geometry, with one function for each kind
 * of shape. Most of these functions read their parameters, fill a SketchComposer made from the
 * given sketch and return its result beside the ids a client needs; the profile and the polyline
 * go through sketch-level helpers instead. Input refused here is thrown as an invalidParams
 * ApiError, so no half-made edit is returned. Text is the one asynchronous shape: its outline is
 * laid out first, and it needs the step to know from which side the sketch is seen.
 */
import { DEGREE } from "#foundation/basics/math/angles.ts";
import { angleOf, directionAt } from "#foundation/basics/math/direction.ts";
import { add2, dist2, scale2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { errorText } from "#foundation/basics/text/error-text.ts";
import { numberOr } from "#foundation/basics/values/number-or.ts";
import { isString } from "#foundation/basics/values/value-tests.ts";
import { FULL_TURN, normalizeAngle } from "#foundation/geometry/curves/curve.ts";
import { findSketch } from "#foundation/model/evaluation/find-topology.ts";
import { isSeenMirrored } from "#foundation/model/references/viewing-side.ts";
import { isSketchFeature } from "#foundation/model/sketch/is-sketch-feature.ts";
import { mirroredOutline } from "#foundation/model/sketch/outline-path.ts";
import { addConstraints, addPolyline } from "#foundation/model/sketch/shapes.ts";
import type { SketchConstraint } from "#foundation/model/sketch/sketch.ts";
import { SketchComposer } from "#foundation/sketch-edit/composer.ts";
import { addArcSlotShape } from "#foundation/sketch-edit/shapes/arc-slot.ts";
import { addEllipseShape } from "#foundation/sketch-edit/shapes/ellipse.ts";
import { pointToward } from "#foundation/sketch-edit/shapes/pointer-offset.ts";
import { addPolygonShape } from "#foundation/sketch-edit/shapes/polygon.ts";
import { addSlotShape } from "#foundation/sketch-edit/shapes/slot.ts";
import { addSplineToComposer } from "#foundation/sketch-edit/shapes/spline.ts";
import type { PlacedPoint } from "#foundation/sketch-edit/sketch-edit.ts";
import { textAlignField, type TextAlign } from "#foundation/sketch-edit/text-layout.ts";
import { ApiError } from "#interface/agent-api/errors/api-error.ts";
import { addSketchShape } from "#interface/agent-api/features/add-sketch-shape.ts";
import type { TextOutliner } from "#interface/agent-api/features/redraw-texts.ts";
import { readVec2Param } from "#interface/agent-api/references/vec2-param.ts";

import { DEFAULT_FONT_ID } from "../fonts/font-catalogue.ts";
import { sketchFontById } from "../fonts/installed-fonts.ts";
import { layoutSketchText } from "../fonts/load-font.ts";

import { readPointsParam, readPositiveParam } from "./param-readers.ts";
import { newEntityIds, type EditedStep, type SketchEditMethod } from "./sketch-edit-method.ts";

/** Positions closer than this are one, in millimetres. */
const SAME_POINT = 1e-9;
/** In one line; finding the regions of a text takes two milliseconds a character. */
const MAX_TEXT_LENGTH = 1000;

/**
 * Builds the error without throwing it. The callers write the throw themselves, which lets
 * TypeScript narrow the values they have just checked.
 */
const invalid = (message: string, hint?: string): ApiError =>
  new ApiError("invalidParams", message, hint === undefined ? {} : { hint });

export const addProfile: SketchEditMethod = (sketch, { profile }) => {
  const { sketch: edited, added } = addSketchShape(sketch, profile);
  return { sketch: edited, result: { shape: added } };
};

/**
 * Draws the lines first and then ties the level and upright ones. The ids of those constraints go
 * back as `optional`, apart from the ids of the drawn geometry in `result`.
 */
export const addAxisConstrainedPolyline: SketchEditMethod = (
  sketch,
  { points, closed, construction, autoConstrain },
) => {
  const { positions, isClosed } = readRow(points, closed);
  if (positions.length < 2) throw invalid("A polyline needs at least two points");
  // Two positions are never closed, as the second line would run back over the first. The row
  // (0,0), (5,0), (0,0) loses its last point in readRow and so becomes one open line.
  const { lineIds, pointIds, ...drawn } = addPolyline(sketch, positions, {
    closed: isClosed && positions.length > 2,
    construction: construction === true,
  });
  const result = { pointIds, lineIds };
  if (autoConstrain === false) return { sketch: drawn.sketch, result };
  const constraints = lineIds.flatMap((line, i) => {
    const kind = axisConstraint(positions[i], positions[(i + 1) % positions.length]);
    return kind ? { kind, refs: [line] } : [];
  });
  const edited = addConstraints(drawn.sketch, constraints);
  // Relies on new constraints being appended. If the sketch had 5 constraints and now has 8, the
  // ids at indexes 5 to 7 are taken.
  const optional = edited.constraints.slice(sketch.constraints.length).map(({ id }) => id);
  return { sketch: edited, optional, result };
};

/** A row that names its first point again at its end is closed, also when nobody says so: its ends stay together. */
function readRow(points: unknown, closed: unknown) {
  const positions = readPointsParam(points);
  const [first] = positions;
  const last = positions.at(-1);
  // The row must have more than two points, or two equal points would shrink to a single one.
  const returns = positions.length > 2 && first && last && dist2(first, last) <= SAME_POINT;
  // The repeated point is dropped because the closing line already leads back to the first;
  // keeping it would add a line without length.
  return returns ? { positions: positions.slice(0, -1), isClosed: true } : { positions, isClosed: closed === true };
}

/** What keeps a line level or upright that is drawn so. */
function axisConstraint(from?: Vec2, to?: Vec2): SketchConstraint["kind"] | undefined {
  if (!from || !to) return undefined;
  // Rounding errors grow with the coordinates, so the tolerance does too: 1e-9 up to a coordinate
  // of 1, but 2e-6 at 2000.
  const tolerance = SAME_POINT * Math.max(1, ...[...from, ...to].map(Math.abs));
  // Tested first, so a line whose ends coincide counts as horizontal.
  if (Math.abs(to[1] - from[1]) <= tolerance) return "horizontal";
  return Math.abs(to[0] - from[0]) <= tolerance ? "vertical" : undefined;
}

export const addArc: SketchEditMethod = (sketch, { center, start, end, construction }) => {
  const middle = readVec2Param(center, "center");
  const from = readVec2Param(start, "start");
  // The start gives the radius, the end only the direction.
  const to = pointToward(middle, readVec2Param(end, "end"), dist2(middle, from));
  const composer = new SketchComposer(sketch);
  // The order centre, start, end is both what addArc takes and what the client gets back, with the
  // arc's id last.
  const ids = [composer.addPoint(middle), composer.addPoint(from), composer.addPoint(to)] as const;
  const arc = composer.addArc(...ids, construction === true);
  return { ...composer.result(), result: { entityIds: [...ids, arc] } };
};

/**
 * Handles three cases. Called closed, both ends share one point; returning to its start without
 * that word, it keeps two end points held together by a constraint; otherwise it is simply open.
 */
export const addSpline: SketchEditMethod = (sketch, { points, mode, closed, construction }) => {
  const isClosed = closed === true;
  const row = readRow(points, closed);
  // readRow has cut off a repeated last point. Unless the spline is called closed that point is
  // needed as its own end, so the full list is read again.
  const positions = isClosed ? row.positions : readPointsParam(points);
  const [first] = positions;
  if (!first || positions.length < 2) throw invalid("A spline needs at least two points");
  const composer = new SketchComposer(sketch);
  let places: readonly PlacedPoint[] = positions.map((pos) => ({ pos }));
  if (isClosed) {
    // The point is made before the spline so that the first and the last place can carry the same
    // id: A, B, C becomes A, B, C, A with one point for both A.
    const start = { pos: first, pointId: composer.addPoint(first) };
    places = [start, ...places.slice(1), start];
  }
  const id = addSplineToComposer(composer, places, mode === "control" ? "control" : "fit", construction === true);
  const spline = composer.entities.get(id);
  const { points: pointIds = [], handles = [] } = spline?.kind === "spline" ? spline : {};
  const [start = "", end = ""] = [pointIds[0], pointIds.at(-1)];
  // One that returns without being called closed is sharp there, like a wing or a drop, and stays together.
  if (row.isClosed && !isClosed) composer.constrain("coincident", [start, end]);
  // Missing handles are null and are left out, so handleIds can be shorter than the list of
  // handles and its indexes need not match it.
  return {
    ...composer.result(),
    result: { entityId: id, pointIds, handleIds: handles.filter((handle) => handle !== null) },
  };
};

export const addEllipse: SketchEditMethod = (sketch, params) => {
  const { arc, dimension, construction } = params;
  const center = readVec2Param(params.center, "center");
  const majorRadius = readPositiveParam(params.majorRadius, "majorRadius");
  const minorRadius = readPositiveParam(params.minorRadius, "minorRadius");
  if (minorRadius > majorRadius) throw invalid("minorRadius must not exceed majorRadius");
  const majorEnd = atAngle(center, majorRadius, params.angle);
  // scale2 serves here to turn both angles from degrees into radians at once.
  const [from, to] = scale2(arc === undefined ? [0, 360] : readVec2Param(arc, "arc"), DEGREE);
  const composer = new SketchComposer(sketch);
  // An arc whose angles are equal or a whole turn apart is left out, so [90, 90] gives a full
  // ellipse just as [0, 360] does.
  const entityId = addEllipseShape(composer, { pos: center }, { pos: majorEnd }, minorRadius, {
    construction: construction === true,
    ...(isWholeTurn(from, to) ? {} : { arc: [from, to] }),
    ...(dimension === true && { majorValue: majorRadius, minorValue: minorRadius }),
  });
  const edit = composer.result();
  return { ...edit, result: { entityId, entityIds: newEntityIds(sketch, edit.sketch) } };
};

/**
 * An angle that is no number counts as 0. Centre (10, 0), radius 5 and 90 degrees give (10, 5).
 */
const atAngle = (center: Vec2, radius: number, degrees: unknown): Vec2 =>
  add2(center, scale2(directionAt(numberOr(degrees, 0) * DEGREE), radius));

export const addSlot: SketchEditMethod = (sketch, params) => {
  const { arcCenter, clockwise, dimension, construction } = params;
  const start = readVec2Param(params.start, "start");
  const end = readVec2Param(params.end, "end");
  const width = readPositiveParam(params.width, "width");
  // Dimensions are on unless refused. The width in the options is only for the dimension; the
  // shape itself gets half the width as an argument.
  const options = { construction: construction === true, ...(dimension !== false && { width }) };
  const composer = new SketchComposer(sketch);
  let curveIds: readonly string[];
  if (arcCenter === undefined) {
    const length = dist2(start, end);
    if (length <= SAME_POINT) throw invalid("start and end must differ");
    const sized = { ...options, ...(dimension !== false && { length }) };
    curveIds = addSlotShape(composer, { pos: start }, { pos: end }, width / 2, sized);
  } else {
    const center = readVec2Param(arcCenter, "arcCenter");
    // The inner side has the arc radius less half the width, which must stay above zero: at radius
    // 10 a width of 18 leaves 1, and 20 is refused.
    if (width / 2 >= dist2(center, start)) throw invalid("The slot is wider than its arc radius");
    const [from, to] = [angleOf(sub2(start, center)), angleOf(sub2(end, center))];
    // Only the directions from the centre count, so an end farther out on the same ray as the
    // start is refused too.
    if (isWholeTurn(from, to)) throw invalid("start and end must differ");
    curveIds = addArcSlotShape(composer, { pos: center }, { pos: start }, end, width / 2, clockwise !== true, options);
  }
  const edit = composer.result();
  return { ...edit, result: { curveIds, entityIds: newEntityIds(sketch, edit.sketch) } };
};

/** Both in radians. */
function isWholeTurn(from: number, to: number): boolean {
  // Rounding can put a whole turn just above zero or just below FULL_TURN; the smaller of the two
  // distances catches both.
  const turn = normalizeAngle(to - from);
  return Math.min(turn, FULL_TURN - turn) < 1e-9;
}

export const addPolygon: SketchEditMethod = (sketch, { center, radius, sides, inscribed, angle, construction }) => {
  const middle = readVec2Param(center, "center");
  const composer = new SketchComposer(sketch);
  // One point carries both the radius and the rotation of the polygon.
  const pointer = atAngle(middle, readPositiveParam(radius, "radius"), angle);
  const { lineIds, centerId, circleId } = addPolygonShape(
    composer,
    { pos: middle },
    { pos: pointer },
    {
      sides: numberOr(sides, 6),
      inscribed: inscribed !== false,
      construction: construction === true,
    },
  );
  return { ...composer.result(), result: { lineIds, centerId, circleId } };
};

export const addText: SketchEditMethod = async (sketch, params, step) => {
  const text = readText(params.text);
  const position = readVec2Param(params.position, "position");
  const height = readPositiveParam(params.height, "height");
  const font = isString(params.font) ? params.font : DEFAULT_FONT_ID;
  const align = params.align === "center" || params.align === "right" ? params.align : "left";
  // Characters the font lacks do not stop the edit; they are reported to the client as
  // missingCharacters.
  const { outline, missing } = await layoutForClient(font, text, align, step);

  const composer = new SketchComposer(sketch);
  const anchor = composer.addPoint(position);
  const entityId = composer.add({
    id: composer.id("t"),
    kind: "text",
    anchor,
    text,
    font,
    outline,
    height,
    angle: numberOr(params.angle, 0),
    ...textAlignField(align),
    ...(params.construction === true && { construction: true }),
  });
  return { ...composer.result(), result: { entityId, anchorId: anchor, missingCharacters: missing } };
};

/** For a text that is there and says something else now. */
export const outlineOfText: TextOutliner = async ({ text, font, align }, step) => {
  // Takes the same path as a new text, so the length limit, the font check and the mirroring hold
  // here as well.
  const { outline } = await layoutForClient(font, readText(text), align ?? "left", step);
  return outline;
};

function readText(given: unknown): string {
  // A run of breaks and tabs becomes one space, and the length is measured after that. Outer
  // spaces stay in the text.
  const text = String(given).replaceAll(/[\r\n\t]+/g, " ");
  if (text.trim() === "") throw invalid("text: expected a non-empty string");
  if (text.length > MAX_TEXT_LENGTH) throw invalid(`text: at most ${MAX_TEXT_LENGTH} characters`);
  return text;
}

/**
 * Needs both the feature's plane and its evaluated frame; if either is not found the text is left
 * unmirrored.
 */
function isReadFromBehind({ featureId, features, evaluation }: EditedStep): boolean {
  const sketch = features.filter(isSketchFeature).find(({ id }) => id === featureId);
  const frame = findSketch(evaluation, featureId)?.frame;
  return sketch !== undefined && frame !== undefined && isSeenMirrored({ plane: sketch.plane, frame });
}

async function layoutForClient(font: string, text: string, align: TextAlign, step: EditedStep) {
  const hint = "sketch.fonts lists the fonts available here.";
  if (!sketchFontById(font)) throw invalid(`Unknown font "${font}"`, hint);
  try {
    const { outline, missing } = await layoutSketchText(font, text, align);
    return { outline: isReadFromBehind(step) ? mirroredOutline(outline) : outline, missing };
  } catch (error) {
    // Whatever fails while loading or laying out reaches the client as invalidParams with the font
    // hint, also when the error has no text of its own.
    throw invalid(errorText(error) || `The font "${font}" could not be loaded`, hint);
  }
}
