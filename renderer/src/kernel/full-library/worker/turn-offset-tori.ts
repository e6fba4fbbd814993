import { pinShape, type LibraryObject } from "#kernel/library/arena.ts";

import type { FullOc, Shape } from "./full-oc.ts";
import { facesOf } from "./shapes.ts";

/**
 * Replaces each offset of a torus by what it is, a circle that turns about an axis. Tori that meet themselves have such
 * offsets, as inside the tight corner of a hollowed body, and the library never ends turning these into splines.
 */
export function turnOffsetTori(oc: FullOc, shape: Shape): void {
  for (const face of facesOf(oc, shape)) {
    const surface = heldByLibrary(oc.BRep_Tool.Surface_2(oc.TopoDS.Face_1(face)).get());
    if (!("BasisSurface" in surface)) continue;
    const torus = heldByLibrary(surface.BasisSurface().get());
    if (!("MinorRadius" in torus)) continue;
    const position = torus.Position();
    const isRightHanded = position.Direct();
    const circle = torus.UIso(0);
    heldByLibrary(circle.get()).SetRadius(torus.MinorRadius() + (isRightHanded ? 1 : -1) * surface.Offset());
    const axis = isRightHanded ? position.Axis() : position.Axis().Reversed();
    const turned = heldByLibrary(new oc.Geom_SurfaceOfRevolution(circle, axis));
    surface.SetBasisSurface(new oc.Handle_Geom_Surface_2(turned), true);
    surface.SetOffsetValue(0);
  }
}

/** The library counts who uses these objects, and deletes them itself. */
function heldByLibrary<Held extends LibraryObject>(object: Held): Held {
  pinShape(object);
  return object;
}
