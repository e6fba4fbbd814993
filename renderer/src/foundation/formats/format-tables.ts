/*
 * Holds as plain data what each file format carries across, with one table for import and one for
 * export, and joins the importable extensions into one string for a file picker. importAcceptList
 * drops the IGES row if that format can't be read, adds the extensions of the importers and closed
 * formats given, and puts a dot before each. Without IGES the string starts
 * ".step,.stp,.stl,.3mf". Duplicates are not removed, so an extension from two sources appears
 * twice.
 */
import { closedFormats } from "./closed-formats.ts";

/**
 * The part of a row that both tables share; import rows add `target` and export rows add `source`.
 * The same format may differ between them: STEP is imported from "step" and "stp" but exported
 * with "step" alone. PLY is in the import table only, while GLB, USDZ, SVG and PDF are in the
 * export table only.
 */
interface FileFormat {
  /**
   * Unique within a table but not across the two, so a lookup has to know the direction.
   * importAcceptList compares it with "iges": under another spelling that row would slip past the
   * filter and be offered even where IGES can't be read.
   */
  readonly format: string;
  readonly label: string;
  /** In lower case, without the dot. */
  readonly extensions: readonly string[];
  /** What of the model survives the way through such a file. */
  readonly keeps: string;
}

/**
 * Shared by STEP and IGES, the two imports that give bodies; the mesh formats become reference
 * meshes instead.
 */
const ONE_STEP = "bodies (one Import step)";
/**
 * Shared by DXF and DWG. A DWG is read through its DXF, so the two rows have to promise the same
 * result.
 */
const A_SKETCH = "a sketch on a plane or planar face";

/** `target` is what a file becomes. */
export const importFormats: readonly (FileFormat & { readonly target: string })[] = [
  {
    format: "step",
    label: "STEP",
    extensions: ["step", "stp"],
    target: ONE_STEP,
    keeps:
      "exact B-rep, product structure as nested Items folders, part names, part colours, placements; units converted to mm",
  },
  {
    format: "iges",
    label: "IGES",
    extensions: ["igs", "iges"],
    target: ONE_STEP,
    keeps: "needs an OCCT build with IGESControl",
  },
  {
    format: "stl",
    label: "STL",
    extensions: ["stl"],
    target: "reference mesh",
    keeps: "triangles (binary or ASCII); no unit in the format: a rescale is offered, never applied silently",
  },
  {
    format: "3mf",
    label: "3MF",
    extensions: ["3mf"],
    target: "reference meshes (one per build item)",
    keeps:
      "object names, item and component transforms, production-extension parts, colour/material (most common per object), declared unit converted to mm",
  },
  {
    format: "obj",
    label: "OBJ",
    extensions: ["obj"],
    target: "reference meshes (one per group, in a folder)",
    keeps: "polygons (triangulated), groups/objects, vertex colours; no .mtl materials, no unit",
  },
  {
    format: "ply",
    label: "PLY",
    extensions: ["ply"],
    target: "reference mesh",
    keeps:
      "triangles and polygons (binary LE/BE or ASCII), average vertex colour; no unit in the format (Ocumbra scans in meters can be rescaled ×1000)",
  },
  {
    format: "dxf",
    label: "DXF",
    extensions: ["dxf"],
    target: A_SKETCH,
    keeps:
      "lines, arcs, circles, polylines (bulges as arcs), splines, ellipses, points, block inserts; $INSUNITS; connected end points. No text, dimensions, hatches, layers or colours",
  },
  {
    format: "dwg",
    label: "DWG",
    extensions: ["dwg"],
    target: A_SKETCH,
    keeps:
      "AutoCAD R14 to 2018+ (AC1014–AC1032), read through its DXF: the same geometry, units and skipped-entity report as DXF",
  },
];

/**
 * Shared by the five mesh exports, STL, 3MF, OBJ, GLB and USDZ. STEP and IGES name bodies alone as
 * their source, so a reference mesh has no place in those.
 */
const MESHES = "bodies and visible reference meshes";
/**
 * Shared by the four flat exports, DXF, DWG, SVG and PDF, which draw outlines and not solids.
 */
const OUTLINE = "a sketch or a planar face outline";

/** `source` is what a file is made of. */
export const exportFormats: readonly (FileFormat & { readonly source: string })[] = [
  {
    format: "step",
    label: "STEP",
    extensions: ["step"],
    source: "bodies",
    keeps:
      "exact B-rep, names, colours, Items folders as sub-assemblies (optional); AP242, AP214 or AP203; mm, cm, m, in or ft; one file or one per body (ZIP)",
  },
  {
    format: "iges",
    label: "IGES",
    extensions: ["igs"],
    source: "bodies",
    keeps: "needs an OCCT build with IGESControl_Writer",
  },
  {
    format: "stl",
    label: "STL",
    extensions: ["stl"],
    source: MESHES,
    keeps:
      "triangles at a chosen resolution; coordinates in the chosen unit (the format has none); one file or one per body (ZIP)",
  },
  {
    format: "3mf",
    label: "3MF",
    extensions: ["3mf"],
    source: MESHES,
    keeps: "welded manifold objects, names, colours, face colours, placements; the unit declared",
  },
  {
    format: "obj",
    label: "OBJ",
    extensions: ["obj"],
    source: MESHES,
    keeps:
      "one object per body with its name, shared vertices and normals, coordinates in the chosen unit; no materials",
  },
  {
    format: "glb",
    label: "GLB (glTF 2.0)",
    extensions: ["glb"],
    source: MESHES,
    keeps:
      "one node per body with its name and PBR materials (Visualization materials, face materials, opacity, transmission, clearcoat); metres, Y up",
  },
  {
    format: "usdz",
    label: "USDZ",
    extensions: ["usdz"],
    source: MESHES,
    keeps:
      "one mesh per body with its name and UsdPreviewSurface materials (face materials as subsets); Z up, the unit declared",
  },
  {
    format: "dxf",
    label: "DXF",
    extensions: ["dxf"],
    source: OUTLINE,
    keeps:
      "lines, arcs, circles, ellipses, splines (R2000; polylines in R12), construction on its own layer, the unit declared ($INSUNITS)",
  },
  {
    format: "dwg",
    label: "DWG",
    extensions: ["dwg"],
    source: OUTLINE,
    keeps: "the DXF geometry and unit as AutoCAD 2004, 2010, 2013 or 2018 DWG",
  },
  {
    format: "svg",
    label: "SVG",
    extensions: ["svg"],
    source: OUTLINE,
    keeps: "true arcs and circles, construction dashed; sized in the chosen unit (prints 1:1)",
  },
  {
    format: "pdf",
    label: "PDF",
    extensions: ["pdf"],
    source: OUTLINE,
    keeps: "one vector page at 1:1 on paper, construction dashed",
  },
];

/** What the file picker offers. Closed formats are among it, so that picking one is answered with a way round. */
export const importAcceptList = (igesReadable: boolean, importerExtensions: readonly string[]): string =>
  [
    ...importFormats.filter(({ format }) => igesReadable || format !== "iges").flatMap((row) => row.extensions),
    ...importerExtensions,
    ...closedFormats.flatMap((row) => row.extensions),
  ]
    .map((extension) => `.${extension}`)
    .join(",");
