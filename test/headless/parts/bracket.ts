/*
 * Describes a part as parameters, modelling steps and a volume formula, so that the modelled body
 * can be held against plain geometry. The sketches carry starting numbers beside expressions over
 * the parameters, and later steps use the body id that the first extrude answers. The formula has
 * to follow the same shape as the steps.
 */
import { disc, offCorner, onFace, XY, type Part } from "./part.ts";

/**
 * At the starting values cy is (50 + 6) / 2 = 28, the middle of the floor that the wall leaves
 * free.
 */
const drilled = (cx: number, place: string) => ({
  kind: "circle",
  cx,
  cy: 28,
  radius: 3.25,
  expressions: { diameter: "hole", cx: place, cy: "(depth + thickness) / 2" },
});

/** A base with two holes, a wall behind it, and a round inner corner between them. */
export const BRACKET: Part = {
  name: "Bracket",
  parameters: { length: 80, depth: 50, height: 40, thickness: 6, hole: 6.5, corner: 4 },
  async model(part) {
    const corner = { kind: "rectangle", x: 0, y: 0, width: 80 };
    const base = await part.sketch("Base", XY, {
      ...corner,
      height: 50,
      expressions: { width: "length", height: "depth" },
    });
    const { bodyId } = await part.step("extrude", "Base plate", {
      profile: base,
      distanceExpression: "thickness",
      resultBodyName: "Bracket",
    });
    // Wall and base both start at XY and overlap in the lowest 6 mm, so the volume counts the wall
    // with height - thickness.
    const back = await part.sketch("Back", XY, {
      ...corner,
      height: 6,
      expressions: { width: "length", height: "thickness" },
    });
    const onBody = { targetBodyId: bodyId };
    await part.step("extrude", "Wall", { ...onBody, profile: back, distanceExpression: "height", operation: "join" });

    const holes = await part.sketch(
      "Holes",
      onFace(bodyId, "-Z"),
      drilled(20, "length / 4"),
      drilled(60, "length * 3 / 4"),
    );
    // The holes lie on the underside, whose outside is down, so the negative distance cuts up into
    // the plate.
    await part.step("extrude", "Drill", {
      ...onBody,
      profile: holes,
      distance: -1,
      extent: { kind: "throughAll" },
      operation: "cut",
    });
    await part.step("fillet", "Inner corner", { rules: [{ kind: "concave", bodyId }], radiusExpression: "corner" });
  },
  volumes: ({ length = 0, depth = 0, height = 0, thickness = 0, hole = 0, corner = 0 }) => ({
    Bracket:
      length * (depth * thickness + (height - thickness) * thickness + offCorner(corner)) - 2 * disc(hole) * thickness,
  }),
  changes: [
    ["length", 120],
    ["thickness", 8],
    ["hole", 5],
    ["corner", 10],
  ],
};
