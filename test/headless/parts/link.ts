/*
 * Draws an outline from loose points, circles and lines that only roughly fit, and leaves it to
 * constraints and dimensions to bring them into place. The solved sketch is extruded by 5. The
 * volume formula works out the same outline from its tangents, so it tells whether the solver
 * found the right shape.
 */
import { XY, type Part } from "./part.ts";

const point = (id: string, x: number, y: number) => ({ id, kind: "point", x, y });
const line = (id: string, a: string, b: string) => ({ id, kind: "line", a, b });
const circle = (id: string, center: string, radius: number) => ({ id, kind: "circle", center, radius });

/** The line ends on the circle, and touches it there. */
const touching = (end: string, lineId: string, circleId: string) => [
  { id: `on-${end}`, kind: "pointOnObject", refs: [end, circleId] },
  { id: `along-${end}`, kind: "tangent", refs: [lineId, circleId] },
];

/** Two round ends of different size and the straight lines that touch both, sketched roughly and held by constraints. */
export const LINK: Part = {
  name: "Link",
  parameters: { reach: 60, big: 15, small: 8 },
  async model(part) {
    // Six points and two radii are 14 unknowns; the constraints settle 11 and the dimensions the
    // last 3. The constraints would also allow lines that cross between the circles, so p and q
    // start above the axis and r and s below it.
    const { featureId } = await part.step("sketch", "Outline", {
      plane: XY,
      entities: [
        point("a", 0, 0),
        point("b", 50, 0),
        point("p", 2, 14),
        point("q", 52, 9),
        point("r", 2, -14),
        point("s", 52, -9),
        circle("left", "a", 14),
        circle("right", "b", 9),
        line("top", "p", "q"),
        line("bottom", "r", "s"),
      ],
      constraints: [
        { id: "start", kind: "coincident", refs: ["a", "origin"] },
        { id: "level", kind: "horizontal", refs: ["a", "b"] },
        ...touching("p", "top", "left"),
        ...touching("q", "top", "right"),
        ...touching("r", "bottom", "left"),
        ...touching("s", "bottom", "right"),
      ],
      dimensions: [
        { id: "m1", name: "d1", kind: "horizontalDistance", refs: ["a", "b"], value: 60, expression: "reach" },
        { id: "m2", name: "d2", kind: "radius", refs: ["left"], value: 15, expression: "big" },
        { id: "m3", name: "d3", kind: "radius", refs: ["right"], value: 8, expression: "small" },
      ],
    });
    const profile = { kind: "sketch", featureId };
    await part.step("extrude", "Link", { profile, distance: 5, resultBodyName: "Link" });
  },
  volumes({ reach = 0, big = 0, small = 0 }) {
    // Half the angle of the small end's arc; the big end has the rest of the half turn. For 60, 15
    // and 8 it is acos(7 / 60), about 83.3°. The circles' centres must be further apart than their
    // radii differ.
    const angle = Math.acos((big - small) / reach);
    // The length of a tangent between its touching points, here about 59.6. Two trapezoids of this
    // height and the two sectors give a volume of about 9217.
    const side = Math.sqrt(reach ** 2 - (big - small) ** 2);
    return { Link: 5 * ((Math.PI - angle) * big ** 2 + angle * small ** 2 + (big + small) * side) };
  },
  changes: [
    ["reach", 90],
    ["big", 25],
    ["small", 12],
  ],
};
