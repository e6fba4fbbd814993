/*
 * Draws entities as an SVG page, with construction lines in a dashed group of their own. The
 * entities become paths in millimetres, whose bounds and a margin set the page; each segment is
 * then turned into a path command, with its lengths converted to the display unit on the way out.
 */
import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import { mmToUnit, type DisplayUnit } from "#foundation/basics/text/display-units.ts";

import type { DrawingEntity } from "../drawings/drawing-entity.ts";
import { drawingPaths, pathBounds, PEN, type PathSegment } from "../drawings/strokes.ts";
import { decimalText } from "../text-writer.ts";
import { escapeXml, XML_DECLARATION } from "../xml/xml-text.ts";

/** A page that prints at full size; its coordinates are in the unit. */
export function writeSvg(entities: readonly DrawingEntity[], unit: DisplayUnit, title: string): string {
  const paths = drawingPaths(entities);
  const [minX, minY, maxX, maxY] = pathBounds(paths);
  // Two percent of width plus height, but at least 1 mm: a drawing of 100 by 50 mm gets 3 mm on
  // each side, so a page of 106 by 56 mm.
  const margin = Math.max(1, 0.02 * (maxX - minX + maxY - minY));
  const [width, height] = [maxX - minX + 2 * margin, maxY - minY + 2 * margin];

  const length = (mm: number): string => decimalText(mmToUnit(mm, unit));
  // The format knows neither metres nor feet.
  const pageLength = (mm: number): string =>
    unit === "m" || unit === "ft" ? `${decimalText(mm)}mm` : length(mm) + unit;
  // SVG counts y downwards, so y is mirrored: the highest point lands one margin below the top
  // edge.
  const place = ([x, y]: Vec2): string => `${length(x - minX + margin)} ${length(maxY + margin - y)}`;
  const command = (segment: PathSegment): string => {
    if (segment.kind === "close") return "Z";
    if (segment.kind !== "arc") return (segment.kind === "move" ? "M" : "L") + place(segment.p);
    const { r, sweep, p } = segment;
    // The first flag picks the longer way round for more than half a turn. Because y is mirrored,
    // a positive sweep runs counter-clockwise on the page, which is flag 0; a sweep of 3π/2 gives
    // "1 0".
    return `A${length(r)} ${length(r)} 0 ${Math.abs(sweep) > Math.PI ? 1 : 0} ${sweep > 0 ? 0 : 1} ${place(p)}`;
  };
  const group = (attributes: string, construction: boolean): readonly string[] => [
    `  <g ${attributes}>`,
    ...paths
      .filter((path) => path.construction === construction)
      .map(({ segments }) => `    <path d="${segments.map(command).join(" ")}"/>`),
    "  </g>",
  ];

  // The view box has no unit, and its size must equal the page's for true scale: 1000 mm in metres
  // gives a width of "1000mm" over a view box 1 wide.
  const page = `width="${pageLength(width)}" height="${pageLength(height)}" viewBox="0 0 ${length(width)} ${length(height)}"`;
  const pen = (colour: string): string => `fill="none" stroke="${colour}" stroke-width="${length(PEN.width)}"`;
  const dashed = `id="construction" ${pen("#808080")} stroke-dasharray="${PEN.dashes.map(length).join(" ")}"`;
  return [
    XML_DECLARATION,
    `<svg xmlns="http://www.w3.org/2000/svg" version="1.1" ${page}>`,
    `  <title>${escapeXml(title.replaceAll(/[<&>]/gu, ""))}</title>`,
    ...group(`${pen("#000000")} stroke-linecap="round" stroke-linejoin="round"`, false),
    ...(paths.some(({ construction }) => construction) ? group(dashed, true) : []),
    "</svg>\n",
  ].join("\n");
}
