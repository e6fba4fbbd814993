/*
 * Builds hardware in two ways: the bracket, the cup and the bolt grow from sketches and
 * extrusions, while the nut, the gear and the hinge come ready from a single step of the program.
 * Steps that need one certain face get it by key. Some of those keys begin with the id of the
 * feature that made the face, so that feature has to be built before the lookup.
 */
import { onFace, XY, type Modeller } from "../parts/part.ts";

import type { Dice, EverydayPart } from "./everyday-part.ts";
import { circle, join, newBody, plane, rectangle, shell } from "./moves.ts";

/**
 * Scatters generated parts over planes, places and turns. A call takes five draws before the
 * part's own sizes are rolled. The rotation stops at 355, since 360 would repeat 0.
 */
const placed = (dice: Dice) => ({
  plane: plane(dice.oneOf("XY", "XZ", "YZ"), dice.size(-20, 20)),
  center: [dice.size(-40, 40), dice.size(-40, 40), 0],
  rotation: dice.size(0, 355, 5),
});

/** The first face whose key begins so. */
async function faceOf(part: Modeller, bodyId: string, beginning: string) {
  // Without a match the key is undefined and nothing is thrown here, so a wrong beginning shows up
  // no sooner than in the step that receives the face.
  const faces: readonly { readonly key: string }[] = Object(await part.ask("faces.list", { bodyId }));
  return { bodyId, key: faces.find(({ key }) => key.startsWith(beginning))?.key };
}

