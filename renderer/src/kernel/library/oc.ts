import type { OpenCascadeInstance } from "replicad-opencascadejs";

/** The loaded CAD library, with every object it hands out registered in the open arena scope. */
export type Oc = OpenCascadeInstance;

export type { TopoDS_Edge, TopoDS_Face, TopoDS_Shape, TopoDS_Vertex, TopoDS_Wire } from "replicad-opencascadejs";
