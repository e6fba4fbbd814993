/** In the order in which people see them. A format's id is also the extension of its files. */
export const DRAWING_FORMATS = ["dxf", "dwg", "svg", "pdf"] as const;
export type DrawingFormat = (typeof DRAWING_FORMATS)[number];

export const drawingExportFormats: Readonly<
  Record<DrawingFormat, { readonly label: string; readonly mediaType: string }>
> = {
  dxf: { label: "DXF", mediaType: "image/vnd.dxf" },
  dwg: { label: "DWG", mediaType: "image/vnd.dwg" },
  svg: { label: "SVG", mediaType: "image/svg+xml" },
  pdf: { label: "PDF", mediaType: "application/pdf" },
};

export type DxfVersion = "R2000" | "R12";

export const dwgVersions = [
  { id: "AC1032", label: "AutoCAD 2018" },
  { id: "AC1027", label: "AutoCAD 2013" },
  { id: "AC1024", label: "AutoCAD 2010" },
  { id: "AC1018", label: "AutoCAD 2004" },
] as const;
export type DwgVersion = (typeof dwgVersions)[number]["id"];
