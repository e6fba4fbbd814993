import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { pinShape } from "#kernel/library/arena.ts";
import { readAsFile } from "#kernel/library/memory-files.ts";

import { isLibraryException, type FullOc, type IgesReader, type Shape } from "./full-oc.ts";
import { faceMapOf, facesOf, pack, type ShapeBytes } from "./shapes.ts";

/** By these a face is known again after sewing. */
export interface FacePrint {
  readonly area: number;
  readonly centroid: Vec3;
}

export interface IgesReading {
  readonly shape: ShapeBytes;
  /** The numbers of the faces that the file holds together, for each of its topmost entities. */
  readonly groups: readonly (readonly number[])[];
  /** The same faces, parted as finely as the groups within the file's groups do. */
  readonly innerGroups: readonly (readonly number[])[];
  /** For each entry that was asked about. */
  readonly facesOfEntries: readonly (readonly FacePrint[])[];
}

const TRIMMING_CURVES = { asTheFileSays: 0, onlyInSpace: -3 } as const;

/** `entries` are numbers of directory entries, from 1. With `curves3d`, surfaces are trimmed by curves in space. */
export function readIges(oc: FullOc, file: Uint8Array, entries: readonly number[], curves3d: boolean): IgesReading {
  const reader = new oc.IGESControl_Reader_1();
  oc.Interface_Static.SetCVal("xstep.cascade.unit", "MM");
  oc.Interface_Static.SetIVal("read.surfacecurve.mode", TRIMMING_CURVES[curves3d ? "onlyInSpace" : "asTheFileSays"]);
  const status = readAsFile(oc.FS, file, (path) => reader.ReadFile(path));
  if (status !== oc.IFSelect_ReturnStatus.IFSelect_RetDone) throw new Error("This is not a readable IGES file");
  if (reader.TransferRoots(new oc.Message_ProgressRange_1()) <= 0) {
    throw new Error("The IGES file has no transferable geometry");
  }
  const shape = reader.OneShape();
  if (shape.IsNull()) throw new Error("The IGES file has no geometry");
  const faces = faceMapOf(oc, shape);
  const numbersOf = (part: Shape): number[] => facesOf(oc, part).map((face) => faces.FindIndex(face) - 1);
  const groups = Array.from({ length: reader.NbShapes() }, (_, index) => numbersOf(reader.Shape(index + 1)));
  const innerGroups = innermostGroups(oc, shape).map((parts) => parts.flatMap(numbersOf));
  return { shape: pack(oc, shape), groups, innerGroups, facesOfEntries: facesOfEntries(oc, reader, entries) };
}

function innermostGroups(oc: FullOc, group: Shape): readonly (readonly Shape[])[] {
  const single: Shape[] = [];
  const groups: (readonly Shape[])[] = [];
  for (const members = new oc.TopoDS_Iterator_2(group, true, true); members.More(); members.Next()) {
    const member = members.Value();
    if (member.ShapeType() === oc.TopAbs_ShapeEnum.TopAbs_COMPOUND) groups.push(...innermostGroups(oc, member));
    else single.push(member);
  }
  return single.length > 0 ? [single, ...groups] : groups;
}

function facesOfEntries(oc: FullOc, reader: IgesReader, entries: readonly number[]): readonly (readonly FacePrint[])[] {
  const model = reader.Model().get();
  // It belongs to the reader.
  pinShape(model);
  const progress = new oc.Message_ProgressRange_1();
  return entries.map((entry) => {
    try {
      reader.ClearShapes();
      if (entry > model.NbEntities() || !reader.TransferEntity(model.Value(entry), progress)) return [];
      return facesOf(oc, reader.OneShape()).map((face) => printOf(oc, face));
    } catch (error) {
      // An exception of the library costs only this entry its name and colour.
      if (isLibraryException(error)) return [];
      throw error;
    }
  });
}

function printOf(oc: FullOc, face: Shape): FacePrint {
  const properties = new oc.GProp_GProps_1();
  oc.BRepGProp.SurfaceProperties_1(face, properties, false, false);
  const centre = properties.CentreOfMass();
  return { area: Math.abs(properties.Mass()), centroid: [centre.X(), centre.Y(), centre.Z()] };
}
