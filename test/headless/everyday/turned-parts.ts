/*
 * Builds bodies by moving a profile instead of extruding it: round an axis, along a helix, along a
 * path, or from one profile to another. Sketches come first, and the closing step takes them by
 * the ids they answered. The elbow alone takes two such steps, the second of which hollows the
 * first.
 */
import { XY } from "../parts/part.ts";

import type { EverydayPart } from "./everyday-part.ts";
import { circle, plane } from "./moves.ts";

const axis = { kind: "world", axis: "Z" };
const tangent = { continuity: "g1" };

/** Revolved, swept and lofted. */
export const TURNED_PARTS: readonly EverydayPart[] = [
  {
    name: "vase",
    async model(part, dice) {
      const wall = dice.size(1.2, 2.4, 0.4);
      const outside = [0, 30, 60, 90].map((z) => [dice.size(18, 32), z] as const);
      // The inner line follows the outer one at a distance of wall, but starts at height 3 to
      // leave a floor. With wall 2, the outer point [25, 0] becomes [23, 3].
      const inside = outside.map(([radius, z]) => [radius - wall, Math.max(z, 3)]);
      const profile = await part.sketch("Section", plane("XZ"));
      const { featureId } = profile;
      await part.ask("sketch.addSpline", { featureId, points: outside });
      await part.ask("sketch.addSpline", { featureId, points: inside });
      // Closes the section at the bottom: from the outer foot to the axis, up the axis by the
      // floor's 3 mm, and out to the inner foot. The next line closes the rim, and both reuse the
      // splines' end points so that no gap is left.
      await part.ask("sketch.addPolyline", { featureId, points: [outside[0], [0, 0], [0, 3], inside[0]] });
      await part.ask("sketch.addPolyline", { featureId, points: [outside[3], inside[3]] });
      await part.step("revolve", "Vase", { profile, axis });
    },
  },
  {
    name: "spring",
    async model(part, dice) {
      const wire = dice.size(0.6, 1.5, 0.1);
      const profile = await part.sketch("Wire", plane("XZ"), circle(wire, dice.size(6, 14)));
      // A pitch of twice the wire's radius would make the turns touch, so at least 0.5 is added.
      // Wire 1 and a draw of 1.5 give a pitch of 3.5 and gaps of 1.5.
      const helix = {
        pitch: 2 * wire + dice.size(0.5, 3, 0.5),
        turns: dice.size(2, 6, 0.25),
        leftHanded: dice.oneOf(true, false),
      };
      await part.step("revolve", "Spring", { profile, axis, helix });
    },
  },
  {
    name: "handle along a spline",
    async model(part, dice) {
      const [width, height] = [dice.size(70, 110), dice.size(22, 35)];
      const { featureId } = await part.sketch("Path", XY);
      const points = [
        [0, 0],
        [width / 5, height],
        [width * 0.8, height],
        [width, 0],
      ];
      // The sweep names its path by curve, so the id of the spline is kept. The spline starts at
      // the origin, where the grip's circle is centred.
      const { entityId } = await part.ask("sketch.addSpline", { featureId, points });
      const profile = await part.sketch("Grip", plane("XZ"), circle(dice.size(3, 6, 0.5)));
      const path = { kind: "sketchCurves", featureId, curves: [entityId] };
      await part.step("sweep", "Handle", { profile, path, profilePosition: "closestEndpoint" });
    },
  },
  {
    name: "elbow duct",
    async model(part, dice) {
      const [bend, inlet, outlet, wall] = [
        dice.size(45, 70),
        dice.size(14, 22),
        dice.size(14, 22),
        dice.size(1.5, 3, 0.5),
      ];
      // Lofts a quarter bend between circles on two upright planes. It runs twice: at full size
      // for the body, then smaller by wall to cut the inside. Inlet 18 and wall 2 give an inner
      // radius of 16.
      const loft = async (less: number, params: object) => {
        const profiles = [
          await part.sketch("Inlet", plane("XZ"), circle(inlet - less, bend)),
          await part.sketch("Outlet", plane("YZ"), circle(outlet - less, bend)),
        ];
        return part.step("loft", "Duct", { profiles, start: tangent, end: tangent, ...params });
      };
      const { bodyId } = await loft(0, {});
      await loft(wall, { operation: "cut", targetBodyId: bodyId });
    },
  },
];
