/*
 * Runs one fixed sketch through the curve and region code and writes the results as text, so that
 * runs in different threads can be compared as strings. Points and curves are joined into one
 * entity list, from which both the curve measures and the regions are taken. Curve numbers are
 * printed unrounded, while region samples are rounded, since they only show which region a key
 * belongs to.
 */
import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import { curveAreaTerm, curveLength } from "#foundation/geometry/curves/curve-measures.ts";
import { curveCurvature, curvePoint, curveTangent } from "#foundation/geometry/curves/curve.ts";
import { sketchProfiles } from "#foundation/model/profiles/sketch-profiles.ts";
import { sketchCurves } from "#foundation/model/sketch/entity-curves.ts";
import type { CurveEntity, SketchEntity } from "#foundation/model/sketch/sketch.ts";

/**
 * The keys become the ids of point entities, and the curves below refer to points by these ids.
 */
const POINTS: Readonly<Record<string, Vec2>> = {
  corner1: [0, 0],
  corner2: [70, 0],
  corner3: [80, 10],
  corner4: [80, 50],
  corner5: [0, 50],
  bend: [70, 10],
  low: [20.1, 15.3],
  high: [20.1, 21.7],
  egg: [55, 25],
  eggMajor: [66.3, 31.9],
  eggMinor: [51, 31.5],
  wave1: [-7, 33],
  wave2: [13, 41.7],
  wave3: [33.3, 31],
  wave4: [91, 44],
  label: [5, 3],
};

/**
 * The lines and `a1` close an outline of 80 by 50 with one rounded corner: `a1` turns about `bend`
 * (70, 10) from (70, 0) to (80, 10), a radius of 10.
 */
const CURVES: readonly CurveEntity[] = [
  { id: "l1", kind: "line", a: "corner1", b: "corner2" },
  { id: "a1", kind: "arc", center: "bend", start: "corner2", end: "corner3" },
  { id: "l2", kind: "line", a: "corner3", b: "corner4" },
  { id: "l3", kind: "line", a: "corner4", b: "corner5" },
  { id: "l4", kind: "line", a: "corner5", b: "corner1" },
  // Their crescents lie one above the other: only the last bits of their places tell which comes first.
  { id: "c1", kind: "circle", center: "low", radius: 7.7 },
  { id: "c2", kind: "circle", center: "high", radius: 7.7 },
  { id: "e1", kind: "ellipse", center: "egg", major: "eggMajor", minor: "eggMinor" },
  { id: "s1", kind: "spline", mode: "fit", points: ["wave1", "wave2", "wave3", "wave4"] },
  { id: "s2", kind: "spline", mode: "control", points: ["wave4", "egg", "low", "corner2", "bend"] },
  {
    id: "t1",
    kind: "text",
    anchor: "label",
    text: "D",
    font: "inter",
    outline: "M0 0L0.4 0Q1 0 1 0.5C1 0.8 0.8 1 0.4 1L0 1ZM0.2 0.2L0.2 0.8L0.4 0.8Q0.8 0.8 0.8 0.5Q0.8 0.2 0.4 0.2Z",
    height: 5,
    angle: 17,
  },
];

const ENTITIES: readonly SketchEntity[] = [
  ...Object.entries(POINTS).map(([id, [x, y]]): SketchEntity => ({ id, kind: "point", x, y })),
  ...CURVES,
];

/**
 * Rounds to two decimals: 15.337 becomes 1533.7, then 1534, then 15.34.
 */
const inHundredths = (value: number): number => Math.round(value * 100) / 100;

/** The curves of a sketch to the last bit, and which of its regions has which key. */
export function geometryReport(): string {
  // JavaScript prints a number with enough digits to read back the same double, so a difference in
  // the last bit changes the text.
  const curves = sketchCurves({ entities: ENTITIES }).map(({ id, curve }) =>
    [
      id,
      curveLength(curve),
      curveAreaTerm(curve),
      curvePoint(curve, 0.37),
      curveTangent(curve, 0.37),
      curveCurvature(curve, 0.37),
    ].join(" "),
  );
  const regions = sketchProfiles({ entities: ENTITIES }).map(
    ({ key, sample }) => `${key} ${sample.map(inHundredths).join(",")}`,
  );
  // The empty strings put a blank line between curves and regions and end the text with a newline.
  return [...curves, "", ...regions, ""].join("\n");
}
