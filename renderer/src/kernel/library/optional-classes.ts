import type { KernelCapabilities } from "../client/kernel-status.ts";

import type { Oc } from "./oc.ts";

/** Classes that some builds of the library lack, by what they are needed for. */
const OPTIONAL_CLASSES = {
  generalTransform: ["BRepBuilderAPI_GTransform"],
  shapeFix: ["ShapeUpgrade_ShapeDivideClosed", "ShapeFix_Shape", "ShapeExtend_Status"],
  /** Extended surfaces and corner patches with continuous curvature. */
  surfaces: ["VovarovadSurface", "VovarovadPlate"],
  /** Offsets face by face, removed faces, and IGES. */
  offsets: ["VovarovadOffset", "BRepAlgoAPI_Defeaturing", "IGESControl_Reader", "IGESControl_Writer"],
  stepStructureImport: [
    "STEPCAFControl_Reader",
    "VovarovadXcaf",
    "TDocStd_Document",
    "XCAFDoc_ShapeTool",
    "XCAFDoc_ColorTool",
  ],
} as const;

const has = (oc: Oc, name: string): boolean => (Reflect.get(oc, name) ?? null) !== null;

/** Whoever needs a missing class says so in words of its own, or goes another way. */
export const hasOptionalClasses = (oc: Oc, purpose: keyof typeof OPTIONAL_CLASSES): boolean =>
  OPTIONAL_CLASSES[purpose].every((name) => has(oc, name));

export const formatCapabilitiesOf = (oc: Oc): KernelCapabilities => ({
  stepRead: has(oc, "STEPControl_Reader"),
  stepWrite: has(oc, "STEPControl_Writer"),
  stepXcafWrite: has(oc, "STEPCAFControl_Writer"),
  stepXcafRead: hasOptionalClasses(oc, "stepStructureImport"),
  igesRead: has(oc, "IGESControl_Reader"),
  igesWrite: has(oc, "IGESControl_Writer"),
});

/** Null when bodies can be scaled by different factors along the axes. */
export const nonUniformScaleProblem = (oc: Oc): string | null =>
  hasOptionalClasses(oc, "generalTransform")
    ? null
    : "Scaling by different factors per axis needs the VovaroVAD OCCT build (8.0.1-ov.3 or newer); scale uniformly instead";
