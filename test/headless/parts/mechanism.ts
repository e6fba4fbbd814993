/*
 * Models four groups of bodies in one project and answers their ids by role, with the two thread
 * faces that belong together. The gears fit the pins by numbers that depend on each other, so
 * module, teeth, pin places and bores must change together. The nut starts beside the bolt and is
 * screwed on only after the crest faces of both are known.
 */
import { XY, type Modeller } from "./part.ts";

const standing = (x: number, y: number, offset = 0) => ({ plane: { ...XY, offset }, center: [x, y, 0], rotation: 0 });

/** What the groove of a thread has left of the cylinder that it was cut into. */
async function crestOf(modeller: Modeller, bodyId: string) {
  const faces = Object.values(await modeller.ask("faces.list", { bodyId })).map((face) => Object(face));
  // The crest is a cylindrical side face with an edge on the thread. If no face fits, taking the
  // key throws.
  const { key } = faces.find(
    (face) => face.surface === "cylinder" && face.key.includes(":side") && String(face.edgeKeys).includes(":thread"),
  );
  return { bodyId, key };
}

/** Loose bodies: gears of 20 and 40 teeth on the pins of a plate, a hinge, and a nut M16 on its bolt. */
export async function modelMechanism(modeller: Modeller) {
  const outline = { kind: "rectangle", center: [5, 0], width: 80, height: 50 };
  const plate = await modeller.step("extrude", "Plate", {
    profile: await modeller.sketch("Outline", XY, outline),
    distance: 4,
  });
  // The pins are 30 mm apart, which is the centre distance of the gears: (20 + 40) / 2 at module
  // 1.
  const circles = [-15, 15].map((x) => ({ kind: "circle", cx: x, cy: 0, radius: 2.5 }));
  const pins = await modeller.sketch("Pin circles", XY, ...circles);
  await modeller.step("extrude", "Pins", {
    profile: pins,
    distance: 12,
    operation: "join",
    targetBodyId: plate.bodyId,
  });

  const gear = {
    module: 1,
    pressureAngle: 20,
    profileShift: 0,
    faceWidth: 6,
    backlash: 0.1,
    bore: 5.4,
    operation: "new",
  };
  // The plate is 4 thick, so 4.3 leaves a gap of 0.3 under the gears. The bore of 5.4 leaves 0.2
  // round a pin of 5.
  const pinion = await modeller.step("gear", "Pinion", { ...standing(-15, 0, 4.3), ...gear, teeth: 20 });
  // Half a tooth pitch, 360 / 40 / 2 = 4.5°, turns a gap towards the pinion's tooth. It has to
  // come after the spread, which sets the rotation to 0.
  const wheel = await modeller.step("gear", "Wheel", { ...standing(15, 0, 4.3), ...gear, teeth: 40, rotation: 4.5 });

  const leaves = { length: 40, leafWidth: 20, leafThickness: 2.4, knuckleDiameter: 8, pinDiameter: 4 };
  const hinge = await modeller.step("pinHinge", "Hinge", {
    ...standing(-10, 55),
    ...leaves,
    knuckles: 3,
    clearance: 0.3,
  });

  const fastener = { size: "M16", thread: "modelled", operation: "new" };
  const bolt = await modeller.step("fastener", "Bolt", {
    ...standing(40, 55, 16),
    ...fastener,
    part: "screw",
    length: 30,
    flip: true,
  });
  const nut = await modeller.step("fastener", "Nut", { ...standing(80, 55), ...fastener, part: "nut" });
  const [face, target] = [await crestOf(modeller, nut.bodyId), await crestOf(modeller, bolt.bodyId)];
  // The nut's face moves and the bolt's stays, the same roles as in the answer below.
  await modeller.step("screwOn", "Nut on bolt", { face, target, advance: 18 });
  // A step answers only its first new body, so the hinge's second leaf is named by a suffix to
  // that id.
  return {
    plate: plate.bodyId,
    pinion: pinion.bodyId,
    wheel: wheel.bodyId,
    leaf: hinge.bodyId,
    lid: `${hinge.bodyId}:1`,
    bolt: bolt.bodyId,
    nut: nut.bodyId,
    threads: { moving: face, fixed: target },
  };
}