export const HARDWARE: readonly EverydayPart[] = [
  {
    name: "ribbed bracket with counterbores",
    async model(part, dice) {
      const [leg, width, wall] = [dice.size(35, 60), dice.size(30, 44, 2), dice.size(4, 6, 0.5)];
      // Centring at leg / 2 makes the foot span x from 0 to leg. The back spans 0 to wall from the
      // same ground, so the two overlap in the corner and form an L with both arms leg long.
      const body = await newBody(part, await part.sketch("Foot", XY, rectangle(leg, width, [leg / 2, 0])), wall);
      await join(part, body, await part.sketch("Back", XY, rectangle(wall, width, [wall / 2, 0])), leg);
      // The slope runs from the top of the foot, at height wall, to the inner side of the back, at
      // x = wall. Both ends therefore lie on the bracket, and the rib fills the corner beneath the
      // line.
      const entities = [
        { id: "foot", kind: "point", x: dice.size(20, 30), y: wall },
        { id: "back", kind: "point", x: wall, y: dice.size(15, 30) },
        { id: "slope", kind: "line", a: "foot", b: "back" },
      ];
      const { featureId: sketchId } = await part.step("sketch", "Slope", { plane: plane("XZ"), entities });
      await part.step("rib", "Rib", { sketchId, entityIds: ["slope"], thickness: dice.size(2, 4, 0.5) });
      // Two screws mirrored across the width: leg 50 and width 36 give u = 41 and v = -11 and 11.
      // A counterbore of at most 3 leaves 1 mm or more of the thinnest foot, which is 4.
      await part.step("hole", "Screws", {
        face: { bodyId: body, select: "<Z" },
        placements: [-1, 1].map((side) => ({ kind: "point", u: leg - 9, v: side * (width / 2 - 7) })),
        diameter: 4.5,
        holeType: "counterbore",
        counterboreDiameter: 8,
        counterboreDepth: dice.size(1, 3, 0.5),
      });
    },
  },
  {
    name: "cup with text round it",
    async model(part, dice) {
      const profile = await part.sketch("Outline", XY, circle(dice.size(20, 40)));
      const { featureId, bodyId } = await part.step("extrude", "Cup", {
        profile,
        distance: 50,
        taper: dice.oneOf(0, -6),
      });
      // Looked up before the shell, while the outside is the cup's one round side. The key is kept
      // for the emboss step at the end.
      const face = await faceOf(part, bodyId, `${featureId}:side`);
      await shell(part, bodyId, ">Z", 2.4);
      // The lettering plane stands clear of the cup: the largest radius is 40, and a taper of 6°
      // over 50 changes it by about 5.3, still short of 50.
      const lettering = await part.sketch("Lettering", plane(dice.oneOf("XZ", "YZ"), 50));
      const text = { text: dice.oneOf("Oda", "No 42", "Tür", "B&Q"), height: dice.size(8, 14), align: "center" };
      await part.ask("sketch.addText", { featureId: lettering.featureId, position: [0, 20], ...text });
      await part.step("emboss", "Name", { profile: lettering, face, depth: dice.oneOf(0.8, -0.6) });
    },
  },
  {
    name: "bolt with its nut",
    async model(part, dice) {
      const diameter = dice.oneOf(4, 5, 6, 8, 10);
      const size = `M${diameter}`;
      // circle takes a radius, so the head is twice as wide as the shank: for M8 it measures 16
      // across and the shank 8.
      const bolt = await newBody(part, await part.sketch("Head", XY, circle(diameter)), 4);
      const shank = await join(
        part,
        bolt,
        await part.sketch("Shank", onFace(bolt, ">Z"), circle(diameter / 2)),
        dice.size(8, 14),
      );
      // The shank's side carries the id of the join, not that of the body's first extrusion, hence
      // the answer of join is kept.
      const face = await faceOf(part, bolt, `${shank.featureId}:side`);
      const thread = await part.step("thread", "Thread", {
        face,
        family: "metric",
        size,
        length: { kind: "full" },
        fit: "normal",
        modelled: true,
      });
      const nut = await part.step("fastener", "Nut", {
        ...placed(dice),
        operation: "new",
        part: "nut",
        size,
        thread: "modelled",
      });
      // The nut's face is chosen by its surface instead of its key: the first cylinder in the
      // list. The bolt's side of the pair is the crest made by the thread step, so the thread must
      // come before it.
      const faces: readonly { key: string; surface: string }[] = Object(
        await part.ask("faces.list", { bodyId: nut.bodyId }),
      );
      await part.step("screwOn", "Screw On", {
        face: { bodyId: nut.bodyId, key: faces.find(({ surface }) => surface === "cylinder")?.key },
        target: await faceOf(part, bolt, `${thread.featureId}:crest`),
        advance: dice.size(2, 6, 0.5),
      });
    },
  },
  {
    name: "gear",
    // The widest bore, 5, leaves 1.5 mm of wall around it in the hub of 8.
    async model(part, dice) {
      await part.step("gear", "Gear", {
        ...placed(dice),
        operation: "new",
        module: dice.size(1, 3, 0.25),
        teeth: dice.size(12, 60),
        pressureAngle: dice.oneOf(20, 14.5, 25),
        profileShift: dice.size(-0.3, 0.4, 0.1),
        faceWidth: dice.size(4, 12),
        backlash: 0.1,
        bore: dice.oneOf(0, 3, 5),
        hubDiameter: 8,
        hubLength: dice.oneOf(0, 5),
      });
    },
  },
  {
    name: "pin hinge",
    // Steps of 2 from 3 keep the number of knuckles odd: 3, 5, 7 or 9. The thickest pin, 3.6, in
    // the smallest knuckle, 6, leaves 1.2 mm on either side for clearance and wall together.
    async model(part, dice) {
      await part.step("pinHinge", "Hinge", {
        ...placed(dice),
        length: dice.size(25, 80),
        leafWidth: dice.size(8, 25),
        leafThickness: dice.size(1.6, 4, 0.4),
        knuckleDiameter: dice.size(6, 10),
        pinDiameter: dice.size(2, 3.6, 0.2),
        knuckles: dice.size(3, 9, 2),
        clearance: dice.size(0.2, 0.5, 0.05),
      });
    },
  },
];
