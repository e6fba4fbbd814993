/*
 * Gives the type checker just enough of the library for the worker's operations; at run time only
 * the exception guard at the end remains. `FullOc` is the entry: its constructors and static
 * functions hand out the instance types declared before it. Nearly all of those are library
 * objects, which take up the library's memory until they are deleted. A class that is added here
 * must also get through the filter in `wanted-classes.ts`.
 */
import type { LibraryObject } from "#kernel/library/arena.ts";
import type { MemoryFiles } from "#kernel/library/memory-files.ts";

// The few types that are used of the complete library, whose own typings take 9 MB. Overloads are numbered.

export interface Shape extends LibraryObject {
  IsNull(): boolean;
  ShapeType(): unknown;
}

interface ShapeIterator extends LibraryObject {
  More(): boolean;
  Next(): void;
  Value(): Shape;
}

/**
 * There is no iterator: `resultWithImages` reads the first shape, removes it and repeats until the
 * size is 0, so that reading a list empties it.
 */
export interface ShapeList extends LibraryObject {
  Append_1(shape: Shape): Shape;
  Size(): number;
  First_1(): Shape;
  RemoveFirst(): void;
}

/** Distinct shapes, numbered from 1; 0 stands for none. */
export interface ShapeMap extends LibraryObject {
  Extent(): number;
  /**
   * Takes 1 up to and including `Extent()`, so callers with indices from 0 add 1 here and subtract
   * 1 from `FindIndex`; a shape that isn't in the map then comes out as -1.
   */
  FindKey(number: number): Shape;
  FindIndex(shape: Shape): number;
}

type Progress = LibraryObject;
type Makes<Instance, Input extends readonly unknown[] = []> = new (...input: Input) => Instance;

export interface ShapeMaker extends LibraryObject {
  IsDone(): boolean;
  Shape(): Shape;
}

/**
 * Inputs and `SetToFillHistory` come before `Build`; the result and the history are asked for only
 * after it, once `IsDone` holds and `HasErrors` doesn't.
 */
export interface ShapeAlgorithm extends ShapeMaker {
  Build(progress: Progress): void;
  HasErrors(): boolean;
  /**
   * Empty for an untouched face as well as for a deleted one; `IsDeleted` tells the two apart.
   */
  Modified(shape: Shape): ShapeList;
  IsDeleted(shape: Shape): boolean;
  SetToFillHistory(fills: boolean): void;
}

interface Defeaturing extends ShapeAlgorithm {
  SetShape(shape: Shape): void;
  AddFaceToRemove(face: Shape): void;
}

interface Splitter extends ShapeAlgorithm {
  SetArguments(shapes: ShapeList): void;
  SetTools(shapes: ShapeList): void;
}

interface GeneralTransformation extends LibraryObject {
  SetValue(row: number, column: number, value: number): void;
  SetForm(): void;
}

interface ShapeFix extends LibraryObject {
  SetPrecision(precision: number): void;
  SetMaxTolerance(tolerance: number): void;
  Perform(progress: Progress): boolean;
  Shape(): Shape;
}

/**
 * `ReadFile` comes first, then a transfer, then the shapes. Transferred shapes pile up in the
 * reader, hence `ClearShapes` before each single entity, without which `OneShape` would also hold
 * those of earlier ones.
 */
export interface IgesReader extends LibraryObject {
  ReadFile(path: string): unknown;
  TransferRoots(progress: Progress): number;
  TransferEntity(entity: LibraryObject, progress: Progress): boolean;
  ClearShapes(): void;
  NbShapes(): number;
  Shape(number: number): Shape;
  OneShape(): Shape;
  Model(): { get(): LibraryObject & { NbEntities(): number; Value(number: number): LibraryObject } };
}

/**
 * `AddShape` once for each body, then `ComputeModel`, then `Write_2`.
 */
interface IgesWriter extends LibraryObject {
  AddShape(shape: Shape, progress: Progress): boolean;
  ComputeModel(): void;
  Write_2(path: string, isCompressed: boolean): boolean;
}

interface ClosedFaceDivider extends LibraryObject {
  SetNbSplitPoints(count: number): void;
  Perform(newContext: boolean): boolean;
  Result(): Shape;
}

interface Surface extends LibraryObject {
  IsUClosed(): boolean;
}

/** A surface that is told by its distance from another. */
interface OffsetSurface extends Surface {
  Offset(): number;
  SetOffsetValue(distance: number): void;
  BasisSurface(): Handle<Surface | Torus>;
  SetBasisSurface(surface: Handle<Surface>, isSmooth: boolean): void;
}

