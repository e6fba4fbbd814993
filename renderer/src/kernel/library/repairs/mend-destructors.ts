import type { XSControl_WorkSession } from "replicad-opencascadejs";

import type { LibraryObject } from "../arena.ts";
import type { Oc } from "../oc.ts";

import type { LibraryInternals } from "./library-internals.ts";

// The library was built with empty destructors for its shapes, operations and most small classes: `delete()` forgets
// such an object and frees nothing, so that every operation would leave its result and its working data behind. What
// is missing is there all the same. Each class has an entry of its own in the table of functions for its destructor,
// and other classes have entries that delete whatever object they are given.

export interface RegisteredClass {
  /** Where the class's name stands in memory. */
  readonly name: number;
  /** The entry that tells an object's actual class; classes with virtual methods share the function in it. */
  readonly actualType: number;
  readonly destructor: number;
}

/** Only the function that registers a class has so many parameters. */
const REGISTRATION_PARAMETERS = 13;

/** Listens to the classes that the library will register when it starts. */
export function watchClasses(imports: WebAssembly.Imports): readonly RegisteredClass[] {
  const classes: RegisteredClass[] = [];
  for (const namespace of Object.values(imports)) {
    for (const [key, register] of Object.entries(namespace)) {
      if (typeof register !== "function" || register.length !== REGISTRATION_PARAMETERS) continue;
      namespace[key] = (...parameters: number[]): unknown => {
        const [actualType = 0, name = 0, destructor = 0] = [parameters[5], parameters[10], parameters[12]];
        classes.push({ actualType, name, destructor });
        return register(...parameters);
      };
    }
  }
  return classes;
}

/** Gives the classes with an empty destructor one that works. */
export function mendDestructors({ table, memory }: LibraryInternals, classes: readonly RegisteredClass[]): void {
  const bytes = new Uint8Array(memory.buffer);
  const classNamed = (name: string): RegisteredClass | undefined => {
    const characters = new TextEncoder().encode(`${name}\0`);
    return classes.find((entry) => characters.every((character, index) => bytes[entry.name + index] === character));
  };
  const functionAt = (entry: number | undefined): unknown => (entry === undefined ? null : table.get(entry));

  // Two classes that have nothing in common share a destructor only when it is empty.
  const empty = functionAt(classNamed("gp_Pnt")?.destructor);
  if (!empty || empty !== functionAt(classNamed("BRepPrimAPI_MakeBox")?.destructor)) return;
  const withVirtualMethods = classNamed("BRepAdaptor_Curve");
  const callVirtualDestructor = functionAt(withVirtualMethods?.destructor);
  const freeMemory = functionAt(classNamed("TopoDS")?.destructor);
  for (const { actualType, destructor } of classes) {
    if (table.get(destructor) !== empty) continue;
    const hasVirtualMethods = table.get(actualType) === functionAt(withVirtualMethods?.actualType);
    table.set(destructor, hasVirtualMethods ? callVirtualDestructor : freeMemory);
  }
}

/**
 * Classes without virtual methods lose only their own memory, so those that hold much let go of it beforehand. The
 * distance query can't: `shape-distance.ts` keeps a single one.
 */
export function emptyBeforeDeletion(library: Oc): void {
  const nowhere = new library.BRepBuilderAPI_MakeVertex(new library.gp_Pnt(0, 0, 0)).Vertex();
  const ground = new library.gp_Pln(new library.gp_Pnt(0, 0, 0), new library.gp_Dir(0, 0, 1));
  const tinyFace = new library.BRepBuilderAPI_MakeFace(ground, 0, 1, 0, 1).Face();
  beforeDeletion(library.TopoDS_Shape, (shape) => shape.Nullify());
  beforeDeletion(library.TopLoc_Location, (location) => location.Clear());
  beforeDeletion(library.TopExp_Explorer, (explorer) => explorer.Init(nowhere, "TopAbs_FACE", "TopAbs_SHAPE"));
  beforeDeletion(library.BRepCheck_Analyzer, (analyzer) => analyzer.Init(nowhere, false));
  beforeDeletion(library.BRepGProp_Face, (surface) => surface.Load(tinyFace));

  const withNewSession = (attach: (session: XSControl_WorkSession) => void): void => {
    const session = new library.XSControl_WorkSession();
    attach(session);
    session.delete();
  };
  beforeDeletion(library.STEPControl_Writer, (writer) => withNewSession((session) => writer.SetWS(session, true)));
  beforeDeletion(library.STEPCAFControl_Writer, (writer) => withNewSession((session) => writer.Init(session, true)));
}

function beforeDeletion<Instance extends LibraryObject>(
  { prototype }: { readonly prototype: Instance },
  letGo: (object: Instance) => void,
): void {
  // oxlint-disable-next-line typescript/unbound-method -- called with its object below
  const release = prototype.delete;
  prototype.delete = function (this: Instance) {
    letGo(this);
    release.call(this);
  };
}
