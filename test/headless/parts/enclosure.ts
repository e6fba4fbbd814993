/*
 * Models a shelled box and a separate lid, and gives the volume of each from areas of rounded
 * rectangles. The lid is sketched on the rim of the finished box, so the box steps come first.
 * Wall, play and corner radius are linked: the lip keeps the same gap along the sides and round
 * the corners only if its radius shrinks with its outline.
 */
import { offCorner, onFace, XY, type Part } from "./part.ts";

const plate = (width: number, length: number, radius: number): number => width * length - 4 * offCorner(radius);

/** A rounded box with thin walls, and a lid whose lip reaches into it with some play. */
export const ENCLOSURE: Part = {
  name: "Enclosure",
  parameters: { length: 100, width: 60, height: 30, wall: 2, corner: 6, play: 0.2, lip: 3 },
  async model(part) {
    const outline = {
      kind: "rectangle",
      center: [0, 0],
      width: 100,
      height: 60,
      expressions: { width: "length", height: "width" },
    };
    const round = (bodyId: string, select: string, radiusExpression: string) =>
      part.step("fillet", "Corners", { edges: [{ bodyId, select }], radiusExpression });

    const { bodyId: box } = await part.step("extrude", "Block", {
      profile: await part.sketch("Outline", XY, outline),
      distanceExpression: "height",
      resultBodyName: "Box",
    });
    // Rounding before the shell gives the cavity corners of radius corner - wall, here 6 - 2 = 4,
    // as the volume expects.
    await round(box, "|Z", "corner");
    const top = { bodyId: box, select: "+Z" };
    await part.step("shell", "Walls", { bodyId: box, faces: [top], thicknessExpression: "wall" });

    const { bodyId: lid } = await part.step("extrude", "Cover", {
      profile: await part.sketch("Cover outline", onFace(box, "+Z and >Z"), outline),
      distanceExpression: "wall",
      resultBodyName: "Lid",
    });
    await round(lid, "|Z", "corner");
    // The expressions decide the size: 100 - 2 * 2.2 = 95.6 by 55.6, not the rough 95 by 55.
    const inside = {
      kind: "rectangle",
      center: [0, 0],
      width: 95,
      height: 55,
      expressions: { width: "length - 2 * (wall + play)", height: "width - 2 * (wall + play)" },
    };
    await part.step("extrude", "Lip", {
      profile: await part.sketch("Lip outline", onFace(lid, "-Z"), inside),
      distanceExpression: "lip",
      operation: "join",
      targetBodyId: lid,
    });
    // Only the lowest upright edges are the lip's, as those of the cover are round already. The
    // radius is 6 - 2 - 0.2 = 3.8 and must stay above zero.
    await round(lid, "|Z and <Z", "corner - wall - play");
  },
  volumes({ length = 0, width = 0, height = 0, wall = 0, corner = 0, play = 0, lip = 0 }) {
    // The outline moved inwards by some distance, corners included. The box is the full block less
    // its cavity: about 5969.1 * 30 - 5362.3 * 28 = 28929.
    const inset = (by: number): number => plate(length - 2 * by, width - 2 * by, corner - by);
    return { Box: inset(0) * height - inset(wall) * (height - wall), Lid: inset(0) * wall + inset(wall + play) * lip };
  },
  changes: [
    ["length", 140],
    ["wall", 3],
    ["play", 0.35],
    ["corner", 9],
    ["height", 25],
  ],
};
