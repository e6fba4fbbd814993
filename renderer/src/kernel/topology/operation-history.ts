import type { TopoDS_Shape } from "#kernel/library/oc.ts";

/**
 * What an operation did to the faces, edges and vertices of its sources. Naming reads this and never an object of the
 * library, since some operations run elsewhere and answer with numbers of faces.
 */
export interface OperationHistory {
  modified(source: TopoDS_Shape): readonly TopoDS_Shape[];
  generated(source: TopoDS_Shape): readonly TopoDS_Shape[];
  isDeleted(source: TopoDS_Shape): boolean;
  /** Lets the operation go; nothing may be asked afterwards. */
  free(): void;
}

export interface OperationResult {
  /** A solid, a shell, or a compound of solids. */
  readonly shape: TopoDS_Shape;
  readonly history: OperationHistory;
  /** A boolean that the library was not sure of. */
  readonly warnings?: boolean;
}
