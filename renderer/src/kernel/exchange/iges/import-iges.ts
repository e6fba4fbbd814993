/*
 * Reads the bytes of an IGES file in two ways: as text for entries with names and colours, and
 * through the full library for the geometry. The entry numbers found in the text go along with the
 * second reading, and the faces reported for each entry tie its label to an area and a centre.
 * Existing solids are taken as they are, and faces outside them are sewn. Each resulting shape
 * then gets the name and colour that its faces vote for.
 */
import { readIgesEntities } from "#foundation/formats/iges/names-and-colours.ts";
import { FILE_LIMIT_MS } from "#kernel/full-library/client.ts";
import { shapeFromBytes } from "#kernel/full-library/shape-bytes.ts";
import type { IgesReading } from "#kernel/full-library/worker/read-iges.ts";
import { DistinctShapes } from "#kernel/library/distinct-shapes.ts";
import type { Oc, TopoDS_Shape } from "#kernel/library/oc.ts";
import { explore, facesOf } from "#kernel/library/shapes.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";

import { uniqueNames, type ImportResult } from "../imported-part.ts";

import { facePrintOf } from "./face-print.ts";
import { labelledEntities, labelMatcher } from "./match-labels.ts";
import { sewLooseFaces } from "./sew-loose-faces.ts";

/** The solids of an IGES file and what its loose surfaces close into, with names and colours. */
export async function importIges(
  context: KernelContext,
  file: Uint8Array,
  fileName: string,
  { curves3d = false } = {},
): Promise<ImportResult> {
  const { oc, fullLibrary } = context;
  const entities = labelledEntities(readIgesEntities(new TextDecoder("latin1").decode(file)));
  // `facesOfEntries` is read back by position in this list, so the order of `entities` must not
  // change in between.
  const numbers = entities.map(({ number }) => number);
  const reading = await fullLibrary.run("readIges", [file, numbers, curves3d], FILE_LIMIT_MS);
  const whole = shapeFromBytes(oc, reading.shape);
  const [groups = [], innerGroups = []] = looseFaces(oc, whole, [reading.groups, reading.innerGroups]);
  const sewn = sewLooseFaces(context, groups, innerGroups);
  const shapes = [...explore(oc, whole, "TopAbs_SOLID"), ...sewn.shapes];
  if (shapes.length === 0) throw new Error("The IGES file has no surface or solid geometry");

  const labels = entities.flatMap((entity, index) =>
    (reading.facesOfEntries[index] ?? []).map(({ area, centroid }) => ({ area, centroid, entity })),
  );
  const match = labelMatcher(labels);
  const matched = shapes.map((shape) => {
    const { name, color } = match(labels.length > 0 ? facesOf(oc, shape).map((face) => facePrintOf(oc, face)) : []);
    return { shape, name, color };
  });

  const stem = fileName.replace(/\.(?:igs|iges)$/iu, "") || "Import";
  const unnamed = matched.filter(({ name }) => name === undefined);
  const uniqueName = uniqueNames();
  const parts = matched.map((part) => {
    // Two unnamed parts of "box.igs" become "box 1" and "box 2"; a single one is just "box".
    const fallback = unnamed.length > 1 ? `${stem} ${unnamed.indexOf(part) + 1}` : stem;
    return { shape: part.shape, color: part.color, name: part.name === undefined ? fallback : uniqueName(part.name) };
  });
  return { parts, warnings: sewn.warnings };
}

/** The faces outside solids, for each of several ways to group them. */
function looseFaces(
  oc: Oc,
  whole: TopoDS_Shape,
  groupings: readonly IgesReading["groups"][],
): readonly (readonly TopoDS_Shape[])[][] {
  const loose = new DistinctShapes<TopoDS_Shape>(oc);
  // Leaves out every face that belongs to a solid, so solids are not sewn a second time.
  for (const face of explore(oc, whole, "TopAbs_FACE", "TopAbs_SOLID")) loose.add(face, () => face);
  // The group numbers are positions in this list. A number beyond its end is dropped, as is a face
  // inside a solid, so a group can end up empty.
  const faces = facesOf(oc, whole);
  return groupings.map((groups) =>
    groups.map((numbers) =>
      numbers.flatMap((number) => faces[number] ?? []).filter((face) => loose.indexOf(face) >= 0),
    ),
  );
}
