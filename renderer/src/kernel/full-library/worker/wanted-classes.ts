/**
 * The library registers 25,000 names, which takes 4.5 s and 500 MB; only these get through. A class needs its
 * ancestors and the types of its arguments and answers: a call that lacks one fails with "unbound types".
 */
const WANTED: ReadonlySet<string> = new Set(
  [
    "OCJS Standard_Failure Standard_Transient Handle_Standard_Transient Message_ProgressRange BinTools",
    "TopoDS TopoDS_Shape TopoDS_Face TopoDS_Iterator TopAbs_ShapeEnum TopExp",
    "NCollection_BaseList TopTools_ListOfShape NCollection_BaseMap TopTools_IndexedMapOfShape",
    "BRepBuilderAPI_Command BRepBuilderAPI_MakeShape BRepAlgoAPI_Algo BRepAlgoAPI_Defeaturing",
    "BRepAlgoAPI_BuilderAlgo BRepAlgoAPI_Splitter",
    "gp_GTrsf BRepBuilderAPI_ModifyShape BRepBuilderAPI_GTransform",
    "ShapeFix_Root ShapeFix_Shape ShapeCustom",
    "Interface_Static Interface_TypedValue MoniTool_TypedValue IFSelect_ReturnStatus XSControl_Reader",
    "Interface_InterfaceModel Handle_Interface_InterfaceModel",
    "XSControl_Controller IGESControl_Controller IGESControl_Reader IGESControl_Writer",
    "ShapeUpgrade_ShapeDivide ShapeUpgrade_ShapeDivideClosed",
    "BRep_Tool Geom_Geometry Geom_Surface Geom_OffsetSurface Geom_ElementarySurface Geom_ToroidalSurface Geom_SweptSurface",
    "Geom_SurfaceOfRevolution Geom_Curve Geom_Conic Geom_Circle Handle_Geom_Surface Handle_Geom_Curve gp_Ax1 gp_Ax3",
    "Adaptor3d_Surface BRepAdaptor_Surface BRepGProp GProp_GProps gp_Pnt",
  ].flatMap((names) => names.split(" ")),
);

/** Each constructor of a class is a class of its own, with a number after the name. */
export const isWanted = (name: string): boolean => WANTED.has(name.replace(/_\d+$/u, ""));
