/*
 * Works out the moments of inertia that a box, sphere or cylinder of 1 kg would have, for a link
 * whose geometry is a single such shape. linkPrimitiveGeometry picks the shape, and momentsOf
 * turns its dimensions into moments, or gives null when the shape is another one or a dimension
 * can't be used.
 */
import type { XmlElement } from "../../xml/parse-xml.ts";
import { xmlChild, xmlChildren } from "../../xml/parse-xml.ts";
import { readDecimal } from "../../xml/xml-number.ts";

import { attributeOf } from "./urdf-values.ts";

export interface ShapeMoments {
  readonly shape: string;
  /** About X, Y and Z, for a mass of 1 kg. */
  readonly moments: readonly number[];
}

/**
 * NaN fails the comparison with 0, so an unreadable dimension is refused just like a zero,
 * negative or infinite one.
 */
const isLength = (value: number | undefined): value is number => value !== undefined && value > 0 && value < Infinity;

function momentsOf(shape: XmlElement): readonly number[] | null {
  const valueOf = (attribute: string): number => readDecimal(attributeOf(shape, attribute));
  if (shape.name === "box") {
    // A size of "1 1" leaves z undefined and "1 1 1 1" fills further, so both end in null.
    const [x, y, z, further] = attributeOf(shape, "size").split(/\s+/u).map(readDecimal);
    if (!isLength(x) || !isLength(y) || !isLength(z) || further !== undefined) return null;
    return [y * y + z * z, x * x + z * z, x * x + y * y].map((sum) => sum / 12);
  }
  const radius = valueOf("radius");
  if (!isLength(radius)) return null;
  if (shape.name === "sphere") return [0, 1, 2].map(() => (2 * radius ** 2) / 5);
  const length = valueOf("length");
  if (shape.name !== "cylinder" || !isLength(length)) return null;
  const across = (3 * radius ** 2 + length ** 2) / 12;
  return [across, across, radius ** 2 / 2];
}

/** Null unless the link is one simple shape. */
export function linkPrimitiveGeometry(link: XmlElement): ShapeMoments | null {
  // Collision shapes come first. The visual ones count only when those give no moments, for
  // example because there are two of them.
  for (const kind of ["collision", "visual"]) {
    const [only, another] = xmlChildren(link, kind);
    const [shape, more] = xmlChild(only ?? null, "geometry")?.children ?? [];
    const moments = !another && !more && shape && momentsOf(shape);
    if (moments) return { shape: shape.name, moments };
  }
  return null;
}