interface Torus extends Surface {
  MinorRadius(): number;
  Position(): LibraryObject & { Direct(): boolean; Axis(): Axis };
  UIso(angle: number): Handle<Circle>;
}

type Axis = LibraryObject & { Reversed(): Axis };
type Circle = LibraryObject & { SetRadius(radius: number): void };
/**
 * A counted reference. The library deletes the held object when its last handle goes, so what
 * `get` answers must be pinned, or the arena would delete it as well.
 */
type Handle<Held> = LibraryObject & { get(): Held };

interface Properties extends LibraryObject {
  Mass(): number;
  CentreOfMass(): { X(): number; Y(): number; Z(): number };
}

export interface FullOc {
  readonly HEAP8: Int8Array;
  /**
   * Not from the library's script: `loadFullLibrary` adds it.
   */
  readonly wasmMemory: WebAssembly.Memory;
  readonly stackSave: () => number;
  readonly stackRestore: (top: number) => void;
  readonly FS: MemoryFiles;
  readonly OCJS: { getStandard_FailureData(exception: number): { GetMessageString(): string } };
  readonly Message_ProgressRange_1: Makes<Progress>;
  readonly TopoDS_Shape: Makes<Shape>;
  readonly TopoDS: { Face_1(shape: Shape): Shape };
  readonly TopAbs_ShapeEnum: { readonly TopAbs_COMPOUND: unknown; readonly TopAbs_FACE: unknown };
  /**
   * With both flags true, members take on the orientation and place of the shape around them;
   * without the place, `readIges` wouldn't find the faces of a moved group in the map of the
   * whole.
   */
  readonly TopoDS_Iterator_2: Makes<ShapeIterator, [Shape, isTurned: boolean, isPlaced: boolean]>;
  readonly TopExp: { MapShapes_1(shape: Shape, kind: unknown, into: ShapeMap): void };
  readonly TopTools_IndexedMapOfShape_1: Makes<ShapeMap>;
  readonly TopTools_ListOfShape_1: Makes<ShapeList>;
  readonly BinTools: {
    Read_2(into: Shape, path: string, progress: Progress): boolean;
    Write_3(shape: Shape, path: string, progress: Progress): boolean;
  };
  readonly BRepAlgoAPI_Defeaturing: Makes<Defeaturing>;
  readonly BRepAlgoAPI_Splitter_1: Makes<Splitter>;
  readonly gp_GTrsf_1: Makes<GeneralTransformation>;
  readonly BRepBuilderAPI_GTransform_2: Makes<ShapeMaker, [Shape, GeneralTransformation, copies: boolean]>;
  readonly ShapeFix_Shape_2: Makes<ShapeFix, [Shape]>;
  readonly ShapeCustom: {
    SweptToElementary(shape: Shape): Shape;
    ConvertToBSpline(shape: Shape, extruded: boolean, revolved: boolean, offset: boolean, flat: boolean): Shape;
  };
  /**
   * These settings hold for the whole library and outlast a call, so `readIges` and `writeIges`
   * set the ones they depend on before they read or write.
   */
  readonly Interface_Static: {
    SetCVal(name: string, value: string): boolean;
    SetIVal(name: string, value: number): boolean;
  };
  readonly IFSelect_ReturnStatus: { readonly IFSelect_RetDone: unknown };
  readonly IGESControl_Reader_1: Makes<IgesReader>;
  readonly IGESControl_Writer_2: Makes<IgesWriter, [unit: string, mode: number]>;
  readonly IGESControl_Controller: { Init(): boolean };
  readonly ShapeUpgrade_ShapeDivideClosed: Makes<ClosedFaceDivider, [Shape]>;
  readonly BRepAdaptor_Surface_2: Makes<{ IsUClosed(): boolean; IsVClosed(): boolean }, [Shape, isRestricted: boolean]>;
  readonly BRep_Tool: { Surface_2(face: Shape): Handle<Surface | OffsetSurface> };
  readonly Geom_SurfaceOfRevolution: Makes<Surface, [Handle<Circle>, Axis]>;
  readonly Handle_Geom_Surface_2: Makes<Handle<Surface>, [Surface]>;
  readonly GProp_GProps_1: Makes<Properties>;
  readonly BRepGProp: {
    SurfaceProperties_1(shape: Shape, into: Properties, skipsShared: boolean, usesTriangles: boolean): void;
  };
}

/** Exceptions of the library arrive as their addresses. */
export const isLibraryException = (error: unknown): error is number => typeof error === "number";
