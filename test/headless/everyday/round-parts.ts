/*
 * Builds parts from round profiles: a circle is extruded, then rounded, hollowed, joined or cut.
 * As with the boxes, selectors refer to the body as it stands, so the order of the steps decides
 * which edges they find.
 */
import { XY } from "../parts/part.ts";

import type { EverydayPart } from "./everyday-part.ts";
import { chamfer, circle, cut, fillet, join, newBody, plane, shell } from "./moves.ts";

export const ROUND_PARTS: readonly EverydayPart[] = [
  {
    name: "cup with a hole in its side",
    async model(part, dice) {
      const [radius, height] = [dice.size(12, 40), dice.size(25, 70)];
      const body = await newBody(part, await part.sketch("Outline", XY, circle(radius)), height);
      await fillet(part, body, "<Z", dice.size(3, 8));
      await shell(part, body, ">Z", dice.size(1, 2.4, 0.2));
      // The centre lies 9 below the rim, so even a radius of 5 leaves 4 mm above the hole. The cut
      // starts at the axis and pierces one side of the cup.
      const hole = circle(dice.size(2, 5), dice.size(-3, 3), height - 9);
      await cut(part, body, await part.sketch("Hole", plane(dice.oneOf("XZ", "YZ")), hole), 2 * radius);
    },
  },
  {
    name: "tee with a rounded crotch",
    async model(part, dice) {
      const radius = dice.size(6, 15, 0.5);
      const body = await newBody(part, await part.sketch("Run", plane("YZ", -30), circle(radius)), 60);
      const branch = circle(radius - dice.size(1.5, 3.5, 0.5));
      // The branch begins at the axis of the run and is thinner than it. At 25 or more it rises at
      // least 10 above the thickest run, whose radius is 15.
      await join(part, body, await part.sketch("Branch", XY, branch), dice.size(25, 40));
      await part.step("fillet", "Crotch", { rules: [{ kind: "concave", bodyId: body }], radius: dice.size(1, 2, 0.5) });
    },
  },
  {
    name: "knob with a dome",
    async model(part, dice) {
      const radius = dice.size(8, 18);
      const body = await newBody(part, await part.sketch("Outline", XY, circle(radius)), radius + dice.size(3, 9));
      // Taking away 0 makes the rounding as large as the knob's radius, so the flat top vanishes.
      // With radius 12 the choices are 12, 11 and 8, and the last leaves a flat of radius 4.
      await fillet(part, body, ">Z", radius - dice.oneOf(0, 1, 4));
      await cut(part, body, await part.sketch("Shaft", XY, circle(dice.size(2, 3.2, 0.1))), 7);
      await chamfer(part, body, "<Z", 0.4);
    },
  },
];
