/*
 * Draws shapes, splines, mirrored copies and patterns, and checks that each keeps its expected
 * freedom and, where it has a measure, its sizes once solved. Every case is a tuple made while the
 * module loads: a sketch from a composer or an edit, the freedom left to it, and a measure. A
 * single parameterised test hands each sketch to expectToHold, whose callback reads the dimension
 * values from the solved sketch and spreads them into the measure. A measure must therefore name
 * its parameters in the order in which the dimensions were added.
 */
import { expect, test } from "vitest";

import { cross2, dist2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { curveTangent, type Curve2D } from "#foundation/geometry/curves/curve.ts";
import { sketchProfiles } from "#foundation/model/profiles/sketch-profiles.ts";
import { sketchCurves } from "#foundation/model/sketch/entity-curves.ts";
import { EMPTY_SKETCH, ORIGIN_POINT_ID, type Sketch } from "#foundation/model/sketch/sketch.ts";
import { expectToHold } from "#test/support/sketch/edited-sketch.ts";

import { addComposerDimension, SketchComposer } from "./composer.ts";
import { circularSketchPattern } from "./copy/circular-pattern.ts";
import { disconnectSketchPoints } from "./copy/disconnect.ts";
import { editSketchPattern } from "./copy/edit-pattern.ts";
import { linearSketchPattern } from "./copy/linear-pattern.ts";
import { mirrorSketchItems } from "./copy/mirror.ts";
import { addArcSlotShape } from "./shapes/arc-slot.ts";
import { addTangentArc, arcBulgePoint, arcThroughThree } from "./shapes/arc.ts";
import { addEllipseShape } from "./shapes/ellipse.ts";
import { addPolygonShape } from "./shapes/polygon.ts";
import { addRectangleShape, threePointRectangle } from "./shapes/rectangle.ts";
import { addSlotShape } from "./shapes/slot.ts";
import { addSplineToComposer } from "./shapes/spline.ts";
import type { EditRefusal, SketchEdit } from "./sketch-edit.ts";

/** Pairs of something measured in a solved sketch and what its dimensions make it; those come in stored order. */
type Measure = (sketch: Sketch, ...dimensions: readonly number[]) => readonly (readonly [number, number])[];

/**
 * The freedom counts the independent ways in which the sketch can still move: a shape of fixed
 * size has 3, two for shifting and one for turning.
 */
type Case = readonly [name: string, sketch: Sketch, freedom: number, measure: Measure];

const unmeasured: Measure = () => [];

const drawn = (add: (composer: SketchComposer) => unknown): Sketch => {
  const composer = new SketchComposer(EMPTY_SKETCH);
  add(composer);
  return composer.result().sketch;
};

function sketchOf(edit: SketchEdit | EditRefusal | undefined): Sketch {
  // The copies are built while the module loads, so a refused edit stops the whole file with its
  // reason before a test runs.
  if (!edit || "reason" in edit) throw new Error(edit?.reason ?? "No edit");
  return edit.sketch;
}

const areaOf = (sketch: Sketch): number => sketchProfiles(sketch).reduce((sum, { area }) => sum + area, 0);

type CurveOfKind<Kind> = Extract<Curve2D, { readonly kind: Kind }>;
const isKind = <Kind extends Curve2D["kind"]>(curve: Curve2D, kind: Kind): curve is CurveOfKind<Kind> =>
  curve.kind === kind;

/** The first one, construction geometry included. */
function curveOf<Kind extends Curve2D["kind"]>(sketch: Sketch, kind: Kind): CurveOfKind<Kind> {
  // The first match in stored order wins, so a measure relies on the order in which a shape adds
  // its curves.
  for (const { curve } of sketchCurves(sketch, { includeConstruction: true })) if (isKind(curve, kind)) return curve;
  throw new Error(`No ${kind}`);
}

const at = (x: number, y: number): { readonly pos: Vec2 } => ({ pos: [x, y] });
const here = at(-13.7, 8.1);
const there = at(5.2, 21.9);
/**
 * About 23.4. Used as a dimension value it agrees with the drawn points, so the sketch fits its
 * dimensions before it is solved.
 */
const apart = dist2(here.pos, there.pos);
const upright = [at(3, 4), at(17, 4), at(17, 11.5), at(3, 11.5)] as const;

/**
 * A missing dimension counts as 0, which makes the expected area 0 and fails the case instead of
 * passing unnoticed.
 */
const rectangleArea: Measure = (sketch, width = 0, height = 0) => [[areaOf(sketch), width * height]];
/**
 * The two round ends make one full circle: length 10 and width 4 give 40 + 4π, about 52.6.
 */
const slotArea = (length = 0, width = 0): number => length * width + (Math.PI * width ** 2) / 4;

function polygon(sides: number, inscribed: boolean): Case {
  const half = Math.PI / sides;
  // Area for a circle of radius 1, as the sides times two right triangles each. A square gives 4 ·
  // 0.5 = 2 inside the circle and 4 · 1 = 4 around it.
  const area = sides * (inscribed ? Math.sin(half) * Math.cos(half) : Math.tan(half));
  const sketch = drawn((composer) => {
    const { circleId } = addPolygonShape(composer, here, there, { sides, inscribed });
    addComposerDimension(composer, "radius", [circleId], apart);
  });
  const name = `a polygon with ${sides} sides ${inscribed ? "in" : "around"} a circle`;
  return [name, sketch, 3, (solved, radius = 0) => [[areaOf(solved), area * radius ** 2]]];
}

const arcSlot = (ccw: boolean): Case => [
  `an arc slot drawn ${ccw ? "counter-clockwise" : "clockwise"}`,
  drawn((composer) => addArcSlotShape(composer, here, there, [-20, 40], 2.9, ccw, { width: 5.8 })),
  5,
  (sketch, width = 0) => {
    // Only the width is a dimension here, so the length is measured along the arc. A bent band has
    // the area of a straight one as long as its middle line, so slotArea still applies.
    const { r, sweep } = curveOf(sketch, "arc");
    return [[areaOf(sketch), slotArea(r * sweep, width)]];
  },
];

const ellipse = (name: string, freedom: number, arc?: readonly [number, number]): Case => [
  name,
  drawn((composer) => addEllipseShape(composer, here, there, 7.7, { arc, majorValue: apart, minorValue: 7.7 })),
  freedom,
  (sketch, major = 0, minor = 0) => {
    const { rx, ry } = curveOf(sketch, "ellipse");
    return [
      [rx, major],
      [ry, minor],
    ];
  },
];

/**
 * Upright rectangles can only shift, hence 2. An elliptic arc adds its two ends to the 3 of an
 * ellipse, and a spline without constraints has two for each point: three points and two handles
 * make 10.
 */
const shapes: readonly Case[] = [
  [
    "an upright rectangle",
    drawn((composer) => addRectangleShape(composer, upright, { upright: true, width: 14, height: 7.5 })),
    2,
    rectangleArea,
  ],
  [
    "a rectangle about its centre",
    drawn((composer) =>
      addRectangleShape(composer, upright, { upright: true, center: at(10, 7.75), width: 14, height: 7.5 }),
    ),
    2,
    rectangleArea,
  ],
  [
    "a turned rectangle",
    drawn((composer) => {
      // The fallbacks only satisfy the types, as the function may return undefined; the edge and
      // the typed width of 9 are both well above the minimum.
      const [, , c = here.pos, d = here.pos] = threePointRectangle(here.pos, there.pos, [20, -3], 9) ?? [];
      const corners = [here, there, { pos: c }, { pos: d }] as const;
      addRectangleShape(composer, corners, { upright: false, width: apart, height: 9 });
    }),
    3,
    rectangleArea,
  ],
  ...[3, 4, 6, 7, 64].flatMap((sides) => [polygon(sides, true), polygon(sides, false)]),
  [
    "a slot",
    drawn((composer) => addSlotShape(composer, here, there, 3.3, { length: apart, width: 6.6 })),
    3,
    (sketch, length, width) => [[areaOf(sketch), slotArea(length, width)]],
  ],
  arcSlot(true),
  arcSlot(false),
  ellipse("an ellipse", 3),
  ellipse("an elliptic arc", 5, [0.7, -1.2]),
  [
    "an arc over its chord",
    drawn((composer) => {
      const bulge = arcBulgePoint(here.pos, there.pos, [40, 0], 1.5) ?? here.pos;
      const arc = composer.entities.get(arcThroughThree(composer, here, bulge, there) ?? "");
      if (arc?.kind !== "arc") return;
      // The chord also closes the outline, without which the arc would bound no area.
      addComposerDimension(composer, "distance", [composer.addLine(arc.start, arc.end)], apart);
      addComposerDimension(composer, "radius", [arc.id], curveOf(composer.data, "arc").r);
    }),
    3,
    (sketch, chord = 0, radius = 0) => {
      // Angle that the chord spans, for arcs up to a half turn. A chord of √2 on radius 1 gives
      // π/2 and a segment of (π/2 - 1) / 2, about 0.285.
      const turn = 2 * Math.asin(chord / 2 / radius);
      return [[areaOf(sketch), (radius ** 2 / 2) * (turn - Math.sin(turn))]];
    },
  ],
  [
    "an arc that runs on from a line",
    drawn((composer) => {
      const end = composer.addPoint(there.pos);
      // The line starts at the joint, so its tangent at 0 is the one to compare with the arc's; a
      // cross product of 0 means that they are parallel.
      const line = composer.entities.get(composer.addLine(end, composer.addPoint(here.pos)));
      const arc = line?.kind === "line" ? addTangentArc(composer, line, end, at(30, 17)) : undefined;
      addComposerDimension(composer, "radius", [arc ?? ""], curveOf(composer.data, "arc").r);
    }),
    5,
    (sketch) => [[cross2(curveTangent(curveOf(sketch, "line"), 0), curveTangent(curveOf(sketch, "arc"), 1)), 0]],
  ],
  ["a fit spline", drawn((composer) => addSplineToComposer(composer, [here, at(0, 0), there], "fit")), 10, unmeasured],
  [
    "a control spline",
    drawn((composer) => addSplineToComposer(composer, [here, at(0, 0), there], "control")),
    6,
    unmeasured,
  ],
];

/** A slot, a circle and an ellipse beside one another, and a line a little further off. */
function threeShapes() {
  // The slot, circle and ellipse get their dimensions in this order: length, width, radius, major,
  // minor. The measure in copied reads them by position, so the two must change together.
  const composer = new SketchComposer(EMPTY_SKETCH);
  const slot = addSlotShape(composer, at(20, 5), at(26, 9), 1.5, { length: dist2([20, 5], [26, 9]), width: 3 });
  const circle = composer.addCircle(composer.addPoint([19, 19]), 2);
  addComposerDimension(composer, "radius", [circle], 2);
  const oval = addEllipseShape(composer, at(36, -5), at(38, -3), 1.1, { majorValue: Math.sqrt(8), minorValue: 1.1 });
  const axis = composer.addLine(composer.addPoint([3, -6]), composer.addPoint([9, 41]), true);
  return { ids: [...slot, circle, oval], axis, sketch: composer.result().sketch };
}

const { sketch: source, ids, axis } = threeShapes();
/**
 * The slot has 3, the circle with its fixed radius 2, the ellipse 3 and the free axis 4.
 */
const SOURCE_FREEDOM = 12;

/**
 * Counts the profiles too, three for each instance, since a lost copy or an overlap would change
 * their number. The freedom passed in is what the copying adds to the source.
 */
const copied = (name: string, edit: SketchEdit | EditRefusal | undefined, instances: number, freedom: number): Case => [
  name,
  sketchOf(edit),
  SOURCE_FREEDOM + freedom,
  (sketch, length = 0, width = 0, radius = 0, major = 0, minor = 0) => [
    [sketchProfiles(sketch).length, 3 * instances],
    [areaOf(sketch), instances * (slotArea(length, width) + Math.PI * (radius ** 2 + major * minor))],
  ],
];

/**
 * The source shapes reach about 21 by 28, so copies set 60 apart stay clear of one another as
 * drawn.
 */
const row = linearSketchPattern(source, ids, { direction: [3, 1], spacing: 60, count: 4 });
const fan = circularSketchPattern(source, ids, 3, { pos: [0, 0], pointId: ORIGIN_POINT_ID }, -200);

/**
 * A slanted row adds the freedom to turn, which a level one lacks. A wheel about a free point adds
 * that point's two, while the origin adds none.
 */
const copies: readonly Case[] = [
  copied("mirrored shapes", mirrorSketchItems(source, ids, axis), 2, 0),
  copied("a row", row, 4, 1),
  copied("a longer row", editSketchPattern(sketchOf(row), "pat1", { count: 6 }), 6, 1),
  copied(
    "level rows and slanted columns",
    linearSketchPattern(
      source,
      ids,
      { direction: [-1, 0], horizontal: true, spacing: 60, count: 3 },
      { direction: [1, 4], spacing: 70, count: 3 },
    ),
    9,
    1,
  ),
  copied("a wheel about a point", circularSketchPattern(source, ids, 4, at(-40, 3)), 4, 2),
  copied("a fan about the origin", fan, 3, 0),
  copied("a wider fan", editSketchPattern(sketchOf(fan), "pat1", { angle: 270 }), 3, 0),
  ["parted curves", sketchOf(disconnectSketchPoints(source, ["p3"])), SOURCE_FREEDOM + 3, unmeasured],
];

test.each([...shapes, ...copies])("%s holds at every size", (_, sketch, freedom, measure) =>
  expectToHold(sketch, freedom, (solved) => {
    // Values are read after solving, so the expected sizes follow whatever the dimensions are at
    // that moment.
    const sizes = solved.dimensions.map(({ value }) => value);
    for (const [measured, expected] of measure(solved, ...sizes)) expect(measured).toBeCloseTo(expected, 4);
  }),
);
