/*
 * Builds a turned shape from circles about the origin, then cuts the bore and the bolt holes with
 * one sketch. The pattern adds the other bolt holes to that sketch before it is extruded. The
 * volume adds disc and hub, less what the holes and the two bevels take.
 */
import { disc, onFace, XY, type Part } from "./part.ts";

/**
 * Shared by the pattern and the volume, so that the two can't disagree.
 */
const BOLTS = 6;

/** What bevelling the edge of a hole takes away, and that of a disc with a negative size. */
const bevel = (diameter: number, size: number): number => 2 * Math.PI * (diameter / 2 + size / 3) * (size ** 2 / 2);

const circle = (diameter: string, radius: number) => ({
  kind: "circle",
  cx: 0,
  cy: 0,
  radius,
  expressions: { diameter },
});

/** A disc with a hub, a bore through both and a circle of bolt holes. */
export const FLANGE: Part = {
  name: "Flange",
  parameters: { outer: 120, thickness: 12, hub: 60, hub_height: 20, bore: 40, bolt_circle: 90, bolt: 9, edge: 1 },
  async model(part) {
    const { bodyId } = await part.step("extrude", "Disc", {
      profile: await part.sketch("Disc", XY, circle("outer", 60)),
      distanceExpression: "thickness",
      resultBodyName: "Flange",
    });
    const onBody = { targetBodyId: bodyId };
    await part.step("extrude", "Hub", {
      ...onBody,
      profile: await part.sketch("Hub", onFace(bodyId, "+Z"), circle("hub", 30)),
      distanceExpression: "hub_height",
      operation: "join",
    });

    const holes = await part.sketch("Holes", XY, circle("bore", 20), {
      kind: "circle",
      cx: 45,
      cy: 0,
      radius: 4.5,
      expressions: { diameter: "bolt", cx: "bolt_circle / 2" },
    });
    const { featureId } = holes;
    // The pattern repeats the second circle of the sketch, the bolt hole, and leaves the bore
    // single.
    const circular = { mode: "circular", ids: ["c2"], count: BOLTS, centerPointId: "origin" };
    await part.ask("sketch.pattern", { featureId, ...circular });
    // The cut starts under the disc and goes up through the hub too, so the volume takes the bore
    // off both heights.
    await part.step("extrude", "Drill", {
      ...onBody,
      profile: holes,
      distance: 1,
      extent: { kind: "throughAll" },
      operation: "cut",
    });
    // The highest circles are the two rims of the hub's top, the bore's and the outer one. At size
    // 1 they lose about 63.9 and 93.2.
    const edges = [{ bodyId, select: "%CIRCLE and >Z" }];
    await part.step("chamfer", "Edges", { edges, distanceExpression: "edge" });
  },
  // The bolt circle is left out because moving the holes within the free ring of the disc changes
  // no volume.
  volumes: ({ outer = 0, thickness = 0, hub = 0, hub_height = 0, bore = 0, bolt = 0, edge = 0 }) => ({
    Flange:
      (disc(outer) - disc(bore) - BOLTS * disc(bolt)) * thickness +
      (disc(hub) - disc(bore)) * hub_height -
      bevel(bore, edge) -
      bevel(hub, -edge),
  }),
  changes: [
    ["bolt_circle", 95],
    ["bolt", 11],
    ["bore", 30],
    ["outer", 140],
    ["thickness", 15],
    ["edge", 2],
  ],
};
