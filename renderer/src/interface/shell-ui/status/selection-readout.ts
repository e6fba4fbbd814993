/*
 * Turns the selection into one line of measurements in the display unit. A single item gives its
 * size, area or length, two faces give the distance between them, and anything else gives null.
 * Items hold keys only, so each is looked up in the current evaluation or among the reference
 * meshes, and one that is no longer found gives null as well. Poses matter to the distance alone;
 * the sizes of single items are taken as evaluated.
 */
import { vecDot, vecSub } from "#foundation/basics/math/vec3.ts";
import { groupThousands } from "#foundation/basics/text/count-text.ts";
import {
  formatArea,
  formatLength,
  formatUnitNumber,
  formatVolume,
  type DisplayUnit,
} from "#foundation/basics/text/display-units.ts";
import {
  rigidTransformOf,
  transformDirectionBy,
  transformPointBy,
  type RigidTransform,
} from "#foundation/geometry/placement.ts";
import { isWholeCircleEdge } from "#foundation/model/evaluation/circle-centre.ts";
import { findBody, findEdge, findFace } from "#foundation/model/evaluation/find-topology.ts";
import type { ResultFace } from "#foundation/model/evaluation/result-body.ts";
import { bodyDisplayName, type ItemsMeta } from "#foundation/model/items/items-meta.ts";
import { referenceMeshBounds } from "#foundation/model/reference-mesh/reference-mesh.ts";
import type { SelectionItem, SelectionItemOf } from "#foundation/model/selection/selection-item.ts";
import type { DocumentFields } from "#store/document/document-state.ts";
import type { BodyTransforms } from "#view/scene/scene-inputs.ts";

type Measured = Pick<DocumentFields, "evaluation" | "referenceMeshes" | "selection"> &
  Pick<ItemsMeta, "names"> & {
    /** Where a pose or an exploded view shows the bodies. */
    readonly transforms: BodyTransforms | null;
  };

/**
 * The sign is dropped here, which the distance relies on: it comes out negative when the second
 * face lies behind the first.
 */
const lengthNumber = (mm: number, unit: DisplayUnit): string => groupThousands(formatUnitNumber(Math.abs(mm), unit, 0));
const lengthText = (mm: number, unit: DisplayUnit): string => `${lengthNumber(mm, unit)} ${unit}`;

/** The measurement of what is selected, in one line; null where there is none. */
export function selectionReadout(model: Measured, unit: DisplayUnit): string | null {
  // The third is read only to tell that more than two are selected.
  const [first, second, third] = model.selection;
  if (!first || third) return null;
  if (!second) return itemReadout(model, first, unit);
  return first.kind === "face" && second.kind === "face" ? distanceReadout(model, [first, second], unit) : null;
}

function itemReadout(model: Measured, item: SelectionItem, unit: DisplayUnit): string | null {
  if (item.kind === "mesh") {
    const mesh = model.referenceMeshes.find(({ id }) => id === item.meshId);
    if (!mesh) return null;
    const sizes = referenceMeshBounds(mesh).size.map((size) => formatLength(Math.abs(size), unit));
    return `${mesh.name} (reference mesh): ${sizes.join(" × ")}`;
  }
  // Items such as a world axis belong to no body and have nothing to measure.
  if (!("bodyId" in item)) return null;
  const body = findBody(model.evaluation, item.bodyId);
  if (!body) return null;
  if (item.kind === "body") {
    // The extent along each axis: from -5, 0, 0 to 15, 10, 5 it is 20 × 10 × 5.
    const sizes = vecSub(body.max, body.min).map((size) => lengthNumber(size, unit));
    return `${bodyDisplayName(body, model)}: ${sizes.join(" × ")} ${unit} · ${groupThousands(formatVolume(body.volume, unit))}`;
  }
  if (item.kind === "face") {
    const face = findFace(body, item.faceKey, "exact");
    return face ? `Face area: ${groupThousands(formatArea(face.area, unit))}` : null;
  }
  const edge = findEdge(body, item.edgeKey, "exact");
  if (!edge) return null;
  const { curve, radius, length } = edge;
  if (curve !== "circle" || radius === null) return `Edge length: ${lengthText(length, unit)}`;
  // A whole circle is given by its diameter, an arc by its radius: radius 3 reads Ø 6 for the ring
  // and R 3 for the arc.
  const size = isWholeCircleEdge(edge)
    ? `Circle: Ø ${lengthText(2 * radius, unit)}`
    : `Arc: R ${lengthText(radius, unit)}`;
  return `${size} · length ${lengthText(length, unit)}`;
}

/**
 * The normal is only turned, while the centroid is moved as well. A face without a normal stays
 * without one, and its area is left as it is.
 */
const placedFace = (face: ResultFace, transform: RigidTransform): ResultFace => ({
  ...face,
  normal: face.normal && transformDirectionBy(transform, face.normal),
  centroid: transformPointBy(transform, face.centroid),
});

function distanceReadout(
  { evaluation, transforms }: Measured,
  items: readonly SelectionItemOf<"face">[],
  unit: DisplayUnit,
): string | null {
  // Each face is placed by the transform of its own body, so two bodies in a pose are measured
  // where they are shown. A body without a transform counts where it was evaluated.
  const [a, b] = items.map(({ bodyId, faceKey }) => {
    const body = findBody(evaluation, bodyId);
    const face = body && findFace(body, faceKey, "exact");
    const transform = transforms?.get(bodyId);
    return face && transform ? placedFace(face, rigidTransformOf([...transform])) : face;
  });
  if (!a || !b) return null;
  if (a.surface !== "plane" || b.surface !== "plane" || !a.normal || !b.normal)
    return "Distance: select two planar faces";
  // Parallel unit normals have a dot product of 1 or -1, depending on whether the faces look the
  // same way or opposite ways; the small tolerance allows for rounding.
  if (Math.abs(Math.abs(vecDot(a.normal, b.normal)) - 1) > 1e-6) return "Distance: faces are not parallel";
  // Projecting the way between the centroids onto the normal leaves out any sideways offset. From
  // a face at x = 15 to one at x = -5 it gives -20, shown as 20.
  return `Distance: ${lengthText(vecDot(a.normal, vecSub(b.centroid, a.centroid)), unit)}`;
}
