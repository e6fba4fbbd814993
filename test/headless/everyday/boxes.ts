/*
 * Builds parts that begin as a rectangular block and are then rounded, hollowed, cut or lettered,
 * with sizes drawn from the dice. The id that newBody answers ties the steps of a model together.
 * They are awaited in turn because selectors such as ">Z" pick edges and faces from the shape that
 * the earlier steps left. The order of the draws matters too: each one advances the state of the
 * dice, so a draw added or moved changes the sizes after it for the same seed.
 */
import { onFace, XY } from "../parts/part.ts";

import type { EverydayPart } from "./everyday-part.ts";
import { chamfer, circle, cut, fillet, join, newBody, plane, rectangle, shell } from "./moves.ts";

export const BOXES: readonly EverydayPart[] = [
  {
    name: "tray with a round bottom",
    async model(part, dice) {
      const outline = await part.sketch("Outline", XY, rectangle(dice.size(30, 90), dice.size(25, 60)));
      const body = await newBody(part, outline, dice.size(12, 30));
      // Corners of at least 4.5 stay larger than the bottom radius of at most 4, which in turn
      // stays larger than the wall of at most 2.
      await fillet(part, body, "|Z", dice.size(4.5, 9, 0.5));
      await fillet(part, body, "<Z", dice.size(2.2, 4, 0.1));
      await shell(part, body, ">Z", dice.size(0.8, 2, 0.2));
    },
  },
  {
    name: "tray whose bottom is half as round as its corners",
    async model(part, dice) {
      const outline = await part.sketch("Outline", XY, rectangle(dice.size(30, 90), dice.size(25, 60)));
      const body = await newBody(part, outline, dice.size(12, 30));
      // One draw sets both radii, which keeps them at exactly two to one: 3 gives corners of 6 and
      // a bottom of 3. Two separate draws would lose that.
      const radius = dice.size(2, 4, 0.5);
      await fillet(part, body, "|Z", 2 * radius);
      await fillet(part, body, "<Z", radius);
      await shell(part, body, ">Z", dice.size(0.8, 1.4, 0.2));
    },
  },
  {
    name: "block with a window that ends where its corner begins",
    async model(part, dice) {
      const [half, height, corner] = [dice.size(16, 40), dice.size(14, 30), dice.size(2, 6)];
      const outline = await part.sketch("Outline", XY, rectangle(2 * half, dice.size(20, 50)));
      const body = await newBody(part, outline, height);
      await fillet(part, body, "|Z", corner);
      const width = dice.size(4, 14, 2);
      // Puts the window's right edge at half - corner, exactly where the rounding starts. With
      // half 20, corner 4 and width 6 the centre is 13 and the edge 13 + 3 = 16 = 20 - 4.
      const window = rectangle(width, dice.size(3, 9), [half - corner - width / 2, height / 2]);
      // The sketch plane runs through the middle of the block, hence the symmetric cut. Its 200
      // goes well past a block at most 50 deep.
      await cut(part, body, await part.sketch("Window", plane("XZ"), window), 200, true);
    },
  },
  {
    name: "housing with ports and bosses",
    async model(part, dice) {
      const [length, width, height] = [dice.size(50, 110), dice.size(36, 70), dice.size(18, 34)];
      const body = await newBody(part, await part.sketch("Outline", XY, rectangle(length, width)), height);
      await fillet(part, body, "|Z", dice.size(3, 8));
      await shell(part, body, ">Z", dice.size(1.2, 2.4, 0.4));
      if (dice.oneOf(true, false)) await chamfer(part, body, "<Z", 0.6);
      // Boss centres lie 8 to 11 in from the outer sides. A length of 80 and a draw of 10 give x =
      // 30, and atCorners mirrors that to -30.
      const [x, y] = [length / 2 - dice.size(8, 11), width / 2 - dice.size(8, 11)];
      const atCorners = (radius: number) => [-x, x].flatMap((cx) => [-y, y].map((cy) => circle(radius, cx, cy)));
      // Bosses start at 0.5, inside a floor at least 1.2 thick, so they overlap it instead of
      // merely touching. The screw holes start at 3, above the thickest floor of 2.4, and leave it
      // closed.
      await join(part, body, await part.sketch("Bosses", plane("XY", 0.5), ...atCorners(3.5)), dice.size(5, 12));
      await cut(part, body, await part.sketch("Screws", plane("XY", 3), ...atCorners(1.25)), height);
      // The slot is 4 high around height - 5, so 3 mm of wall remain above it. Its cut starts in
      // the middle of the housing and opens one wall, not both.
      const plug = rectangle(dice.size(8, 14), 4, [dice.size(-6, 6), height - 5]);
      await cut(part, body, await part.sketch("Plug", plane("XZ"), plug), width);
      const cable = circle(dice.size(2, 4, 0.5), dice.size(-3, 3), height / 2);
      await cut(part, body, await part.sketch("Cable", plane("YZ"), cable), length);
    },
  },
  {
    name: "block rounded all over",
    async model(part, dice) {
      const place = [dice.size(-40, 40, 0.1), dice.size(-40, 40, 0.1)];
      const ground = plane(dice.oneOf("XY", "XZ", "YZ"), dice.size(-9, 9, 0.3));
      const outline = await part.sketch("Outline", ground, rectangle(dice.size(14, 60), dice.size(14, 40), place));
      // The shortest side is 12 and the largest radius 5, so two roundings facing each other still
      // leave 2 mm between them.
      await fillet(part, await newBody(part, outline, dice.size(12, 25)), "%LINE", dice.size(0.5, 5, 0.5));
    },
  },
  {
    name: "sign with letters",
    async model(part, dice) {
      const body = await newBody(part, await part.sketch("Outline", XY, rectangle(70, 26)), dice.size(2, 5));
      await fillet(part, body, "|Z", dice.size(2, 8));
      const profile = await part.sketch("Text", onFace(body, "+Z"));
      const text = { text: dice.oneOf("Ada", "No 42", "Tür", "B&Q", "g8"), height: dice.size(7, 12), align: "center" };
      await part.ask("sketch.addText", { featureId: profile.featureId, position: [0, -4], ...text });
      const depth = dice.size(0.6, 1.2, 0.2);
      // The sign of the distance decides the side: letters are raised by depth, or sunk by -depth.
      // At 1.2 they never pierce a plate at least 2 thick.
      await (dice.oneOf(true, false) ? join(part, body, profile, depth) : cut(part, body, profile, -depth));
    },
  },
];
