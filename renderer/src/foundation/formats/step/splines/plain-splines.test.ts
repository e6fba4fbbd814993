/*
 * Writes small STEP files around one spline wall and checks what withPlainSplines makes of them.
 * The wall is an exact half cylinder or cone, so the expected sizes follow from its two radii.
 * Results are read back from the text, by going from a face or edge to the record it lies on.
 */
import { expect, it } from "vitest";

import { withPlainSplines } from "./plain-splines.ts";

/** A file whose faces and edges lie on the records after #90, in the order of their numbers. */
const file = (angleUnit: string, ...geometry: readonly string[]): string => `ISO-10303-21;
HEADER;ENDSEC;
DATA;
#1=(GEOMETRIC_REPRESENTATION_CONTEXT(3)GLOBAL_UNCERTAINTY_ASSIGNED_CONTEXT((#2))GLOBAL_UNIT_ASSIGNED_CONTEXT((#3)));
#2=UNCERTAINTY_MEASURE_WITH_UNIT(LENGTH_MEASURE(1.E-005),#4,'','');
#3=(${angleUnit}NAMED_UNIT(*)PLANE_ANGLE_UNIT());
#5=PLANE_ANGLE_MEASURE_WITH_UNIT(PLANE_ANGLE_MEASURE(0.0174532925199433),#6);
${geometry.join("\n")}
ENDSEC;
END-ISO-10303-21;`;

const RADIANS = "SI_UNIT($,.RADIAN.)";
const DEGREES = "CONVERSION_BASED_UNIT('DEGREE',#5)";

/**
 * With the weights 1, 1/3, 1/3, 1 these four control points give an exact half circle: halfway the
 * curve is at (0, radius).
 */
const halfRing = (radius: number, z: number) => [
  [radius, 0, z],
  [radius, 2 * radius, z],
  [-radius, 2 * radius, z],
  [-radius, 0, z],
];

/** Half a turn about the z axis, from the first radius at z = 0 to the second at z = 10. */
function halfWall(lowRadius: number, highRadius: number): readonly string[] {
  const points = [...halfRing(lowRadius, 0), ...halfRing(highRadius, 10)];
  // The points are #20 to #27, the lower ring first. Their names hold a doubled quote, a # and a
  // semicolon, which must not be taken for the syntax around them. Seam curve #93 leads through
  // #94 to the wall #91 itself, whereas #95 leads through #96 to #97.
  return [
    ...points.map(
      (point, index) => `#${20 + index}=CARTESIAN_POINT('it''s #1;',(${point.map((x) => x.toFixed(6)).join()}));`,
    ),
    `#91=(BOUNDED_SURFACE()B_SPLINE_SURFACE(1,3,((#20,#21,#22,#23),(#24,#25,#26,#27)),.UNSPECIFIED.,.F.,.F.,.F.)
B_SPLINE_SURFACE_WITH_KNOTS((2,2),(4,4),(0.,1.),(0.,1.),.UNSPECIFIED.)GEOMETRIC_REPRESENTATION_ITEM()
RATIONAL_B_SPLINE_SURFACE(((1.,0.333333333333,0.333333333333,1.),(1.,0.333333333333,0.333333333333,1.)))
REPRESENTATION_ITEM('')SURFACE());`,
    "#92=B_SPLINE_CURVE_WITH_KNOTS('',1,(#20,#24),.UNSPECIFIED.,.F.,.F.,(2,2),(0.,1.),.UNSPECIFIED.);",
    "#93=SEAM_CURVE('',#92,(#94,#99),.PCURVE_S1.);",
    "#94=PCURVE('',#91,#98);",
    "#95=SEAM_CURVE('',#92,(#96,#99),.PCURVE_S1.);",
    "#96=PCURVE('',#97,#98);",
    "#100=EDGE_CURVE('a;b',#8,#9,#93,.T.);",
    "#102=EDGE_CURVE('',#8,#9,#95,.T.);",
    "#101=ADVANCED_FACE('',(#7),#91,.T.);",
  ];
}

/** The type of the record that the face or edge lies on, and the numbers at its end. */
function geometryOf(text: string | undefined, id: number): readonly [type: string, ...sizes: number[]] {
  // The greedy match takes the last reference before the closing flag, which is the geometry.
  const [, geometry] = new RegExp(`#${id}=\\w+\\(.*#(\\d+),\\.[TF]\\.\\);`, "u").exec(text ?? "") ?? [];
  const [, type = "", parameters = ""] = new RegExp(`#${geometry}=(\\w+)\\((.*)\\);`, "u").exec(text ?? "") ?? [];
  // References and names become NaN and drop out, so '',#120,3. leaves only 3.
  return [type, ...parameters.split(",").map(Number).filter(Number.isFinite)];
}

// From 3 to 3.02 over a height of 10 the slope is 0.002, and the radius is given at the middle of
// the wall, hence 3.01.
it.each([
  ["a cylinder", RADIANS, [3, 3], ["CYLINDRICAL_SURFACE", 3]],
  ["a slight cone", RADIANS, [3, 3.02], ["CONICAL_SURFACE", 3.01, Math.atan(0.002)]],
  ["a cone in degrees", DEGREES, [3, 3.02], ["CONICAL_SURFACE", 3.01, (Math.atan(0.002) * 180) / Math.PI]],
] as const)("writes %s as what it is", (_what, unit, [low, high], [type, ...sizes]) => {
  const text = withPlainSplines(file(unit, ...halfWall(low, high)));
  expect(geometryOf(text, 101)).toEqual([type, ...sizes.map((size) => expect.closeTo(size, 6))]);
  expect(geometryOf(text, 100)[0]).toBe("LINE");
  // The seam of another surface.
  expect(geometryOf(text, 102)[0]).toBe("SEAM_CURVE");
});

it("leaves a surface alone that only looks like a cylinder", () => {
  // Moves the two middle control points of the lower ring out by 0.001, which lifts the wall there
  // by up to 0.0005, far more than the uncertainty of 0.00001 that the file states.
  const bent = halfWall(3, 3).map((line) => line.replace("6.000000,0.000000", "6.001000,0.000000"));
  expect(withPlainSplines(file(RADIANS, ...bent))).toContain(",#91,.T.);");
});
