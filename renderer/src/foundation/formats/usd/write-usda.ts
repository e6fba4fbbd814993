/*
 * Writes bodies as a USD text scene, with the meshes in one scope and the materials in another.
 * While the meshes are written, binding collects the materials they use in a map, so the materials
 * can be written only after the last mesh. One generator names meshes and materials alike.
 * Positions are divided by the factor of the unit, and metersPerUnit lets a reader undo that.
 */
import { UNIT_FACTORS, type DisplayUnit } from "#foundation/basics/text/display-units.ts";

import { srgbToLinear } from "../hex-colour.ts";
import type { BodyWithMaterials, ExportMaterial } from "../mesh-files/export-material.ts";
import { materialGroups, materialKey } from "../mesh-files/material-groups.ts";
import { PRODUCER } from "../producer.ts";
import { decimalText, TextWriter } from "../text-writer.ts";

/** Renderers ignore the binding of a prim that doesn't declare it. */
const BINDS_MATERIAL = 'prepend apiSchemas = ["MaterialBindingAPI"]';

/** The scene as text: a mesh for each body, with a subset for each look of its faces. */
export function writeUsda(bodies: readonly BodyWithMaterials[], unit: DisplayUnit): Uint8Array<ArrayBuffer> {
  const freeName = usdIdentifiers();
  const materials = new Map<string, { readonly name: string; readonly material: ExportMaterial }>();
  // Returns the line that binds a material and registers the material on first use. Those with
  // equal keys share one entry, named after the first of them. A name is asked for only when the
  // key is new, since asking reserves it.
  const binding = (material: ExportMaterial): string => {
    const key = materialKey(material);
    const named = materials.get(key) ?? { name: freeName(`M_${material.name}`), material };
    materials.set(key, named);
    return `rel material:binding = </Root/Materials/${named.name}>`;
  };

  // The scale here has to match the division in writeMesh: with a factor of 10, metersPerUnit is
  // 0.01 and a coordinate of 25 mm is written as 2.5.
  const out = new TextWriter().text(`#usda 1.0
(
    defaultPrim = "Root"
    metersPerUnit = ${decimalText(UNIT_FACTORS[unit] / 1000)}
    upAxis = "Z"
    doc = "${PRODUCER}"
)

def Xform "Root" (
    kind = "component"
)
{
    def Scope "Geometry"
    {
`);
  for (const body of bodies) writeMesh(out, body, freeName(body.name), UNIT_FACTORS[unit], binding);
  out.lines("    }", '    def Scope "Materials"', "    {");
  for (const { name, material } of materials.values()) out.lines(materialBlock(name, material));
  return out.lines("    }", "}").bytes();
}

/** Gives names as the format allows them, each once. */
function usdIdentifiers(): (name: string) => string {
  const taken = new Set<string>();
  return (name) => {
    // Other characters become underscores, and a name that is empty or starts with a digit gets
    // one in front, so "2nd part" turns into "_2nd_part".
    const stem = name.replaceAll(/[^A-Za-z\d_]/gu, "_").replace(/^(?![A-Za-z_])/u, "_");
    let free = stem;
    // Each candidate is held against the names given so far. If Part and Part_2 are taken, another
    // Part becomes Part_3.
    for (let count = 2; taken.has(free); count++) free = `${stem}_${count}`;
    taken.add(free);
    return free;
  };
}

function writeMesh(
  out: TextWriter,
  body: BodyWithMaterials,
  name: string,
  factor: number,
  binding: (material: ExportMaterial) => string,
): void {
  const { positions, normals, indices } = body.mesh;
  const groups = materialGroups(body);
  out.text(`        def Mesh "${name}" (
            ${BINDS_MATERIAL}
        )
        {
            uniform token subdivisionScheme = "none"
            int[] faceVertexCounts = `);
  // Faces are triangles throughout, so each count is 3 and fits in a byte.
  writeIntegers(out, new Uint8Array(indices.length / 3).fill(3));
  writeIntegers(out.text("\n            int[] faceVertexIndices = "), indices);
  writeVectors(out.text("\n            point3f[] points = "), positions, factor);
  // Normals are directions, so the unit must not scale them.
  writeVectors(out.text("\n            normal3f[] normals = "), normals, 1);
  // The mesh as a whole is bound to the material of its first group, or to that of the body when
  // there are no groups.
  out.lines(` (
                interpolation = "vertex"
            )
            uniform token orientation = "rightHanded"
            ${binding(groups[0]?.material ?? body.material)}`);
  // With a single group the binding of the mesh already covers its faces. From two groups on, each
  // gets a subset, the first included.
  for (const [index, { material, triangles }] of (groups.length > 1 ? groups : []).entries()) {
    out.text(`            def GeomSubset "material_${index}" (
                ${BINDS_MATERIAL}
            )
            {
                uniform token elementType = "face"
                uniform token familyName = "materialBind"
                int[] indices = `);
    // These count faces, not vertices, in line with the elementType above.
    writeIntegers(out, triangles);
    out.lines("", `                ${binding(material)}`, "            }");
  }
  out.lines("        }");
}

function writeIntegers(out: TextWriter, values: ArrayLike<number>): void {
  out.text("[");
  for (let at = 0; at < values.length; at++) out.text(at === 0 ? "" : ", ").integer(values[at] ?? 0);
  out.text("]");
}

/**
 * Takes x, y and z in a row for each vector. If the length weren't a multiple of 3, zeros would
 * fill up the last one.
 */
function writeVectors(out: TextWriter, vectors: Float32Array, divisor: number): void {
  out.text("[");
  for (let at = 0; at < vectors.length; at += 3) {
    out.text(at === 0 ? "(" : ", (");
    for (let axis = 0; axis < 3; axis++) out.decimal((vectors[at + axis] ?? 0) / divisor).text(axis < 2 ? ", " : ")");
  }
  out.text("]");
}

/**
 * The preview surface expects linear colour values, so the sRGB ones are converted first.
 */
const colourText = (colour: string): string => `(${srgbToLinear(colour).map(decimalText).join(", ")})`;

function materialBlock(name: string, material: ExportMaterial): string {
  // With the default transmission of 0 the opacity stays as it is. Full transmission at an opacity
  // of 1 gives 1 - 0.85 = 0.15.
  const { color, opacity, metallic, roughness, transmission = 0, ior = 1.5, clearcoat = 0, emissive } = material;
  // The preview surface knows no glass: what lets light through is made nearly clear.
  const numbers = { metallic, roughness, opacity: opacity * (1 - 0.85 * transmission), ior, clearcoat };
  // The keys of numbers go into the file as the names of inputs, so renaming one changes what a
  // renderer reads.
  const inputs = [
    `color3f inputs:diffuseColor = ${colourText(color)}`,
    ...Object.entries(numbers).map(([input, value]) => `float inputs:${input} = ${decimalText(value)}`),
    ...(emissive === undefined ? [] : [`color3f inputs:emissiveColor = ${colourText(emissive)}`]),
  ];
  // The path to the surface spells out the scopes that writeUsda opens, as binding does, so the
  // three have to change together.
  return `        def Material "${name}"
        {
            token outputs:surface.connect = </Root/Materials/${name}/Surface.outputs:surface>
            def Shader "Surface"
            {
                uniform token info:id = "UsdPreviewSurface"
                ${inputs.join("\n                ")}
                token outputs:surface
            }
        }`;
}
