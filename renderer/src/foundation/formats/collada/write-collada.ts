/*
 * Builds a COLLADA 1.4.1 document as text from the mesh parts of a robot's link. Each part yields
 * an effect, a material, a geometry and a node, written into separate libraries and tied together
 * by ids that share the part's prefix. Coordinates are written unscaled under a unit of one metre
 * with Z up, so the parts have to come that way.
 */
import { hexToRgb01 } from "../hex-colour.ts";
import { PRODUCER } from "../producer.ts";
import type { LinkMeshPart } from "../robots/link-mesh.ts";
import { roundToDigits } from "../xml/xml-number.ts";
import { escapeXml } from "../xml/xml-text.ts";

const formatFloatList = (values: ArrayLike<number>, digits: number): string =>
  Array.from(values, (value) => roundToDigits(value, digits)).join(" ");

/**
 * Expects whole x, y, z triples: the array's count is of single numbers, the accessor's of points,
 * so 12 values give 12 and 4.
 */
function sourceText(id: string, values: Float32Array, digits: number): string {
  const parameters = ["X", "Y", "Z"].map((axis) => `<param name="${axis}" type="float"/>`).join("");
  return (
    `<source id="${id}"><float_array id="${id}-a" count="${values.length}">${formatFloatList(values, digits)}</float_array>` +
    `<technique_common><accessor source="#${id}-a" count="${values.length / 3}" stride="3">${parameters}</accessor>` +
    `</technique_common></source>`
  );
}

/**
 * The fourth number of the colour is its alpha, here fully opaque.
 */
const effectText = ({ color }: LinkMeshPart, id: string): string =>
  `<effect id="${id}-effect"><profile_COMMON><technique sid="common"><phong><diffuse>` +
  `<color>${formatFloatList([...hexToRgb01(color), 1], 4)}</color>` +
  `</diffuse></phong></technique></profile_COMMON></effect>`;

const materialText = ({ name }: LinkMeshPart, id: string): string =>
  `<material id="${id}-material" name="${escapeXml(name)}"><instance_effect url="#${id}-effect"/></material>`;

function geometryText({ name, mesh: { positions, normals, indices } }: LinkMeshPart, id: string): string {
  // Each index stands twice, once for the position (offset 0) and once for the normal (offset 1),
  // as both lists run in parallel: the triangle 0 1 2 becomes "0 0 1 1 2 2".
  const corners = Array.from(indices, (index) => `${index} ${index}`).join(" ");
  return (
    `<geometry id="${id}-mesh" name="${escapeXml(name)}"><mesh>` +
    sourceText(`${id}-pos`, positions, 7) +
    sourceText(`${id}-nrm`, normals, 5) +
    `<vertices id="${id}-vtx"><input semantic="POSITION" source="#${id}-pos"/></vertices>` +
    `<triangles material="mat" count="${indices.length / 3}">` +
    `<input semantic="VERTEX" source="#${id}-vtx" offset="0"/><input semantic="NORMAL" source="#${id}-nrm" offset="1"/>` +
    `<p>${corners}</p></triangles></mesh></geometry>`
  );
}

/**
 * The symbol "mat" has to equal the `material` of the triangles in `geometryText`; through it the
 * node binds the part's own material to them.
 */
const nodeText = ({ name }: LinkMeshPart, id: string): string =>
  `<node id="${id}-node" name="${escapeXml(name)}"><instance_geometry url="#${id}-mesh"><bind_material>` +
  `<technique_common><instance_material symbol="mat" target="#${id}-material"/></technique_common>` +
  `</bind_material></instance_geometry></node>`;

/** The parts of a robot's link in one COLLADA document, each in its colour. */
export function writeColladaMeshes(parts: readonly LinkMeshPart[], linkName: string): string {
  // Ids come from the position in the list (m0, m1), not from the names, so parts with equal names
  // don't clash and the four texts of a part agree.
  const ofEach = (textOf: (part: LinkMeshPart, id: string) => string): string =>
    parts.map((part, index) => textOf(part, `m${index}`)).join("");
  return [
    '<?xml version="1.0" encoding="utf-8"?>',
    '<COLLADA xmlns="http://www.collada.org/2005/11/COLLADASchema" version="1.4.1">',
    `<asset><contributor><authoring_tool>${PRODUCER}</authoring_tool></contributor><unit name="meter" meter="1"/><up_axis>Z_UP</up_axis></asset>`,
    `<library_effects>${ofEach(effectText)}</library_effects>`,
    `<library_materials>${ofEach(materialText)}</library_materials>`,
    `<library_geometries>${ofEach(geometryText)}</library_geometries>`,
    `<library_visual_scenes><visual_scene id="scene" name="${escapeXml(linkName)}">${ofEach(nodeText)}</visual_scene></library_visual_scenes>`,
    '<scene><instance_visual_scene url="#scene"/></scene>',
    "</COLLADA>",
    "",
  ].join("\n");
}
