/*
 * Builds a parametric box with four screw bosses and, beside it, a lid with a lip that fits inside
 * the walls. The parameters are created first, because the later steps name them in formulas.
 * Shapes are drawn with plain numbers worked out from the default values and then tied to
 * formulas, so a changed default needs its numbers changed as well.
 */
import {
  circleProfile,
  nearlyEqual,
  onFace,
  rectangleProfile,
  templateApi,
  type TemplateApi,
  type TemplateCall,
} from "./template-api.ts";

/** 8 mm from the sides of the box, whatever its size. */
const SCREWS = [
  [8, 8, {}],
  [72, 8, { cx: "width - 8" }],
  [8, 52, { cy: "depth - 8" }],
  [72, 52, { cx: "width - 8", cy: "depth - 8" }],
] as const;
/** The lid lies beside the box. */
const LID_SCREWS = [
  [98, 8, { cx: "width + 18" }],
  [162, 8, { cx: "2 * width + 2" }],
  [98, 52, { cx: "width + 18", cy: "depth - 8" }],
  [162, 52, { cx: "2 * width + 2", cy: "depth - 8" }],
] as const;

export async function buildEnclosureTemplate(call: TemplateCall): Promise<void> {
  const api = templateApi(call);
  await api.param("width", 80);
  await api.param("depth", 60);
  await api.param("height", 30);
  await api.param("wall", 2);
  await api.param("clearance", 0.2);
  await api.param("screw_clear", 3.4);
  const box = await buildBox(api);
  const lid = await buildLid(api);
  await api.create("setAppearance", { bodyId: box, color: "#5B7FA6" });
  await api.create("setAppearance", { bodyId: lid, color: "#D9A441" });
}

async function buildBox(api: TemplateApi): Promise<string> {
  const outline = await api.sketch("XY", rectangleProfile(0, 0, 80, 60));
  await api.drive(outline, { width: "width", height: "depth" });
  const bodyId = await api.extrude(outline, { distanceExpression: "height", resultBodyName: "Enclosure" });
  // Rounded before the shell is made, so the inner corners follow at 4 - 2 = 2 mm and the wall
  // stays equally thick around them.
  await api.fillet(bodyId, "|Z", 4);
  await api.create("shell", { faces: [{ bodyId, select: ">Z" }], thicknessExpression: "wall" });

  // The lowest face that looks up is the floor inside the shell, not the rim.
  const floor = onFace({ bodyId, select: "+Z and <Z" });
  const bosses = await api.sketch(floor, ...SCREWS.map(([x, y, formulas]) => circleProfile(x, y, 3.5, formulas)));
  // With the defaults 30 - 2 - 4 = 24 mm, from the floor at z = 2 up to z = 26. That leaves 4 mm
  // below the rim for the lid's lip.
  await api.extrude(bosses, { distanceExpression: "height - wall - 4", operation: "join", targetBodyId: bodyId });
  // All four tops lie at z = 26. Sorting by x and then y picks the one at (8, 8), in whatever
  // order the faces are listed.
  const [bossTop] = (await api.faces(bodyId, "+Z"))
    .filter(({ at }) => nearlyEqual(at[2], 26))
    .toSorted((a, b) => a.at[0] - b.at[0] || a.at[1] - b.at[1]);
  // One boss's top is the plane for all four circles, since the tops are level. The cut is min(20,
  // 24) = 20 mm deep with the defaults, and 14 mm in a box 20 mm high.
  const pilots = await api.sketch(
    onFace(bossTop?.ref),
    ...SCREWS.map(([x, y, formulas]) => circleProfile(x, y, 1.25, formulas)),
  );
  // In a low box they end on the floor.
  await api.extrude(pilots, {
    distanceExpression: "-min(20, height - wall - 4)",
    operation: "cut",
    targetBodyId: bodyId,
  });
  return bodyId;
}

async function buildLid(api: TemplateApi): Promise<string> {
  const outline = await api.sketch("XY", rectangleProfile(90, 0, 80, 60));
  await api.drive(outline, { x: "width + 10", width: "width", height: "depth" });
  const bodyId = await api.extrude(outline, { distanceExpression: "wall", resultBodyName: "Lid" });
  await api.fillet(bodyId, "|Z", 4);

  const lip = await api.sketch(
    onFace({ bodyId, select: ">Z" }),
    rectangleProfile(92.2, 2.2, 75.6, 55.6),
    ...LID_SCREWS.map(([x, y, formulas]) => circleProfile(x, y, 1.7, { ...formulas, diameter: "screw_clear" })),
  );
  // These formulas reach the dimensions of the first shape alone, so the rectangle must stay ahead
  // of the circles, which carry their own. With the defaults x is 80 + 10 + 2 + 0.2 = 92.2 and the
  // width 80 - 2 * 2.2 = 75.6, as drawn above.
  await api.drive(lip, {
    x: "width + 10 + wall + clearance",
    y: "wall + clearance",
    width: "width - 2 * (wall + clearance)",
    height: "depth - 2 * (wall + clearance)",
  });
  // Ends 1 mm above the bosses once the lid is on, as their tops lie 4 mm under the rim.
  await api.extrude(lip, { distance: 3, operation: "join", targetBodyId: bodyId });
  // As far from the box in its corners as along its sides.
  await api.fillet(bodyId, "|Z and >Z", "max(4 - wall - clearance, 0.2)");
  // Placed by the centres of the lip sketch's circles, so the holes move with the formulas of
  // those circles.
  await api.create("hole", {
    face: { bodyId, select: "<Z" },
    placements: lip.circles.map((entityId) => ({ kind: "sketchPoint", featureId: lip.featureId, entityId })),
    diameterExpression: "screw_clear",
    thread: "M3",
  });
  return bodyId;
}
