/**
 * Names the formats a model can be exported to and describes each for the user and for the
 * download. The table is keyed by the same union, so a format added to the type doesn't compile
 * until it has an entry. `isMeshFormat` checks outside text against that table and narrows its
 * type.
 */
export type MeshFormat = "stl" | "3mf" | "obj" | "glb" | "usdz";

interface MeshExportFormat {
  readonly label: string;
  readonly extension: string;
  readonly mediaType: string;
  /** What of the model such a file holds. */
  readonly keeps: string;
}

/** In the order in which people see them. */
export const meshExportFormats: Readonly<Record<MeshFormat, MeshExportFormat>> = {
  stl: {
    label: "STL",
    extension: "stl",
    mediaType: "model/stl",
    keeps: "triangles only (no unit, names or colours); coordinates written in the chosen unit",
  },
  "3mf": {
    label: "3MF",
    extension: "3mf",
    mediaType: "model/3mf",
    keeps: "one object per body with its name, colour and face colours; the unit is declared",
  },
  obj: {
    label: "OBJ",
    extension: "obj",
    mediaType: "model/obj",
    keeps: "one object per body with its name; coordinates written in the chosen unit",
  },
  glb: {
    label: "GLB (glTF 2.0)",
    extension: "glb",
    mediaType: "model/gltf-binary",
    keeps:
      "one node per body with its name and PBR materials (Visualization materials, face materials, opacity); metres, Y up",
  },
  usdz: {
    label: "USDZ",
    extension: "usdz",
    mediaType: "model/vnd.usdz+zip",
    keeps:
      "one mesh per body with its name and UsdPreviewSurface materials (face materials as subsets); the unit is declared, Z up",
  },
};

/**
 * Looks at own keys only, so that inherited names such as "toString" are no formats.
 */
export const isMeshFormat = (value: string): value is MeshFormat => Object.hasOwn(meshExportFormats, value);
