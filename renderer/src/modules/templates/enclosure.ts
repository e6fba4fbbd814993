import {
  circleProfile,
  holesAt,
  nearlyEqual,
  onFace,
  rectangleProfile,
  templateApi,
  type TemplateApi,
  type TemplateCall,
} from "./template-api.ts";

const SCREWS = [
  [8, 8],
  [72, 8],
  [8, 52],
  [72, 52],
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
  await api.fillet(bodyId, "|Z", 4);
  await api.create("shell", { faces: [{ bodyId, select: ">Z" }], thicknessExpression: "wall" });

  const floor = onFace({ bodyId, select: "+Z and <Z" });
  const bosses = await api.sketch(floor, ...SCREWS.map(([x, y]) => circleProfile(x, y, 3.5)));
  await api.extrude(bosses, { distanceExpression: "height - wall - 4", operation: "join", targetBodyId: bodyId });
  const [bossTop] = (await api.faces(bodyId, "+Z"))
    .filter(({ at }) => nearlyEqual(at[2], 26))
    .toSorted((a, b) => a.at[0] - b.at[0] || a.at[1] - b.at[1]);
  const pilots = await api.sketch(onFace(bossTop?.ref), ...SCREWS.map(([x, y]) => circleProfile(x, y, 1.25)));
  await api.extrude(pilots, { distance: -20, operation: "cut", targetBodyId: bodyId });
  return bodyId;
}

async function buildLid(api: TemplateApi): Promise<string> {
  const outline = await api.sketch("XY", rectangleProfile(90, 0, 80, 60));
  await api.drive(outline, { x: "width + 10", width: "width", height: "depth" });
  const bodyId = await api.extrude(outline, { distanceExpression: "wall", resultBodyName: "Lid" });
  await api.fillet(bodyId, "|Z", 4);

  const lip = await api.sketch(onFace({ bodyId, select: ">Z" }), rectangleProfile(92.2, 2.2, 75.6, 55.6));
  await api.drive(lip, {
    x: "width + 10 + wall + clearance",
    y: "wall + clearance",
    width: "width - 2 * (wall + clearance)",
    height: "depth - 2 * (wall + clearance)",
  });
  await api.extrude(lip, { distance: 3, operation: "join", targetBodyId: bodyId });
  await api.fillet(bodyId, "|Z and >Z", 1.8);
  await api.create("hole", {
    face: { bodyId, select: "<Z" },
    placements: holesAt([98, 8], [162, 8], [98, 52], [162, 52]),
    diameterExpression: "screw_clear",
    thread: "M3",
  });
  return bodyId;
}
