import type {
  Quantity_ColorRGBA,
  TDF_Label,
  TDocStd_Document,
  TopLoc_Location,
  XCAFDoc_ColorTool,
  XCAFDoc_ShapeTool,
} from "replicad-opencascadejs";

import { parseHexColour } from "#foundation/basics/text/hex-colour.ts";
import { unsharedCopy } from "#kernel/full-library/shape-bytes.ts";
import type { Oc, TopoDS_Shape } from "#kernel/library/oc.ts";

import type { PartOccurrence, StepExportBody } from "../exports.ts";

import type { StepItem } from "./arrange-bodies.ts";
import { stepText } from "./step-text.ts";

/** The library's document of parts and assemblies, which its writer takes. */
export function stepDocument(oc: Oc, items: readonly StepItem[]): TDocStd_Document {
  const document = new oc.TDocStd_Document(new oc.TCollection_ExtendedString("XmlOcaf"));
  oc.XCAFDoc_ShapeTool.SetAutoNaming(false);
  const builder = new DocumentBuilder(oc, document.Main());
  for (const item of items) builder.add(item);
  builder.finish();
  return document;
}

class DocumentBuilder {
  readonly #oc: Oc;
  readonly #shapes: XCAFDoc_ShapeTool;
  readonly #colours: XCAFDoc_ColorTool;
  /** By the body whose copies they are. */
  readonly #sharedParts = new Map<string, TDF_Label>();

  constructor(oc: Oc, main: TDF_Label) {
    this.#oc = oc;
    this.#shapes = oc.XCAFDoc_DocumentTool.ShapeTool(main);
    this.#colours = oc.XCAFDoc_DocumentTool.ColorTool(main);
  }

  add(item: StepItem): TDF_Label {
    if (!("items" in item)) return this.#addPart(item);
    const assembly = this.#shapes.NewShape();
    this.#setName(assembly, item.name);
    for (const child of item.items) {
      const { part, location } = this.#placed(child);
      this.#setName(this.#shapes.AddComponent(assembly, part, location), child.name);
    }
    return assembly;
  }

  finish(): void {
    this.#shapes.UpdateAssemblies();
  }

  #placed(item: StepItem): { readonly part: TDF_Label; readonly location: TopLoc_Location } {
    const oc = this.#oc;
    if ("items" in item || !item.occurrence) return { part: this.add(item), location: new oc.TopLoc_Location() };
    const { occurrence, color } = item;
    const part = this.#sharedParts.get(occurrence.definition) ?? this.#addPart({ ...occurrence, color });
    this.#sharedParts.set(occurrence.definition, part);
    return { part, location: locationOf(oc, occurrence) };
  }

  #addPart({ shape, name, color }: Pick<StepExportBody, "shape" | "name" | "color">): TDF_Label {
    // A copy: the writer puts other surfaces into the faces that it writes, such as in place of a torus without a hole.
    const own = unsharedCopy(this.#oc, shape);
    const label = this.#shapes.AddShape(withoutLocation(this.#oc, own), false, false);
    this.#setName(label, name);
    this.#colours.SetColor(label, linearColour(this.#oc, color), "XCAFDoc_ColorSurf");
    return label;
  }

  #setName(label: TDF_Label, name: string): void {
    this.#oc.TDataStd_Name.Set(label, new this.#oc.TCollection_ExtendedString(stepText(name), false));
  }
}

function locationOf(oc: Oc, { placement }: PartOccurrence): TopLoc_Location {
  const [xx = 1, yx = 0, zx = 0, , xy = 0, yy = 1, zy = 0, , xz = 0, yz = 0, zz = 1, , x = 0, y = 0, z = 0] = placement;
  const transformation = new oc.gp_Trsf();
  transformation.SetValues(xx, xy, xz, x, yx, yy, yz, y, zx, zy, zz, z);
  return new oc.TopLoc_Location(transformation);
}

/** The same solid with its place in the geometry itself: the document takes a located shape for a part in an assembly. */
function withoutLocation(oc: Oc, shape: TopoDS_Shape): TopoDS_Shape {
  const location = shape.Location();
  if (location.IsIdentity()) return shape;
  const unplaced = shape.Located(new oc.TopLoc_Location(), false);
  return new oc.BRepBuilderAPI_Transform(unplaced, location.Transformation(), true, false).Shape();
}

/** The library counts in linear light. Anything but a colour becomes a light grey. */
function linearColour(oc: Oc, color: string): Quantity_ColorRGBA {
  const [red = 0, green = 0, blue = 0] = (parseHexColour(color) ?? [0.7, 0.7, 0.7]).map((value) =>
    oc.Quantity_Color.Convert_sRGB_To_LinearRGB(value),
  );
  return new oc.Quantity_ColorRGBA(red, green, blue, 1);
}
